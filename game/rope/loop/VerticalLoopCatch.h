// Decides which points of a tangled rope an arm or a thigh has caught.
#pragma once

#include <optional>
#include <span>

#include "engine/base/Maths.h"

namespace Doduva::Bola {

using Engine::Vec3;

struct VerticalLoopCatchCapsule {
  int bone = 0;   // RagdollPartId to which a caught point sticks
  Vec3 a{}, b{};  // shoulder to elbow or hip to knee, world
  float radius = 0;
  float tMin = 0;   // share of the limb next to the body that catches nothing
  float reach = 0;  // farthest gap between rope and limb that still catches
};

class VerticalLoopCatch {
 public:
  static constexpr float ArmTMin = 0.15f, ArmReach = 0.03f;
  static constexpr float ThighTMin = 0.3f, ThighReach = 0.25f;

  struct Caught {
    int bone;
    Vec3 target;  // where the point belongs: on the limb's surface, or where it was
  };
  static std::optional<Caught> Classify(Vec3 point, std::span<const VerticalLoopCatchCapsule> capsules,
                                        float ropeRadius);
};

}  // namespace Doduva::Bola
