// A bound bundle is one body: it hops and topples at the bind, and others may throw, spin and carry it.
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/LevelBindPopBoost.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/ClusterPunchTuning.h"
#include "game/throw/targets/IRopedPerson.h"
#include "game/view/aiming/TimeFxController.h"
#include "game/view/camera/CameraControl.h"

namespace Doduva::Bola {

namespace {
// Minus infinity means that there has been no stop yet, so the first bundle has none to wait for.
PerRun<float> lastPunchStopRealTime{-Infinity};  // real seconds, of all bundles
}

// ---- The hop at the bind ------------------------------------------------------------------------------

void BindCluster::ApplyRollLaunch() {
  // Comes before the push, so that the members have let go of their balance when the velocity
  // reaches them.
  BeginFreeMotion();
  const float jitter = Clamp01(config_->clusterMembersOnlyRollSpeedJitter);
  // One random number serves both spin axes below. At 0 it gives minus half the spread, at 2 Pi
  // plus half: with a spread of 60 degrees, a draw of Pi/2 turns the axis by (0.5 - 1) * 0.5 * 60
  // = -15 degrees.
  const float way = Random::Range(0.0f, 2 * Pi);
  const float upOverride = ResolveRollUpSpeedOverride();
  const auto tuning = punchArms_.Any() ? ClusterPunchFeature::LoadTuning() : nullptr;
  const ClusterPunchFeature::RollLaunch launch = ClusterPunchFeature::ResolveRollLaunch(
      punchArms_, tuning.get(), upOverride, config_->clusterMembersOnlyRollUpSpeed,
      config_->clusterMembersOnlyRollAngularSpeedDeg, AliveMemberCount(), boundElementShot_);

  const Vec3 flight = ClusterPunchFeature::PushDirection(boundFlightVelocity_);
  const Vec3 push = launch.pushSpeed > 0 ? flight : Zero;
  // Without a flight direction, Forward stands in, so that there is still an axis to spin about.
  // The push itself stays zero then.
  Vec3 spinAxis = ClusterPunchFeature::PushSpinAxis(flight == Zero ? Forward : flight,
                                                    (way / Pi - 1) * 0.5f * config_->clusterMembersOnlyRollSpreadDeg);
  if (launch.alignSpinToPush && push != Zero)
    spinAxis = ClusterPunchFeature::PushSpinAxis(push, (way / Pi - 1) * tuning->aSpinAxisJitterDeg);
  // A propped bundle gets the factor 0: it still hops, but doesn't topple. For the others this
  // turns degrees into radians, so 180 degrees per second become about 3.14.
  const float spin = Random::Jittered(launch.spinDeg, jitter) * (IsPropped() ? 0 : DegToRad);
  const float up = Random::Jittered(launch.upSpeed, jitter);
  if (punchArms_.Any())
    Log::Info(
        fmt::format("[ClusterPunch] 転がし A={} B={} n={} element={} up={:.2f} spin={:.0f} push={:.2f} override={:.2f}",
                    ToText(punchArms_.a), ToText(punchArms_.b), AliveMemberCount(), ToText(boundElementShot_),
                    launch.upSpeed, launch.spinDeg, launch.pushSpeed, upOverride));
  // Hop, push and lean go in as one velocity for all, so the members keep their places toward each
  // other.
  ApplyBundleRigidStep(Up * up + push * launch.pushSpeed + LevelLean(), spinAxis * spin);

  if (launch.supportHoldSeconds > 0)
    for (const Ref<IClusterBindMember>& member : members_)
      if (auto* person = dynamic_cast<IRopedPerson*>(member.get()))
        person->HoldSupportForClusterLaunch(launch.supportHoldSeconds);
  if (!launch.retreatDamping) return;
  SetAnchorDamping(RollLaunchAnchorDrag, RollLaunchAnchorDrag);
  // OnPhysicsStep puts the configured damping back once this time has passed, 0.2 s after the
  // reckoned end of the flight. A negative value there means that nothing is to be restored.
  rollDampingRestoreAt_ = Time::Now() + ClusterPunchFeature::FlightSeconds(launch.upSpeed) + 0.2f;
}

// Whoever is tied to a crate or a barrel that stands stays upright with it; toppled, it would hide their faces.
bool BindCluster::IsPropped() const {
  // A cosine of 0.94 allows a tilt of about 20 degrees.
  constexpr float Large = 0.35f, Upright = 0.94f;  // m; cosine
  bool hasPerson = false, hasProp = false;
  for (const Ref<IClusterBindMember>& member : members_) {
    if (!member) continue;
    if (dynamic_cast<const IRopedPerson*>(member.get())) {
      hasPerson = true;
    } else if (const auto body = member->TryGetClusterBodyAxis(); body && body->axis.y > Upright) {
      // A tilted prop is measured by its radius less half of what its tilt adds. With axis.y =
      // 0.95, a length of 1 m and a radius of 0.5 m, the lean is about 0.31 m, which leaves 0.34
      // m: just too slim to prop anyone.
      const float lean = Length(Flat(body->axis)) * body->length;  // makes it seem wider
      hasProp = hasProp || member->ClusterBodyRadius() - lean / 2 >= Large;
    }
  }
  return hasPerson && hasProp;
}

// To where the level has room for a heap.
Vec3 BindCluster::LevelLean() const {
  // A level without such a boost, or without a target for it, adds no lean.
  const auto* boost = Owner().InParents<LevelBindPopBoost>(Search::IncludeInactive);
  if (!boost || !boost->leanTarget) return Zero;
  const Vec3 from = TryGetBundleCenterOfMass().value_or(Owner().Position());
  return LevelBindPopBoost::LeanDirection(from, boost->leanTarget->Position()) * boost->clusterLeanSpeed;
}

// The highest wish of the members wins. It starts from 0, so a negative one has no effect, and 0
// means that nobody asks for anything.
float BindCluster::ResolveRollUpSpeedOverride() const {
  float most = 0;
  for (const Ref<IClusterBindMember>& member : members_)
    if (member) most = std::max(most, member->ClusterRollUpSpeedOverride());
  return most;
}

// ---- The moment that is made of it ---------------------------------------------------------------------

void BindCluster::ResetPunchStopClock() { *lastPunchStopRealTime = -Infinity; }

void BindCluster::PlayPunchImpact() {
  const auto tuning = ClusterPunchFeature::LoadTuning();
  if (!tuning) return;
  const int count = AliveMemberCount();
  // Real time, since the stop slows the game's own clock and would stretch an interval measured by
  // it.
  const float now = Time::RealNow();
  const bool stops = ClusterPunchFeature::ShouldStop(tuning->bStopSeconds, now, *lastPunchStopRealTime,
                                                     tuning->bStopMinInterval, Time::Scale());
  if (stops) {
    *lastPunchStopRealTime = now;
    TimeFxController::Instance().TriggerTimedSlow(tuning->bStopTimeScale, tuning->bStopSeconds, 1e-4f, 0.03f);
  }
  Log::Info(fmt::format("[ClusterPunch] B 成立 n={} pillar={} element={} stop={} real={:.3f}", count,
                        ToText(HasPillar()), ToText(boundElementShot_), ToText(stops), now));
  // Shake and dust wait for the end of the stop. If there was none, the delay is 0 and they come
  // at once.
  Start(PunchImpactAfterStop(tuning, count, stops ? tuning->bStopSeconds : 0));
}

// The count is taken at the bind and handed over, as members may leave during the wait. The tuning
// is held by value for the same reason: it must outlast the caller.
Routine BindCluster::PunchImpactAfterStop(std::shared_ptr<const ClusterPunchTuning> tuning, int count,
                                          float delayReal) {
  if (delayReal > 0) co_await RealSeconds(delayReal);
  if (CameraControl* camera = CameraControl::Instance())
    camera->ShakeForGimmick(ClusterPunchFeature::ShakeStrength(count, *tuning), tuning->bShakeSeconds);
  // Measured after the wait, because the bundle may have moved. If no member has any mass left,
  // the owner's position serves.
  Vec3 ground = TryGetBundleCenterOfMass().value_or(Owner().Position());
  constexpr float reach = 5;  // m
  // Only the height comes from the floor; x and z stay under the centre of mass. With no floor
  // within reach, the foot of the bind axis gives the height.
  ground.y = FloorProbe::TryMeasureFloorY(ground, reach).value_or(axisBase_.y);
  SpawnPunchFx(tuning->bDustPrefab.get(), ground, tuning->bDustScale);
  SpawnPunchFx(tuning->bImpactPrefab.get(), ground, tuning->bImpactScale);
  Log::Info(fmt::format("[ClusterPunch] B 解け real={:.3f} ground={}", Time::RealNow(), ToText(ground)));
}

void BindCluster::SpawnPunchFx(const SceneObject* effect, Vec3 position, float scale) {
  if (scale <= 0) return;
  if (SceneObject* fx = LevelFx::SpawnOnGround(effect, position)) fx->SetLocalScale(fx->LocalScale() * scale);
}

// ---- What others do with it ----------------------------------------------------------------------------

void BindCluster::BeginFreeMotion() {
  // From now on PreparePull measures from the moving anchor, if there is one, and no longer from
  // the fixed foot of the axis.
  rolling_ = true;
  constexpr float Propped = 0.45f;  // 0..1 that people keep of their balance
  const float floor =
      IsPropped() ? Propped : ResolveRollBalanceFloor(legCinch_, config_->clusterLegCinchRollBalanceFloor);
  for (const Ref<IClusterBindMember>& member : members_) {
    if (!member) continue;
    member->SetClusterRollBalanceFloor(floor);
    member->OnClusterRoll();
  }
}

// Moves the bundle as if it were one rigid body about the members' common centre: each part gets
// the shared velocity plus that of its place on the turn. A part 0.5 m from the spin axis at 3
// rad/s gets 1.5 m/s on top. Without a centre of mass nothing happens.
void BindCluster::ApplyBundleRigidStep(Vec3 deltaVelocity, Vec3 deltaAngularVelocity) {
  const std::optional<Vec3> center = TryGetBundleCenterOfMass();
  if (!center) return;
  // The anchor is no member, so it needs its own share, or the joints would drag it along behind.
  // A kinematic one doesn't answer to forces and is left out.
  if (anchorBody_ && !anchorBody_->IsKinematic()) {
    anchorBody_->AddForce(deltaVelocity + Cross(deltaAngularVelocity, anchorBody_->Position() - *center),
                          Push::VelocityChange);
    anchorBody_->AddTorque(deltaAngularVelocity, Push::VelocityChange);
  }
  for (const Ref<IClusterBindMember>& member : members_)
    if (member) member->ApplyClusterRigidField(deltaVelocity, deltaAngularVelocity, *center);
}

void BindCluster::SetAnchorDamping(float damping, float angularDamping) {
  if (!anchorBody_) return;
  anchorBody_->SetDamping(std::max(damping, 0.0f));
  anchorBody_->SetAngularDamping(std::max(angularDamping, 0.0f));
}

void BindCluster::RestoreAnchorDamping() {
  SetAnchorDamping(config_->clusterMembersOnlyAnchorDrag, config_->clusterMembersOnlyAnchorAngularDrag);
}

// Makes the anchor kinematic, for whoever carries the bundle to move. Only the first call changes
// anything; later ones just return the same body, and without an anchor the result is null. From
// then on OnPhysicsStep leaves out the pull.
Rigidbody* BindCluster::BeginRigidCarry() {
  if (!anchorBody_ || std::exchange(rigidCarry_, true)) return anchorBody_.get();
  // The speeds are cleared while the body is still dynamic, before the switch below.
  if (!anchorBody_->IsKinematic()) {
    anchorBody_->SetVelocity(Zero);
    anchorBody_->SetAngularVelocity(Zero);
  }
  anchorBody_->SetKinematic(true);
  for (const Tie& tie : ties_) {
    if (!tie.joint) continue;
    tie.joint->linearSpring = {};  // nothing else holds them up: they would hang far below
    tie.joint->Apply();
  }
  return anchorBody_.get();
}

void BindCluster::SetSustainSpin(Vec3 axis, float omega) {
  if (HasPillar()) return;
  // An axis too short to normalize is replaced by Up.
  sustainSpinAxis_ = LengthSquared(axis) > 1e-6f ? Normalize(axis) : Up;
  sustainSpinOmega_ = omega;
  if (!anchorBody_) return;
  if (omega != 0) {
    // Saved only if nothing is saved yet, which a negative value marks. Otherwise a second call
    // with a new speed would take the raised limit for the original, and stopping the spin would
    // never bring the old one back.
    if (savedAnchorMaxAngularVelocity_ < 0) savedAnchorMaxAngularVelocity_ = anchorBody_->MaxAngularSpeed();
    // The limit is only ever raised here: an anchor that already allows more keeps its own.
    anchorBody_->SetMaxAngularSpeed(std::max(savedAnchorMaxAngularVelocity_, SpinAnchorMaxAngularVelocity));
  } else if (savedAnchorMaxAngularVelocity_ >= 0) {
    anchorBody_->SetMaxAngularSpeed(std::exchange(savedAnchorMaxAngularVelocity_, -1));
  }
}

// Follows the cap in PullAcceleration: once the joints exist, StepPull uses the hold gain as
// strength, so the pull toward the axis reaches at most cap times boost times gain. A cap of 40, a
// boost of 1.5 and a gain of 0.5 give 30.
float BindCluster::SustainHoldAccel() const {
  return HasPillar() ? 0
                     : config_->clusterPullMaxAccel * config_->clusterMembersOnlyPullBoost *
                           config_->clusterMembersOnlyHoldGain;
}

// ---- The bundle whole ------------------------------------------------------------------------------------

std::optional<Vec3> BindCluster::TryGetBundleCenterOfMass() const {
  // Weighs each member's centre by its mass: 60 kg at x = 0 and 20 kg at x = 2 give 0.5. The
  // anchor isn't counted. Members without mass are passed over, and if nobody is left the result
  // is empty, so there is no division by zero.
  Vec3 sum{};
  float mass = 0;
  for (const Ref<IClusterBindMember>& member : members_) {
    const float own = member ? member->ClusterTotalMass() : 0;
    if (own <= 0) continue;
    sum += member->ClusterCenterOfMass() * own;
    mass += own;
  }
  return mass > 0 ? std::optional(sum / mass) : std::nullopt;
}

float BindCluster::BundleTotalMass() const {
  // Here the anchor counts, unlike in the centre of mass above.
  float mass = anchorBody_ ? anchorBody_->Mass() : 0;
  for (const Ref<IClusterBindMember>& member : members_)
    if (member) mass += member->ClusterTotalMass();
  return mass;
}

Vec3 BindCluster::BundleVelocity() const { return anchorBody_ ? anchorBody_->Velocity() : Zero; }
Vec3 BindCluster::BundleAngularVelocity() const { return anchorBody_ ? anchorBody_->AngularVelocity() : Zero; }

// Averages by mass, with the velocity of each member's anchor body standing for the whole member.
// An anchor of 20 kg at 1 m/s and a person of 60 kg at 3 m/s give (20 + 180) / 80 = 2.5 m/s.
Vec3 BindCluster::BundleAverageVelocity() const {
  float mass = anchorBody_ ? anchorBody_->Mass() : 0;
  Vec3 sum = BundleVelocity() * mass;
  for (const Ref<IClusterBindMember>& member : members_) {
    const Rigidbody* body = TryGetAnchor(member);
    const float own = body ? member->ClusterTotalMass() : 0;
    if (own <= 0) continue;
    sum += body->Velocity() * own;
    mass += own;
  }
  return mass > 0 ? sum / mass : Zero;
}

}  // namespace Doduva::Bola
