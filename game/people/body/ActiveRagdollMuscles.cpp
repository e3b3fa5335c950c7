// The dynamic body: muscles that pull every part toward its animated pose, and the string that holds the hips.
#include "engine/core/SceneObject.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/body/RotationPidMath.h"

namespace Doduva::ActiveRagdoll {

// Weights come first because StepMuscle reads what the effectors leave of each muscle. The turns
// and pulls of the step are then gathered through recoil_, which is why it is reset before the
// muscles and settled at the end.
void ActiveRagdollController::StepDynamic(float dt) {
  if (dt <= 0) return;
  muscleWeight_ = MoveTowards(muscleWeight_, muscleTarget_, weightRatePerSec_ * dt);
  // Once a ramp has arrived, the next one runs at the relax rate, whatever rate this one had.
  if (Approximately(muscleWeight_, muscleTarget_)) weightRatePerSec_ = 1 / std::max(config->relaxDuration, 0.01f);
  UpdateEffectorWeights(dt);
  UpdateFootFriction(dt);

  recoil_.Reset();
  float errors = 0;
  for (RagdollPart& part : parts_) {
    if (!part.body || !part.animBone || (part.parent && !part.parent->body)) continue;
    StepMuscle(part, dt);
    errors += part.lastErrorDeg;
  }
  // Skipped parts count as parts without error, since the sum is divided by the number of them
  // all.
  averageJointErrorDeg_ = errors / static_cast<float>(parts_.size());
  PullHips();
  PullEffectors(dt);
  // The hip string isn't booked in recoil_, and without it nothing outside the body answers for
  // the pulls, so they are settled among the parts.
  if (!IsHeldUp()) recoil_.TakeBack(parts_);
}

void ActiveRagdollController::StepMuscle(RagdollPart& part, float dt) {
  const auto index = static_cast<std::size_t>(part.id);
  // Multiplied from the left, the extra turn acts about world axes, on top of the animated target.
  const Quat target = part.worldTargetPreRot * BaseTarget(part);
  if (!part.targetInitialized) part.prevTargetWorld = target;
  part.targetInitialized = true;

  const Vec3 error = RotationPidMath::ShortestArcError(part.body->Rotation(), target);
  const Vec3 targetSpin = RotationPidMath::AngularVelocityRad(part.prevTargetWorld, target, dt,
                                                              config->targetAngVelClamp * scaleLaw_.angVel);
  // Updated before the early return below, so a muscle that comes back from limpness sees the
  // target's present spin and not a jump since it went limp.
  part.prevTargetWorld = target;
  part.lastErrorDeg = Length(error) * RadToDeg;

  // The factors multiply: muscles at 1, group at 0.5, effector remainder at 0.6 and part at 1 give
  // 0.3. A floor of 0.4 then lifts the result to 0.4, even when the body is limp.
  const float own = muscleWeight_ * groupWeights_[static_cast<std::size_t>(part.group)] * partRotationWeights_[index] *
                    partWeights_[index];
  const float weight = EffectivePartWeight(own, partMuscleFloor_[index]);
  if (weight < 0.05f) return part.pid.Reset();
  part.pid.gains = scaleLaw_.ScaleAngular(config->GainsFor(part.group));
  const Vec3 push = weight * part.pid.Update(error, targetSpin - part.body->AngularVelocity(), dt);
  recoil_.Turn(*part.body, push);
  // The parent gets the opposite turn, so the pair gains no spin as a whole from its own muscle.
  if (config->applyCounterTorque && part.parent) recoil_.Turn(*part.parent->body, -push);
}

// Of the hips in the world, of any other part relative to its parent part: head and arms to the ribs, which the torso
// follows, or they would bow once more than these.
Quat ActiveRagdollController::AnimRotationOf(const RagdollPart& part) const {
  if (!part.parent) return part.animBone->Rotation();
  // The offset leads from the reference bone's rotation to the part's own, which gives the
  // parent's animated rotation even where its reference is another bone.
  const Quat parent = part.parent->animRefBone->Rotation() * part.parent->refToOwnBindOffset;
  return glm::conjugate(parent) * part.animRefBone->Rotation();
}

// A part holds its animated angle to where its parent is, not to where the parent ought to be.
Quat ActiveRagdollController::BaseTarget(const RagdollPart& part) const {
  const Quat rotation = part.freezeAnimTarget ? part.frozenAnimRotation : AnimRotationOf(part);
  return part.parent ? part.parent->body->Rotation() * rotation * part.refToOwnBindOffset : rotation;
}

void ActiveRagdollController::PullHips() const {
  const RagdollPart& hips = parts_.front();
  const float weight = balanceAssist_ * muscleWeight_;
  // Tests the product of both weights, so a limp body isn't held by its hips even at full balance
  // assist.
  if (!IsHeldUp() || !hips.body || !hips.animBone) return;
  const Vec3 pull = config->hipsPosKp * scaleLaw_.angKp * (hips.animBone->Position() - hips.body->Position()) -
                    config->hipsPosKd * scaleLaw_.angKd * hips.body->Velocity();
  // A NaN or infinite pull would spoil the body's state for good.
  if (!IsFinite(pull)) return;
  // The limit applies to the acceleration, before mass: at most 50 m/s², a weight of 0.5 and 70 kg
  // give up to 1750 N at a mass scale of 1.
  hips.body->AddForce(ClampLength(pull, config->hipsPosMaxAccel) * (weight * config->totalMass * scaleLaw_.mass));
}

void ActiveRagdollController::ResetIntegrals() {
  for (RagdollPart& part : parts_) part.pid.Reset();
  for (RagdollEffector& effector : effectors_) effector.pid.Reset();
}

// ---- What others ask of the muscles ------------------------------------------------------------

void ActiveRagdollController::Relax() {
  muscleTarget_ = 0;
  // The weight sinks over the following steps; the stored integrals go at once so that they don't
  // keep pushing meanwhile.
  for (RagdollPart& part : parts_) part.pid.Reset();
}
void ActiveRagdollController::Recover() {
  // Brings back the muscles but not a balance assist that LaunchBody has ended.
  if (config) muscleTarget_ = config->muscleWeight;
}
void ActiveRagdollController::SetMuscleWeight(float weight) { muscleTarget_ = Clamp01(weight); }
void ActiveRagdollController::SetBalanceAssist(float weight) { balanceAssist_ = Clamp01(weight); }
void ActiveRagdollController::SetGroupWeight(RagdollGroup group, float weight) {
  groupWeights_[static_cast<std::size_t>(group)] = Clamp01(weight);
}
void ActiveRagdollController::SetPartWeight(RagdollPartId part, float weight) {
  partWeights_[static_cast<std::size_t>(part)] = Clamp(weight, 0.0f, 2.0f);
}

void ActiveRagdollController::SetPartMuscleFloor(RagdollPartId part, float floor) {
  const auto index = static_cast<std::size_t>(part);  // negative ones become large
  if (index < partMuscleFloor_.size()) partMuscleFloor_[index] = Clamp01(floor);
}
float ActiveRagdollController::GetPartMuscleFloor(RagdollPartId part) const {
  const auto index = static_cast<std::size_t>(part);
  return index < partMuscleFloor_.size() ? partMuscleFloor_[index] : 0;
}

void ActiveRagdollController::SetPartAnimFreeze(RagdollPartId id, bool frozen) {
  if (parts_.empty()) return;
  RagdollPart& part = PartOf(id);
  // The angle is captured on the first call alone, so repeated calls with true don't let the pose
  // creep along with the animation. For parts with a parent it is relative, so a frozen arm still
  // moves with the trunk.
  if (frozen && !part.freezeAnimTarget) part.frozenAnimRotation = AnimRotationOf(part);
  part.freezeAnimTarget = frozen;
}

void ActiveRagdollController::SetPartLookAt(RagdollPartId id, Vec3 targetPos, Vec3 gazeLocalAxis, float maxAngleDeg) {
  if (parts_.empty()) return;
  RagdollPart& part = PartOf(id);
  if (!part.body) return;
  // BaseTarget leaves out the earlier extra turn, so repeated calls don't add up.
  const Vec3 gaze = BaseTarget(part) * gazeLocalAxis, way = targetPos - part.body->WorldCenterOfMass();
  part.worldTargetPreRot = Quat();
  if (LengthSquared(gaze) < 1e-6f || LengthSquared(way) < 1e-6f) return;
  // A place 60 degrees off with a limit of 25 turns the target by 25. A negative limit counts as
  // zero.
  part.worldTargetPreRot = RotateTowards(Quat(), FromToRotation(gaze, way), std::max(maxAngleDeg, 0.0f));
}

void ActiveRagdollController::TurnPartTarget(RagdollPartId id, Quat turn) {
  if (!parts_.empty()) PartOf(id).worldTargetPreRot = turn;
}

void ActiveRagdollController::LaunchBody(Vec3 velocity) {
  if (parts_.empty()) return;
  // The hip string would hold back a thrown body. It stays off until SetBalanceAssist is called.
  balanceAssist_ = 0;
  PushAll(velocity);
}
void ActiveRagdollController::Nudge(Vec3 velocity) { PushAll(velocity); }
void ActiveRagdollController::PushAll(Vec3 velocity) {
  for (const RagdollPart& part : parts_)
    if (part.body) part.body->AddForce(velocity, Push::VelocityChange);
}

}  // namespace Doduva::ActiveRagdoll
