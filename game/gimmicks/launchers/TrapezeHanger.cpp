/*
 * Hangs a person by his wrists from a bar, placing him anew from the bar and its parent in each
 * late frame, and drops him a single time once he has left it.
 */
#include "game/gimmicks/launchers/TrapezeHanger.h"

#include "engine/core/Log.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(TrapezeHanger);

Quat TrapezeHanger::HangRotation(Vec3 bar, Vec3 pivot, float facingYawDeg) {
  // The yaw turns him about his own length first; then he is leaned along the line from bar to
  // pivot.
  return FromToRotation(Up, DirectionOr(pivot - bar, Up)) * AngleAxis(facingYawDeg, Up);
}

void TrapezeHanger::OnStart() {
  auto* person = Owner().Get<Bola::RagdollBindable>();
  if (!person || !bar) {
    Log::Error("[TrapezeHanger] " + Owner().Name() + ": 敵（RagdollBindable）かバーが無い", this);
    return SetEnabled(false);
  }
  passenger_ = Passenger(person);
}

void TrapezeHanger::OnLateFrame() {
  if (IsHanging()) {
    const Vec3 grip = bar->Position();
    // A bar without a parent takes a point straight above it, so he hangs upright.
    const Vec3 pivot = bar->Parent() ? bar->Parent()->Position() : grip + Up;
    const Quat rotation = HangRotation(grip, pivot, facingYaw);
    passenger_.HangAt(grip - rotation * Up * wristBelowBar, rotation);
  } else if (passenger_.HasLeft() && !std::exchange(hasLetGo_, true)) {
    GimmickRagdoll::Drop(passenger_.Who());
  }
}

}  // namespace Doduva
