// What a person measures of its own body for a vertical loop. World points, and metres at the person's size.
#pragma once

#include "game/rope/loop/VerticalLoopArm.h"

namespace Doduva::Bola::Sim {

struct VerticalLoopBones {
  Vec3 leftUpperLeg{}, leftLowerLeg{};  // hip joint and knee
  Vec3 rightUpperLeg{}, rightLowerLeg{};
  float thighRadius = 0;
  Vec3 headCenter{};
  float crotchDrop = 0;  // how far below the middle of the hip joints the loop passes between the legs
  float maxBand = 0;     // widest band of rope strands; 0 or less: no limit
  VerticalLoopArm leftArm, rightArm;
};

}  // namespace Doduva::Bola::Sim
