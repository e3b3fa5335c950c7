// Pulls a hand, a foot or the head of a dynamic person to a place.
#pragma once

#include <span>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/people/body/PidController3.h"
#include "game/people/body/RagdollEffectorId.h"
#include "game/people/body/RagdollPartId.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::ActiveRagdoll {

struct RagdollPart;

enum class EffectorTargetMode : int {
  None = 0,  // stays where it is
  WorldPoint = 1,
  WorldTransform = 2,
  BodyRelativeOffset = 3
};

struct RagdollEffector {
  RagdollEffectorId id = RagdollEffectorId::LeftHand;
  RagdollPart* part = nullptr;                  // whose body is pulled
  Ref<SceneObject> controlPoint;                // where it is pulled
  std::span<const RagdollPartId> coupledParts;  // their rotation muscles give way meanwhile
  PidController3 pid;

  EffectorTargetMode mode = EffectorTargetMode::None;
  Vec3 targetWorld{};
  Ref<SceneObject> targetTransform;
  Vec3 localOffset{};  // right, up, forward of the person, m

  float weight = 0;  // 0..1, ramps toward the next one
  float weightTarget = 0;
  float lastErrorMeters = 0;  // in the last step
  Vec3 lastResolvedTarget{};

  bool IsActive() const { return mode != EffectorTargetMode::None || weight > 0.01f; }
};

}  // namespace Doduva::ActiveRagdoll
