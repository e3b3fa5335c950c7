/*
 * Sends an ice crystal flying or falling, alone or joined to its bundle, with the frozen bodies in
 * it. Loosening comes first: it settles which crystals go together, marks them launched, records
 * where the frozen bodies are and hands the crystals to the physics. Only then do impulses or
 * velocities count. Afterwards each physics step and late frame puts the recorded bodies back in
 * place. At intervals, before and after the launch, it also looks round for people inside it, lost
 * floors, freezing water and floors that could carry it.
 */
#include "game/elements/ice/IceCrystalKnockback.h"

#include <array>

#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ice/IFrozenBodySource.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/ice/OutOfIce.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/gimmicks/PassUntilApart.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/gimmicks/towers/ISpinningRide.h"
#include "game/gimmicks/water/FreezableWater.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/levels/floor/MovingFloorCarrier.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

COMPONENT(IceCrystalKnockback);

namespace {

void FreezeRopesUnder(const SceneObject* root) {
  if (!root) return;
  for (BolaView* bola : root->AllInChildren<BolaView>(Search::IncludeInactive)) bola->FreezeRopeForCarry();
}

// Ice doesn't hold on to a ride that turns so fast, and would be dragged through everything round it.
bool IsWhirled(const SceneObject& object) {
  // About 9.5 turns a minute.
  constexpr float fast = 1;  // rad/s
  const auto* ride = object.InParents<ISpinningRide>();
  return ride && Length(ride->WorldAngularVelocity()) > fast;
}

// All of it will fly in one piece, once the last crystal has grown.
bool IsStillFreezing(const BindCluster& bundle) {
  // A single member with neither ice nor crystal makes this false, since then there is no whole to
  // wait for.
  return RagdollIceFreezeReaction::IsAnyGrowing(bundle) &&
         std::ranges::all_of(bundle.Members(), [](const Ref<IClusterBindMember>& member) {
           const auto* target = dynamic_cast<Component*>(member.get());
           return target && (RagdollIceFreezeReaction::IsInIce(target->Owner()) ||
                             IceCrystalPresenter::TryGetForOwner(&target->Owner()));
         });
}

// kg·m² about an axis through a point.
float InertiaAbout(const Rigidbody& body, Vec3 center, Vec3 axis) {
  // The axis as the body's principal axes see it; its squared parts then weigh the three moments
  // of inertia.
  const Vec3 own = Inverse(body.Rotation() * body.InertiaRotation()) * axis;
  // The body's own inertia plus that of its distance from the axis: 10 kg at 0.5 m add 2.5 kg·m².
  // The axis must be of length 1.
  return Dot(body.Inertia(), own * own) +
         body.Mass() * LengthSquared(ProjectOnPlane(body.WorldCenterOfMass() - center, axis));
}

}  // namespace

void IceCrystalKnockback::Setup(const std::shared_ptr<BolaElementDefinition>& element, SceneObject* owner) {
  element_ = element;
  owner_ = owner;
  // A person's crystal falls as soon as no floor is found below it; any other only after
  // FallIfFloorHasGone has once found one.
  needsFloor_ = owner && owner->Get<RagdollBindable>();
  body_ = Owner().Get<Rigidbody>();
  // Only crystals that already move freely, as kinematic bodies are skipped. BeginLaunch repeats
  // this for all kinds of bodies.
  LeaveWhatIsInside([](const Rigidbody& other) { return other.Owner().Get<IceCrystalKnockback>() != nullptr; });
}

void IceCrystalKnockback::OnExternalImpact(Vec3 point, Vec3 direction) {
  if (CanBeKnockedByImpact()) Launch(point, direction);
}

void IceCrystalKnockback::Launch(Vec3 point, Vec3 direction) {
  if (!CanLaunch()) return;
  const auto* bundle = BindClusterRegistry::TryGetBoundCluster(owner_ ? owner_->Get<IBindable>() : nullptr);
  auto* ice = bundle && IsStillFreezing(*bundle) ? owner_->Get<RagdollIceFreezeReaction>() : nullptr;
  // Point and direction are copied, because this may run long after the method has returned; the
  // crystal to launch comes as an argument.
  const auto again = [=](IceCrystalKnockback& crystal) { crystal.Launch(point, direction); };
  // Put off until the ice has grown, if the reaction takes the call; otherwise it goes on at once.
  if (ice && ice->OnceGrown(again)) return;
  Loosen();
  // Loosen has just filled together_, so its size tells which way it went.
  if (together_.size() > 1) return LaunchBundle(direction);
  // Applied where it was hit, so a blow off the center turns it even before the torque is added.
  body_->AddForceAt(LaunchImpulse(direction), point, Push::Impulse);
  body_->AddTorque(TumbleAxis(direction) * std::max(element_->ice.iceKnockbackTorque, 0.0f), Push::Impulse);
}

void IceCrystalKnockback::Throw(Vec3 velocity, Vec3 spin) {
  Drop();
  // Still false if it couldn't be loosened; then nothing may be moved.
  if (launched_) Move(velocity, spin, CenterOfMass());
}

void IceCrystalKnockback::Drop() {
  // One that still stands is loosened. One already launched is only taken off the floor that
  // carries it.
  if (CanLaunch()) return Loosen();
  for (const auto& crystal : together_) {
    // Clears the flag as it reads it, so crystals that weren't carried stay as they are and a
    // second call does nothing.
    if (!crystal || !std::exchange(crystal->isCarried_, false)) continue;
    LevelFx::Detach(&crystal->Owner());
    crystal->body_->SetKinematic(false);
  }
}

void IceCrystalKnockback::Loosen() {
  BindCluster* cluster = BindClusterRegistry::TryGetBoundCluster(owner_ ? owner_->Get<IBindable>() : nullptr);
  const Crystals crystals = cluster ? ResolveBundle(*cluster) : Crystals();
  if (crystals.size() > 1)
    LoosenBundle(crystals, *cluster);
  else
    LoosenAlone(cluster);
}

Vec3 IceCrystalKnockback::LaunchImpulse(Vec3 direction) const {
  return direction * std::max(element_->ice.iceKnockbackImpulse, 0.0f) +
         Up * std::max(element_->ice.iceKnockbackUpImpulse, 0.0f);
}

Vec3 IceCrystalKnockback::TumbleAxis(Vec3 direction) {
  // Horizontal, and such that the top tips over toward the direction. A push straight up or down
  // has no such axis and gives no tumble.
  const Vec3 axis = Cross(Up, direction);
  return LengthSquared(axis) < 1e-6f ? Zero : Normalize(axis);
}

// ---- Alone ---------------------------------------------------------------------------------------------

void IceCrystalKnockback::LoosenAlone(BindCluster* cluster) {
  auto* target = owner_ ? owner_->Get<IBindable>() : nullptr;
  SceneObject* ropes = target ? target->AttachRoot() : nullptr;
  if (auto* member = cluster ? owner_->Get<IClusterBindMember>() : nullptr)
    cluster->ReleaseMember(*member, cluster->HasPillar() ? nullptr : ropes);
  // Alone is a bundle of one, so that Move, Drop and StayInPicture need no case of their own.
  together_ = {this};
  BeginLaunch();
  FreezeRopesUnder(ropes);
}

void IceCrystalKnockback::BeginLaunch() {
  launched_ = true;
  launchTime_ = Time::Now();
  std::vector<Rigidbody*> frozen;
  if (auto* source = owner_ ? owner_->Get<IFrozenBodySource>() : nullptr) source->CollectFrozenBodies(frozen);
  // While the crystal still stands just as it froze round them; once it moves, the recorded places
  // would be wrong.
  for (Rigidbody* body : frozen) Follow(body);
  LevelFx::Detach(&Owner());  // off a floor that moves
  edges_ = InLevel::RootOf(*this).InChildren<PictureEdges>();
  body_->SetKinematic(false);
  body_->SetUseGravity(true);
  // It may overlap what it has grown into, and the physics would otherwise drive them apart with a
  // jerk.
  body_->SetMaxPushOutSpeed(1);
  LeaveWhatIsInside([](const Rigidbody&) { return true; });
  if (auto* presenter = Owner().Get<IceCrystalPresenter>()) {
    presenter->StopMist();
    BolaView::ReleaseMissedBolasOnFloor(presenter->BodyCollider());
  }
}

// It has grown round whatever lay or stood there, and would lift it or be shot away from it.
void IceCrystalKnockback::LeaveWhatIsInside(const std::function<bool(const Rigidbody&)>& which) const {
  const auto* shape = Owner().Get<Collider>();
  if (!shape) return;
  // The box only narrows the search, to 256 colliders at most; Overlaps then decides for each.
  const Bounds bounds = shape->WorldBounds();
  std::array<Collider*, 256> room;
  for (Collider* other : Physics::OverlapBox(room, bounds.center, bounds.extents, Quat()))
    if (other->Body() && !other->Body()->IsKinematic() && which(*other->Body()) && shape->Overlaps(*other))
      PassUntilApart::Let(Owner(), other->Body()->Owner());
}

// ---- A whole bundle ------------------------------------------------------------------------------------

IceCrystalKnockback::Crystals IceCrystalKnockback::ResolveBundle(const BindCluster& cluster) const {
  Crystals crystals;
  for (const Ref<IClusterBindMember>& member : cluster.Members()) {
    const auto* target = dynamic_cast<Component*>(member.get());
    const IceCrystalPresenter* ice = target ? IceCrystalPresenter::TryGetForOwner(&target->Owner()) : nullptr;
    // All or none: one member without a crystal that can launch empties the list, and Loosen then
    // lets this crystal go alone.
    if (!ice || !ice->Knockback() || !ice->Knockback()->CanLaunch()) return {};
    crystals.push_back(ice->Knockback());
  }
  return crystals;
}

void IceCrystalKnockback::LoosenBundle(const Crystals& crystals, BindCluster& cluster) {
  for (IceCrystalKnockback* crystal : crystals) {
    // Each knows the whole bundle, so whichever is later dropped, thrown or turned back moves all
    // of them.
    crystal->together_.assign(crystals.begin(), crystals.end());
    crystal->BeginLaunch();
  }
  if (cluster.HasPillar()) {
    cluster.ReleaseAllMembers();  // their ropes hang on it
  } else {
    FreezeRopesUnder(&cluster.AttachRoot());
    // The bundle's own body follows this crystal like a frozen one; Follow ignores null.
    Follow(cluster.BeginRigidCarry());
  }
  for (std::size_t i = 0; i < crystals.size(); ++i) {
    // Each pair once. They stand close together, and pushing each other apart would work against
    // the joints.
    for (std::size_t k = 0; k < i; ++k)
      Physics::IgnorePair(*crystals[i]->Owner().Get<Collider>(), *crystals[k]->Owner().Get<Collider>());
    // All hang on this one crystal, in the places where they stand now.
    if (crystals[i] != this) crystals[i]->Owner().Add<FixedJoint>().SetConnected(body_.get());
  }
}

// Each is as fast as a single one would be, and the whole turns as one body.
void IceCrystalKnockback::LaunchBundle(Vec3 direction) {
  const Vec3 axis = TumbleAxis(direction), center = CenterOfMass();
  float inertia = 0;
  for (const auto& crystal : together_) inertia += InertiaAbout(*crystal->body_, center, axis);
  // The torque grows with their number, the inertia also with their distance, so a wide bundle
  // turns more slowly: three with a torque of 20 each and 30 kg·m² in all turn at 2 rad/s.
  const float torque = std::max(element_->ice.iceKnockbackTorque, 0.0f) * static_cast<float>(together_.size());
  Move(LaunchImpulse(direction) / std::max(element_->ice.iceKnockbackMass, 0.1f),
       inertia > 1e-4f ? axis * (torque / inertia) : Zero, center);
}

void IceCrystalKnockback::Move(Vec3 velocity, Vec3 spin, Vec3 center) const {
  for (const auto& crystal : together_) {
    if (!crystal || !crystal->body_) continue;
    crystal->body_->Wake();
    // Each gets the speed that its place in a turning whole demands, so the joints aren't
    // strained: at 2 rad/s, 0.5 m from the axis adds 1 m/s.
    crystal->body_->SetVelocity(velocity + Cross(spin, crystal->body_->WorldCenterOfMass() - center));
    crystal->body_->SetAngularVelocity(spin);
  }
}

Vec3 IceCrystalKnockback::CenterOfMass() const {
  Vec3 sum{};
  float mass = 0;
  for (const auto& crystal : together_) {
    if (!crystal || !crystal->body_) continue;
    sum += crystal->body_->WorldCenterOfMass() * crystal->body_->Mass();
    mass += crystal->body_->Mass();
  }
  // Before it is loosened together_ is empty, and its own position has to do.
  return mass > 0 ? sum / mass : Owner().Position();
}

// ---- Whoever is inside ---------------------------------------------------------------------------------

void IceCrystalKnockback::Follow(Rigidbody* body) {
  if (!body) return;
  const Pose crystal{body_->Position(), body_->Rotation()};
  // Kept relative to the crystal, so that any later pose of it gives the body's place in the
  // world.
  followers_.push_back({body, {crystal.ToLocal(body->Position()), Inverse(crystal.rotation) * body->Rotation()}});
}

void IceCrystalKnockback::OnPhysicsStep() {
  constexpr float flight = 1.5f;  // s
  // Before the check below, because a crystal that still stands must also notice people and a lost
  // floor.
  LookAround();
  if (!launched_ || !body_) return;
  if (Time::Now() - launchTime_ >= flight) LetBolasPass();  // it lies still by now
  StayInPicture();
  const Pose crystal{body_->Position(), body_->Rotation()};
  for (const Follower& follower : followers_)
    if (follower.body)
      follower.body->MoveTo(crystal.ToWorld(follower.local.position), crystal.rotation * follower.local.rotation);
}

void IceCrystalKnockback::LookAround() {
  constexpr float interval = 0.15f;  // s
  if (!body_ || Time::Now() < nextLook_) return;
  nextLook_ = Time::Now() + interval;
  PushOthersOut();
  // May launch it, so the lines below ask for launched_ afresh.
  if (CanLaunch()) FallIfFloorHasGone();
  if (!launched_ && !passable_ && StandsInFreezingWater()) LetBolasPass();
  if (launched_ && !isCarried_) RestOnMovingFloor();
  // Lets go of a ride that has sped up. RestOnMovingFloor refuses such a ride, so it isn't caught
  // again at the next look.
  if (isCarried_ && IsWhirled(Owner())) Drop();
}

// What it has come to rest on may turn without pushing it: a ride's platform has no body of its own.
void IceCrystalKnockback::RestOnMovingFloor() {
  constexpr float atRest = 0.1f;  // m/s, rad/s
  const auto* shape = Owner().Get<Collider>();
  // Both must be small: one that spins on the spot or slides without turning isn't at rest yet.
  if (!shape || Length(body_->Velocity()) > atRest || Length(body_->AngularVelocity()) > atRest) return;
  const Bounds bounds = shape->WorldBounds();
  const Vec3 foot(bounds.center.x, bounds.Min().y, bounds.center.z);
  const MovingFloorCarrier* floor = MovingFloorCarrier::TryGetAt(foot);
  if (!floor || IsWhirled(floor->Owner())) return;
  for (const auto& crystal : together_) {
    // All are attached at this crystal's foot, so that the bundle rides on one floor even where a
    // part of it juts out.
    if (!crystal || !crystal->body_ || !MovingFloorCarrier::Attach(&crystal->Owner(), foot)) continue;
    crystal->isCarried_ = true;
    // Otherwise gravity and contacts would work against the floor that carries it.
    crystal->body_->SetKinematic(true);
  }
}

// It passes through people, who would then stand or sit in it.
void IceCrystalKnockback::PushOthersOut() const {
  const auto* shape = Owner().Get<Collider>();
  if (!shape) return;
  const Bounds bounds = shape->WorldBounds();
  // Those with a crystal of their own are left out, as they belong in the ice. GetOrAdd keeps one
  // component per person however often this looks.
  for (RagdollBindable* person : GimmickRagdoll::WithinBox(bounds.center, bounds.extents))
    if (person->HasParts() && !IceCrystalPresenter::TryGetForOwner(&person->Owner()) && OutOfIce::IsIn(*person, *shape))
      person->Owner().GetOrAdd<OutOfIce>();
}

void IceCrystalKnockback::FallIfFloorHasGone() {
  constexpr float gap = 0.4f;  // m below its lower end; one that leans may well begin under the floor
  const auto* cluster = BindClusterRegistry::TryGetBoundCluster(owner_ ? owner_->Get<IBindable>() : nullptr);
  const auto* shape = Owner().Get<Collider>();
  // An anchored bundle is held by something else and needs no floor.
  if (!shape || (cluster && cluster->IsAnchored())) return;
  const Bounds bounds = shape->WorldBounds();
  std::array<Hit, 64> found;
  // From the middle, so half the height is added to the gap: 0.9 + 0.4 = 1.3 m for a crystal 1.8 m
  // high. All hits are needed, because the nearest may not be a floor.
  const auto hits = Physics::RayAll(found, bounds.center, -Up, bounds.extents.y + gap, Layers::All);
  const bool floats = WaterBody::TryGetWaterAt(bounds.center - Up * bounds.extents.y);
  const bool stands = floats || std::any_of(hits.begin(), hits.end(),
                                            [](const Hit& hit) { return FloorProbe::IsFloorCollider(hit.collider); });
  if (needsFloor_ && !stands) Drop();
  needsFloor_ = needsFloor_ || stands;
}

// Where the water round them freezes, too, nobody topples.
bool IceCrystalKnockback::StandsInFreezingWater() const {
  const auto* shape = Owner().Get<Collider>();
  if (!shape) return false;
  const Bounds bounds = shape->WorldBounds();
  const WaterBody* water = WaterBody::TryGetBodyInWater(bounds.center, bounds.extents.y);
  return water && water->Owner().Get<FreezableWater>();
}

// It would shield whoever has walked into it, or stands behind it, for the rest of the level.
void IceCrystalKnockback::LetBolasPass() {
  // Once is enough, though both the physics step and LookAround may ask again and again.
  if (std::exchange(passable_, true)) return;
  // Negative where there is no such layer; then it keeps its own.
  if (const int debris = Layers::Named("Debris"); debris >= 0) Owner().SetLayerInChildren(debris);
}

void IceCrystalKnockback::StayInPicture() const {
  // A carried crystal is kinematic and goes where its floor goes.
  if (!edges_ || body_->IsKinematic()) return;
  const Vec3 velocity = body_->Velocity(), back = edges_->TurnBack(body_->WorldCenterOfMass(), velocity);
  if (back == velocity) return;
  // Adds only the change, so each keeps its share of the common spin: if 3 m/s is turned to −3,
  // all get −6.
  for (const auto& crystal : together_)
    if (crystal && crystal->body_) crystal->body_->SetVelocity(crystal->body_->Velocity() + back - velocity);
}

// Drawn between steps, just as the crystal is.
void IceCrystalKnockback::OnLateFrame() {
  if (!launched_) return;
  const Pose crystal{Owner().Position(), Owner().Rotation()};
  for (const Follower& follower : followers_)
    if (follower.body)
      follower.body->Owner().SetPose(crystal.ToWorld(follower.local.position),
                                     crystal.rotation * follower.local.rotation);
}

}  // namespace Doduva::Bola
