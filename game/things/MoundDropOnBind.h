// A grassy mound that hides somebody: once they are bound it sinks into the ground, and everybody sees who it was.
// What they have hoarded in there flies out.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class MoundDropOnBind : public Component {
 public:
  static constexpr bool Single = true;

  Ref<RagdollBindable> trigger;                     // whom it hides
  std::vector<Ref<SceneObject>> parts;              // what is seen of it, without colliders
  float delaySeconds = 0;                           // after the rope is wound up
  float mass = 1;                                   // kg of each part
  float lifetime = 3;                               // s until a part is gone; 0: it stays below the floor
  Ref<SceneObject> hoard;                           // inactive until then; each of its children flies by itself
  Ref<SceneObject> hoardTarget;                     // toward whom, up to 2 m high; straight up unless set
  float hoardSpread = 1.2f;                         // m/s of chance
  std::vector<std::shared_ptr<AudioClip>> hoardSe;  // one by chance
  FIELDS(trigger, parts, delaySeconds, mass, lifetime, hoard, hoardTarget, hoardSpread, hoardSe)

  bool Dropped() const { return dropped_; }
  void Drop();  // once

  void OnEnable() override;
  void OnDisable() override;

 private:
  void HandleBound();
  void ThrowHoard() const;

  bool dropped_ = false;
};

}  // namespace Doduva::Bola
