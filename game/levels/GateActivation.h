// Switches on what a level holds ready until a gate opens.
#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Collider;
class Component;
class Rigidbody;
class SceneObject;
}  // namespace Engine

namespace Doduva {

class GateActivation {
 public:
  template <class T>
  using List = std::vector<Ref<T>>;

  static void Open(const List<SceneObject>& activate, const List<Component>& enable,
                   const List<Collider>& enableColliders, const List<Rigidbody>& wake,
                   const List<SceneObject>& deactivate = {});
  static void Activate(const List<SceneObject>& objects);
  static void Deactivate(const List<SceneObject>& objects);
  static void Enable(const List<Component>& components);
  static void EnableColliders(const List<Collider>& colliders);
  static void Wake(const List<Rigidbody>& bodies);  // they were held still, and deaf to magnets
};

}  // namespace Doduva
