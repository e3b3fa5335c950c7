/*
 * Knocks out people whom a fast body meets, and gives the body back the speed the collision took.
 * Each physics step probes a padded box around it, and contacts that begin are handled too; both
 * go through Strike to TryKnockOut. Those hit join passed_ and don't collide with it until they
 * have left the box. All of this relies on velocity_ and spin_, stored at the end of each step, so
 * they still hold the motion from before a collision.
 */
#include "game/gimmicks/HeavyImpactKnockOut.h"

#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Mesh.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(HeavyImpactKnockOut);

using Bola::RagdollBindable;

void HeavyImpactKnockOut::OnCreate() { body_ = Owner().Get<Rigidbody>(); }

// ---- Whom it meets -----------------------------------------------------------------------------

void HeavyImpactKnockOut::OnPhysicsStep() {
  if (!body_) body_ = Owner().Get<Rigidbody>();  // what breaks off something gets one then
  if (!body_ || body_->IsKinematic()) {
    // Cleared so that a body set free later doesn't strike with an old speed.
    velocity_ = spin_ = Zero;
    return;
  }
  if (Length(velocity_) >= knockoutSpeed) Probe();
  // The same padded box as in Probe decides who has left, so nobody collides again while still
  // within its reach.
  if (!passed_.IsEmpty()) {
    const Box box = ProbeBox();
    passed_.MeetThoseOutside(Owner(), GimmickRagdoll::WithinBox(box.center, box.halfExtents, box.rotation));
  }
  // Stored last: the probe above and the contacts that follow need the speed from before they slow
  // the body.
  velocity_ = body_->Velocity();
  spin_ = body_->AngularVelocity();
}

void HeavyImpactKnockOut::Probe() {
  std::array<Collider*, 1024> room;  // a person has 13
  const Box box = ProbeBox();
  for (const Collider* other : Physics::OverlapBox(room, box.center, box.halfExtents, box.rotation))
    Strike(*other, other->ClosestPoint(body_->WorldCenterOfMass()));
}

void HeavyImpactKnockOut::OnContactBegin(const Contact& contact) {
  if (!body_ || body_->IsKinematic() || !contact.other) return;
  // Without contact points the middle of the other collider has to do.
  Strike(*contact.other, contact.points.empty() ? contact.other->WorldBounds().center : contact.points[0].position);
}

void HeavyImpactKnockOut::Strike(const Collider& other, Vec3 point) {
  const Rigidbody* part = other.Body();
  // What counts is the speed between the two: at 5 m/s behind somebody fleeing at 4, only 1 m/s is
  // left, too little for a knockoutSpeed of 2.
  const Vec3 velocity = velocity_ - (part && !part->IsKinematic() ? part->Velocity() : Zero);
  TryKnockOut(KnockDown::EnemyOf(&other), velocity, point);
}

HeavyImpactKnockOut::Box HeavyImpactKnockOut::ProbeBox() const {
  const SceneObject& own = Owner();
  // A mirrored object has negative scale, and half extents must not be negative. Padding is added
  // after scaling, so it stays in metres: a box of size 2 at scale 0.5 reaches 0.5 + 0.08.
  const Vec3 padding(probePadding), scale = glm::abs(own.Scale());
  const auto around = [&](Vec3 center, Vec3 half) {
    return Box{own.PointToWorld(center), scale * half + padding, own.Rotation()};
  };
  const auto* shape = own.Get<Collider>();
  // Without a collider, a cube of 1 m about its position, plus padding.
  if (!shape) return {own.Position(), Vec3(0.5f) + padding, Quat()};
  if (const auto* box = dynamic_cast<const BoxCollider*>(shape)) return around(box->Center(), box->Size() * 0.5f);
  if (const auto* capsule = dynamic_cast<const CapsuleCollider*>(shape))
    return around(capsule->Center(), CapsuleHalfExtents(capsule->Axis(), capsule->Radius(), capsule->Height()));
  const auto* solid = dynamic_cast<const MeshCollider*>(shape);
  if (solid && solid->SharedMesh()) {
    const Bounds bounds = solid->SharedMesh()->bounds;
    return around(bounds.center, bounds.extents);
  }
  // Other shapes use their world bounds, which already include scale and rotation; hence no
  // rotation here.
  const Bounds bounds = shape->WorldBounds();
  return {bounds.center, bounds.extents + padding, Quat()};
}

// Height includes the round ends: axis 1, radius 0.3, height 2 gives (0.3, 1, 0.3). It never gets
// flatter than the radius, and an axis outside 0..2 is clamped.
Vec3 HeavyImpactKnockOut::CapsuleHalfExtents(int axis, float radius, float height) {
  Vec3 half(radius);
  half[Clamp(axis, 0, 2)] = std::max(height / 2, radius);
  return half;
}

// ---- What becomes of them ----------------------------------------------------------------------

bool HeavyImpactKnockOut::TryKnockOut(RagdollBindable* person, Vec3 relativeVelocity, Vec3 point) {
  if (!person || !body_) return false;
  if (person->IsBeingWound()) PassThrough(*person);  // he is the rope's
  if (!ShouldKnockOut(relativeVelocity, point - body_->WorldCenterOfMass(), knockoutSpeed, IsOut(*person)))
    return false;
  const float speed = Length(relativeVelocity);
  Vec3 launch = LaunchVelocity(relativeVelocity, speed, knockLaunchSpeed, knockSpeedGain, knockUpSpeed);
  // Less than half the speed along the ground means steeper than 60°: at 6 m/s, under 3. Straight
  // down, LaunchVelocity gives only an upward throw, back into what is falling, so a push out from
  // under the box is added.
  if (Length(Flat(relativeVelocity)) < 0.5f * speed) {  // from above
    const Box box = ProbeBox();
    launch += KnockDown::SqueezeOut(box.center, std::max(box.halfExtents.x, box.halfExtents.z),
                                    GimmickRagdoll::BodyPoint(person));
  }
  constexpr float iceTumble = 170;  // degrees/s
  const bool flies = person->IsBound() ? GimmickRagdoll::Launch(person, launch, iceTumble) != GimmickRagdoll::PassedOver
                                       : KnockDown::KnockOutStanding(person, launch, knockSpinRadPerSec, knockScream,
                                                                     knockScreamVolume, this, forfeitReason);
  // Whoever was passed over isn't recorded, so a later step may try again.
  if (!flies) return false;
  // From here on IsOut answers true, which keeps this person's other colliders from knocking them
  // out again.
  knocked_.push_back(person);
  lastKnockSpeed_ = speed;
  PassThrough(*person);
  Log::Info(fmt::format("[HeavyImpactKnockOut] {} が {} を脱落 speed={:.1f}m/s", Owner().Name(), person->Owner().Name(),
                        speed),
            this);
  return true;
}

// The dot product must be positive, so the thing has to move towards the point: at 5 m/s along +z,
// somebody 1 m behind gives −5 and is spared.
bool HeavyImpactKnockOut::ShouldKnockOut(Vec3 relativeVelocity, Vec3 toPerson, float threshold, bool already) {
  return !already && Length(relativeVelocity) >= threshold && Dot(relativeVelocity, toPerson) > 0;
}

// Direction comes from the ground part alone, while speed is the whole of it. Heading +z at 5 m/s
// with 1.2, 0.4 and 3 gives 1.2 + 2 = 3.2 forward and 3 up.
Vec3 HeavyImpactKnockOut::LaunchVelocity(Vec3 heading, float speed, float baseSpeed, float gain, float up) {
  const Vec3 way = Flat(heading);
  const Vec3 along = LengthSquared(way) > 1e-6f ? Normalize(way) * std::max(baseSpeed + speed * gain, 0.0f) : Zero;
  return along + Up * std::max(up, 0.0f);
}

// Out means knocked out by this thing, or forfeited in the level's game for whatever reason.
// Without a game its own list decides.
bool HeavyImpactKnockOut::IsOut(RagdollBindable& person) const {
  const auto* game = GimmickVehicleKit::GameOf(this);
  return std::ranges::find(knocked_, &person) != knocked_.end() || (game && game->IsForfeited(&person));
}

void HeavyImpactKnockOut::PassThrough(RagdollBindable& person) {
  // Add is true only for somebody new, so the speed is restored once, not again while they are
  // still being passed.
  if (passed_.Add(Owner(), person)) RollOn();
}

void HeavyImpactKnockOut::RollOn() {
  body_->SetVelocity(velocity_);
  body_->SetAngularVelocity(spin_);
}

}  // namespace Doduva
