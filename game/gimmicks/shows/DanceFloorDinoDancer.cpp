/*
 * Starts the walk animation once, then lays a sway and a bounce over the starting pose in each
 * frame.
 */
#include "game/gimmicks/shows/DanceFloorDinoDancer.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/gimmicks/shows/DanceFloorMath.h"

namespace Doduva {

COMPONENT(DanceFloorDinoDancer);

void DanceFloorDinoDancer::OnStart() {
  restPosition_ = Owner().LocalPosition();
  restRotation_ = Owner().LocalRotation();
  if (!animator) animator = Owner().InChildren<Animator>();
  // The rest pose is stored before this return because OnFrame sways from it even without an
  // Animator.
  if (!animator)
    return Log::Warning(fmt::format("[DanceFloorDinoDancer] {}: Animator が無い。台本揺らしだけで踊る", Owner().Name()),
                        this);
  animator->speed = animatorSpeed;
  animator->SetBool(walkBoolName, true);
}

void DanceFloorDinoDancer::OnFrame() {
  const auto sway = DanceFloorMath::EvaluateDanceSway(Time::Now(), yawAmplitudeDeg, yawHz, bounceAmplitude, bounceHz);
  // From the rest pose, not the last one, so nothing adds up.
  Owner().SetLocalPose(restPosition_ + Up * sway.lift, restRotation_ * AngleAxis(sway.yawDeg, Up));
}

}  // namespace Doduva
