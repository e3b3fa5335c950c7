/*
 * Throws, drops and poses people, and finds who is within a region. Launch and Drop first ask
 * PlightOf for the one state that counts, then act on it: who is free goes limp for good, a bundle
 * moves as a whole, and who is frozen goes in the ice. People who are hidden or at a pillar are
 * passed over. The Outcome tells the caller in what state somebody was moved, if at all. The
 * region queries gather colliders and leave it to OwnersOf to turn them into people.
 */
#include "game/people/falls/GimmickRagdoll.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/RollsOver.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/people/shape/PersonShape.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

using ActiveRagdoll::RagdollWalker;

namespace {
constexpr int SegmentSamples = 12;
constexpr std::size_t Room = 1024;  // colliders; a person has 13

std::vector<GimmickRagdoll::Person*> OwnersOf(std::span<Collider* const> colliders) {
  std::vector<GimmickRagdoll::Person*> people;
  for (const Collider* collider : colliders) {
    GimmickRagdoll::Person* person = KnockDown::EnemyOf(collider);
    // Several colliders can belong to one person; listed twice, he would be thrown twice by a
    // caller that goes through the list.
    if (person && std::find(people.begin(), people.end(), person) == people.end()) people.push_back(person);
  }
  return people;
}

void HoldFeelings(const GimmickRagdoll::Person& person, bool hold) {
  if (auto* feelings = person.Owner().Get<Emotion::EnemyEmotionController>()) feelings->SetGimmickPoseHold(hold);
}
}  // namespace

// ---- Thrown, or dropped ------------------------------------------------------------------------

namespace {
using Person = GimmickRagdoll::Person;
using Bola::BindCluster;
using Bola::BindClusterRegistry;

// Who fits several of these is what stands lowest: docs/people.md.
enum class Plight { Free, Asleep, Bound, InBundle, BeingWound, AtPillar, Frozen, Hidden };

// The order of the tests decides: a bound member of a bundle that is anchored is AtPillar, not
// InBundle or Bound.
Plight PlightOf(const Person& person) {
  if (person.IsWrapHidden() || !person.IsActiveAndEnabled()) return Plight::Hidden;
  if (Bola::RagdollIceFreezeReaction::IsInIce(person.Owner())) return Plight::Frozen;
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&person);
  if (bundle && bundle->IsAnchored()) return Plight::AtPillar;
  if (person.IsBeingWound()) return Plight::BeingWound;
  if (bundle) return Plight::InBundle;
  if (person.IsBound()) return Plight::Bound;
  const auto* walker = person.Owner().Get<RagdollWalker>();
  return walker && walker->PreserveIdleMotion() ? Plight::Asleep : Plight::Free;
}

// For good: whoever gets up by himself is held, too.
void GoLimp(Person& person) {
  // Comes before Send, because bodies that aren't dynamic wouldn't take up the motion it adds.
  person.controller->EnsureDynamicMode();
  if (auto* feelings = person.Owner().Get<Emotion::EnemyEmotionController>()) feelings->ShutdownNow();
  if (auto* walker = person.Owner().Get<RagdollWalker>()) walker->Stop();
  person.SuppressStandingSupport();
  person.SuppressBoundBodyMotion(true, false);
  person.controller->Relax();
}

// Who is frozen in it would hold back all the others; who hung on a pillar that has gone falls for himself.
void LoosenBundle(BindCluster& bundle) {
  bundle.BeginFreeMotion();
  // With an anchor body the bundle stays together; without one its members are released, and the
  // list of those released is what the loop goes through.
  const BindCluster::MemberList members = bundle.AnchorBody() ? bundle.Members() : bundle.ReleaseAllMembers();
  for (const Ref<Bola::IClusterBindMember>& member : members) {
    auto* person = dynamic_cast<Person*>(member.get());
    if (!person) continue;
    person->SuppressStandingSupport();
    if (auto* ice = person->Owner().Get<Bola::RagdollIceFreezeReaction>()) ice->Drop();
  }
}

Vec3 Tumble(Vec3 velocity, float degPerSecond) {  // rad/s
  // Somebody thrown straight up has no direction to tumble in, so below 0.01 m/s along the ground
  // there is no spin.
  if (degPerSecond <= 0 || LengthSquared(Flat(velocity)) <= 1e-4f) return Zero;
  return KnockDown::RunOverSpinAxis(velocity) * (degPerSecond * DegToRad);
}

// Whatever speed he had.
void Send(const Person& person, Vec3 velocity, Vec3 spin) {
  // Adds just the difference to the average: who moves at 2 m/s and should move at 5 gets 3 more.
  // How the parts move against each other stays.
  person.shape.AddMotion(velocity - person.shape.AverageVelocity(), Zero, Zero);
  if (Rigidbody* hips = GimmickRagdoll::HipsOf(&person); hips && spin != Zero)
    hips->AddTorque(spin, Push::VelocityChange);
}
}  // namespace

GimmickRagdoll::Outcome GimmickRagdoll::Launch(Person* person, Vec3 velocity, float tumbleDegPerSecond, Spares spares) {
  if (!person || !person->controller) return PassedOver;
  const Vec3 spin = Tumble(velocity, tumbleDegPerSecond);
  switch (PlightOf(*person)) {
    case Plight::Hidden:
    case Plight::AtPillar:
    case Plight::BeingWound:
      return PassedOver;
    case Plight::Frozen:
      return person->Owner().Get<Bola::RagdollIceFreezeReaction>()->Throw(velocity, spin) ? InIce : PassedOver;
    case Plight::InBundle: {
      // Tested before LoosenBundle, so that a spared bundle keeps its hold and its ice.
      if (spares.bound) return PassedOver;
      BindCluster& bundle = *BindClusterRegistry::TryGetBoundCluster(person);
      LoosenBundle(bundle);
      // LoosenBundle has just released everybody, so this person is judged afresh and thrown by
      // himself. The others are loose, but get no speed from this call.
      if (!bundle.AnchorBody()) return Launch(person, velocity, tumbleDegPerSecond, spares);
      // The whole bundle gets the difference to its present motion, so it ends up with the given
      // velocity and spin and keeps its shape.
      bundle.ApplyBundleRigidStep(velocity - bundle.BundleAverageVelocity(), spin - bundle.BundleAngularVelocity());
      return InBundle;
    }
    case Plight::Bound:
      if (spares.bound) return PassedOver;
      person->SuppressStandingSupport();
      person->Owner().GetOrAdd<Bola::RollsOver>();
      Send(*person, velocity, spin);
      return InRope;
    case Plight::Asleep:
      if (spares.sleepers) return PassedOver;
      // A sleeper who isn't spared is treated like anybody who is free.
      [[fallthrough]];
    case Plight::Free:
      GoLimp(*person);
      Send(*person, velocity, spin);
      return Alone;
  }
  return PassedOver;
}

GimmickRagdoll::Outcome GimmickRagdoll::BlowOutOfRope(Person* person, Vec3 velocity, Vec3 flight) {
  if (!person || !person->controller) return PassedOver;
  // Who is frozen isn't let out of the rope but thrown in the ice, with flight added to the
  // velocity and a tumble of 90 degrees a second.
  if (PlightOf(*person) == Plight::Frozen) return Launch(person, flight + velocity, 90);
  person->ReleaseBindAndLaunch(velocity);
  return Alone;
}

GimmickRagdoll::Outcome GimmickRagdoll::Drop(Person* person) {
  if (!person || !person->controller) return PassedOver;
  switch (PlightOf(*person)) {
    case Plight::Hidden:
    case Plight::AtPillar:
      return PassedOver;
    case Plight::Frozen:
      return person->Owner().Get<Bola::RagdollIceFreezeReaction>()->Drop() ? InIce : PassedOver;
    case Plight::InBundle:
      LoosenBundle(*BindClusterRegistry::TryGetBoundCluster(person));
      return InBundle;
    case Plight::Bound:
    case Plight::BeingWound:
      // Unlike in Launch, somebody who is still being wound counts here, too: losing the support
      // is enough to drop him, and the rope stays.
      person->SuppressStandingSupport();
      return InRope;
    case Plight::Asleep:
    case Plight::Free:
      GoLimp(*person);
      return Alone;
  }
  return PassedOver;
}

// ---- Who is there ------------------------------------------------------------------------------

std::vector<GimmickRagdoll::Person*> GimmickRagdoll::WithinBall(Vec3 centre, float radius) {
  std::array<Collider*, Room> room;
  return OwnersOf(Physics::OverlapSphere(room, centre, radius));
}

std::vector<GimmickRagdoll::Person*> GimmickRagdoll::WithinBox(Vec3 centre, Vec3 halfSize, Quat rotation) {
  std::array<Collider*, Room> room;
  return OwnersOf(Physics::OverlapBox(room, centre, halfSize, rotation));
}

std::vector<GimmickRagdoll::Person*> GimmickRagdoll::WithinCapsule(Vec3 a, Vec3 b, float radius) {
  std::array<Hit, Room> room;
  std::vector<Collider*> met;
  // A ball swept from a to b covers the capsule. One person may be hit with several parts, which
  // OwnersOf sorts out.
  for (const Hit& hit : Physics::SphereCastAll(room, a, radius, b - a, Distance(a, b))) met.push_back(hit.collider);
  return OwnersOf(met);
}

Rigidbody* GimmickRagdoll::HipsOf(const Person* person) { return KnockDown::HipsOf(person); }

bool GimmickRagdoll::IsWithin(const Person* person, Vec3 point, float radius) {
  if (!person || !person->controller) return false;
  const auto parts = person->controller->Parts();
  return std::any_of(parts.begin(), parts.end(),
                     [&](const auto& part) { return part.body && Distance(part.body->Position(), point) <= radius; });
}

bool GimmickRagdoll::LiesForGood(const Person* person) {
  constexpr float slow = 0.3f;  // m/s
  if (!person || !person->StandingSupportSuppressed()) return false;
  const auto* slip = person->Owner().Get<Bola::RagdollSlipReaction>();
  const Rigidbody* hips = person->ClusterAnchorBody();
  // Who is down from a slip or getting up from it doesn't count. Nor does a kinematic body, whose
  // speed says nothing about whether it has come to rest.
  return !(slip && (slip->IsDown() || slip->IsStandingUp())) && hips && !hips->IsKinematic() &&
         Length(hips->Velocity()) < slow;
}

Vec3 GimmickRagdoll::BodyPoint(const Person* person) {
  const Rigidbody* hips = HipsOf(person);
  // Without hips the person's own position has to do, and without a person the origin, so callers
  // who must tell these apart have to check first.
  return hips ? hips->Position() : person ? person->Owner().Position() : Zero;
}

bool GimmickRagdoll::ApplyPose(Person* person, int poseIndex) {
  auto* walker = person ? person->Owner().Get<RagdollWalker>() : nullptr;
  if (!walker || poseIndex < 0 || poseIndex >= walker->PoseCount()) return false;
  // Held until ClearPose lets go of both the pose and the feelings.
  HoldFeelings(*person, true);
  walker->Hold(*person, {.lock = false, .alert = true, .pose = poseIndex});
  return true;
}

void GimmickRagdoll::ClearPose(Person* person) {
  // Somebody who has been caught meanwhile keeps the pose, and his feelings stay held with it.
  auto* walker = person && !person->IsCaught() ? person->Owner().Get<RagdollWalker>() : nullptr;
  if (!walker) return;  // who straightens tears the coil
  walker->LetGo(*person);
  HoldFeelings(*person, false);
}

GimmickRagdoll::Person* GimmickRagdoll::OwnerOf(const Rigidbody* body) {
  if (!body) return nullptr;
  const auto* ice = body->Owner().Get<Bola::IceCrystalPresenter>();
  // A crystal is a body of its own, so it is asked whom it holds; its parents wouldn't lead to the
  // person. An empty one belongs to nobody.
  if (!ice) return body->Owner().InParents<Person>();
  return ice->Frozen() ? ice->Frozen()->Get<Person>() : nullptr;
}

float GimmickRagdoll::DistanceToSegment(Vec3 p, Vec3 a, Vec3 b) {
  const Vec3 ab = b - a;
  // Shorter than 0.1 mm it counts as a point, which also avoids dividing by zero below.
  if (LengthSquared(ab) < 1e-8f) return Distance(p, a);
  // The share along the segment is clamped, so a point beyond an end is measured to that end.
  return Distance(p, a + ab * Clamp01(Dot(p - a, ab) / LengthSquared(ab)));
}

float GimmickRagdoll::DistanceSegmentToSegment(Vec3 a0, Vec3 a1, Vec3 b0, Vec3 b1) {
  float nearest = Infinity;
  // Tries 13 points of the first segment, so the result is never too small but may be a little too
  // large: for 1.2 m they lie 0.1 m apart, and the error is at most 0.05 m. The shorter segment is
  // better given first.
  for (int i = 0; i <= SegmentSamples; ++i)
    nearest = std::min(nearest, DistanceToSegment(Lerp(a0, a1, static_cast<float>(i) / SegmentSamples), b0, b1));
  return nearest;
}

}  // namespace Doduva
