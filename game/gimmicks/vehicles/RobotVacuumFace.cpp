/*
 * Reads the state of the vacuum above it every frame and turns it into looks and sound, without
 * changing anything in the vacuum. Eyes, lids and chassis ease towards a wanted pose by the same
 * share of the remaining way, so a change of mood shows as a smooth movement.
 */
#include "game/gimmicks/vehicles/RobotVacuumFace.h"

#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(RobotVacuumFace);

void RobotVacuumFace::OnStart() {
  vacuum_ = Owner().InParents<RobotVacuum>();
  // An empty slot still gets an entry, since ShowEyes uses one index for both lists.
  for (const auto& eye : eyes) eyesAhead_.push_back(eye ? eye->LocalRotation() : Quat());
}

void RobotVacuumFace::OnFrame() {
  constexpr float response = 9;  // 1/s
  if (!vacuum_ || Time::Delta() <= 0) return;
  // Makes the easing independent of the frame rate: at 60 frames a second the share is about 0.14,
  // at 30 about 0.26.
  const float share = 1 - std::exp(-response * Time::Delta());
  ShowEyes(share);
  ShowLids(share);
  Rear(share);
  Hum();
}

std::optional<Vec3> RobotVacuumFace::Interest() const {
  if (vacuum_->Stuck() || vacuum_->Haywire()) return std::nullopt;
  if (vacuum_->rush.IsOn()) return vacuum_->rush.Aim();
  if (const Rigidbody* litter = vacuum_->bag.Target()) return litter->WorldCenterOfMass();
  return std::nullopt;
}

// Out of its mind, each eye goes its own way.
void RobotVacuumFace::ShowEyes(float share) {
  const auto interest = Interest();
  for (std::size_t i = 0; i < eyes.size(); ++i) {
    if (!eyes[i] || !eyes[i]->Parent()) continue;
    Quat look = eyesAhead_[i];
    if (interest) {
      const Vec3 toward = eyes[i]->Parent()->DirectionToLocal(Normalize(*interest - eyes[i]->Position()));
      // The limit counts from the eye's rest direction, not from where it looks now, so small
      // steps can't add up beyond gazeMaxAngle.
      look = RotateTowards(Quat(), FromToRotation(look * Forward, toward), gazeMaxAngle) * look;
    } else if (vacuum_->Haywire()) {
      const float turn = Time::Now() * 13 * (i % 2 ? 1.0f : -1.2f);
      look = look * Euler(gazeMaxAngle * std::sin(turn), gazeMaxAngle * std::cos(turn), 0);
    }
    eyes[i]->SetLocalRotation(Slerp(eyes[i]->LocalRotation(), look, share));
  }
}

RobotVacuumFace::Lids RobotVacuumFace::LidsOf(const RobotVacuum& vacuum) {
  if (vacuum.Stuck()) return {-60, 0};
  if (vacuum.Haywire()) return {75, -15};
  if (vacuum.rush.IsOn()) return {45, 24};
  if (vacuum.leashes.Any()) return {30, 18};
  if (vacuum.bag.Target()) return {50, 0};
  return {12, -6};
}

void RobotVacuumFace::ShowLids(float share) {
  constexpr float blinkSeconds = 0.12f, closed = -60;  // degrees
  Lids wanted = LidsOf(*vacuum_);
  // From nextBlink_ on the lids snap shut, as the share becomes 1. After blinkSeconds the next
  // blink is drawn, and from the following frame they ease open again.
  if (Time::Now() >= nextBlink_) {
    wanted.open = closed;
    share = 1;
    if (Time::Now() >= nextBlink_ + blinkSeconds)
      nextBlink_ = Time::Now() + Lerp(blinkInterval.x, blinkInterval.y, Random::Value());
  }
  now_ = {Lerp(now_.open, wanted.open, share), Lerp(now_.frown, wanted.frown, share)};
  for (std::size_t i = 0; i < lids.size(); ++i)
    if (lids[i]) lids[i]->SetLocalRotation(Euler(-now_.open, 0, now_.frown * (i % 2 ? 1.0f : -1.0f)));
}

void RobotVacuumFace::Rear(float share) {
  constexpr float most = 14;  // degrees
  const float accel = (vacuum_->CurrentSpeed() - lastSpeed_) / Time::Delta();
  lastSpeed_ = vacuum_->CurrentSpeed();
  // Rearing up goes to 14 degrees, dipping when it slows down to 7. At 1.6 degrees per m/s² the
  // upper limit is reached at 8.75 m/s².
  reared_ = Lerp(reared_, Clamp(accel * rearDegPerAccel, -most * 0.5f, most), share);
  if (chassis) chassis->SetLocalRotation(AngleAxis(-reared_, Right));
}

void RobotVacuumFace::Hum() const {
  if (!motor) return;
  motor->pitch = 0.9f + 0.2f * vacuum_->CurrentSpeed() + (vacuum_->Haywire() ? 0.2f * std::sin(Time::Now() * 17) : 0);
  if (vacuum_->Stuck() && motor->IsPlaying()) motor->Stop();
}

}  // namespace Doduva
