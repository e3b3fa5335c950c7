// Lets the giant eater feel bolas that hit him in the face. Beside his EatManSwallowReaction; the body that they meet
// stands below it.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva {

class EatManSwallowReaction;

class EatManBolaHitAgony : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  static constexpr bool Single = true;

  Ref<EatManSwallowReaction> reaction;  // the one beside it unless set
  float cooldownSeconds = 0.8f;         // for which further hits count for nothing
  FIELDS(reaction, cooldownSeconds)

  void OnBolaObstacleHit(const Strike& strike) override;
  void OnCreate() override;

 private:
  float lastHit_ = -Infinity;  // game time
};

}  // namespace Doduva
