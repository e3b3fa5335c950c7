/*
 * Turns barrel and carriage between their resting rotations and the target. Toggle flips the side
 * and notes start and end, and OnFrame eases between them while turned_ is below 1. OnStart has to
 * note the rest first, as both the aim and the way back are reckoned from it.
 */
#include "game/gimmicks/launchers/CannonAim.h"

#include "engine/core/Time.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(CannonAim);

void CannonAim::OnStart() {
  if (loaded) {
    loaded->Hold(*this, Bola::BodyHold::Hidden());
    GimmickRagdoll::ApplyPose(loaded.get(), loadedPose);
  }
  if (pivot) rest_ = {pivot->Rotation(), yawBase ? yawBase->Rotation() : Quat()};
}

float CannonAim::AimErrorDegrees() const {
  return pivot && aimTarget ? Angle(pivot->Forward(), aimTarget->Position() - pivot->Position()) : 180;
}

Quat CannonAim::AimRotation(Vec3 pivot, Vec3 target, Quat rest) {
  const Vec3 way = DirectionOr(target - pivot, Zero);
  if (way == Zero) return rest;
  const Vec3 up = rest * Up;
  // Looking straight along the rest's up leaves that axis no roll to give, so the rest's forward
  // stands in.
  return LookRotation(way, LengthSquared(Cross(way, up)) > 1e-6f ? up : rest * Forward);
}

CannonAim::Turn CannonAim::Aimed() const {
  if (!aimTarget) return rest_;
  const Quat barrel = AimRotation(pivot->Position(), aimTarget->Position(), rest_.barrel);
  const float yaw = SignedAngle(Flat(rest_.barrel * Forward), Flat(barrel * Forward), Up);
  return {barrel, AngleAxis(yaw, Up) * rest_.carriage};
}

void CannonAim::Toggle() {
  direction_ = -direction_;
  if (pivot) {
    // It starts from where it is now, so a pull in mid-turn doesn't make it jump.
    from_ = {pivot->Rotation(), yawBase ? yawBase->Rotation() : Quat()};
    to_ = direction_ > 0 ? Aimed() : rest_;
    turned_ = 0;
  }
  directionChanged_(direction_);
}

void CannonAim::OnFrame() {
  if (turned_ >= 1 || !pivot) return;
  turned_ = std::min(turned_ + Time::Delta() / std::max(turnSeconds, 1e-4f), 1.0f);
  const float share = SmoothStep01(turned_);
  if (yawBase) yawBase->SetRotation(Slerp(from_.carriage, to_.carriage, share));
  pivot->SetRotation(Slerp(from_.barrel, to_.barrel, share));
}

}  // namespace Doduva
