// Meshes of kinds that the engine doesn't know. A mesh's text that names a maker is read by it:
//   { "maker": "Figure", … }
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/picture/Mesh.h"

namespace Engine {

struct MeshMaker {
  using Make = void (*)(Mesh& into, std::string_view text);  // throws std::runtime_error when the text can't be used
  MeshMaker(std::string name, Make make);                    // as a static object of the source that has it
  static Make Named(std::string_view name);                  // null when there is none
};

// The text is an asset of that class, whose BuildMesh() makes the mesh. One of its fields is the maker's name.
template <class Recipe>
struct MeshMakerOf : MeshMaker {
  explicit MeshMakerOf(std::string name) : MeshMaker(std::move(name), Build) {}

 private:
  static void Build(Mesh& into, std::string_view text) {
    std::string problems;
    const auto asset = Assets::FromRecord(AssetTypeOf<Recipe>().name, text, [&](const std::string& problem) { problems += (problems.empty() ? "" : "; ") + problem; });
    const auto recipe = std::dynamic_pointer_cast<Recipe>(asset);
    if (!recipe || !problems.empty()) throw std::runtime_error(problems);
    Mesh made = recipe->BuildMesh();
    static_cast<Asset&>(made) = into;  // its name and path stay its own
    into = std::move(made);
  }
};

}  // namespace Engine
