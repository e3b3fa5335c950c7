/*
 * Runs one jet from the bind that starts it until its time is up or the level's completion folds
 * it early. OnFrame keeps the clocks, looks for targets at intervals and douses or ignites;
 * OnPhysicsStep drives the spouter and pushes others; OnLateFrame moves the effect to the mouth.
 * All three share targets_, the profile and the flags: folding_ is set only while jetting_ is, and
 * then only the recoil goes on. EndJet is the one way out, also on destruction or when a new bind
 * starts another jet.
 */
#include "game/elements/water/jet/RagdollWaterJetReaction.h"
#include "game/animals/eater/EatManFireDouse.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/elements/fire/ground/GroundFireSpots.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"
#include "game/elements/ground/FireGroundField.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/elements/water/WaterTuning.h"
#include "game/elements/water/jet/WaterJetMath.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/RollsOver.h"
#include "game/sound/SeManager.h"
#include "game/things/ThirstyPlant.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

COMPONENT(RagdollWaterJetReaction);

namespace {

constexpr float HalfBody = 0.5f;  // m

// Does nothing for somebody who has no burn reaction.
void PutOut(const Component& person) {
  if (auto* burn = person.Owner().Get<RagdollBurnReaction>()) burn->ExtinguishByWater(person.Owner().Position());
}

}  // namespace

bool RagdollWaterJetReaction::ResolveFireBreathOn(const Component* context) {
  return FeatureKeys::IsOnFor(LevelFeatureKeys::FireBreath, context);
}

// Without a context the answer is no, and the feature key isn't asked.
bool RagdollWaterJetReaction::WillBreathe(const BolaElementDefinition* element, const Component* context) {
  return context && MouthJetProfile::Of(element, ResolveFireBreathOn(context));
}

// ---- From the bind to the last drop --------------------------------------------------------------

void RagdollWaterJetReaction::OnElementBindReaction(const Element& element, Vec3) {
  const auto jet = MouthJetProfile::Of(element.get(), ResolveFireBreathOn(this));
  // The profile is tested first, so an element without a jet doesn't use up the event. If the
  // event isn't granted, a running jet goes on untouched.
  if (!jet || !TakeEvent()) return;
  // Has to come before the two assignments, since the old effect lingers by the old element's
  // time, and before recoil_ begins anew.
  EndJet();
  element_ = element;
  profile_ = *jet;
  if (profile_.PushesVictims()) PutOut(*this);
  BeginJet();
}

void RagdollWaterJetReaction::BeginJet() {
  jetting_ = true;
  jetElapsed_ = 0;
  // Passes the interval test in the first OnFrame, so targets_ is filled before anything is doused
  // or lit.
  scanElapsed_ = Infinity;  // looks round at once
  clearArm_ = JetClearNoWait::ResolveArm(this);
  // Time in an earlier jet doesn't count toward a capture by this one, and what that jet lit may
  // be lit again.
  exposure_.clear();
  ignited_.clear();
  // The effect below starts from the mouth's position and direction, so the mouth is aimed first.
  mouth_.Aim(*this, profile_.downTiltDeg);
  fx_.Begin(profile_, CurrentEvent(), mouth_.Origin(), mouth_.Direction());
  rampage_ = WaterRampage::TryBegin(element_, *this, CurrentEvent());
  if (rampage_) rampage_->Narrow(fx_.Effect());
  recoil_.Begin(*this, Owner().Get<RagdollBindable>(), profile_);
  face_.Show(Owner(), profile_.IgnitesVictims() ? ExpressionType::buchigire : ExpressionType::Shocked,
             profile_.duration, true);
}

// jetting_ stays set, so the physics step goes on driving the spouter through the tail. Nothing is
// pushed, doused or lit any more.
void RagdollWaterJetReaction::BeginFold() {
  folding_ = true;
  foldElapsed_ = 0;
  fx_.RunDry(JetClearNoWait::FoldTailSeconds);
  fx_.Silence(JetClearNoWait::FoldTailSeconds);
  targets_.Clear();
}

void RagdollWaterJetReaction::EndJet() {
  // Several paths lead here, and without a jet the rest is skipped. After a fold the effect has
  // already been let go, and its place isn't given back twice.
  if (!std::exchange(jetting_, false)) return;
  folding_ = false;
  fx_.RunDry(LingerSeconds());
  fx_.Silence();
  targets_.Clear();
  rampage_ = nullptr;
  recoil_.End();
  face_.End();
}

float RagdollWaterJetReaction::LingerSeconds() const { return element_ ? element_->smokeLingerSeconds : 1; }

// The jet's length plus 2 s, so a jet of 5 s gives 7; 0 if there has been no jet yet.
float RagdollWaterJetReaction::GateTimeoutSeconds() const {
  constexpr float margin = 2;  // s
  return element_ ? profile_.duration + margin : 0;
}

void RagdollWaterJetReaction::OnFrame() {
  constexpr float scanInterval = 0.15f;  // s
  if (!jetting_) return;
  const float dt = Time::Delta();
  const auto* level = Owner().InParents<Level>(Search::IncludeInactive);
  const bool isCompleted = level && level->CurrentState() == Level::State::Completed;
  if (!folding_ && JetClearNoWait::ShouldFold(clearArm_, jetting_, isCompleted)) BeginFold();
  if (folding_) {
    foldElapsed_ += dt;
    if (foldElapsed_ < JetClearNoWait::FoldTailSeconds) return;
    // PutDown before EndJet, here and below: EndJet calls recoil_.End, after which PutDown would
    // find nobody loose and leave out the hop and the turn.
    recoil_.PutDown();
    EndJet();
    return;
  }
  jetElapsed_ += dt;
  scanElapsed_ += dt;
  if (scanElapsed_ >= scanInterval) {
    scanElapsed_ = 0;
    // The bundle is the one that the recoil last saw, so those tied to the spouter are left out.
    targets_.Find(*this, recoil_.Cluster(), mouth_.Origin(), profile_.range);
    if (rampage_) rampage_->TryPlacePuddle();
  }
  if (profile_.IgnitesVictims())
    Ignite();
  else
    Douse();
  if (jetElapsed_ < profile_.duration) return;
  recoil_.PutDown();
  EndJet();
}

void RagdollWaterJetReaction::OnLateFrame() {
  // During a fold the effect is already let go, so there is nothing to follow.
  if (!jetting_ || folding_) return;
  if (mouth_.IsGone())
    fx_.RunDry(LingerSeconds());
  else
    fx_.Follow(mouth_.Origin(), mouth_.Direction());
}

// ---- Who and what is in its way ------------------------------------------------------------------

// Water that a head thrown back spouts comes down along the way.
Vec3 RagdollWaterJetReaction::JetDirection() const {
  constexpr float steep = 0.5f;  // cosine: from there on it goes up in earnest
  const Vec3 direction = mouth_.Direction(), flat = Flat(direction);
  // Fire, and water that points level or down, keep the mouth's direction. Water rising at 30
  // degrees has a flat part of 0.87 and is tilted down instead; at 70 degrees it has 0.34, under
  // the limit that lies at 60, and goes up as it is. The effect follows the mouth itself in any
  // case.
  if (!profile_.PushesVictims() || direction.y <= 0 || Length(flat) < steep) return direction;
  return WaterJetMath::TiltDown(flat, Up, profile_.downTiltDeg);
}

// Callers take zero or less as a miss. A rampage replaces the cone altogether, and only it uses
// halfHeight.
float RagdollWaterJetReaction::JetWeight(Vec3 target, float halfHeight) const {
  if (rampage_) return rampage_->Weight(target, halfHeight);
  return WaterJetMath::ConeWeight(mouth_.Origin(), JetDirection(), target, profile_.range, profile_.CosHalfAngle());
}

// A turning jet is past a fire in no time, so this isn't left to the next look round.
void RagdollWaterJetReaction::Douse() {
  for (const auto& person : targets_.everybody)
    if (person && JetWeight(person->ClusterCenterOfMass(), HalfBody) > 0) PutOut(*person);
  // These three searches are handed the plain cone, even while a rampage weighs people, pools and
  // plants.
  const Vec3 origin = mouth_.Origin(), direction = JetDirection();
  const float cosHalf = profile_.CosHalfAngle();
  for (const Vec3 fire : GroundFireSpots::DouseAllWithin(origin, direction, profile_.range, cosHalf)) SpawnSteam(fire);
  GrassBurnable::DouseAllWithin(origin, direction, profile_.range, cosHalf);
  EatManFireDouse::DouseAllWithin(origin, direction, profile_.range, cosHalf, element_);
  DousePools();
  WaterPlants();
}

void RagdollWaterJetReaction::DousePools() {
  // The pools come from the whole scene, so the weight alone decides whether the jet reaches one.
  for (const auto& pool : targets_.pools) {
    if (!pool || !pool->IsEnabled() || JetWeight(pool->Owner().Position()) <= 0) continue;
    SpawnSteam(pool->Owner().Position());
    pool->Fold();
  }
}

void RagdollWaterJetReaction::WaterPlants() const {
  // Aimed half a metre above the plant's foot, with as much again as half height.
  for (const auto& plant : targets_.plants)
    if (plant && JetWeight(plant->Owner().Position() + Up * HalfBody, HalfBody) > 0) plant->Drink();
}

void RagdollWaterJetReaction::SpawnSteam(Vec3 position) const {
  // Stays at least 0.1 s, even if the element's linger time is zero.
  Destroy(BolaElementFx::SpawnSmoke(*element_, position), std::max(element_->smokeLingerSeconds, 0.1f));
}

void RagdollWaterJetReaction::Ignite() {
  const auto isNewlyHit = [&](const Component& thing, Vec3 point) {
    // The weight is asked first, so something out of reach isn't marked and can still be lit later
    // in the same jet.
    return JetWeight(point) > 0 && ignited_.insert(&thing).second;
  };
  for (const auto& person : targets_.everybody) {
    if (!person) continue;
    const Vec3 body = person->ClusterCenterOfMass();
    const auto* burn = person->Owner().Get<RagdollBurnReaction>();
    // Somebody already burning is marked as well, so this jet won't light him again once he is
    // out.
    if (isNewlyHit(*person, body) && !(burn && burn->IsBurning()))
      ElementReactionApplier::EnsureBurn(person.get(), element_, body, false, CurrentEvent(), true);
  }
  for (const auto& grass : targets_.grass)
    if (grass && isNewlyHit(*grass, grass->PatchCenter())) grass->RequestIgnite(element_);
  for (const auto& thing : targets_.tinder)
    if (thing && isNewlyHit(*thing, thing->IgnitePoint())) thing->Ignite(element_);
}

// ---- What it does to them ------------------------------------------------------------------------

void RagdollWaterJetReaction::OnPhysicsStep() {
  if (!jetting_) return;
  const float dt = Time::Delta();
  // The time left now counts down the fold's tail, so the slide slows toward the end of the tail
  // and not of the full jet.
  if (folding_) return Drive(dt, JetClearNoWait::FoldTailSeconds - foldElapsed_);
  // Before Drive and Push, because JetWeight asks the rampage where the jet goes.
  if (rampage_) rampage_->Aim(mouth_.Origin(), mouth_.Direction(), profile_.range);
  Drive(dt, profile_.duration - jetElapsed_);
  if (profile_.PushesVictims()) Push(dt);
}

void RagdollWaterJetReaction::Drive(float dt, float secondsLeft) {
  // True only if the spouter has a RagdollBindable, which the rampage call below dereferences
  // without a check. A rampage drives only somebody who isn't in a bundle; a bundle gets the
  // ordinary recoil.
  if (!recoil_.Prepare(dt, secondsLeft)) return;
  if (rampage_ && !recoil_.Cluster())
    rampage_->Drive(*Owner().Get<RagdollBindable>(), recoil_, profile_, jetElapsed_);
  else
    recoil_.Drive(mouth_.Direction());
}

void RagdollWaterJetReaction::Push(float dt) {
  const Vec3 along = JetDirection();
  const auto push = [&](Vec3 velocity, float weight) {
    // Only speed along the jet counts. With a limit of 6 m/s, a thing flying across at 10 is still
    // pushed, but one going along at 6 is not. Below the limit, 20 m/s² at weight 0.5 gives 10.
    // Negative tuning counts as zero, so the jet never pulls.
    const bool isFast = Dot(velocity, along) >= std::max(element_->water.waterJetMaxPushSpeed, 0.0f);
    return isFast ? Zero : along * (std::max(element_->water.waterJetPushAccel, 0.0f) * weight);
  };
  for (const auto& person : targets_.people) {
    const float weight = person ? JetWeight(person->ClusterCenterOfMass(), HalfBody) : 0;
    if (weight <= 0) continue;
    // A strike takes the place of both the capture and the push.
    if (rampage_) {
      rampage_->Strike(*person, weight, dt);
      continue;
    }
    TryCapture(*person, weight, dt);
    const Rigidbody* anchor = person->ClusterAnchorBody();
    person->AddClusterAcceleration(push(anchor ? anchor->Velocity() : Zero, weight));
  }
  for (const auto& bundle : targets_.bundles) {
    const auto middle = bundle ? bundle->TryGetBundleCenterOfMass() : std::nullopt;
    const float weight = middle ? JetWeight(*middle) : 0;
    // A bundle takes a change of velocity, hence the dt: 10 m/s² over a step of 0.02 s gives 0.2
    // m/s. People and things are given the acceleration itself.
    if (weight > 0) bundle->ApplyBundleRigidStep(push(bundle->BundleAverageVelocity(), weight) * dt, Zero);
  }
  for (const auto& thing : targets_.things) {
    // A thing may have become kinematic since the last look, so this is asked again.
    const float weight = thing && !thing->IsKinematic() ? JetWeight(thing->WorldCenterOfMass()) : 0;
    if (weight <= 0) continue;
    thing->Wake();
    thing->AddForce(push(thing->Velocity(), weight), Engine::Push::Acceleration);
  }
}

void RagdollWaterJetReaction::TryCapture(RagdollBindable& person, float weight, float dt) {
  if (person.IsBound()) return;
  float& exposure = exposure_[&person];
  // Weighted seconds: 2 s at weight 0.5 count as 1. Nothing is taken off when somebody leaves the
  // jet, so several short passes add up.
  exposure += weight * dt;
  if (!WaterJetMath::ShouldCapture(exposure, element_->water.waterSweepCaptureSeconds)) return;
  person.MarkBoundExternally();
  person.SuppressStandingSupport();
  // Somebody without a controller is bound all the same, only without the kick along the jet.
  if (person.controller)
    person.controller->LaunchBody(JetDirection() * std::max(element_->water.waterSweepKickSpeed, 0.0f));
  person.Owner().GetOrAdd<RollsOver>();
  Splash(person.ClusterCenterOfMass());
  // Runs on over all jets of this component; BeginJet doesn't reset it.
  ++sweptCaptureCount_;
}

void RagdollWaterJetReaction::Splash(Vec3 position) const {
  // The effect stays at least 0.1 s, and an element without a bind sound splashes silently.
  Destroy(LevelFx::Spawn(element_->bindFxPrefab.get(), position), std::max(element_->bindFxLifetime, 0.1f));
  if (const auto sound = BolaElementDefinition::ResolveBindSe(element_.get()))
    SeManager::Instance().PlayOncePerFrame(sound, element_->bindSeVolume);
}

}  // namespace Doduva::Bola
