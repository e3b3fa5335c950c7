// Meshes of kinds that the engine doesn't know. A mesh's text that names a maker is read by it:
//   { "maker": "Figure", … }
#pragma once

#include <string>
#include <string_view>

namespace Engine {

class Mesh;

struct MeshMaker {
  using Make = void (*)(Mesh& into, std::string_view text);  // throws std::runtime_error when the text can't be used
  MeshMaker(std::string name, Make make);                    // as a static object of the source that has it
  static Make Named(std::string_view name);                  // null when there is none
};

}  // namespace Engine
