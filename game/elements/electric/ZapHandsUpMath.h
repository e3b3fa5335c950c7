// Where hands go that shoot up, a little different for everybody, and how far a palm must turn to be seen. side: −1
// left, 1 right.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ZapHandsUpMath {
 public:
  static constexpr float ReachScale = 1.08f;  // of the arm's length: it stretches
  static constexpr float PalmTwistMaxDeg = 160;

  // In the character frame: right, up, forward.
  static int Seed(int instanceId, int eventId, int side);
  static Vec3 HandDirection(int seed, int side);
  static Vec3 HandTarget(int seed, int side, Vec3 shoulder, float reach) {
    return shoulder + std::max(reach, 0.0f) * HandDirection(seed, side);
  }

  static Vec3 PalmNormal(int side, Vec3 fingerDir, Vec3 thumbDir);  // zero where they lie in line
  // By which the bone turns about its own axis so that the palm looks that way; none where no turn would do.
  static std::optional<float> TryPalmTwistDeg(Quat boneRotation, Vec3 axisLocal, Vec3 palmLocal, Vec3 targetDirWorld,
                                              float maxDeg);
  static float PalmTwistWeight(float elapsed, float duration);  // 0..1, fades in and out
};

}  // namespace Doduva::Bola
