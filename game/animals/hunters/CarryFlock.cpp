/*
 * Flies a flock of birds in on somebody bound, lets them flutter round him and then has them haul
 * him off. OnFrame runs the phases and moves the birds; OnPhysicsStep moves the load along path_
 * and ends the flight in Gone. Leave sets path_ to the middle of the catch, and Grab may shift it
 * to the point it takes hold of. From then on the load hangs from hold_, and the birds gather
 * round that body, or round path_ when their claws are empty.
 */
#include "game/animals/hunters/CarryFlock.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Joint.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

using ActiveRagdoll::RagdollPartId;

CarryFlock::CarryFlock(const CarrySettings& settings, Person& target, SceneObject& parent, int index)
    : settings_(settings), target_(&target), parent_(parent), since_(Time::Now()) {
  if (settings_.birdPrefab) Spawn(index);
}

void CarryFlock::Spawn(int index) {
  auto& flock = *new SceneObject("CarryFlock" + std::to_string(index), &parent_);
  flock.SetActive(false);
  const Vec3 middle = Middle();
  const auto& sides = settings_.arriveSides;
  const auto between = [](float spread) { return Random::Range(-spread, spread); };
  for (int i = 0; i < settings_.count; ++i) {
    // Birds take the sides in turn: of five birds and two sides, 0, 2 and 4 come from the first.
    // Forward stands in for a side without length.
    const Vec3 side = sides.empty() ? Forward : Normalize(Flat(sides[static_cast<std::size_t>(i) % sides.size()]));
    const Vec3 from = LengthSquared(side) > 0 ? side : Forward;
    const float across = between(settings_.spawnSpread);
    const float height = Random::Range(settings_.spawnHeightMin, settings_.spawnHeightMax);
    const Vec3 start = middle + from * settings_.spawnDistance + Cross(Up, from) * across + Up * height;
    SceneObject& bird = Instantiate(*settings_.birdPrefab, start, LookRotation(-from), &flock);
    bird.SetName(settings_.birdPrefab->Name() + "_Carry" + std::to_string(i));
    bird.SetLocalScale(bird.LocalScale() * settings_.birdScale);
    FlyingBird::KeepLooksOnly(bird);
    const Vec3 slot = BirdFlockCarryAway::SlotOffset(i, settings_.count, settings_.slotRadius, settings_.slotHeightMin,
                                                     settings_.slotHeightMax);
    const float launchAt = Time::Now() + Random::Range(0.0f, settings_.arriveDelaySpread);
    const float bobPhase = Random::Range(0.0f, 2 * Pi), yaw = between(settings_.headingJitterDeg);
    birds_.push_back({&bird, slot, launchAt, bobPhase, yaw, between(settings_.headingJitterDeg) * 0.5f});
  }
  flock.SetActive(true);
  for (const Bird& bird : birds_) settings_.TakeWing(*bird.body);
  settings_.BeHeard();
}

void CarryFlock::Enter(Phase phase) {
  phase_ = phase;
  since_ = Time::Now();
}

bool CarryFlock::HasCatch() const { return target_ && target_->IsActiveAndEnabled(); }

Bola::BindCluster* CarryFlock::Bundle() const { return Bola::BindClusterRegistry::TryGetBoundCluster(target_.get()); }

// Takes the first there is: the hold, the last known middle if he is gone, his bundle's centre of
// mass, his torso's, a point 1.1 m above him. What it finds while he exists is kept for later,
// hence the mutable field.
Vec3 CarryFlock::Middle() const {
  constexpr float chest = 1.1f;  // m, of somebody without a body
  if (hold_) return hold_->Owner().Position();
  if (!target_) return lastMiddle_;
  const Rigidbody* torso = KnockDown::PartBodyOf(target_.get(), RagdollPartId::Torso);
  lastMiddle_ = torso ? torso->WorldCenterOfMass() : target_->Owner().Position() + Up * chest;
  if (const auto* bundle = Bundle()) lastMiddle_ = bundle->TryGetBundleCenterOfMass().value_or(lastMiddle_);
  return lastMiddle_;
}

void CarryFlock::OnFrame() {
  const float elapsed = Time::Now() - since_;
  switch (phase_) {
    case Phase::Arriving:
      return HasCatch() ? Arrive() : Leave();
    case Phase::Swarming:
      if (!HasCatch()) return Leave();
      for (Bird& bird : birds_) Hover(bird, Middle());
      if (elapsed < settings_.swarmSeconds || target_->IsBeingWound()) return;
      // Leave must come first: it sets path_ from the middle, and Grab then overwrites that with
      // the point it holds. If Grab finds nothing to take, the phase is Leaving all the same and
      // the birds go without him.
      Leave();
      return Grab();
    case Phase::Leaving:
      return FlyAway();
    default:
      return;
  }
}

// With empty claws it isn't busy once it leaves. With a catch and a liftSeconds of 2 it still is
// at 1.9 s, but not at 2.
bool CarryFlock::IsBusy() const {
  return phase_ == Phase::Arriving || phase_ == Phase::Swarming ||
         (holding_ && phase_ == Phase::Leaving && Time::Now() - since_ < settings_.liftSeconds);
}

// ---- They come -------------------------------------------------------------------------------------------

void CarryFlock::Arrive() {
  const Vec3 middle = Middle();
  bool waits = false;
  // Joined with |= and not ||, which would stop moving the rest after the first bird that waits.
  for (Bird& bird : birds_) waits |= Approach(bird, middle);
  if (waits && Time::Now() - since_ < settings_.maxArriveSeconds) return;
  // After maxArriveSeconds the stragglers count as arrived too, and Hover draws them in from
  // wherever they are.
  for (Bird& bird : birds_) bird.arrived = true;
  Enter(Phase::Swarming);
}

bool CarryFlock::Approach(Bird& bird, Vec3 middle) const {
  constexpr float near = 0.12f, turn = 720;  // m, degrees/s
  if (bird.arrived) return Hover(bird, middle), false;
  if (Time::Now() < bird.launchAt) return true;
  const Vec3 way = middle + bird.slot - bird.body->Position();
  const float step = settings_.arriveSpeed * Time::Delta();
  // The larger of one frame's step and 12 cm ends the approach, so that no bird jumps past its
  // slot: at 10 m/s and 0.02 s that is 0.2 m.
  bird.arrived = Length(way) <= std::max(step, near);
  if (bird.arrived) return false;
  bird.body->SetPosition(bird.body->Position() + Normalize(way) * step);
  FlyingBird::Turn(*bird.body, way, turn * Time::Delta());
  return true;
}

// ---- They flutter round it -------------------------------------------------------------------------------

Vec3 CarryFlock::Place(const Bird& bird, Vec3 middle) const {
  const float bob = std::sin(bird.bobPhase + settings_.bobHz * 2 * Pi * Time::Now());
  return middle + bird.slot + Up * (settings_.bobAmplitude * bob);
}

void CarryFlock::Hover(Bird& bird, Vec3 middle) const {
  constexpr float follow = 10, turn = 360, restless = 3;  // 1/s, degrees/s, times its jitter
  const Vec3 at = bird.body->Position();
  // The share of the gap closed follows from the time passed, so the pace doesn't depend on the
  // frame rate: for 0.02 s it is 1 − e^−0.2, about 0.18.
  bird.body->SetPosition(Lerp(at, Place(bird, middle), 1 - std::exp(-follow * Time::Delta())));
  const Vec3 inward = Flat(middle - bird.body->Position());
  if (LengthSquared(inward) > 1e-4f)
    FlyingBird::Turn(*bird.body, AngleAxis(restless * bird.jitterYaw, Up) * inward, turn * Time::Delta());
}

// ---- They lift it and fly away ---------------------------------------------------------------------------

void CarryFlock::Leave() {
  settings_.BeHeard();
  path_ = Middle();
  Enter(Phase::Leaving);
}

// A bundle is carried by what joins it: by one torso the others would hang far below.
void CarryFlock::Grab() {
  Bola::BindCluster* bundle = Bundle();
  if (bundle && bundle->HasPillar()) return;
  // Somebody frozen is taken singly even out of a bundle, for then Load looks to the ice's body.
  if (bundle && !Bola::IceCrystalPresenter::TryGetForOwner(&target_->Owner())) {
    if (bundle->IsCarried()) return;  // by another flock
    hold_ = bundle->BeginRigidCarry();
    holding_ = static_cast<bool>(hold_);
    if (hold_) path_ = hold_->Position();
    return;
  }
  constexpr float start = 0.5f;  // m/s
  KnockDown::ToppleBound(target_.get(), Up * start);
  Rigidbody* load = Load();
  if (!load) return;
  path_ = load->WorldCenterOfMass();  // no matter where his bundle's middle is
  auto& claws = *new SceneObject("CarryFlock_Hold", &parent_);
  claws.SetPosition(path_);
  hold_ = &claws.Add<Rigidbody>();
  hold_->SetKinematic(true);
  auto& joint = load->Owner().Add<ConfigurableJoint>();
  joint.linearX = joint.linearY = joint.linearZ = JointMotion::Locked;
  joint.SetConnected(hold_.get());
  // Both anchors mean the same point, as the claws were put at the load's centre of mass. So the
  // joint starts without a gap to close and doesn't jerk him.
  joint.SetAnchor(load->CenterOfMass());
  joint.SetConnectedAnchor(Zero);
  holding_ = true;
}

// His torso, or the ice that he is frozen in.
Rigidbody* CarryFlock::Load() const {
  const auto* ice = Bola::IceCrystalPresenter::TryGetForOwner(&target_->Owner());
  Rigidbody* load = ice ? ice->Body() : KnockDown::PartBodyOf(target_.get(), RagdollPartId::Torso);
  return load && !load->IsKinematic() ? load : nullptr;
}

void CarryFlock::OnPhysicsStep() {
  if (phase_ != Phase::Leaving) return;
  const float elapsed = Time::Now() - since_;
  if (elapsed >= settings_.leaveSeconds) return Enter(Phase::Gone);
  const float speed = BirdFlockCarryAway::LeaveSpeed(elapsed, settings_.leaveAccelSeconds, settings_.leaveSpeed);
  // Moves on without a hold too, as the birds then follow path_. The sway is added to the target
  // alone, so it doesn't build up in the path.
  path_ += BirdFlockCarryAway::LeaveDirection(elapsed, settings_.liftSeconds, settings_.exitDirection) * speed *
           Time::Step();
  if (hold_) hold_->MoveTo(path_ + Sway(elapsed, speed));
}

// Scaled by speed, so that the swaying grows as the flight gathers pace: at 3 of 6 m/s it has half
// its amplitude. The 0.1 keeps a leaveSpeed of 0 from dividing by zero.
Vec3 CarryFlock::Sway(float seconds, float speed) const {
  const Vec3 across = DirectionOr(Cross(Up, Flat(settings_.exitDirection)), Right);
  return across * (std::sin(seconds * settings_.swayHz * 2 * Pi) * settings_.swayAmplitude *
                   Clamp01(speed / std::max(settings_.leaveSpeed, 0.1f)));
}

void CarryFlock::FlyAway() const {
  constexpr float follow = 12;  // 1/s
  const float elapsed = Time::Now() - since_;
  const Vec3 middle = hold_ ? hold_->Owner().Position() : path_;
  const Vec3 way = settings_.exitDirection, level = DirectionOr(Flat(way), Forward);
  // The climb is capped at the length of the level part, so at 45 degrees: an exit of (0, 3, 1)
  // gives a heading of (0, 1, 1).
  const Vec3 heading = level * Length(Flat(way)) + Up * std::min(way.y, Length(Flat(way)));  // never stands on its tail
  for (const Bird& bird : birds_) {
    SceneObject& body = *bird.body;
    body.SetPosition(Lerp(body.Position(), Place(bird, middle), 1 - std::exp(-follow * Time::Delta())));
    if (elapsed < settings_.liftSeconds * 0.5f) continue;
    const Quat turned = LookRotation(heading) * Euler(bird.jitterPitch, bird.jitterYaw, 0);
    body.SetRotation(RotateTowards(body.Rotation(), turned, settings_.headingTurnDegPerSec * Time::Delta()));
  }
}

}  // namespace Doduva
