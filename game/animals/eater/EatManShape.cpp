/*
 * Finds where a mesh keeps each of the face's shapes, so that others can go by the enum; an exact
 * name goes before one that merely ends alike.
 */
#include "game/animals/eater/EatManShape.h"

#include "engine/picture/Mesh.h"

namespace Doduva {

std::array<int, EatManShapeNames::Count> EatManShapeNames::ResolveIndices(const Mesh* mesh) {
  std::array<int, Count> indices;
  indices.fill(-1);
  if (!mesh) return indices;
  const auto trimmed = [](std::string_view name) {
    constexpr std::string_view space = " \t\r\n";
    const std::size_t first = std::min(name.find_first_not_of(space), name.size());
    name.remove_prefix(first);
    // For a blank name find_last_not_of gives npos, and npos + 1 wraps to 0: the result is empty.
    return name.substr(0, name.find_last_not_of(space) + 1);
  };
  const auto find = [&](auto&& matches) {
    const auto found = std::find_if(mesh->blendShapes.begin(), mesh->blendShapes.end(),
                                    [&](const auto& shape) { return matches(trimmed(shape.name)); });
    return found == mesh->blendShapes.end() ? -1 : static_cast<int>(found - mesh->blendShapes.begin());
  };
  for (int i = 0; i < Count; ++i) {
    indices[i] = find([&](std::string_view name) { return name == RawNames[i]; });
    // With "Old Smile R" at 2 and "Smile R" at 7, 7 is taken.
    if (indices[i] < 0) indices[i] = find([&](std::string_view name) { return name.ends_with(RawNames[i]); });
  }
  return indices;
}

}  // namespace Doduva
