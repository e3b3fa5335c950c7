// Meshes of kinds that the engine doesn't know. A mesh's text that names a maker is read by it:
//   { "maker": "Figure", … }
// Reading may load other assets; the making that follows may not, for it runs on a thread of its own.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/picture/Mesh.h"

namespace Engine {

struct MeshMaker {
  using Read =
      std::function<Mesh()> (*)(std::string_view text);  // both throw std::runtime_error when the text can't be used
  MeshMaker(std::string name, Read read);                // as a static object of the source that has it
  static Read Named(std::string_view name);              // null when there is none
};

// The text is an asset of that class, whose BuildMesh() makes the mesh. One of its fields is the maker's name.
template <class Recipe>
struct MeshMakerOf : MeshMaker {
  explicit MeshMakerOf(std::string name) : MeshMaker(std::move(name), ReadRecipe) {}

 private:
  static std::function<Mesh()> ReadRecipe(std::string_view text) {
    std::string problems;
    const auto asset = Assets::FromRecord(AssetTypeOf<Recipe>().name, text, [&](const std::string& problem) {
      problems += (problems.empty() ? "" : "; ") + problem;
    });
    const auto recipe = std::dynamic_pointer_cast<Recipe>(asset);
    if (!recipe || !problems.empty()) throw std::runtime_error(problems);
    return [recipe] { return recipe->BuildMesh(); };
  }
};

}  // namespace Engine
