/*
 * Drives the water and pushes on what floats in it. Strength() multiplies the surge, the wind
 * boost and the outside scale, and is 0 while the water is off or frozen; VelocityAt follows it at
 * once, the funnel with some delay. A frame moves on only the pattern or the funnel. A physics
 * step renews the lists of bodies when that is due, carries the props, puts bound and swept people
 * into floating_ and then carries those. Props and ragdoll parts both go through Carry, so one set
 * of buoyancy and drag rules holds for them.
 */
#include "game/gimmicks/water/WaterCurrent.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/gimmicks/water/FreezableWater.h"
#include "game/gimmicks/water/SurfaceFloatMath.h"
#include "game/gimmicks/water/WaterGeyserVolume.h"
#include "game/gimmicks/water/WaterSparks.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(WaterCurrent);

namespace {
// Inside the box as seen from above, and in height from 0.3 m under its bottom to the given margin
// over its top, so that a body that bobs is not let go at once.
bool Touches(const Bounds& water, Vec3 point, float above) {
  constexpr float below = 0.3f;  // m
  return WaterSparks::IsAbove(water, point) && point.y >= water.Min().y - below && point.y <= water.Max().y + above;
}

// Ice is so tall that its middle would be dry: it floats with its lower end in the water.
Vec3 FloatPoint(const Rigidbody& body) {
  constexpr float draught = 0.35f;  // m
  const auto* ice = body.Owner().Get<Bola::IceCrystalPresenter>();
  if (!ice || !ice->BodyCollider()) return body.WorldCenterOfMass();
  const Bounds crystal = ice->BodyCollider()->WorldBounds();
  // For a crystal 2 m tall extents.y is 1, so the point lies 0.65 m under its middle, which is
  // 0.35 m over its lower end.
  return crystal.center - Up * (crystal.extents.y - draught);
}
}  // namespace

void WaterCurrent::OnCreate() {
  active_ = startActive;
  externalScale_ = std::max(startExternalScale, 0.0f);
  freezable_ = Owner().Get<FreezableWater>();
  // Comes last, as Strength() reads the three fields set above. The funnel begins at its depth
  // instead of easing in from flat.
  funnelScale_ = std::min(Strength(), funnelMaxStrength);
}

void WaterCurrent::OnEnable() { Bola::ElementFieldHub::Register(this); }
void WaterCurrent::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

// ---- What drives it ----------------------------------------------------------------------------------

void WaterCurrent::SetExternalScale(float strength, float size) {
  externalScale_ = std::max(strength, 0.0f);
  externalSize_ = std::max(size, 0.05f);
  // Lets the next physics step look for bodies at once instead of waiting out the interval.
  nextSearchTime_ = 0;
}

// The water stays active when the surge has run out: its strength is 0 then, but buoyancy goes on.
// With 4 s it stands at 0.75 after 1 s. Another call begins anew.
void WaterCurrent::Surge(float seconds) {
  active_ = true;
  surgeStart_ = Time::Now();
  surgeSeconds_ = seconds;
  nextSearchTime_ = 0;
}

void WaterCurrent::TryBoost(Vec3 point, const Bola::BolaElementDefinition* element) {
  if (mode != CurrentMode::Vortex || !element || element->kind != Bola::BolaElementKind::Wind) return;
  if (WaterBody::ExpandUpward(Water().WorldBounds(), strikeVerticalMargin).Contains(point))
    boostUntil_ = Time::Now() + windBoostSeconds;
}

// ---- How it runs -------------------------------------------------------------------------------------

bool WaterCurrent::IsFrozen() const { return freezable_ && freezable_->IsFrozen(); }

float WaterCurrent::Strength() const {
  if (!active_ || IsFrozen()) return 0;
  const float surge = surgeStart_ < 0 ? 1 : WaterCurrentMath::SurgeDecay(Time::Now() - surgeStart_, surgeSeconds_);
  // Half way through a surge, with a boost of 2.2 and a scale of 1, this gives 0.5 * 2.2 * 1 =
  // 1.1.
  return surge * (Time::Now() < boostUntil_ ? windBoostMultiplier : 1) * externalScale_;
}

Vec3 WaterCurrent::VelocityAt(Vec3 point) const {
  const float strength = Strength();
  if (strength <= 0) return Zero;
  return strength *
         (mode == CurrentMode::Flow
              ? WaterCurrentMath::FlowVelocityAt(Water().WorldBounds(), point, flowDirection, flowSpeed, bankSlowdown)
              : WaterCurrentMath::VortexVelocityAt(VortexCenterWorld(), point, swirlSpeed, coreRadius * sizeNow_,
                                                   inflowSpeed, clockwise));
}

// A stream gets a depth of 0, for which DipAt is 0 everywhere, so callers work out the surface the
// same way in both modes.
WaterFunnel WaterCurrent::Funnel() const {
  return {VortexCenterWorld(), funnelCore * sizeNow_, funnelRadius * sizeNow_,
          mode == CurrentMode::Vortex ? funnelDepth * funnelScale_ : 0};
}

float WaterCurrent::SurfaceHeightAt(Vec3 point) const { return Water().SurfaceY() - Funnel().DipAt(point); }

void WaterCurrent::OnFrame() { mode == CurrentMode::Flow ? ShowFlow() : EaseFunnel(); }

void WaterCurrent::ShowFlow() {
  constexpr float round = 1000;  // m after which it begins anew, so that the picture stays exact
  if (!surfaceRenderer) return;
  // Adding up the way frame by frame, rather than multiplying speed by time, keeps the pattern
  // from jumping when the strength changes.
  flowPhase_ = Repeat(flowPhase_ + Strength() * flowSpeed * Time::Delta(), round);
  const Vec3 way = DirectionOr(Flat(flowDirection), -Forward);
  PropertyBlock block = surfaceRenderer->Block();
  block.SetFloat("_FlowPhase", flowPhase_);
  block.SetVector("_FlowDir", {way.x, way.z, 0, 0});
  surfaceRenderer->SetBlock(std::move(block));
}

void WaterCurrent::EaseFunnel() {
  const float step = std::max(funnelEase, 0.0f) * Time::Delta();
  // While the funnel is flat a new size can't be seen, so it is taken at once; otherwise it eases
  // like the depth. At 0.8 per second the depth needs 1.25 s from 0 to 1.
  sizeNow_ = funnelScale_ <= 1e-3f ? externalSize_ : MoveTowards(sizeNow_, externalSize_, step);
  funnelScale_ = MoveTowards(funnelScale_, std::min(Strength(), funnelMaxStrength), step);
}

// ---- What it carries ---------------------------------------------------------------------------------

void WaterCurrent::OnPhysicsStep() {
  constexpr float searchInterval = 0.5f;  // s
  if (!active_) return;
  if (Time::Now() >= nextSearchTime_) {
    nextSearchTime_ = Time::Now() + searchInterval;
    FindBodies();
  }
  // Frozen water gets here too, because Carry then holds things fast; only the sweeping is left
  // out. People are adopted before CarryPeople, so they float from the same step on.
  CarryProps();
  if (floatBoundBodies) AdoptBound();
  if (sweepStandingSpeed > 0 && !IsFrozen()) SweepStanding();
  CarryPeople();
}

void WaterCurrent::FindBodies() {
  people_ = InLevel::People(*this, Search::Active);
  props_ = InLevel::All<Rigidbody>(*this, Search::Active);
  // Parts of a ragdoll are left out, since CarryPeople pushes them; as props they would be carried
  // twice.
  std::erase_if(props_, [&](const auto& body) {
    return body->Mass() > maxPropMass || body->Owner().template InParents<ActiveRagdoll::ActiveRagdollController>();
  });
}

void WaterCurrent::CarryProps() {
  constexpr float above = 0.6f;  // m
  const Bounds box = Water().WorldBounds();
  const WaterFunnel funnel = Funnel();
  for (const auto& body : props_) {
    if (!body || body->IsKinematic()) continue;
    const Vec3 at = FloatPoint(*body);
    if (!Touches(box, at, above)) continue;
    const float wet = Carry(*body, at, Water().SurfaceY() - funnel.DipAt(at));
    // The cross product is the axis that turns the body's up toward the surface normal, and its
    // length is the sine of the angle between them: 30 degrees apart gives half of
    // surfaceAlignTorque when fully wet.
    if (wet > 0 && funnel.depth > 0)
      body->AddTorque(Cross(body->Rotation() * Up, funnel.NormalAt(at)) * (wet * surfaceAlignTorque),
                      Push::Acceleration);
  }
}

void WaterCurrent::AdoptBound() {
  for (const auto& person : people_) {
    if (!person || !person->IsBound() || std::find(floating_.begin(), floating_.end(), person) != floating_.end())
      continue;
    // Works over several steps: the first that finds him in the water notes the time, and one at
    // least boundFloatDelay later drops him. The note is erased before the drop, so if that fails
    // the wait begins again.
    if (const auto since = boundSince_.find(person); since != boundSince_.end()) {
      if (Time::Now() - since->second < boundFloatDelay) continue;
      boundSince_.erase(since);
      if (GimmickRagdoll::Drop(person.get())) AdoptBody(person.get());
      continue;
    }
    if (Water().Holds(*person)) boundSince_[person] = Time::Now();
  }
}

void WaterCurrent::AdoptBody(Person* person) {
  // Listed twice, somebody would get all forces twice in a step.
  if (person && std::find(floating_.begin(), floating_.end(), person) == floating_.end())
    floating_.emplace_back(person);
}

void WaterCurrent::SweepStanding() {
  const Bounds box = Water().WorldBounds();
  for (const auto& person : people_) {
    if (!person || swept_.contains(person) || !WaterGeyserVolume::ShouldLaunch(*person)) continue;
    const Vec3 foot = person->GetHitLine().base;
    if (!Touches(box, foot, 0)) continue;
    const Vec3 water = VelocityAt(foot);
    if (Length(water) < sweepStandingSpeed) continue;
    // Water at 2 m/s gives 1 m/s along with it and 1 m/s up with the default scale and speed.
    const Vec3 launch = water * std::max(sweepLaunchScale, 0.0f) + Up * std::max(sweepUpSpeed, 0.0f);
    if (!KnockDown::KnockOutStanding(person.get(), launch, -sweepSpinRadPerSec, sweepScream, sweepScreamVolume, this,
                                     "current"))
      continue;
    // Marked only after the knock-out worked, so a failed one is tried again in the next step, and
    // nobody is swept twice.
    swept_.insert(person);
    AdoptBody(person.get());
  }
}

void WaterCurrent::CarryPeople() {
  constexpr float above = 0.6f;  // m
  const Bounds box = Water().WorldBounds();
  const WaterFunnel funnel = Funnel();
  // Must come before the loop, which uses each person's controller unchecked.
  std::erase_if(floating_, [](const auto& person) { return !person || !person->controller; });
  for (const auto& person : floating_)
    for (const auto& part : person->controller->Parts()) {
      if (!part.body) continue;
      const Vec3 at = part.body->Position();
      if (Touches(box, at, above)) Carry(*part.body, at, Water().SurfaceY() - funnel.DipAt(at) + boundBodyLift);
    }
}

float WaterCurrent::Carry(Rigidbody& body, Vec3 at, float surfaceY) const {
  const Vec3 velocity = body.Velocity();
  if (buoyancy) {
    // At 9.81 m/s² and a stiffness of 85 this is 0.115 m. With a targetDepth of -0.02 the spring
    // then aims 0.135 m above surfaceY, and the weight brings the body down to 0.02 m above it.
    const float sag = stiffness > 0 ? Length(Physics::Gravity()) / stiffness : 0;  // the spring gives way by so much
    body.AddForce(Up * SurfaceFloatMath::BuoyancyAccel(at.y, surfaceY - targetDepth + sag, velocity.y, stiffness,
                                                       damping, maxAccel),
                  Push::Acceleration);
  }
  const float wet = SurfaceFloatMath::SubmersionFactor(at.y, surfaceY + surfaceContactHeight, dragFullDepth);
  if (wet <= 0) return 0;
  const bool isFrozen = IsFrozen();
  const Vec3 water = VelocityAt(at);
  // On ice VelocityAt is zero, so this becomes a plain brake at frozenHoldDrag. Flat leaves the
  // vertical speed to the buoyancy.
  Vec3 pull = Flat(water - velocity) * (isFrozen ? frozenHoldDrag : waterDrag);
  if (vortexHold > 0 && mode == CurrentMode::Vortex)
    pull += WaterCurrentMath::VortexHoldAccel(VortexCenterWorld(), at, water) * vortexHold;
  body.AddForce(pull * wet, Push::Acceleration);
  body.AddTorque(-body.AngularVelocity() * (wet * angularWaterDrag), Push::Acceleration);
  return wet;
}

}  // namespace Doduva
