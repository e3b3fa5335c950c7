/*
 * Flies one pigeon by setting its pose directly, without physics. Its owner calls the step methods
 * frame by frame; TakeOff must come before a dive or a circle, as it records the place and time
 * from which both start. The phases share one clock, and the velocity of the last movement carries
 * over when the bird breaks off. A dive ends in a hit or in giving up, and both lead to Leaving
 * and then to Gone.
 */
#include "game/animals/hunters/FeederPigeon.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/animals/hunters/BirdFlockCarryAway.h"
#include "game/animals/hunters/BirdFlockScatter.h"

namespace Doduva {

// The settings are kept by reference and must outlive the pigeon. The random first peck keeps a
// flock from pecking in unison.
FeederPigeon::FeederPigeon(const PigeonSettings& settings, SceneObject& body)
    : settings_(settings), body_(&body), nextPeck_(Time::Now() + Random::Range(0.0f, settings.peckIntervalMax)) {
  Show(settings.idleState, Random::Value(), 1);
}

void FeederPigeon::Show(const std::string& state, float from, float speed) const {
  auto* animator = body_->InChildren<Animator>();
  if (!animator || state.empty()) return;
  animator->speed = speed;
  animator->Play(state, from);
}

void FeederPigeon::StepPeck() {
  // CurrentPhase rather than phase_, so that a pigeon whose body is gone counts as Gone and the
  // body isn't touched.
  if (CurrentPhase() != Phase::Resting || Time::Now() < nextPeck_) return;
  isPecking_ = !isPecking_;
  if (isPecking_)
    Show(settings_.peckState, 0, Random::Range(0.9f, 1.2f));
  else
    Show(settings_.idleState, Random::Value(), 1);
  nextPeck_ = Time::Now() + (isPecking_ ? Random::Range(0.35f, 0.6f)
                                        : Random::Range(settings_.peckIntervalMin, settings_.peckIntervalMax));
}

void FeederPigeon::Enter(Phase phase) {
  phase_ = phase;
  since_ = Time::Now();
}

void FeederPigeon::TakeOff(Phase phase, float at) {
  if (!body_) return;
  phase_ = phase;
  // This may lie in the future: the steps then wait for it, though the wings already beat.
  since_ = at;
  from_ = Position();
  settings_.TakeWing(*body_);
}

void FeederPigeon::MoveBy(Vec3 velocity) {
  velocity_ = velocity;
  body_->SetPosition(Position() + velocity * Time::Delta());
  FlyingBird::Turn(*body_, velocity, settings_.turnDegPerSec * Time::Delta());
}

// ---- At him ----------------------------------------------------------------------------------------------

bool FeederPigeon::StepDive(const Rigidbody* target) {
  const float elapsed = Time::Now() - since_;
  if (phase_ == Phase::Rising && elapsed > 0) {
    const float share = Clamp01(elapsed / settings_.liftSeconds);
    // A quarter of a sine, quick at first and gentle at the top: after half the time it has risen
    // 0.71 of the height.
    body_->SetPosition(from_ + Up * (settings_.liftHeight * std::sin(share * Pi / 2)));
    if (share >= 1) Enter(Phase::Diving);
  }
  if (phase_ != Phase::Diving) return false;
  // Read anew, because Enter may just have restarted the clock; the older elapsed would still
  // count the rise.
  if (!target || Time::Now() - since_ > settings_.maxDiveSeconds) {
    BreakOff();
    return false;
  }
  const Vec3 way = target->WorldCenterOfMass() - Position();
  const Vec3 heading = DirectionOr(way, body_->Forward());
  // It strikes as soon as this frame's step would reach him, so it can't fly through. At 9 m/s and
  // 0.02 s that is within 0.18 + 0.25 = 0.43 m.
  if (Length(way) > settings_.diveSpeed * Time::Delta() + settings_.hitRadius) {
    MoveBy(heading * settings_.diveSpeed);
    return false;
  }
  body_->SetPosition(target->WorldCenterOfMass() - heading * settings_.hitRadius);
  Leave((Up - heading) * settings_.bounceSpeed);
  return true;
}

Vec3 FeederPigeon::OrbitOffset(const PigeonSettings& settings, int i, int n, float seconds) {
  const float order = static_cast<float>(i);
  // Places are spread evenly: four birds sit 90° apart. A count below 1 is taken as 1 to avoid a
  // division by zero. The terms with order below shift each bird's wobble, so they don't sway
  // together.
  const float turn = (order * 360 / static_cast<float>(std::max(n, 1)) + seconds * settings.orbitDegPerSec) * DegToRad;
  const float radius = settings.orbitRadius * (1 + 0.12f * std::sin(4 * seconds + 1.3f * order));
  const float height = settings.orbitHeight + settings.orbitBob * std::sin(6 * seconds + 1.7f * order);
  return {radius * std::cos(turn), height, radius * std::sin(turn)};
}

// It looks along the ring even while he stands still.
void FeederPigeon::StepCircle(Vec3 head, Vec3 slot) {
  const float elapsed = Time::Now() - since_, dt = Time::Delta();
  // Before its start time it stays put, and a frame without time would divide by zero below.
  if (elapsed <= 0 || dt <= 0) return;
  const Vec3 before = Position();
  // The goal moves with his head, so the blend ends on the place where the ring is now.
  body_->SetPosition(Lerp(from_, head + slot, SmoothStep01(elapsed / settings_.orbitEnterSeconds)));
  // Measured from the real movement, as BreakOff passes half of it on.
  velocity_ = (Position() - before) / dt;
  FlyingBird::Turn(*body_, velocity_ - Cross(Up, Flat(slot)) * Sign(settings_.orbitDegPerSec),
                   settings_.turnDegPerSec * dt);
}

// ---- Away --------------------------------------------------------------------------------------------------

void FeederPigeon::BreakOff() {
  if (CurrentPhase() == Phase::Rising || CurrentPhase() == Phase::Diving || CurrentPhase() == Phase::Circling)
    Leave(velocity_ * 0.5f + Up * settings_.bounceSpeed);
}

// To its own side of the picture.
void FeederPigeon::Leave(Vec3 velocity) {
  const Camera* camera = Camera::Main();
  const Vec3 right = camera ? DirectionOr(Flat(camera->Owner().Right()), Right) : Right;
  // The small addition gives a bird exactly in the middle a side, the right one.
  const float side = camera ? Sign(Dot(Position() - camera->Owner().Position(), right) + 0.01f) : 1;
  heading_ = Normalize(right * side + Up * Random::Range(0.6f, 1.1f));
  velocity_ = velocity;
  Enter(Phase::Leaving);
}

void FeederPigeon::StepLeave() {
  if (phase_ != Phase::Leaving) return;
  const float elapsed = Time::Now() - since_;
  const Vec3 wanted =
      heading_ * BirdFlockCarryAway::LeaveSpeed(elapsed, settings_.leaveAccelSeconds, settings_.leaveSpeed);
  // The speed it came with is bent toward the way out by at most 3 × 7 = 21 m/s per second with
  // the defaults, so the bounce stays visible.
  MoveBy(MoveTowards(velocity_, wanted, 3 * settings_.leaveSpeed * Time::Delta()));
  const Camera* camera = Camera::Main();
  const bool isOff = camera && elapsed > 0.3f &&
                     BirdFlockScatter::OutsideView(camera->WorldToViewport(Position()), settings_.offscreenMargin);
  // Without a camera only the time limit ends the flight.
  if (!isOff && elapsed < settings_.leaveSeconds) return;
  Enter(Phase::Gone);
  body_->SetActive(false);
}

}  // namespace Doduva
