/*
 * Finds people and loose bodies round a centre, keeps them in lists and pushes them on each tick
 * until they are dropped or thrown. Configure has to come first, since ticking, throwing and the
 * sound do nothing without an element. Tick measures the floor, scans now and then, applies forces
 * and counts down the damping of thrown bundles. LetGo just drops the swept, while Blowaway lets
 * go and then launches them. Both the forces and the throw ask WhomItMoves anew, as ropes may have
 * tied people together since.
 */
#include "game/elements/wind/WindTornadoField.h"

#include <array>

#include "engine/base/Random.h"
#include "engine/core/PerRun.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/IElementPropCatchReceiver.h"
#include "game/elements/wind/StormGrip.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/elements/wind/WindTuning.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/RollsOver.h"
#include "game/sound/SeManager.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

using Math = WindTornadoMath;

namespace {

bool CanBePushed(const Rigidbody* body) { return body && !body->IsKinematic(); }

// Counts the fields that hold the loop, even while no voice plays it, so that the last one to stop
// can end it.
struct SharedLoop {
  int users = 0;
  int handle = 0;  // 0: none is heard
};
PerRun<SharedLoop> sharedLoop;

}  // namespace

// Some of this may have been done already, by LetGo or an earlier stop, and each step can be
// repeated.
WindTornadoField::~WindTornadoField() {
  StopLoopSe();
  LetStruggle();
  RestoreClusterDamping();
  RestorePropAngularLimits();
}

void WindTornadoField::Configure(Element element, RagdollBindable* owner, BindCluster* ownerCluster, bool applyLift) {
  element_ = std::move(element);
  owner_ = owner;
  ownerCluster_ = ownerCluster;
  liftEnabled_ = applyLift;
}

void WindTornadoField::ExcludeBody(Rigidbody* body) {
  if (body) excludedBodies_.insert(body);
}

bool WindTornadoField::IsExcluded(Rigidbody* body) const { return body && excludedBodies_.contains(body); }

void WindTornadoField::Tick(Vec3 center, float dt, float ramp01) {
  constexpr float scanInterval = 0.25f;  // s
  if (!element_) return;
  // The floor comes first, since the scan is centred at its height and the lift is measured from
  // it.
  UpdateGround(center);
  scanElapsed_ += dt;
  // With steps of 0.02 s the thirteenth reaches 0.26 and scans; the excess is dropped. The very
  // first scan has to wait as well.
  if (scanElapsed_ >= scanInterval) {
    scanElapsed_ = 0;
    Scan({center.x, GroundY(), center.z});
  }
  ApplyForces(center, dt, ramp01);
  TickAfterBlowaway(dt);
}

void WindTornadoField::UpdateGround(Vec3 center) {
  constexpr float reprobeDistance = 0.35f, probeHeight = 1.5f, probeDistance = 6;  // m
  if (!Math::ShouldReprobe(lastProbeCenter_, center, reprobeDistance)) return;
  lastProbeCenter_ = center;
  const auto measured = FloorProbe::TryMeasureFloorY(center + Up * probeHeight, probeDistance);
  // A miss keeps the last known height, or takes the centre's own if there is none yet.
  groundY_ = measured ? *measured : groundY_.value_or(center.y);
}

// ---- Whom and what it sweeps up ------------------------------------------------------------------

void WindTornadoField::Scan(Vec3 center) {
  if (element_->wind.windPullRadius <= 0) return;
  std::array<Collider*, 1024> buffer;  // a person has 13
  // A person turns up once for each collider found, and again on later scans, so both ways of
  // registering must bear repeats. The buffer limits how many colliders one scan can see.
  for (const Collider* collider : Physics::OverlapSphere(buffer, center, element_->wind.windPullRadius, Layers::All)) {
    if (auto* person = collider->Owner().InParents<RagdollBindable>())
      Register(*person, center);
    else if (!ownerCluster_ || !ownerCluster_->Has(collider->Owner().InParents<IClusterBindMember>()))
      RegisterProp(*collider);
  }
}

void WindTornadoField::Register(RagdollBindable& person, Vec3 center) {
  // Whoever is turned away by these checks or by a grip is not marked as seen, so later scans try
  // again.
  if (person.IsWrapHidden()) return;  // indoors, until the house is gone
  if (person.IsBeingWound()) return;  // the rope comes first
  if (!person.MayDrift()) return;
  if (StormGrip* grip = person.IsBound() ? nullptr : GripOf(person, center)) return grip->OnSwept();
  // The insert comes before the bundle check, so members of the owner's bundle are marked too and
  // stay out for good, even if they leave it.
  if (owner_ == &person || !seenVictims_.insert(&person).second || (ownerCluster_ && ownerCluster_->Has(&person)))
    return;
  if (!person.IsBound()) {
    person.MarkBoundExternally();
    person.SuppressStandingSupport();
    ++capturedEnemyCount_;
  } else if (person.May().struggles) {
    // Only these are noted, so LetStruggle lifts the suppression below for them and not for people
    // whom the tornado has bound itself.
    stilled_.emplace_back(&person);
  }
  person.SuppressBoundBodyMotion(true, false);
  victims_.push_back({&person, person.Owner().Get<ActiveRagdoll::ActiveRagdollController>()});
}

StormGrip* WindTornadoField::GripOf(const RagdollBindable& person, Vec3 center) const {
  auto* grip = person.Owner().Get<StormGrip>();
  // A firm grip holds at any distance, a loose one only beyond the catch radius: with 3 m, someone
  // 4 m away holds out and someone at 3 m is swept. With a radius of zero only firm grips hold.
  if (grip && grip->firm) return grip;
  const float reach = element_->wind.windCatchRadius;
  if (reach <= 0 || FlatDistance(person.ClusterCenterOfMass(), center) <= reach) return nullptr;
  if (!grip) {
    grip = &person.Owner().Add<StormGrip>();
    grip->firm = false;
  }
  return grip;
}

void WindTornadoField::RegisterProp(const Collider& collider) {
  const auto* target = collider.Owner().InParents<IBindable>();
  if (target && !target->IsBound() && BolaGameController::CountsForClear(*target))
    return;                                                     // the player has yet to hit it
  if (BindClusterRegistry::TryGetBoundCluster(target)) return;  // its bundle takes it along
  Rigidbody* body = collider.Body();
  // The insert comes last, so that a body that is kinematic now can still be taken by a later
  // scan. It also keeps a second collider of the same body from saving the raised limit below as
  // the original one.
  if (!CanBePushed(body) || IsExcluded(body) || !seenProps_.insert(body).second) return;
  victimProps_.push_back({body, body->MaxAngularSpeed()});
  // Raised but never lowered: with a tuned limit of 20 rad/s, 7 becomes 20 and 30 stays 30.
  body->SetMaxAngularSpeed(std::max(body->MaxAngularSpeed(), element_->wind.windVictimMaxAngularVelocity));
  if (auto* receiver = body->Owner().InParents<IElementPropCatchReceiver>()) receiver->OnElementCaught(element_);
}

// ---- While it turns ------------------------------------------------------------------------------

Vec3 WindTornadoField::Acceleration(Vec3 position, Vec3 velocity, Vec3 center, float ramp01) const {
  const WindTuning& wind = element_->wind;
  const Math::Pull pull{wind.windPullKp, wind.windPullKd, wind.windPullRestRadius, wind.windSwirlAccel,
                        wind.windPullMaxAccel};
  Vec3 sum =
      Math::PullAcceleration(position, velocity, center, Up, pull, ramp01) +
      Math::OrbitAcceleration(position, velocity, center, Up, wind.windOrbitDegPerSec, wind.windOrbitGain, ramp01);
  // Pull and orbit share one cap and keep their direction: a sum of 50 under a cap of 40 is scaled
  // by 0.8. A negative cap counts as zero, and the division is reached only with a length above
  // zero.
  const float length = Length(sum), most = std::max(wind.windPullMaxAccel, 0.0f);
  if (length > most) sum *= most / length;
  if (!liftEnabled_ || wind.windLiftHeight <= 0) return sum;
  // Added after the cap, so a strong pull can't eat up the lift, which is given a limit of its
  // own.
  const float lift = Math::ColumnLiftAccel(position.y, velocity.y, GroundY(), wind.windLiftHeight, wind.windLiftKp,
                                           wind.windLiftKd, std::abs(Physics::Gravity().y), wind.windLiftMaxAccel);
  return sum + Up * (lift * Clamp01(ramp01));
}

void WindTornadoField::SpinBody(Rigidbody* body, float degPerSec, float gain, float ramp01) {
  if (!CanBePushed(body)) return;
  const Vec3 omega = body->AngularVelocity();
  Vec3 torque = Math::SpinAcceleration(Math::TargetOmega(Up, degPerSec, ramp01), omega, gain);
  // Close to the limit, the share along the present spin is taken out: the torque may still tilt
  // the axis but no longer drives the body faster.
  if (Length(omega) >= Math::SpinCapMargin * body->MaxAngularSpeed())
    torque = Math::RemoveComponentAlong(torque, omega);
  body->AddTorque(torque, Push::Acceleration);
}

// Somebody else moves them by now.
void WindTornadoField::PassOverTheCarried() {
  // They stay in seenVictims_, so this tornado won't take them again. Those in stilled_ are still
  // let struggle at the end.
  std::erase_if(victims_, [&](const VictimEntry& victim) { return !victim.bindable || !victim.bindable->MayDrift(); });
}

// Whoever is tied up with others is moved with them, as one, and not at all while a rope winds round any of them. Each
// throw may tie them anew.
WindTornadoField::Swept WindTornadoField::WhomItMoves() const {
  const auto isWound = [](const RagdollBindable* person) { return person->IsBeingWound(); };
  // Holds pointers into victims_, so use the result before that list changes.
  Swept swept;
  for (const VictimEntry& victim : victims_) {
    if (!victim.bindable) continue;
    // Three people in one bundle lead here three times, but the bundle is listed once, or it would
    // be pushed three times per step. Bundles with a pillar, with the owner or the owner's own are
    // left out.
    BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(victim.bindable.get());
    if (!bundle) {
      if (!isWound(victim.bindable.get())) swept.alone.push_back(&victim);
    } else if (!bundle->HasPillar() && bundle != ownerCluster_.get() && !bundle->Has(owner_.get()) &&
               std::ranges::find(swept.bundles, bundle) == swept.bundles.end() &&
               std::ranges::none_of(bundle->People(), isWound)) {
      swept.bundles.push_back(bundle);
    }
  }
  return swept;
}

int WindTornadoField::SweptCount() const {
  // Two people tied together, one alone and four things make 1 + 1 + 4 = 6.
  const Swept swept = WhomItMoves();
  return static_cast<int>(swept.alone.size() + swept.bundles.size() + victimProps_.size());
}

void WindTornadoField::ApplyForces(Vec3 center, float dt, float ramp01) {
  // Both lists are cleared of dead entries before WhomItMoves points into one and the loop below
  // dereferences the bodies of the other.
  PassOverTheCarried();
  std::erase_if(victimProps_, [](const PropEntry& prop) { return !prop.body; });
  const Swept swept = WhomItMoves();
  const auto spin = [&](Rigidbody* body) {
    SpinBody(body, element_->wind.windVictimSpinDegPerSec, element_->wind.windSpinGain, ramp01);
  };

  for (const VictimEntry* victim : swept.alone) {
    const auto& [person, controller] = *victim;
    Rigidbody* anchor = person->ClusterAnchorBody();
    person->AddClusterAcceleration(
        Acceleration(person->ClusterCenterOfMass(), anchor ? anchor->Velocity() : Zero, center, ramp01));
    // Without ragdoll parts the anchor alone is spun; SpinBody ignores a null one.
    if (!controller || controller->Parts().empty())
      spin(anchor);
    else
      for (const ActiveRagdoll::RagdollPart& part : controller->Parts()) spin(part.body.get());
  }
  // A bundle takes a change of velocity, hence the dt: 20 m/s² over 0.02 s gives 0.4 m/s. It gets
  // no spin while the tornado turns.
  for (BindCluster* cluster : swept.bundles)
    if (const auto middle = cluster->TryGetBundleCenterOfMass())
      cluster->ApplyBundleRigidStep(Acceleration(*middle, cluster->BundleAverageVelocity(), center, ramp01) * dt, Zero);
  for (const PropEntry& prop : victimProps_) {
    Rigidbody& body = *prop.body;
    // Stays in the list, to be pushed again once it is no longer kinematic.
    if (body.IsKinematic()) continue;
    body.Wake();
    body.AddForce(Acceleration(body.WorldCenterOfMass(), body.Velocity(), center, ramp01), Push::Acceleration);
    spin(&body);
  }
}

// ---- The end -------------------------------------------------------------------------------------

std::optional<Vec3> WindTornadoField::BlowVelocity(Vec3 position, Vec3 center) const {
  constexpr float leastUpShare = 0.5f;
  const float falloff = Math::HorizontalFalloff(position, center, Up, std::max(element_->wind.windPullRadius, 0.01f));
  // None rather than zero, so that callers also skip the tumble and the damping. Within reach the
  // outward speed shrinks with the falloff: 8 m/s at 0.5 gives 4.
  if (falloff <= 0) return std::nullopt;
  return Up * (element_->wind.windBlowUpSpeed * Math::BlowUpScale(falloff, leastUpShare)) +
         Math::OutwardHorizontal(position, center, Up, Random::OnUnitSphere()) *
             (element_->wind.windBlowSpeed * falloff);
}

void WindTornadoField::Blowaway(Vec3 center) {
  constexpr float flightDamping = 0.05f;  // 1/s
  constexpr float bundleTumbleShare = 0.25f;
  if (!element_) return;
  const float tumble = element_->wind.windBlowTumbleDeg * DegToRad;
  // Comes before the launch, so that things tumble off under their old spin limits. The lists stay
  // filled, as the throw below needs them.
  LetGo();

  const Swept swept = WhomItMoves();
  for (const VictimEntry* victim : swept.alone) {
    const auto& [person, controller] = *victim;
    const auto velocity = BlowVelocity(person->ClusterCenterOfMass(), center);
    if (!velocity) continue;
    if (controller) controller->LaunchBody(*velocity);
    if (Rigidbody* anchor = person->ClusterAnchorBody())
      anchor->AddTorque(Random::OnUnitSphere() * tumble, Push::VelocityChange);
  }
  for (BindCluster* cluster : swept.bundles) {
    const auto middle = cluster->TryGetBundleCenterOfMass();
    const auto velocity = middle ? BlowVelocity(*middle, center) : std::nullopt;
    if (!velocity) continue;
    cluster->SetAnchorDamping(flightDamping, flightDamping);
    // Listed once, however often it is thrown, so that its damping is given back once.
    if (std::ranges::find(dampedClusters_, cluster) == dampedClusters_.end()) dampedClusters_.emplace_back(cluster);
    cluster->ApplyBundleRigidStep(*velocity, Random::OnUnitSphere() * (tumble * bundleTumbleShare));
    // One clock serves all thrown bundles, and it starts again with each of them.
    dampingElapsed_ = 0;
  }
  for (const PropEntry& prop : victimProps_) {
    // Dead bodies haven't been cleared out here as in ApplyForces, so this check must catch null
    // too.
    if (!CanBePushed(prop.body.get())) continue;
    const auto velocity = BlowVelocity(prop.body->WorldCenterOfMass(), center);
    if (!velocity) continue;
    prop.body->Wake();
    prop.body->AddForce(*velocity, Push::VelocityChange);
  }
}

void WindTornadoField::LetStruggle() {
  // The exchange empties the list, so a second call does nothing.
  for (const auto& person : std::exchange(stilled_, {}))
    if (person) person->SuppressBoundBodyMotion(false, false);
}

void WindTornadoField::LetGo() {
  LetStruggle();
  // Covers people who were bound before as well. GetOrAdd keeps a repeated call from adding a
  // second RollsOver.
  for (const VictimEntry& victim : victims_) {
    if (!victim.bindable) continue;
    victim.bindable->SuppressStandingSupport();
    victim.bindable->Owner().GetOrAdd<RollsOver>();
  }
  RestorePropAngularLimits();
}

void WindTornadoField::TickAfterBlowaway(float dt) {
  constexpr float flightSeconds = 1;
  // Ticks before any throw end here, so the clock runs only while bundles fly with lowered
  // damping.
  if (!HasPendingDamping()) return;
  dampingElapsed_ += dt;
  if (dampingElapsed_ >= flightSeconds) RestoreClusterDamping();
}

void WindTornadoField::RestoreClusterDamping() {
  for (const auto& cluster : dampedClusters_)
    if (cluster) cluster->RestoreAnchorDamping();
  dampedClusters_.clear();
}

void WindTornadoField::RestorePropAngularLimits() {
  // Only lowers: a limit that has meanwhile been set below the original is left alone. The entries
  // are kept, since Blowaway still has to throw these bodies.
  for (const PropEntry& prop : victimProps_)
    if (prop.body && prop.body->MaxAngularSpeed() > prop.originalMaxAngularVelocity)
      prop.body->SetMaxAngularSpeed(prop.originalMaxAngularVelocity);
}

// ---- Its sound -----------------------------------------------------------------------------------

int WindTornadoField::LoopSeUserCount() { return sharedLoop->users; }

void WindTornadoField::BeginLoopSe() {
  // Each field counts once, however often it begins. Configure must have given it an element with
  // a sound.
  if (holdsLoopSe_ || !element_ || !element_->wind.windTornadoSe) return;
  holdsLoopSe_ = true;
  ++sharedLoop->users;
  // All voices may have been busy when the first one began.
  if (sharedLoop->handle == 0)
    sharedLoop->handle =
        SeManager::Instance().PlayLoop(element_->wind.windTornadoSe, element_->wind.windTornadoSeVolume);
}

void WindTornadoField::StopLoopSe() {
  // With three users the first two stops leave 2 and 1 and return; the third reaches 0 and fades
  // the loop out. The field's own flag is cleared first, so stopping twice can't take away another
  // one's share.
  if (!std::exchange(holdsLoopSe_, false) || sharedLoop->users < 1 || --sharedLoop->users > 0) return;
  const int handle = std::exchange(sharedLoop->handle, 0);
  if (handle != 0)
    SeManager::Instance().StopLoopFade(handle, element_ ? element_->wind.windTornadoSeFadeOutSeconds : 0);
}

// ---- What it has in its grip ---------------------------------------------------------------------

float WindTornadoField::AverageVictimSpinDegPerSec() const {
  float sum = 0;
  int count = 0;
  const auto add = [&](const Rigidbody* body) {
    if (!body) return;
    // Only the turn about the vertical counts, whichever way it goes: 300 and -100 deg/s average
    // 200.
    sum += std::abs(body->AngularVelocity().y) * RadToDeg;
    ++count;
  };
  for (const PropEntry& prop : victimProps_) add(prop.body.get());
  for (const VictimEntry& victim : victims_)
    if (victim.bindable) add(victim.bindable->ClusterAnchorBody());
  return count == 0 ? 0 : sum / static_cast<float>(count);
}

float WindTornadoField::MaxVictimLiftHeight() const {
  // Starting at zero keeps the result from going negative when everything lies below the measured
  // floor, or nothing is swept up.
  float highest = 0;
  for (const PropEntry& prop : victimProps_)
    if (prop.body) highest = std::max(highest, prop.body->WorldCenterOfMass().y - GroundY());
  for (const VictimEntry& victim : victims_)
    if (victim.bindable) highest = std::max(highest, victim.bindable->ClusterCenterOfMass().y - GroundY());
  return highest;
}

}  // namespace Doduva::Bola
