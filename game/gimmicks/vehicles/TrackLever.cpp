/*
 * Turns a hit into a request to the device and lets the device's DirectionChanged signal start the
 * throw, so the lever shows what the device really does. Without a device it throws itself over.
 * OnFrame then advances thrown_ from 0 to 1, and Show poses the arm and sign.
 */
#include "game/gimmicks/vehicles/TrackLever.h"

#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(TrackLever);

float TrackLever::EaseOutBack(float t, float overshoot) {
  if (t <= 0 || t >= 1) return Clamp01(t);
  const float u = t - 1;
  // Runs past 1 before it settles: with an overshoot of 2.2, t = 0.5 gives u = -0.5 and 1.15.
  return 1 + u * u * ((overshoot + 1) * u + overshoot);
}

void TrackLever::OnEnable() {
  followed_ = Target();
  if (followed_) followed_->DirectionChanged().Add(this, &TrackLever::FollowTarget);
}

void TrackLever::OnDisable() {
  if (followed_) followed_->DirectionChanged().Remove(this);
  followed_ = nullptr;
}

void TrackLever::OnStart() {
  if (const ILeverTarget* device = Target()) side_ = SideFor(device->Direction(), sideForPlusDirection);
  from_ = to_ = LeanFor(side_);
  thrown_ = 1;
  Show();
}

void TrackLever::OnFrame() {
  if (thrown_ >= 1) return;
  thrown_ = throwSeconds <= 1e-4f ? 1 : std::min(thrown_ + Time::Delta() / throwSeconds, 1.0f);
  Show();
}

TrackLever::Lean TrackLever::Now() const {
  return {LerpUnclamped(from_.arm, to_.arm, EaseOutBack(thrown_, overshoot)),
          SmoothStep(from_.sign, to_.sign, thrown_)};
}

void TrackLever::Show() const {
  const Lean now = Now();
  if (arm) arm->SetLocalRotation(AngleAxis(now.arm, Forward));
  if (sign) sign->SetLocalRotation(AngleAxis(now.sign, Up));
}

void TrackLever::OnBolaObstacleHit(Vec3, Vec3) {
  if (Time::Now() < nextPullTime_) return;
  nextPullTime_ = Time::Now() + rehitCooldown;
  ++pullCount_;
  if (ILeverTarget* device = Target())
    device->Toggle();
  else
    ThrowTo(-side_);
}

void TrackLever::ThrowTo(int side) {
  if (side == side_ && thrown_ >= 1) return;
  // Must be taken before thrown_ is reset: a throw that is interrupted then goes on from its
  // present lean without a jump.
  from_ = Now();
  to_ = LeanFor(side);
  side_ = side;
  thrown_ = 0;
}

}  // namespace Doduva
