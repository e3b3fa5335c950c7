// The person with whom an element plays a sequence as soon as a bola has bound them: shot up, whirled, hopping.
#pragma once

#include <functional>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Component;
class Rigidbody;
}  // namespace Engine
namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}

namespace Doduva::Bola {

class RagdollBindable;

struct BoundPerson {
  Ref<RagdollBindable> bindable;
  Ref<ActiveRagdoll::ActiveRagdollController> controller;

  bool Find(const Component& sequence);  // the one beside it; false, with a warning, when nobody is there
  // Now, or as soon as they are bound; in place of the hop that comes with every bind.
  void BeginOnceBound(Component& sequence, std::function<void()> begin);
  Rigidbody* Hips() const;
};

}  // namespace Doduva::Bola
