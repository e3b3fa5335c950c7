/*
 * Swings a hanging body when a bola kicks it and knocks down the people it meets. At the end of
 * each physics step it remembers velocity, spin and centre of mass, and judges hits by these,
 * because a collision has already slowed the body when it is reported. People are found by contact
 * or by a slightly larger box probed ahead; both go through Strike to TryKnock. After a knock,
 * Swing writes the remembered motion back, so that people hardly slow it.
 */
#include "game/gimmicks/vehicles/PendulumKnock.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(PendulumKnock);

void PendulumKnock::OnCreate() { body_ = Owner().Get<Rigidbody>(); }

float PendulumKnock::SwingSpeed() const { return body_ ? Length(body_->Velocity()) : 0; }

// ---- How it hangs ------------------------------------------------------------------------------

Vec3 PendulumKnock::Pivot() const {
  const auto* joint = Owner().Get<Joint>();
  // The anchor is in the body's local space, hence the scale and rotation. Without a joint, a
  // point 1 m above the centre of mass stands in.
  return joint ? body_->Position() + body_->Rotation() * (joint->Anchor() * Owner().Scale())
               : body_->WorldCenterOfMass() + Up;
}

Vec3 PendulumKnock::LongAxis() const {
  const auto* box = Owner().Get<BoxCollider>();
  if (!box) return Owner().Right();
  // Absolute, since a mirrored scale would make a side negative. Equal sides prefer x, then y.
  const Vec3 size = glm::abs(Owner().Scale() * box->Size());
  if (size.x >= size.y && size.x >= size.z) return Owner().Right();
  return size.y >= size.z ? Owner().Up() : Owner().Forward();
}

// ---- Set swinging ------------------------------------------------------------------------------

bool PendulumKnock::Kick(Vec3 direction) {
  if (!body_ || body_->IsKinematic() || Time::Now() < nextHitTime_) return false;
  nextHitTime_ = Time::Now() + hitCooldown;
  const Vec3 arm = body_->WorldCenterOfMass() - Pivot();
  const Vec3 velocity = KickedVelocity(body_->Velocity(), direction, kickSpeed, maxSwingSpeed);
  // The new swing has no turn about the arm itself, so what the body had of that is kept and added
  // back.
  const Vec3 twist = LengthSquared(arm) < 1e-6f ? Zero : Project(body_->AngularVelocity(), arm);
  const Vec3 spin = SwingAngularVelocity(arm, velocity) + twist;
  body_->Wake();
  body_->SetAngularVelocity(spin);
  // Follows from the spin, so that the pivot stays at rest; a velocity that didn't match would tug
  // at the joint.
  body_->SetVelocity(Cross(spin, arm));
  ++kickCount_;
  return true;
}

// Speeds add as squares, like energies: 3 m/s and a kick of 2 give the root of 13, about 3.6, and
// maxSpeed caps it. The shot alone sets the direction, unless it is vertical; then the present
// swing does.
Vec3 PendulumKnock::KickedVelocity(Vec3 current, Vec3 shotDirection, float kick, float maxSpeed) {
  const Vec3 swing = Flat(current), shot = Flat(shotDirection);
  const Vec3 way = LengthSquared(shot) < 1e-6f ? swing : shot;
  if (LengthSquared(way) < 1e-6f) return Zero;
  return Normalize(way) * std::min(std::max(maxSpeed, 0.0f), std::sqrt(LengthSquared(swing) + kick * kick));
}

Vec3 PendulumKnock::SwingAngularVelocity(Vec3 pivotToCenter, Vec3 velocity) {
  // The squared length, as the formula needs: a 2 m arm at 3 m/s across it gives 2 * 3 / 4 = 1.5
  // rad/s.
  const float length = LengthSquared(pivotToCenter);
  return length < 1e-6f ? Zero : Cross(pivotToCenter, velocity) / length;
}

// ---- Whom it meets -----------------------------------------------------------------------------

void PendulumKnock::OnPhysicsStep() {
  if (!body_) body_ = Owner().Get<Rigidbody>();
  if (!body_ || body_->IsKinematic()) return;
  if (swingDamping > 0 && body_->IsAwake()) {
    // Exponential, so the loss doesn't depend on the step's length: at 0.2 per second about 82 %
    // is left after one second.
    const float kept = std::exp(-swingDamping * Time::Step());
    body_->SetVelocity(body_->Velocity() * kept);
    body_->SetAngularVelocity(body_->AngularVelocity() * kept);
  }
  if (Length(velocity_) >= knockoutSpeed) Probe();
  passed_.MeetThoseOutside(*body_);
  // Recorded last, so that it includes the damping and whatever Swing has set in this step.
  velocity_ = body_->Velocity();
  spin_ = body_->AngularVelocity();
  center_ = body_->WorldCenterOfMass();
}

void PendulumKnock::Probe() {
  const auto* box = Owner().Get<BoxCollider>();
  if (!box) return;
  const Vec3 center = Owner().PointToWorld(box->Center());
  // The padding goes on the half size, so the box grows by that much on every side.
  const Vec3 half = glm::abs(Owner().Scale() * box->Size()) * 0.5f + Vec3(knockProbePadding);
  std::array<Collider*, 1024> room;  // a person has 13
  for (const Collider* other : Physics::OverlapBox(room, center, half, Owner().Rotation()))
    Strike(*other, other->ClosestPoint(center));
}

void PendulumKnock::OnContactBegin(const Contact& contact) {
  if (!body_ || body_->IsKinematic() || !contact.other) return;
  // A contact without points falls back to the middle of the other collider.
  Strike(*contact.other, contact.points.empty() ? contact.other->WorldBounds().center : contact.points[0].position);
}

void PendulumKnock::Strike(const Collider& other, Vec3 point) {
  Person* person = KnockDown::EnemyOf(&other);
  if (!person) return;
  const Rigidbody* part = other.Body();
  // Only the speed between the two counts: somebody who moves along with the swing is hit less
  // hard. A kinematic part counts as standing still.
  const Vec3 theirs = part && !part->IsKinematic() ? part->Velocity() : Zero;
  TryKnock(person, velocity_ + Cross(spin_, point - center_) - theirs, point);
}

// ---- What becomes of them ----------------------------------------------------------------------

bool PendulumKnock::TryKnock(Person* person, Vec3 relativeVelocity, Vec3 point) {
  // Each person is knocked once; several of his colliders may report him in the same step.
  if (!person || !body_ || std::ranges::find(knocked_, person) != knocked_.end()) return false;
  const auto* game = GimmickVehicleKit::GameOf(this);
  if (game && game->IsForfeited(person)) return false;
  if (person->IsBeingWound()) {  // he is the rope's
    // He isn't entered in knocked_, so he can still be knocked later.
    if (passed_.Add(Owner(), *person)) Swing(1);
    return false;
  }
  // From here on his hips replace the touched point, so an outstretched limb doesn't decide on
  // which side he is.
  if (const Rigidbody* hips = KnockDown::HipsOf(person)) point = hips->WorldCenterOfMass();
  const Vec3 toPerson = TowardEnemy(point - center_, LongAxis());
  const float speed = lastContactSpeed_ = Length(relativeVelocity);
  if (!IsKnockingHit(relativeVelocity, toPerson, knockoutSpeed)) return false;
  const Vec3 launch =
      LaunchVelocity(relativeVelocity, toPerson, knockLaunchSpeed + speed * knockSpeedGain, knockUpSpeed);
  const bool isBound = person->IsBound();
  const bool flies = isBound ? KnockDown::ToppleBound(person, launch) != GimmickRagdoll::PassedOver
                             : KnockDown::KnockOutStanding(person, launch, knockSpinRadPerSec, knockScream,
                                                           knockScreamVolume, this, "pendulum");
  // Nothing is recorded for somebody who didn't fly, so a later hit can try again.
  if (!flies) return false;
  knocked_.emplace_back(person);
  if (!isBound) ++forfeitCount_;
  passed_.Add(Owner(), *person);
  Swing(keepMomentum);
  Log::Info(fmt::format("[PendulumKnock] {} が {} を{} speed={:.2f}m/s", Owner().Name(), person->Owner().Name(),
                        isBound ? "吹き飛ばし" : "脱落", speed),
            this);
  return true;
}

void PendulumKnock::Swing(float share) const {
  body_->SetAngularVelocity(spin_ * share);
  body_->SetVelocity(velocity_ * share);
}

// Drops height and the share along the beam: with the beam along x, an offset of (3, 1, 2) becomes
// (0, 0, 2).
Vec3 PendulumKnock::TowardEnemy(Vec3 centerToEnemy, Vec3 longAxis) {
  return ProjectOnPlane(Flat(centerToEnemy), Normalize(Flat(longAxis)));
}

bool PendulumKnock::IsKnockingHit(Vec3 relativeVelocity, Vec3 toEnemy, float threshold) {
  // Fast enough isn't sufficient: a swing away from him gives a negative dot product and doesn't
  // count.
  return Length(relativeVelocity) >= threshold && Dot(relativeVelocity, toEnemy) > 0;
}

Vec3 PendulumKnock::LaunchVelocity(Vec3 swingVelocity, Vec3 fallback, float horizontal, float up) {
  // The swing's own flat direction comes first, then the one towards him, then a fixed one, so
  // there is always a unit vector to scale.
  const Vec3 way = DirectionOr(Flat(swingVelocity), DirectionOr(Flat(fallback), Forward));
  return way * std::max(horizontal, 0.0f) + Up * std::max(up, 0.0f);
}

}  // namespace Doduva
