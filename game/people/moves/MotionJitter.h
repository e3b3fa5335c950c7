// What sets one person of a role apart from the others.
#pragma once

namespace Doduva::ActiveRagdoll {

struct MotionJitter {
  float speedFactor = 1;  // of moving and of the legs
  float phase01 = 0;      // where in its cycle the clip starts
  bool mirrored = false;
  float spineLeanDeg = 0;  // forward
  float spineSideDeg = 0;  // to the right
  float headYawDeg = 0;    // to the right

  bool HasPosture() const { return spineLeanDeg != 0 || spineSideDeg != 0 || headYawDeg != 0; }
};

}  // namespace Doduva::ActiveRagdoll
