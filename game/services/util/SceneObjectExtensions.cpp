/*
 * Writes a scene object's place as names joined by slashes, walking up its parents.
 */
#include "game/services/util/SceneObjectExtensions.h"

#include "engine/core/SceneObject.h"

namespace Pelko {

std::string SceneObjectExtensions::GetHierarchyPath(const SceneObject& object) {
  std::string path = object.Name();
  // The topmost parent is left out, but an object without a parent still gives its own name.
  for (const SceneObject* above = object.Parent(); above && above->Parent(); above = above->Parent())
    path = above->Name() + "/" + path;
  return path;
}

}  // namespace Pelko
