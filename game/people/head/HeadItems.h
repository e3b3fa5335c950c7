// What people wear on their heads hangs on the visible twin's head bone, one item of each name.
#pragma once

#include <string_view>
#include <vector>

#include "game/Names.h"

namespace Engine {
class Component;
class MeshRenderer;
class SceneObject;
}  // namespace Engine

namespace Doduva::ActiveRagdoll {

class HeadItems {
 public:
  static SceneObject* HeadOf(const Component& onPerson);              // null when it isn't a whole person
  static std::vector<MeshRenderer*> WornBy(const Component& person);  // what costumes show on the head, face included
  // Makes the name free at once. Unless it is gone immediately, the old item is hidden until the end of the frame.
  static void Discard(const SceneObject& head, std::string_view name, bool immediate);
  static SceneObject& Put(SceneObject& head, std::string_view name,
                          const SceneObject& item);  // a copy, as its template lies
};

}  // namespace Doduva::ActiveRagdoll
