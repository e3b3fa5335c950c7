// The thirteen parts of a person's physics body, in the order in which its controller lists them.
#pragma once

namespace Doduva::ActiveRagdoll {

enum class RagdollPartId : int {
  Hips = 0,
  Torso = 1,
  Head = 2,
  LeftUpperArm = 3,
  LeftLowerArm = 4,
  RightUpperArm = 5,
  RightLowerArm = 6,
  LeftUpperLeg = 7,
  LeftLowerLeg = 8,
  RightUpperLeg = 9,
  RightLowerLeg = 10,
  LeftFoot = 11,
  RightFoot = 12
};

inline constexpr int RagdollPartCount = 13;

}  // namespace Doduva::ActiveRagdoll
