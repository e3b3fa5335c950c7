// Holds a rod up before its angler, however his hand moves, until he is bound or falls.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

class FishingRodPoser : public Component {
 public:
  static constexpr int Order = 1050;  // his hand stands, the line isn't drawn yet

  Ref<Bola::RagdollBindable> fisherman;  // who holds it, unless set
  float pitchDeg = 25;                   // above level
  FIELDS(fisherman, pitchDeg)

  static bool ShouldHoldPose(bool isBound, bool isDown, bool isStandingUp) {
    return !isBound && !isDown && !isStandingUp;
  }

  void OnStart() override;
  void OnLateFrame() override;

 private:
  float baseYawDeg_ = 0;
};

}  // namespace Doduva
