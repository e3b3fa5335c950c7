/*
 * Throws or drops people as ragdolls, finds who is inside a ball, box or capsule, and holds them
 * in a walker's pose. The searches turn the colliders that Physics reports into people through
 * OwnersOf. Drop is a Launch without speed, and ApplyPose stays in force until ClearPose undoes
 * it. No state is kept here: all of it lies with the person and its components.
 */
#include "game/gimmicks/GimmickRagdoll.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

using ActiveRagdoll::RagdollWalker;

namespace {
constexpr int SegmentSamples = 12;
constexpr std::size_t Room = 1024;  // colliders; a person has 13

// One person has many colliders, so each is listed once, in the order first met. Colliders that
// belong to nobody are skipped.
std::vector<GimmickRagdoll::Person*> OwnersOf(std::span<Collider* const> colliders) {
  std::vector<GimmickRagdoll::Person*> people;
  for (const Collider* collider : colliders) {
    GimmickRagdoll::Person* person = GimmickVehicleKit::EnemyOf(collider);
    if (person && std::find(people.begin(), people.end(), person) == people.end()) people.push_back(person);
  }
  return people;
}

void HoldFeelings(const GimmickRagdoll::Person& person, bool hold) {
  if (auto* feelings = person.Owner().Get<Emotion::EnemyEmotionController>()) feelings->SetGimmickPoseHold(hold);
}
}  // namespace

GimmickRagdoll::Outcome GimmickRagdoll::Launch(Person* person, Vec3 velocity, float tumbleDegPerSecond, Spares spares) {
  if (!person || !person->controller) return PassedOver;
  auto& controller = *person->controller;
  // Read before anything below touches the person, since it decides both the preparation and the
  // answer.
  const bool wasFree = !person->IsBound();
  if (!wasFree && spares.bound) return PassedOver;
  if (wasFree) {
    // Only somebody free has feelings and a walker to stop first; otherwise they would go on
    // steering a body that should fly limp. The bound keep theirs.
    controller.EnsureDynamicMode();
    if (auto* feelings = person->Owner().Get<Emotion::EnemyEmotionController>()) feelings->ShutdownNow();
    if (auto* walker = person->Owner().Get<RagdollWalker>()) walker->Stop();
  }
  person->SuppressStandingSupport();
  person->SuppressBoundBodyMotion(true, false);
  if (wasFree) controller.Relax();
  controller.LaunchBody(velocity);

  Rigidbody* hips = HipsOf(person);
  // Tumbling needs a way to pitch along: at 0.01 m/s or less over the ground, as in a throw
  // straight up, there is no axis to take from the velocity.
  if (tumbleDegPerSecond > 0 && hips && LengthSquared(Flat(velocity)) > 1e-4f)
    hips->AddTorque(GimmickVehicleKit::RunOverSpinAxis(velocity) * (tumbleDegPerSecond * DegToRad),
                    Push::VelocityChange);
  return wasFree ? Alone : InRope;
}

// With bound = false even somebody in a rope is dropped. A tumble of 0 leaves out the torque.
GimmickRagdoll::Outcome GimmickRagdoll::Drop(Person* person) { return Launch(person, Zero, 0, {.bound = false}); }

std::vector<GimmickRagdoll::Person*> GimmickRagdoll::WithinBall(Vec3 centre, float radius) {
  std::array<Collider*, Room> room;
  return OwnersOf(Physics::OverlapSphere(room, centre, radius));
}

std::vector<GimmickRagdoll::Person*> GimmickRagdoll::WithinBox(Vec3 centre, Vec3 halfSize, Quat rotation) {
  std::array<Collider*, Room> room;
  return OwnersOf(Physics::OverlapBox(room, centre, halfSize, rotation));
}

// A ball swept from a to b covers the capsule.
std::vector<GimmickRagdoll::Person*> GimmickRagdoll::WithinCapsule(Vec3 a, Vec3 b, float radius) {
  std::array<Hit, Room> room;
  std::vector<Collider*> met;
  for (const Hit& hit : Physics::SphereCastAll(room, a, radius, b - a, Distance(a, b))) met.push_back(hit.collider);
  return OwnersOf(met);
}

Rigidbody* GimmickRagdoll::HipsOf(const Person* person) { return GimmickVehicleKit::HipsOf(person); }

// Measures to the position of each part's body, not to its surface. Parts without a body don't
// count.
bool GimmickRagdoll::IsWithin(const Person* person, Vec3 point, float radius) {
  if (!person || !person->controller) return false;
  const auto parts = person->controller->Parts();
  return std::any_of(parts.begin(), parts.end(),
                     [&](const auto& part) { return part.body && Distance(part.body->Position(), point) <= radius; });
}

// Without hips the owner's own position serves; without a person it is zero.
Vec3 GimmickRagdoll::BodyPoint(const Person* person) {
  const Rigidbody* hips = HipsOf(person);
  return hips ? hips->Position() : person ? person->Owner().Position() : Zero;
}

bool GimmickRagdoll::ApplyPose(Person* person, int poseIndex) {
  auto* walker = person ? person->Owner().Get<RagdollWalker>() : nullptr;
  // Checked before anything is held, so that false means nothing has changed.
  if (!walker || poseIndex < 0 || poseIndex >= walker->PoseCount()) return false;
  HoldFeelings(*person, true);
  walker->Hold(*person, {.lock = false, .alert = true, .pose = poseIndex});
  return true;
}

// Undoes ApplyPose in reverse: the walker lets go before the feelings may stir again.
void GimmickRagdoll::ClearPose(Person* person) {
  auto* walker = person ? person->Owner().Get<RagdollWalker>() : nullptr;
  if (!walker) return;
  walker->LetGo(*person);
  HoldFeelings(*person, false);
}

GimmickRagdoll::Person* GimmickRagdoll::OwnerOf(const Rigidbody* body) {
  return body ? body->Owner().InParents<Person>() : nullptr;
}

// The share of the way along ab is clamped to 0..1, so beyond an end that end counts. With a =
// (0,0,0), b = (4,0,0) and p = (6,0,0) the share is 24/16 = 1.5, clamped to 1, and the distance is
// 2. A segment under 0.1 mm is taken as a point, which avoids dividing by zero.
float GimmickRagdoll::DistanceToSegment(Vec3 p, Vec3 a, Vec3 b) {
  const Vec3 ab = b - a;
  if (LengthSquared(ab) < 1e-8f) return Distance(p, a);
  return Distance(p, a + ab * Clamp01(Dot(p - a, ab) / LengthSquared(ab)));
}

float GimmickRagdoll::DistanceSegmentToSegment(Vec3 a0, Vec3 a1, Vec3 b0, Vec3 b1) {
  float nearest = Infinity;
  // Both ends are among the samples. They lie a twelfth of the first segment apart, so the result
  // is never below the true distance but may exceed it: a 12 m segment is sampled at every metre.
  for (int i = 0; i <= SegmentSamples; ++i)
    nearest = std::min(nearest, DistanceToSegment(Lerp(a0, a1, static_cast<float>(i) / SegmentSamples), b0, b1));
  return nearest;
}

}  // namespace Doduva
