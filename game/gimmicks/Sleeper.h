// Somebody who is fast asleep, on their feet if need be, until the alarm is bound or a rope winds round them. Whom the
// alarm has woken cheers for a while.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/BindableProp.h"

namespace Engine {
class ParticleSystem;
}

namespace Doduva {

class Sleeper : public Component {
 public:
  using Companions = With<Bola::RagdollBindable>;
  static constexpr bool Single = true;

  Ref<Bola::BindableProp> alarm;
  Ref<ParticleSystem> snore;
  float wakeSeconds = 0.3f;  // until they open their eyes
  FIELDS(alarm, snore, wakeSeconds)

  bool IsAsleep() const { return asleep_; }

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  void HandleAlarm();
  void Cheer();
  void OpenEyes();

  Ref<Bola::RagdollBindable> person_;
  bool asleep_ = true;
};

}  // namespace Doduva
