/*
 * Small helpers that vehicles share: setting bodies moving, switching collisions between two
 * objects, reaching the level's game, and geometry on the ground. They keep no state; TryClaimShot
 * writes to a number that its caller holds. The ground helpers flatten their vectors first, so
 * heights don't count.
 */
#include "game/gimmicks/GimmickVehicleKit.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/levels/clear/BolaGameController.h"

namespace Doduva {

namespace {
// The ice is asked for its collider separately and added to those found below the object, inactive
// ones included.
std::vector<Collider*> CollidersOf(const SceneObject& object) {  // those of his ice among them
  auto colliders = object.AllInChildren<Collider>(Search::IncludeInactive);
  const auto* ice = Bola::IceCrystalPresenter::TryGetForOwner(&object);
  if (ice && ice->BodyCollider()) colliders.push_back(ice->BodyCollider());
  return colliders;
}
}  // namespace

// Woken at the end, so that a sleeping body falls even when the velocity is zero.
void GimmickVehicleKit::MakeDynamic(Rigidbody* body, Vec3 velocity) {
  if (!body) return;
  body->SetKinematic(false);
  body->SetUseGravity(true);
  body->SetVelocity(velocity);
  body->Wake();
}

// Climbs from the context to its level, then searches down from there. Null if either is missing.
Bola::BolaGameController* GimmickVehicleKit::GameOf(const Component* context) {
  const Level* level = context ? context->Owner().InParents<Level>(Search::IncludeInactive) : nullptr;
  return level ? level->Owner().InChildren<Bola::BolaGameController>(Search::IncludeInactive) : nullptr;
}

void GimmickVehicleKit::NotifyForfeitIn(Bola::IBindable* target, const Component* context, std::string_view reason) {
  auto* game = GameOf(context);
  if (target && game) game->NotifyForfeit(target, reason);
}

// ---- Effects and shots -------------------------------------------------------------------------

void GimmickVehicleKit::PassThrough(const SceneObject& one, const SceneObject& other, bool pass) {
  // Gathered once, as the loop below goes through them for every collider of the first.
  const auto theirs = CollidersOf(other);
  for (Collider* mine : CollidersOf(one))
    for (Collider* collider : theirs) Physics::IgnorePair(*mine, *collider, pass);
}

// Remembers just the latest shot: ids 5, 5, 6 give true, false, true, but a 5 after that would
// count again. 0 stands for no shot.
bool GimmickVehicleKit::TryClaimShot(int& handledShotId, int shotId) {
  if (shotId == 0 || shotId == handledShotId) return false;
  handledShotId = shotId;
  return true;
}

// ---- On the ground -----------------------------------------------------------------------------

float GimmickVehicleKit::HorizontalDistanceToSegment(Vec3 p, Vec3 a, Vec3 b) {
  return GimmickRagdoll::DistanceToSegment(Flat(p), Flat(a), Flat(b));
}

// Up × heading points right: heading +z, a point at x = 2 gives 1. A point exactly on the line
// also counts as right.
float GimmickVehicleKit::SideOf(Vec3 origin, Vec3 heading, Vec3 point) {
  return Dot(Flat(point - origin), Cross(Up, Flat(heading))) >= 0 ? 1.0f : -1.0f;
}

// Only the sign of side matters, and negative speeds count as 0. Heading +z, side −1 and speeds 3,
// 2, 1 give (−3, 1, 2). A heading without a horizontal part falls back to Forward.
Vec3 GimmickVehicleKit::SideLaunchVelocity(Vec3 heading, float side, float sideSpeed, float forwardSpeed,
                                           float upSpeed) {
  const Vec3 way = Flat(heading), forward = LengthSquared(way) > 1e-6f ? Normalize(way) : Forward;
  return Cross(Up, forward) * (Sign(side) * std::max(sideSpeed, 0.0f)) + forward * std::max(forwardSpeed, 0.0f) +
         Up * std::max(upSpeed, 0.0f);
}

// Wrapped so that a way along −x gives 270, not −90. Two points above each other give 0.
float GimmickVehicleKit::YawToward(Vec3 from, Vec3 to) {
  const Vec3 way = Flat(to - from);
  return LengthSquared(way) <= 1e-8f ? 0 : Repeat(YawOf(way), 360);
}

void GimmickVehicleKit::SpinWheels(std::span<const Ref<SceneObject>> wheels, Vec3 localAxis, float distance,
                                   float radius) {
  if (radius <= 1e-4f) return;
  // Distance over radius is the angle in radians: 0.35 m on a 0.35 m wheel is 57.3°. Multiplied
  // from the right, it turns about the wheel's own axis.
  const Quat turn = AngleAxis(distance / radius * RadToDeg, localAxis);
  for (const Ref<SceneObject>& wheel : wheels)
    if (wheel) wheel->SetLocalRotation(wheel->LocalRotation() * turn);
}

}  // namespace Doduva
