// Hands, feet and head that are pulled to a place, and standing to attention.
#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::ActiveRagdoll {

using PartId = RagdollPartId;

namespace {

// The specs below hold spans onto these arrays, so the arrays must live as long as the program.
// They name the muscles that give way while an effector pulls, not the bodies that are pulled.
constexpr PartId LeftArm[] = {PartId::LeftUpperArm, PartId::LeftLowerArm},
                 RightArm[] = {PartId::RightUpperArm, PartId::RightLowerArm};
constexpr PartId HeadAlone[] = {PartId::Head};
constexpr PartId LeftLeg[] = {PartId::LeftUpperLeg, PartId::LeftLowerLeg, PartId::LeftFoot},
                 RightLeg[] = {PartId::RightUpperLeg, PartId::RightLowerLeg, PartId::RightFoot};

// Ties an effector to the part whose body takes the force, to the bone below it that should reach
// the target, and to the muscles that yield meanwhile. A hand is thus pulled through the body of
// the lower arm.
struct EffectorSpec {
  RagdollEffectorId id;
  PartId part;
  std::string_view controlPoint;
  std::span<const PartId> coupledParts;
};
// The order must be that of RagdollEffectorId: MakeEffectors fills effectors_ in this order, and
// GetEffector, Aim and ClearEffector use the id as an index into it.
constexpr EffectorSpec Specs[] = {
    {RagdollEffectorId::LeftHand, PartId::LeftLowerArm, "Left_Hand", LeftArm},
    {RagdollEffectorId::RightHand, PartId::RightLowerArm, "Right_Hand", RightArm},
    {RagdollEffectorId::Head, PartId::Head, "Head", HeadAlone},
    {RagdollEffectorId::LeftFoot, PartId::LeftFoot, "Left_Foot", LeftLeg},
    {RagdollEffectorId::RightFoot, PartId::RightFoot, "Right_Foot", RightLeg},
};

constexpr float Off = 0.01f;  // weights below it count as none

}  // namespace

void ActiveRagdollController::MakeEffectors() {
  effectors_.clear();
  for (const EffectorSpec& spec : Specs) {
    RagdollEffector& effector = effectors_.emplace_back();
    effector.id = spec.id;
    // Points into parts_, so the effectors must be made again whenever that vector is replaced.
    // Build and Reattach do so by calling PrepareRun after they assign it.
    effector.part = &PartOf(spec.part);
    SceneObject* controlPoint = effector.part->physBone->Descendant(spec.controlPoint);
    // A skeleton without a bone of that name is pulled at the part's own bone instead.
    effector.controlPoint = controlPoint ? Ref<SceneObject>(controlPoint) : effector.part->physBone;
    effector.coupledParts = spec.coupledParts;
    effector.pid = PidController3(scaleLaw_.ScalePosition(config->GainsForEffector(spec.id)));
  }
}

const RagdollEffector* ActiveRagdollController::GetEffector(RagdollEffectorId id) const {
  // The bounds check also covers the time before the build, when effectors_ is empty, and negative
  // ids, which become large as std::size_t.
  const auto index = static_cast<std::size_t>(id);
  return index < effectors_.size() ? &effectors_[index] : nullptr;
}

// Common part of the three setters. The mode changes at once but the weight only gets a new goal,
// so an effector that is already pulling swings over to its new target without letting go first.
// On null the setters drop the call.
RagdollEffector* ActiveRagdollController::Aim(RagdollEffectorId id, EffectorTargetMode mode, float weight) {
  const auto index = static_cast<std::size_t>(id);
  if (index >= effectors_.size()) return nullptr;
  effectors_[index].mode = mode;
  effectors_[index].weightTarget = Clamp01(weight);
  return &effectors_[index];
}

void ActiveRagdollController::SetEffectorTargetWorld(RagdollEffectorId id, Vec3 worldPos, float weight) {
  if (auto* effector = Aim(id, EffectorTargetMode::WorldPoint, weight)) effector->targetWorld = worldPos;
}
void ActiveRagdollController::SetEffectorTargetTransform(RagdollEffectorId id, SceneObject* target, float weight) {
  if (auto* effector = Aim(id, EffectorTargetMode::WorldTransform, weight)) effector->targetTransform = target;
}
void ActiveRagdollController::SetEffectorTargetBodyOffset(RagdollEffectorId id, Vec3 rightUpFwd, float weight) {
  if (auto* effector = Aim(id, EffectorTargetMode::BodyRelativeOffset, weight)) effector->localOffset = rightUpFwd;
}
void ActiveRagdollController::ClearEffector(RagdollEffectorId id) {
  const auto index = static_cast<std::size_t>(id);
  // Mode and target stay, so the pull fades out toward the same place. UpdateEffectorWeights
  // clears the mode once the weight is negligible.
  if (index < effectors_.size()) effectors_[index].weightTarget = 0;
}
void ActiveRagdollController::ClearAllEffectors() {
  for (RagdollEffector& effector : effectors_) effector.weightTarget = 0;
}

// ---- Every dynamic step ------------------------------------------------------------------------

void ActiveRagdollController::UpdateEffectorWeights(float dt) {
  // Starts from full muscles in each dynamic step, so what an effector took away comes back as its
  // weight falls.
  partRotationWeights_.fill(1);
  for (RagdollEffector& effector : effectors_) {
    effector.weight = MoveTowards(effector.weight, effector.weightTarget, effectorWeightRate_ * dt);
    if (effector.weight < Off) {
      // A small weight on its way up must be left alone, or it would be set to zero again and
      // again and might never pass the threshold.
      if (effector.weightTarget > 0) continue;
      effector.mode = EffectorTargetMode::None;
      effector.weight = 0;
      continue;
    }
    const float kept = IsFootEffector(effector.id) ? config->effectorLegCoupling : config->effectorRotationCoupling;
    for (const PartId id : effector.coupledParts) {
      float& weight = partRotationWeights_[static_cast<std::size_t>(id)];
      // With a weight of 0.5 and a coupling of 0.2 the muscle keeps 1 - 0.5 * 0.8 = 0.6 of its
      // strength; at full weight it keeps just the coupling. The minimum lets the stronger claim
      // win should two effectors share a part.
      weight = std::min(weight, 1 - effector.weight * (1 - kept));
    }
  }
}

// Both feet share the material.
void ActiveRagdollController::UpdateFootFriction(float dt) {
  // Slipperiness ramps at the effectors' rate, so the feet can slide together while they are being
  // pulled and grip again as the pull fades.
  footFrictionLerp_ = MoveTowards(footFrictionLerp_, attentionFoot01_, effectorWeightRate_ * dt);
  if (!footCollider_ || !footCollider_->Material()) return;
  PhysicsMaterial& material = *footCollider_->Material();
  material.friction = material.staticFriction =
      Lerp(config->footFriction, config->attentionFootFriction, footFrictionLerp_);
}

void ActiveRagdollController::PullEffectors(float dt) {
  for (RagdollEffector& effector : effectors_) {
    if (effector.weight < Off || !effector.controlPoint || !effector.part->body) {
      // Drops the stored integral, which would otherwise kick when the effector is used again.
      effector.pid.Reset();
      continue;
    }
    Rigidbody& body = *effector.part->body;
    const Vec3 point = effector.controlPoint->Position();
    effector.lastResolvedTarget = TargetOf(effector);
    effector.lastErrorMeters = Distance(effector.lastResolvedTarget, point);
    // Gains are fetched anew in each step, so a changed config acts on a body that is already
    // moving.
    effector.pid.gains = scaleLaw_.ScalePosition(config->GainsForEffector(effector.id));
    // The second argument is the rate of the error. The target is taken as standing still, so it
    // is simply the point's velocity reversed, and it brakes the approach.
    const Vec3 pull = effector.pid.Update(effector.lastResolvedTarget - point, -body.VelocityAt(point), dt);
    recoil_.PullAt(body, pull * effector.weight, point);
  }
}

// Without a target it stays where it is.
Vec3 ActiveRagdollController::TargetOf(const RagdollEffector& effector) const {
  if (effector.mode == EffectorTargetMode::BodyRelativeOffset) return CharacterFramePoint(effector.localOffset);
  if (effector.mode == EffectorTargetMode::WorldPoint) return effector.targetWorld;
  if (effector.mode == EffectorTargetMode::WorldTransform && effector.targetTransform)
    return effector.targetTransform->Position();
  // Also reached when the transform to follow is null. The error is then zero and what remains is
  // the braking.
  return effector.controlPoint->Position();
}

// ---- Standing to attention ---------------------------------------------------------------------

void ActiveRagdollController::AttentionPosePartial(float leftArm, float rightArm, float leftLeg, float rightLeg,
                                                   float weight, float footPlant01) {
  if (parts_.empty()) return;
  const Vec3 hand = config->attentionHandOffset;
  // The configured offset is for the right hand; the left one gets it with x mirrored.
  SetEffectorTargetBodyOffset(RagdollEffectorId::LeftHand, {-hand.x, hand.y, hand.z}, Clamp01(leftArm) * weight);
  SetEffectorTargetBodyOffset(RagdollEffectorId::RightHand, hand, Clamp01(rightArm) * weight);

  const auto placeOf = [this](PartId part) { return PartOf(part).body->Position(); };
  // Built from the bodies rather than from CharacterFrame, whose forward is kept level and would
  // be wrong for a trunk that isn't upright.
  const Vec3 forward = Normalize(Cross(placeOf(PartId::RightUpperLeg) - placeOf(PartId::LeftUpperLeg),
                                       placeOf(PartId::Torso) - placeOf(PartId::Hips)));  // also of somebody who lies
  // With 10 degrees and a weight of 0.5 the left thigh turns by +5 and the right one by -5 about
  // the forward axis, so they close. This replaces whatever SetPartLookAt or TurnPartTarget had
  // set on the upper legs.
  const float inward = config->attentionLegAdductDeg * weight;
  PartOf(PartId::LeftUpperLeg).worldTargetPreRot = AngleAxis(Clamp01(leftLeg) * inward, forward);
  PartOf(PartId::RightUpperLeg).worldTargetPreRot = AngleAxis(-Clamp01(rightLeg) * inward, forward);

  const auto heightOf = [this](PartId foot) { return WorldToCharacterFrame(PartOf(foot).body->Position()).y; };
  // Both feet aim at the height of the lower one: at -0.85 and -0.6 below the hips, both go to
  // -0.85. Height and thigh axis are taken at the time of the call, so a moving body needs
  // repeated calls.
  const float height = std::min(heightOf(PartId::LeftFoot), heightOf(PartId::RightFoot)),
              side = config->attentionStanceHalfWidth;
  const float plant = weight * Clamp01(footPlant01);
  SetEffectorTargetBodyOffset(RagdollEffectorId::LeftFoot, {-side, height, 0}, Clamp01(leftLeg) * plant);
  SetEffectorTargetBodyOffset(RagdollEffectorId::RightFoot, {side, height, 0}, Clamp01(rightLeg) * plant);
  // One friction serves both feet, so the leg with the larger share decides.
  attentionFoot01_ = Clamp01(std::max(leftLeg, rightLeg));
}

void ActiveRagdollController::ClearAttentionPose() {
  for (const auto id : {RagdollEffectorId::LeftHand, RagdollEffectorId::RightHand, RagdollEffectorId::LeftFoot,
                        RagdollEffectorId::RightFoot})
    ClearEffector(id);
  // Friction and pulls fade back over the next dynamic steps, while the thighs lose their extra
  // turn at once.
  attentionFoot01_ = 0;
  if (parts_.empty()) return;
  PartOf(PartId::LeftUpperLeg).worldTargetPreRot = PartOf(PartId::RightUpperLeg).worldTargetPreRot = Quat();
}

// ---- The character frame -----------------------------------------------------------------------

Pose ActiveRagdollController::CharacterFrame() const {
  if (parts_.empty()) return {Owner().Position(), Owner().Rotation()};
  const Vec3 across =
      Flat(PartOf(PartId::RightUpperLeg).body->Position() - PartOf(PartId::LeftUpperLeg).body->Position());
  // If the upper legs lie above one another, less than 1 mm remains between them on the level, too
  // little for a direction. World right stands in then, so the frame stays valid but no longer
  // tells where the person faces.
  const Vec3 right = LengthSquared(across) < 1e-6f ? Engine::Right : Normalize(across);
  // The cross product of a level vector and Up is level as well, which keeps the frame upright
  // however the hips are tilted.
  return {parts_.front().body->Position(), LookRotation(Cross(right, Up))};
}
Vec3 ActiveRagdollController::CharacterFramePoint(Vec3 rightUpFwd) const {
  return CharacterFrame().ToWorld(rightUpFwd);
}
Vec3 ActiveRagdollController::WorldToCharacterFrame(Vec3 world) const { return CharacterFrame().ToLocal(world); }
Vec3 ActiveRagdollController::CharacterForward() const { return CharacterFrame().rotation * Forward; }

}  // namespace Doduva::ActiveRagdoll
