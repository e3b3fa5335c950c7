// Where a scene object stands, in words.
#pragma once

#include <string>

#include "game/services/Names.h"

namespace Engine {
class SceneObject;
}

namespace Pelko {

class SceneObjectExtensions {
 public:
  static std::string GetHierarchyPath(const SceneObject& object);  // below its topmost parent: "Body/Hand"
};

}  // namespace Pelko
