/*
 * Carries a shark through its attack on one person: it waits for its time, turns, flies with
 * limited steering, bites, falls onto water or floor and shakes there. Enter records time and
 * pose, and the turn and the fall are blended from these. Frames move the shark itself; physics
 * steps bring a kinematic body along with its mouth, to which a joint ties the person's torso. The
 * bite may have to wait, so falling and thrashing keep trying it.
 */
#include "game/animals/hunters/LeapingShark.h"

#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/animals/hunters/SharkLungeMath.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/gimmicks/water/RagdollSurfaceFloat.h"
#include "game/gimmicks/water/WaterSparks.h"
#include "game/levels/InLevel.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

LeapingShark::LeapingShark(const Component& director, const SharkLungeSettings& settings, const Model& model)
    : director_(director), settings_(settings), model_(model) {
  if (model_.body) animator_ = model_.body->InChildren<Animator>();
  if (animator_) animator_->SetBool("isSwimming", true);
}

Vec3 LeapingShark::Mouth() const {
  // Without a model the director's place stands in, and OnFrame and GoFor do nothing.
  return model_.body ? model_.body->PointToWorld(model_.mouthLocal) : director_.Owner().Position();
}

WaterBody* LeapingShark::WaterUnder(Vec3 point) {
  // The first water that passes both tests is taken; a point beneath its bounds doesn't count.
  for (const auto& water : WaterBody::All())
    if (water && WaterSparks::IsAbove(water->WorldBounds(), point) && point.y >= water->WorldBounds().Min().y)
      return water.get();
  return nullptr;
}

Vec3 LeapingShark::TargetPoint(const Person& person) {
  constexpr float usual = 1.1f;  // m
  const auto* torso = KnockDown::PartBodyOf(&person, ActiveRagdoll::RagdollPartId::Torso);
  return torso ? torso->WorldCenterOfMass() : person.Owner().Position() + Up * usual;
}

float LeapingShark::Elapsed() const { return Time::Now() - since_; }

void LeapingShark::Enter(SharkPhase phase) {
  phase_ = phase;
  since_ = Time::Now();
  // Needs the body, which OnFrame checks before it runs a phase.
  fromPosition_ = model_.body->Position();
  fromRotation_ = model_.body->Rotation();
}

void LeapingShark::SplashAt(WaterBody* water, Vec3 point) const {
  if (water) water->SpawnSplash(point);
}

void LeapingShark::OnFrame() {
  if (!model_.body) return;
  switch (phase_) {
    case SharkPhase::Swimming:
      return;
    case SharkPhase::Waiting:
      // Elapsed is negative as long as the start time given to GoFor lies ahead.
      return Elapsed() >= 0 ? BeginTurn() : void();
    case SharkPhase::Turning:
      return Turn();
    case SharkPhase::Flying:
      return Fly();
    case SharkPhase::Falling:
      return Fall();
    case SharkPhase::Thrashing:
      return Thrash();
  }
}

// ---- At somebody -------------------------------------------------------------------------------------

void LeapingShark::GoFor(Person& target, float at) {
  if (!model_.body) return;
  target_ = &target;
  // Not by Enter, which would set the clock to now. The pose is recorded later, when the turn
  // begins, as the shark may still swim until then.
  phase_ = SharkPhase::Waiting;
  since_ = at;
}

void LeapingShark::BeginTurn() {
  // Before Enter, so that the recorded pose is the one it has under its new parent.
  model_.body->SetParent(&InLevel::RootOf(director_));
  Enter(SharkPhase::Turning);
  if (animator_) animator_->SetBool("isAttacking", true);
  if (settings_.turnRise > 0) SplashAt(WaterUnder(Mouth()), Mouth());
}

// Once the target is gone it keeps its heading.
Quat LeapingShark::Facing() const {
  const Vec3 way = target_ ? TargetPoint(*target_) - Mouth() : Zero;
  // With the mouth right at the target there is no direction either, so the rotation stays.
  return LengthSquared(way) < 1e-6f ? model_.body->Rotation() : LookRotation(way);
}

void LeapingShark::Turn() {
  const float share = SmoothStep01(Elapsed() / settings_.turnSeconds);
  // The start is fixed but the goal is asked for in each frame, so the turn ends facing where he
  // is by then.
  model_.body->SetPose(fromPosition_ + Up * (settings_.turnRise * share), Slerp(fromRotation_, Facing(), share));
  if (share >= 1) Enter(SharkPhase::Flying);
}

void LeapingShark::Fly() {
  SceneObject& body = *model_.body;
  // Speed grows evenly from 0: at half of accelSeconds it is half of flySpeed.
  const float dt = Time::Delta(), speed = settings_.flySpeed * Clamp01(Elapsed() / settings_.accelSeconds);
  body.SetRotation(RotateTowards(body.Rotation(), Facing(), settings_.steerDegPerSec * dt));
  // It moves along its nose, not straight at him, so the steering limit makes it fly a curve.
  body.SetPosition(body.Position() + body.Forward() * (speed * dt));
  // The missing target is tested first, because the last test dereferences it. The time limit ends
  // a flight that never gets near; ice ends it at the first touch, even if his torso is still out
  // of reach.
  if (!target_ || Elapsed() >= settings_.maxFlySeconds || MeetsIce() ||
      SharkLungeMath::ReachedBite(Mouth(), TargetPoint(*target_), body.Forward(), settings_.biteReach))
    Bite();
}

bool LeapingShark::IsInIce() const { return target_ && Bola::RagdollIceFreezeReaction::IsInIce(target_->Owner()); }

bool LeapingShark::MeetsIce() const {
  constexpr float touch = 0.1f;  // m
  if (!IsInIce()) return false;
  const auto met = GimmickRagdoll::WithinBall(Mouth(), touch);
  return std::ranges::find(met, target_.get()) != met.end();
}

// ---- In its mouth ------------------------------------------------------------------------------------

void LeapingShark::Bite() {
  // A nose pointing straight up or down has no level part, hence the fallback.
  const Vec3 heading = DirectionOr(Flat(model_.body->Forward()), -Forward);
  biteTime_ = Time::Now();
  water_ = settings_.lieOnWater && target_ ? WaterUnder(TargetPoint(*target_)) : nullptr;
  isHungry_ = true;
  Snatch();
  // After this, fromPosition_ is the place of the bite, from which the landing point below is
  // reckoned.
  Enter(SharkPhase::Falling);
  yaw_ = YawOf(heading);
  // From somebody in ice it drops backward by the same distance.
  toPosition_ = fromPosition_ + heading * (IsInIce() ? -settings_.fallForward : settings_.fallForward);
  toPosition_.y = water_ ? water_->SurfaceY() + settings_.waterLieHeight : settings_.floorY + settings_.lieHeight;
  if (animator_) animator_->SetBool("isAttacking", false);
}

// Whom a rope is winding round, as soon as he is bound.
void LeapingShark::Snatch() {
  // While he is being wound it stays hungry, and Fall and Thrash ask again in each frame. Once he
  // is free of that, there is a single try, whether or not it succeeds.
  if (!isHungry_ || !target_ || target_->IsBeingWound()) return;
  isHungry_ = false;
  if (Knock()) Hook();
}

bool LeapingShark::Knock() {
  if (auto* floating = target_->Owner().Get<RagdollSurfaceFloat>()) floating->Stop();
  // Away from the shark along its level heading, and upward.
  const Vec3 velocity =
      DirectionOr(Flat(model_.body->Forward()), -Forward) * settings_.knockSpeed + Up * settings_.knockUpSpeed;
  // A bound person is toppled, another is knocked out with the shark as the reason of the forfeit.
  // Only true lets Snatch hook him.
  if (target_->IsBound()) {
    const GimmickRagdoll::Outcome outcome = KnockDown::ToppleBound(target_.get(), velocity);
    return outcome && outcome != GimmickRagdoll::InIce;  // its teeth slip off
  }
  const bool knocked = KnockDown::KnockOutStanding(target_.get(), velocity, 0, settings_.scream, settings_.screamVolume,
                                                   &director_, Bola::ForfeitReasons::Shark);
  if (knocked) target_->ExcludeFromWrapTargeting();
  return knocked;
}

// By one point of his trunk, about which he swings.
void LeapingShark::Hook() {
  auto* torso = KnockDown::PartBodyOf(target_.get(), ActiveRagdoll::RagdollPartId::Torso);
  // A joint couldn't pull a kinematic torso along.
  if (!torso || torso->IsKinematic()) return;
  auto& mouth = *new SceneObject(model_.body->Name() + "_Bite", &director_.Owner());
  // Placed at the mouth before the joint is made, so that the joint doesn't start with a jerk.
  mouth.SetPose(Mouth(), model_.body->Rotation());
  mouthBody_ = &mouth.Add<Rigidbody>();
  // Being kinematic, it isn't dragged by his weight: the joint moves him, not the shark.
  mouthBody_->SetKinematic(true);
  const auto* skin = torso->Owner().Get<Collider>();
  joint_ = &torso->Owner().Add<ConfigurableJoint>();
  joint_->linearX = joint_->linearY = joint_->linearZ = JointMotion::Locked;
  joint_->SetConnected(mouthBody_.get());
  // The point of his skin nearest the mouth is tied to the middle of the mouth body; without a
  // collider it is the torso's own position.
  joint_->SetAnchor(torso->Owner().PointToLocal(skin ? skin->ClosestPoint(Mouth()) : torso->Position()));
  joint_->SetConnectedAnchor(Zero);
  target_->Hold(director_, {.struggles = true, .drifts = false});
}

void LeapingShark::OnPhysicsStep() {
  // Done here and not in OnFrame, so the joint has the mouth's new place in the step that solves
  // it.
  if (mouthBody_ && model_.body) mouthBody_->MoveTo(Mouth(), model_.body->Rotation());
}

void LeapingShark::LetGo() {
  if (joint_ && target_) target_->LetGo(director_);
  // The joint sits on his torso and the mouth body on an object of its own, so each is destroyed
  // separately.
  Destroy(joint_.get());
  if (mouthBody_) Destroy(&mouthBody_->Owner());
}

// ---- Down, and shaking -------------------------------------------------------------------------------

void LeapingShark::Fall() {
  // Before the pose is set, so that a person bound in the meantime is caught during the fall.
  Snatch();
  const float drop = std::max(fromPosition_.y - toPosition_.y, 0.0f);  // high, when it got somebody in a storm
  // At least the time of a free fall, √(2h/g): 5 m at 9.81 m/s² takes 1.01 s. Lower drops keep to
  // fallSeconds.
  const float seconds = std::max(settings_.fallSeconds, std::sqrt(2 * drop / Length(Physics::Gravity())));
  const float share = Clamp01(Elapsed() / seconds);
  Vec3 at = Lerp(fromPosition_, toPosition_, share);
  // The squared share makes it fall ever faster: at half the time it has lost a quarter of the
  // height, though it has covered half the level way.
  at.y = Lerp(fromPosition_.y, toPosition_.y, share * share);
  model_.body->SetPose(at, Slerp(fromRotation_, Euler(settings_.noseDownDeg, yaw_, 0), SmoothStep01(share)));
  if (share < 1) return;
  SplashAt(water_.get(), at);
  Enter(SharkPhase::Thrashing);
  // Fixed in the world after the landing pose is set. A shakePivot of 0 means the body's origin, 1
  // the mouth.
  pivot_ = model_.body->PointToWorld(model_.mouthLocal * settings_.shakePivot);
  if (animator_) animator_->speed = settings_.thrashAnimSpeed;
}

void LeapingShark::Thrash() {
  Snatch();
  const float elapsed = Elapsed(), turn = 2 * Pi * settings_.shakeHz * elapsed;
  const float amplitude =
      SharkLungeMath::ShakeAmplitude(elapsed, settings_.shakeDeg, settings_.thrashSeconds, settings_.calmShakeDeg);
  // The roll shrinks along with the shaking: at half of shakeDeg it is half of rollDeg. No
  // shakeDeg means no roll, which also avoids dividing by zero.
  const float roll = settings_.shakeDeg > 0 ? settings_.rollDeg * amplitude / settings_.shakeDeg : 0;
  SceneObject& body = *model_.body;
  body.SetRotation(Euler(settings_.noseDownDeg, yaw_ + amplitude * std::sin(turn), roll * std::cos(turn)));
  // The rotation has just moved the pivot, so the body is shifted back by that error. It must come
  // after SetRotation, or the shark would wander as it shakes.
  body.SetPosition(body.Position() + pivot_ - body.PointToWorld(model_.mouthLocal * settings_.shakePivot));
  // Only the animation returns to its normal speed; the phase has no end of its own and the
  // shaking goes on.
  if (animator_ && elapsed >= settings_.thrashSeconds) animator_->speed = 1;
}

}  // namespace Doduva
