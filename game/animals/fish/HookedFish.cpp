/*
 * Takes a fish on an angler's line from its idle circle to the end of its catch. While he is free
 * the body is kinematic and is moved along the circle, or floats up after a shock. His bound event
 * makes it dynamic: a small one is reeled in and landed here, a heavy one is left to HeavyCatch.
 * Both go through Advance to change phase; Escape alone sets it back to Swimming. Along the way
 * the gate that the level waits for is closed and opened again.
 */
#include "game/animals/fish/HookedFish.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/animals/fish/FishSchool.h"
#include "game/gimmicks/GimmickVehicleKit.h"

namespace Doduva {

COMPONENT(HookedFish);

namespace {
constexpr float SmallGateTimeout = 4;  // s
constexpr float HomeSpeed = 1.5f;      // m/s, back to its circle
}  // namespace

// By default a heavy one gets 3 + 1.2 + 3 = 7.2 s.
float HookedFish::GateTimeoutSeconds() const {
  return kind == FishKind::Small
             ? SmallGateTimeout
             : FishingMath::HeavyGateTimeout(pullOutBudgetSeconds, dragShowSeconds, gateTimeoutSlack);
}

// ---- Set-up ------------------------------------------------------------------------------------

void HookedFish::ConfigureFisherman(Bola::RagdollBindable* bindable, FlopMotion* flop, SceneObject* rodTip) {
  // OnEnable listens to the fisherman known by then and OnStart ties the line to the tip, so this
  // has to be called before both. A null flop leaves the one already set.
  fisherman = bindable;
  if (flop) fishermanFlop = flop;
  pendingRodTip_ = rodTip;
}

void HookedFish::OnCreate() {
  body_ = Owner().Get<Rigidbody>();
  if (!line) line = Owner().Get<PhysicsRope>();
  animator_ = Owner().InChildren<Animator>();
  // The shore clamp and the heavy fish's lanes count on a level unit normal.
  shoreNormal = DirectionOr(Flat(shoreNormal), Forward);
  if (!fisherman) Log::Warning("[HookedFish] " + Owner().Name() + ": fisherman が未配線です", this);
}

void HookedFish::OnEnable() {
  if (fisherman) fisherman->BoundEvent().Add(this, &HookedFish::HandleFishermanBound);
}

void HookedFish::OnDisable() {
  if (fisherman) fisherman->BoundEvent().Remove(this);
}

void HookedFish::OnStart() {
  TieLine();
  BeginCircle(body_->Position());
  // How far the mouth lies ahead of the body, measured in its own space; PullOut stops short by
  // this much.
  if (line && line->endB.HasPin()) mouthForward_ = Owner().PointToLocal(line->endB.PinWorld()).z;
  if (fisherman) GimmickVehicleKit::PassThrough(Owner(), fisherman->Owner());
  SetSwims(true);
}

void HookedFish::TieLine() {
  if (!line) return;
  if (!pendingRodTip_) {
    if (!line->endA.HasPin())
      Log::Error("[HookedFish] " + Owner().Name() + ": 糸の竿先側が未配線です（FishermanSpawner が動いていない可能性）",
                 this);
    return;
  }
  line->Attach(RopeEndId::A, pendingRodTip_.get());
  TakeInSlack();
  // Replaces the set length, so that a fully reeled line just spans from the tip to the landing
  // spot.
  if (landingSpot) reelToLength = Distance(pendingRodTip_->Position(), landingSpot->Position());
}

// A small one starts on its circle, a heavy one swims there.
void HookedFish::BeginCircle(Vec3 at) {
  basePosition_ = at;
  if (kind == FishKind::Small) {
    // At this azimuth the circle's point is its centre less the radius along z, which is exactly
    // where the fish is, so it starts without a jump.
    azimuth_ = -Pi / 2;
    circleCenter_ = at + Forward * smallSwimRadius;
    return;
  }
  circleCenter_ = swimCenter ? swimCenter->Position() : at;
  // Its bearing from the centre, so it joins the circle on the side it is already on.
  azimuth_ = std::atan2(at.z - circleCenter_.z, at.x - circleCenter_.x);
}

void HookedFish::SetSwims(bool swims) {
  if (animator_) animator_->SetBool("isSwimming", swims);
}

void HookedFish::SetAttacks(bool attacks) {
  if (animator_) animator_->SetBool("isAttacking", attacks);
}

// ---- Before the catch --------------------------------------------------------------------------

void HookedFish::OnPhysicsStep() {
  using enum HookedFishPhase;
  const float dt = Time::Delta();
  phaseTimer_ += dt;
  // Counts down inside the condition, so it opens the gate once, on the step that crosses zero.
  if (gateCountdown_ > 0 && (gateCountdown_ -= dt) <= 0) OpenGate();
  // Comes before the phases, so neither reeling nor dragging goes on with a line that has come off
  // the rod.
  if (HasLostItsAngler()) return Escape();
  switch (phase_) {
    case Swimming:
      return shockFloat_ ? FloatBellyUp(dt) : Swim(dt);
    case Reeling:
      return Reel(dt);
    case Landed:
      // Counted from the catch: with 3 s of show and a landing after 2 s, the gate opens 1 s
      // later.
      if (phaseTimer_ >= smallShowSeconds) OpenGate();
      return;
    default:
      return heavy_.Step(dt);
  }
}

void HookedFish::Face(Vec3 direction, float degPerSec, float dt) {
  body_->TurnTo(RotateTowards(body_->Rotation(), LookRotation(direction), degPerSec * dt));
}

void HookedFish::Swim(float dt) {
  const bool heavy = kind == FishKind::Heavy;
  // A heavy one keeps at least 0.1 m, as the speed is divided by the radius. A small one with next
  // to none stays in place and bobs.
  const float radius = heavy ? std::max(idleCircleRadius, 0.1f) : smallSwimRadius;
  Vec3 target = basePosition_;
  if (radius > 0.01f) {
    azimuth_ += (heavy ? idleSwimSpeed : smallSwimSpeed) / radius * dt;
    target = FishingMath::CircleSwimPoint(circleCenter_, radius, azimuth_, heavy ? idleSwimY : basePosition_.y);
    Face(FishingMath::CircleSwimTangent(azimuth_, false), turnDegPerSec, dt);
  }
  bobTime_ += dt;
  if (!heavy) target.y += FishingMath::BobOffsetY(bobTime_, bobAmplitude, bobFrequency);
  // After the bobbing, which could otherwise lift it through the surface clearance.
  target = FishingMath::ClampSwimPoint(target, shoreNormal, shoreDistance, swimShoreClearance, waterSurfaceY,
                                       swimSurfaceClearance, waterFloorY, swimFloorClearance);
  // The limited step turns a far goal, as after an escape, into a swim back.
  body_->MoveTo(MoveTowards(body_->Position(), target, HomeSpeed * dt));
  TakeInSlack();
}

// Fits the line to the present distance with 15% to spare, 2.3 m for 2 m, so it hangs loose and
// doesn't tug at the fish.
void HookedFish::TakeInSlack() {
  if (line && line->endA.HasPin() && line->endB.HasPin())
    line->SetRestLength(FishingMath::RestLengthFor(Distance(line->endA.PinWorld(), line->endB.PinWorld())));
}

// The fish has to be in the water, not its angler: he is reached through the line.
Bola::RagdollBindable* HookedFish::ConductedBody(const Bounds& water) {
  return IsActiveAndEnabled() && water.Contains(Owner().Position()) ? fisherman.get() : nullptr;
}

// Takes effect once, and just before the catch; further shocks don't restart the rise.
void HookedFish::OnWaterShock(const Bounds& water) {
  if (shockFloat_ || !IsActiveAndEnabled() || phase_ != HookedFishPhase::Swimming ||
      !water.Contains(Owner().Position()))
    return;
  shockFloat_ = true;
  shockTimer_ = 0;
  // The rise and the roll both start from this pose. Turning the current rotation over on each
  // step would never come to rest.
  shockFrom_ = {body_->Position(), body_->Rotation()};
  SetSwims(false);
}

void HookedFish::FloatBellyUp(float dt) {
  shockTimer_ += dt;
  const float t = shockRiseSeconds > 0 ? Clamp01(shockTimer_ / shockRiseSeconds) : 1;
  Vec3 at = shockFrom_.position;
  // The bobbing fades in with t, so the float starts without a jump.
  at.y = FishingMath::ShockFloatY(at.y, waterSurfaceY, shockSurfaceClearance, t) +
         t * FishingMath::BobOffsetY(shockTimer_, bobAmplitude * 0.5f, bobFrequency * 0.6f);
  body_->MoveTo(
      at, RotateTowards(body_->Rotation(), FishingMath::BellyUpRotation(shockFrom_.rotation), shockRollDegPerSec * dt));
}

// ---- The catch ---------------------------------------------------------------------------------

bool HookedFish::Advance(FishingMath::PhaseSignals signals) {
  // Nothing calls this before the angler is bound, so callers pass just what their phase waits
  // for.
  signals.FishermanBound = true;
  const HookedFishPhase next = FishingMath::NextPhase(phase_, kind, signals);
  if (std::exchange(phase_, next) == next) return false;
  if (kind == FishKind::Heavy) phaseTimer_ = 0;  // a small one's show counts from the catch
  return true;
}

void HookedFish::HandleFishermanBound(Bola::IBindable&) {
  // An escaped fish is Swimming again and would be caught a second time. If it is already caught,
  // Advance finds no signal and returns false.
  if (escaped_ || !Advance({})) return;
  gateOpen_ = false;
  shockFloat_ = false;
  phaseTimer_ = 0;
  // A kinematic body takes no velocity, so this precedes the pop and the heavy fish's start.
  body_->SetKinematic(false);
  if (kind == FishKind::Heavy) return heavy_.Begin();

  body_->SetUseGravity(true);
  body_->SetVelocity(Up * popUpSpeed);
  if (!line) return;
  reelFrom_ = line->RestLength();
  // The loose line is longer than the gap. Starting from the gap makes reeling pull at once rather
  // than take in slack first.
  if (line->endA.HasPin()) reelFrom_ = std::min(reelFrom_, Distance(body_->Position(), line->endA.PinWorld()));
}

// Who is frozen or tied to a pillar lets go of his line.
bool HookedFish::HasLostItsAngler() const {
  using enum HookedFishPhase;
  // From the dive on a heavy fish swims down without needing the line, so losing it no longer
  // counts.
  return (phase_ == Reeling || phase_ == PullOut || phase_ == DragSurface) && line && !line->endA.HasPin();
}

// Opens the gate, as there is no catch left to wait for, and makes the body kinematic again for
// Swim. A small one returns to its old circle, a heavy one begins from where it is.
void HookedFish::Escape() {
  escaped_ = true;
  phase_ = HookedFishPhase::Swimming;
  OpenGate();
  body_->SetKinematic(true);
  SetAttacks(false);
  SetSwims(true);
  if (kind == FishKind::Heavy) BeginCircle(body_->Position());
}

void HookedFish::Reel(float dt) {
  if (line) {
    const float t = reelSeconds > 0 ? phaseTimer_ / reelSeconds : 1;
    line->SetRestLength(FishingMath::ReelLength(t, reelFrom_, reelToLength));
  }
  Vec3 velocity = body_->Velocity();
  const Vec3 at = body_->Position();
  // The push up lasts until a little above the surface, while the pull to the spot begins at the
  // surface, so it comes out of the water before it is drawn to land.
  if (at.y < waterSurfaceY + breachClearance) velocity += Up * (breachAccel * dt);
  if (landingSpot && at.y >= waterSurfaceY)
    velocity += FishingMath::LandingSteerDirection(at, landingSpot->Position(), landingReachRadius * 0.5f) *
                (landingAccel * dt);
  body_->SetVelocity(maxReelSpeed > 0 ? ClampLength(velocity, maxReelSpeed) : velocity);
  if (Advance({.ReelDone = IsReeledIn()})) Land();
}

// Takes at least reelSeconds and at most detachTimeout more, so a fish that is stuck gets landed
// too. Without a landing spot, nearness to the rod tip decides.
bool HookedFish::IsReeledIn() const {
  if (phaseTimer_ < reelSeconds) return false;
  if (phaseTimer_ >= reelSeconds + detachTimeout) return true;
  const Vec3 at = body_->Position();
  if (landingSpot) return FishingMath::HorizontalDistance(at, landingSpot->Position()) <= landingReachRadius;
  return line && line->endA.HasPin() && Distance(at, line->endA.PinWorld()) <= detachDistance;
}

void HookedFish::Land() {
  body_->SetVelocity(body_->Velocity() * detachVelocityKeep);
  body_->SetAngularVelocity(Zero);
  body_->SetDamping(landedDamping);
  body_->SetAngularDamping(landedAngularDamping);
  // Lets go at the fish's end; the rod keeps its own.
  if (line) line->DetachEnd(RopeEndId::B);
  // After the slowing, as Begin takes the present place for its anchor.
  if (fishFlop) fishFlop->Begin();
  if (fishermanFlop) fishermanFlop->Begin();
  if (auto* school = Owner().Get<FishSchool>())
    school->ReleaseOnLanded(landingSpot ? landingSpot->Position() : Owner().Position(),
                            fisherman ? &fisherman->Owner() : nullptr);
}

}  // namespace Doduva
