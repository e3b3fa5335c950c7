/*
 * Swims a heavy fish out to sea with its angler in tow. HookedFish calls Begin once when he is
 * bound and Step on the physics steps after that. Step drives the fish as its phase demands,
 * measures the angler's hips, hands the findings to Advance and does what a newly entered phase
 * needs. Phase and settings belong to the fish; kept here are the way along the lane, the heading
 * and the time under water.
 */
#include "game/animals/fish/HeavyCatch.h"

#include "game/animals/fish/HookedFish.h"
#include "game/gimmicks/DragDustEmitter.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/RagdollRopeTension.h"
#include "game/gimmicks/water/RagdollSurfaceFloat.h"
#include "game/levels/InLevel.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

namespace {
constexpr float DragLead = 0.7f, DiveLead = 2.5f;  // m along the lane that it heads for
constexpr float DiveFloorClearance = 0.4f;         // m
}  // namespace

// Looked up afresh at each call, so it follows changes in the bundle. Empty without an angler.
std::vector<Bola::RagdollBindable*> HeavyCatch::Dragged() const {
  Bola::RagdollBindable* angler = fish_.fisherman.get();
  if (!angler) return {};
  const auto* bundle = Bola::BindClusterRegistry::TryGetBoundCluster(angler);
  return bundle ? bundle->People() : std::vector{angler};
}

Vec3 HeavyCatch::Hips() const { return GimmickRagdoll::BodyPoint(fish_.fisherman.get()); }
// Unit length, as the fish levels and normalizes its normal. With the sea toward +z it points to
// -x.
Vec3 HeavyCatch::AlongShore() const { return Cross(fish_.shoreNormal, Up); }
Vec3 HeavyCatch::LaneCenter() const {
  Vec3 center =
      fish_.CircleCenter() + fish_.shoreNormal * fish_.dragLaneOffshore + AlongShore() * fish_.dragLaneAlongBias;
  center.y = fish_.idleSwimY;
  return center;
}

void HeavyCatch::Begin() {
  Bola::RagdollBindable& angler = *fish_.fisherman;
  for (auto* person : Dragged()) person->SuppressStandingSupport();
  tension_ = angler.Owner().Get<RagdollRopeTension>();
  for (const auto& other : InLevel::All<HookedFish>(fish_, Search::Active)) {
    if (other.get() == &fish_) continue;
    GimmickVehicleKit::PassThrough(other->Owner(), fish_.Owner());
    GimmickVehicleKit::PassThrough(other->Owner(), angler.Owner());
  }
  // Velocity and facing are steered from here on; gravity would drag the fish off its depth and
  // contacts would twist it.
  fish_.Body().SetUseGravity(false);
  fish_.Body().SetLockRotation(true);
  fish_.SetAttacks(true);
  TightenLine();
}

void HeavyCatch::TightenLine() {
  PhysicsRope* line = fish_.line.get();
  if (!line) return;
  if (fish_.dragRestLength > 0) line->SetRestLength(fish_.dragRestLength);
  if (fish_.dragTensionAccel > 0) line->endA.maxTensionAccel = fish_.dragTensionAccel;
}

// ---- How it swims ------------------------------------------------------------------------------

void HeavyCatch::Accelerate(Vec3 velocity, float dt) {
  // Moves the velocity by a limited step, 0.12 m/s at 6 m/s² and 0.02 s, so what the line and
  // collisions did to it isn't wiped out at once.
  fish_.Body().SetVelocity(MoveTowards(fish_.Body().Velocity(), velocity, fish_.pullAccel * dt));
}

namespace {
// Turns about the axis to the heading's side, such that positive degrees point the nose down, as
// DivePitchDeg counts them.
Vec3 Pitched(Vec3 heading, float diveDeg) { return AngleAxis(diveDeg, Cross(Up, heading)) * heading; }
}  // namespace

void HeavyCatch::Drive(Vec3 to, float speed, float ease, float dt) {
  const Vec3 at = fish_.Body().Position(), way = Flat(to - at);
  // Right above or below the goal there is no level way to normalize, so it goes on the way it
  // faces.
  const Vec3 heading = Length(way) > 0.01f ? Normalize(way) : DirectionOr(Flat(fish_.Owner().Forward()), Forward);
  const Vec3 direction = Pitched(heading, FishingMath::DivePitchDeg(at.y, to.y, speed, fish_.maxDivePitchDeg));
  // Within the ease distance speed falls with the way left: 0.4 m of 0.8 m leaves half. Zero means
  // full speed throughout.
  if (ease > 0) speed *= Clamp01(Length(way) / ease);
  Accelerate(direction * speed, dt);
  // Faces the way it really moves, which the line may have bent. At a standstill there is no
  // direction to look in.
  if (Length(fish_.Body().Velocity()) > 0.01f) fish_.Face(fish_.Body().Velocity(), fish_.turnDegPerSec, dt);
}

void HeavyCatch::PullOut(float dt) {
  // The body stops short by the length to its mouth, so that the mouth comes to pullOutDistance
  // when it faces the sea.
  Vec3 to = fish_.CircleCenter() + fish_.shoreNormal * (fish_.pullOutDistance - fish_.MouthForward());
  to.y = fish_.idleSwimY;
  Drive(to, fish_.pullSwimSpeed, fish_.pullOutEaseDistance, dt);
}

void HeavyCatch::DragAlong(float dt) {
  const Vec3 lane = FishingMath::EscapeLaneDir(AlongShore(), fish_.shoreNormal, fish_.dragLaneOffshoreDrift);
  const Vec3 at = fish_.Body().Position();
  // Grows with the way really swum, so the goal doesn't run ahead while the line holds the fish
  // back.
  arc_ += Length(Flat(fish_.Body().Velocity())) * dt;
  const Vec3 to = FishingMath::EscapeLaneWeavePoint(LaneCenter(), lane, arc_ + DragLead, fish_.dragWeaveAmplitude,
                                                    fish_.dragWeaveWavelength, weaveFrom_);
  const auto [heading, angle] = FishingMath::SteerHeading(heading_, to - at, fish_.dragSteerDegPerSec, dt);
  heading_ = heading;
  // The angle is the one before this step's turn: 45° off with a scale of 0.5 leaves three
  // quarters of the speed.
  const float speed = fish_.dragSwimSpeed * FishingMath::TurnSpeedScale(angle, fish_.dragTurnSpeedScale);
  Accelerate(Pitched(heading_, FishingMath::DivePitchDeg(at.y, fish_.idleSwimY, speed, fish_.maxDivePitchDeg)) * speed,
             dt);
  fish_.Face(heading_, fish_.dragSteerDegPerSec, dt);
}

// Projects the fish onto the lane anew on each step, so the goal stays 2.5 m ahead and is never
// reached. That is why Drive gets no ease.
void HeavyCatch::Dive(float dt, float speed) {
  const Vec3 lane = FishingMath::EscapeLaneDir(AlongShore(), fish_.shoreNormal, fish_.escapeDiveOffshoreDrift);
  const float arc = FishingMath::EscapeLaneArc(fish_.Body().Position(), LaneCenter(), lane);
  Vec3 to = FishingMath::EscapeLanePoint(LaneCenter(), lane, arc + DiveLead);
  to.y = fish_.waterFloorY + DiveFloorClearance;
  Drive(to, speed, 0, dt);
}

// ---- What becomes of the angler ----------------------------------------------------------------

void HeavyCatch::Step(float dt) {
  using enum HookedFishPhase;
  const HookedFishPhase phase = fish_.Phase();
  // The enumerator of the same name hides the method here, hence this->.
  if (phase == PullOut) this->PullOut(dt);
  if (phase == DragSurface) DragAlong(dt);
  if (phase == DiveDown) Dive(dt, fish_.pullSwimSpeed);
  if (phase == Submerged) Dive(dt, fish_.pullSwimSpeed * fish_.submergedSpeedScale);

  const Vec3 hips = Hips();
  const bool pastShore = FishingMath::IsPastShore(hips, fish_.shoreNormal, fish_.shoreDistance, fish_.shoreMargin);
  // Set again on each step, so it also follows him back over the shoreline.
  if (tension_) tension_->SetSuppressDownwardPull(!pastShore);
  // Advance restarts the phase clock for a heavy fish, so the drag's seconds count from its own
  // start.
  if (fish_.Advance({.PastShore = pastShore,
                     .DragDone = fish_.PhaseSeconds() >= fish_.surfaceDragSeconds,
                     .Submerged = FishingMath::IsSubmerged(hips.y, fish_.waterSurfaceY, fish_.submergeDepth)})) {
    // Phase() is read again because Advance has just changed it; this block runs once for each
    // phase entered.
    if (fish_.Phase() == DragSurface) BeginSurfaceDrag();
    if (fish_.Phase() == DiveDown) SetFloating(false);
    if (fish_.Phase() == Submerged) {
      for (auto* person : Dragged()) person->SuppressBoundBodyMotion(true, false);
      fish_.SetAttacks(false);
    }
  }
  if (fish_.Phase() == Submerged) Sink(dt);
}

void HeavyCatch::BeginSurfaceDrag() {
  const Vec3 lane = FishingMath::EscapeLaneDir(AlongShore(), fish_.shoreNormal, fish_.dragLaneOffshoreDrift);
  for (auto* person : Dragged()) person->SuppressBoundBodyMotion(false, true);
  // Has to come before SetFloating, which switches the splashes on.
  BeginSplashes();
  SetFloating(true);
  // The weave starts where the fish is on the lane; equal values make its sine start near zero, so
  // the goal doesn't jump sideways.
  arc_ = weaveFrom_ = FishingMath::EscapeLaneArc(fish_.Body().Position(), LaneCenter(), lane);
  heading_ = DirectionOr(Flat(fish_.Owner().Forward()), lane);
  // By default 1.2 s into a drag of 6 s, so the level goes on while he is still being towed.
  fish_.OpenGateAfter(fish_.dragShowSeconds);
}

void HeavyCatch::BeginSplashes() {
  if (!fish_.dragSplashPrefab) return;
  Bola::RagdollBindable& angler = *fish_.fisherman;
  Rigidbody* hips = GimmickRagdoll::HipsOf(&angler);
  splashes_ = &angler.Owner().GetOrAdd<DragDustEmitter>();
  splashes_->ConfigureWaterSplash(hips ? &hips->Owner() : nullptr, fish_.dragSplashPrefab.get(), fish_.waterSurfaceY,
                                  fish_.shoreNormal, fish_.shoreDistance, 0.32f, 0.16f, 1.2f, 0.5f);
}

void HeavyCatch::SetFloating(bool floating) const {
  if (splashes_) splashes_->SetEnabled(floating);
  // Switches the whole bundle, adding a float where a person has none yet.
  for (auto* person : Dragged()) {
    auto& buoy = person->Owner().GetOrAdd<RagdollSurfaceFloat>();
    buoy.Configure(fish_.waterSurfaceY, fish_.shoreNormal, fish_.shoreDistance);
    if (floating)
      buoy.Begin();
    else
      buoy.Stop();
  }
}

// A line that went on pulling would tow him through the sea for ever.
void HeavyCatch::Sink(float dt) {
  // Runs from the step that enters Submerged. By default the line stops pulling after 0.5 s and
  // the gate opens after 1 s.
  submergedTimer_ += dt;
  if (submergedTimer_ >= fish_.submergedShowSeconds) fish_.OpenGate();
  if (fish_.line && submergedTimer_ >= fish_.submergedTensionOffDelay) fish_.line->endA.maxTensionAccel = 0;
}

}  // namespace Doduva
