// One motion that a role may give to a person: a clip, ready to be put into the state in which it plays.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/moves/Gait.h"

namespace Engine {
class AnimatorController;
class Clip;
}  // namespace Engine

namespace Doduva::ActiveRagdoll {

class RagdollLocomotionSet;

enum class MotionLeafSource : int { Mixamo = 0, Handmade = 1, Derived = 2, Combined = 3, HandKeyed = 4 };

class MotionLeaf : public Asset {
 public:
  std::string displayName;  // in the catalogue
  Gait slot = Gait::Idle;   // Walk and Run play while it moves, Idle on the spot
  std::shared_ptr<Clip> clip;
  std::shared_ptr<AnimatorController> overrideController;
  std::shared_ptr<AnimatorController> mirroredOverrideController;  // none: it is never mirrored
  std::shared_ptr<RagdollLocomotionSet> hostSet;  // lends speeds, poses and permissions; none: the person's own
  MotionLeafSource source = MotionLeafSource::Mixamo;
  std::string sourceName, sourceNote;
  std::int64_t approxBytes = 0;
  FIELDS(displayName, slot, clip, overrideController, mirroredOverrideController, hostSet, source, sourceName,
         sourceNote, approxBytes)

  bool HasMirror() const { return mirroredOverrideController != nullptr; }
  const std::shared_ptr<AnimatorController>& ControllerFor(bool mirrored) const {
    return mirrored && HasMirror() ? mirroredOverrideController : overrideController;
  }
  // The clip that it replaces.
  static std::string_view SlotKeyFor(Gait slot) { return slot == Gait::Idle ? "Idle" : "Walk"; }
};

}  // namespace Doduva::ActiveRagdoll
