// A grassy mound that hides somebody: once they are bound it sinks into the ground, and everybody sees who it was.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

class MoundDropOnBind : public Component {
 public:
  static constexpr bool Single = true;

  Ref<RagdollBindable> trigger;         // whom it hides
  std::vector<Ref<SceneObject>> parts;  // what is seen of it, without colliders
  float delaySeconds = 0;               // after the rope is wound up
  float mass = 1;                       // kg of each part
  float lifetime = 3;                   // s until a part is gone; 0: it stays below the floor
  FIELDS(trigger, parts, delaySeconds, mass, lifetime)

  bool Dropped() const { return dropped_; }
  void Drop();  // once

  void OnEnable() override;
  void OnDisable() override;

 private:
  void HandleBound();

  bool dropped_ = false;
};

}  // namespace Doduva::Bola
