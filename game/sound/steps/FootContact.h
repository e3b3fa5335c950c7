// Tells by the height of a foot when it treads.
#pragma once

#include <limits>

#include "game/Names.h"

namespace Doduva {

class EnemyFootstepSettings;

class FootContact {
 public:
  // Height in m over the person's root, times in s of game time; true at the moment of a step.
  bool Step(float height, float dt, float now, const EnemyFootstepSettings& settings, float scale);
  void Disarm();  // has to be lifted before its next step

  bool Armed() const { return armed_; }
  float Stance() const { return stance_; }

 private:
  bool armed_ = false;  // was lifted since its last step
  bool hasPrevious_ = false;
  float previousHeight_ = 0;
  float stance_ = 0;  // m: where it stands when it is down, as far as is known
  float lastStepAt_ = -std::numeric_limits<float>::infinity();
};

}  // namespace Doduva
