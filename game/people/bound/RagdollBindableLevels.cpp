// What the coils hold: how firmly each part is wrapped, and what that does to it.
#include "game/people/bound/RagdollBindable.h"
#include "game/rope/coil/WrapCoverage.h"
#include "game/people/body/ActiveRagdollConfig.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollEffector;
using ActiveRagdoll::RagdollEffectorId;
using ActiveRagdoll::RagdollGroup;

// ---- While the rope winds ----------------------------------------------------------------------

void RagdollBindable::UpdateBindTargets(const Sim::WrapCoverage& coverage) {
  const float scale = BindScale(), margin = bindCoverageMargin * scale, halfExtent = terminalHalfExtent * scale;
  const float bandLo = coverage.zMin - margin, bandHi = coverage.zMax + margin;
  for (int i = 0; i < PartCount; ++i) {
    const auto part = static_cast<PartId>(i);
    const float near = coverage.surface.AxialCoord(PartPosition(part));
    const std::optional<Vec3> end = TryGetDistalPoint(part);
    const float far = end ? coverage.surface.AxialCoord(*end) : near;
    const float lo = end ? std::min(near, far) : near - halfExtent;
    const float hi = end ? std::max(near, far) : near + halfExtent;
    bindTargetLevels_[i] = Clamp01((std::min(hi, bandHi) - std::max(lo, bandLo)) / std::max(hi - lo, 0.01f));
    bandPartLo_[i] = lo;
    bandPartHi_[i] = hi;
  }
  if (headBindSphereFix) ApplySphereHeadBindTarget(coverage, bandLo, bandHi);
  if (!headBindReleaseFix) return;
  if (const auto nearest = ResolveBandFallbackPart(bandPartLo_, bandPartHi_, bandLo, bandHi))
    bindTargetLevels_[*nearest] = 1;
}

std::optional<Vec3> RagdollBindable::TryGetDistalPoint(PartId part) const {
  switch (part) {
    case PartId::Hips: return PartPosition(PartId::Torso);
    case PartId::Torso: return PartPosition(PartId::Head);
    case PartId::LeftUpperArm: return PartPosition(PartId::LeftLowerArm);
    case PartId::LeftLowerArm: return HandPoint(RagdollEffectorId::LeftHand, part);
    case PartId::RightUpperArm: return PartPosition(PartId::RightLowerArm);
    case PartId::RightLowerArm: return HandPoint(RagdollEffectorId::RightHand, part);
    case PartId::LeftUpperLeg: return PartPosition(PartId::LeftLowerLeg);
    case PartId::LeftLowerLeg: return PartPosition(PartId::LeftFoot);
    case PartId::RightUpperLeg: return PartPosition(PartId::RightLowerLeg);
    case PartId::RightLowerLeg: return PartPosition(PartId::RightFoot);
    default: return std::nullopt;
  }
}

Vec3 RagdollBindable::HandPoint(RagdollEffectorId hand, PartId fallback) const {
  const RagdollEffector* effector = controller->GetEffector(hand);
  return effector && effector->controlPoint ? effector->controlPoint->Position() : PartPosition(fallback);
}

std::optional<RagdollBindable::HeadSphere> RagdollBindable::ResolveHeadFixSphere() const {
  if (SphereHeadActive()) return HeadSphere{SphereHeadAxialR(), SphereHeadCenterOffsetEff()};
  if (!fittedProfileValid || !fittedSphereHead || fittedSphereHeadRadius <= MinSphereHeadRadius) return std::nullopt;
  const float axialRadius =
      fittedSphereHeadAxialRadius > MinSphereHeadRadius ? fittedSphereHeadAxialRadius : fittedSphereHeadRadius;
  return HeadSphere{axialRadius, fittedSphereHeadCenterOffset};
}

// The head's bone sits at the neck, and a coil round the head itself may well miss it.
void RagdollBindable::ApplySphereHeadBindTarget(const Sim::WrapCoverage& coverage, float bandLo, float bandHi) {
  const std::optional<HeadSphere> sphere = ResolveHeadFixSphere();
  if (!sphere) return;
  const std::optional<PersonShape::AxisLine> body = shape.TryEstimateBodyAxis();
  const Vec3 axis = body ? body->axis : Up, head = PartPosition(PartId::Head);
  const float scale = BindScale();
  const float a = coverage.surface.AxialCoord(head + axis * ((sphere->centerOffset - sphere->axialRadius) * scale));
  const float b = coverage.surface.AxialCoord(head + axis * ((sphere->centerOffset + sphere->axialRadius) * scale));
  const float lo = std::min(a, b), hi = std::max(a, b);
  if (hi - lo <= 0.02f * scale) return;
  const float covered = std::min(hi, bandHi) - std::max(lo, bandLo);
  float& level = bindTargetLevels_[Index(PartId::Head)];
  level = std::max(level, Clamp01(covered / std::max((hi - lo) * headBindFullFraction, 0.01f * scale)));
}

std::optional<int> RagdollBindable::ResolveBandFallbackPart(std::span<const float> partLo,
                                                            std::span<const float> partHi, float bandLo, float bandHi) {
  std::optional<int> nearest;
  float best = std::numeric_limits<float>::max();
  for (std::size_t i = 0; i < std::min(partLo.size(), partHi.size()); ++i) {
    if (std::min(partHi[i], bandHi) > std::max(partLo[i], bandLo)) return std::nullopt;
    const float distance = partHi[i] < bandLo ? bandLo - partHi[i] : partLo[i] - bandHi;
    if (distance >= best) continue;
    best = distance;
    nearest = static_cast<int>(i);
  }
  return nearest;
}

// ---- Once it is bound --------------------------------------------------------------------------

void RagdollBindable::StepBindLevels(float dt) {
  for (int i = 0; i < PartCount; ++i)
    bindLevels_[i] = MoveTowards(bindLevels_[i], bindTargetLevels_[i], bindLevelRampRate * dt);
  if (bindPopSupportHeld_) {
    bindPopSupportHoldTimer_ -= dt;
    bindPopSupportHeld_ = bindPopSupportHoldTimer_ > 0;
  }
  if (HasFallenOver() || HasFallenDeep()) SuppressStandingSupport();
  ApplyBindLevels();
}

// It would rise again as if on a string. A bundle keeps its people up by itself.
bool RagdollBindable::HasFallenOver() const {
  constexpr float fallen = 0.5f;  // the body's axis rises less steeply than 30°
  if (inCluster_) return false;
  const std::optional<PersonShape::AxisLine> body = shape.TryEstimateBodyAxis();
  return !body || body->axis.y < fallen;
}

// Off a roof, say: its animation still stands up there and would hold it in the air.
bool RagdollBindable::HasFallenDeep() const {
  constexpr float deep = 1.2f;  // who lies on the same floor isn't that far down
  const SceneObject* standing = PartOf(PartId::Hips).animBone.get();
  return standing && standing->Position().y - PartPosition(PartId::Hips).y > deep * BindScale();
}

// Rope wound round somebody who dances would tear on one who stands up.
void RagdollBindable::FreezeHeldParts() {
  for (int i = 0; i < PartCount; ++i)
    controller->SetPartAnimFreeze(static_cast<PartId>(i), bindTargetLevels_[i] >= poseFreezeThreshold);
  leftHandAtBody_ = HandAtBody(RagdollEffectorId::LeftHand, PartId::LeftLowerArm, -1);
  rightHandAtBody_ = HandAtBody(RagdollEffectorId::RightHand, PartId::RightLowerArm, 1);
}

// 0..1: hands that the rope caught elsewhere, over the head or before the face, stay there.
float RagdollBindable::HandAtBody(RagdollEffectorId hand, PartId arm, float side) const {
  const float scale = BindScale();
  const Vec3 place = controller->Config()->attentionHandOffset * Vec3(side, 1, 1);
  const float away = Distance(controller->WorldToCharacterFrame(HandPoint(hand, arm)) / scale, place);
  return InverseLerp(0.5f, 0.3f, away);
}

void RagdollBindable::ApplyBindLevels() {
  for (int i = 0; i < PartCount; ++i)
    controller->SetPartWeight(static_cast<PartId>(i), 1 + (boundMuscleBoost - 1) * Clamp01(bindLevels_[i]));
  if (!obeyed_.straightens) return;

  const float leftArm = LimbAttention({PartId::LeftUpperArm, PartId::LeftLowerArm});
  const float rightArm = LimbAttention({PartId::RightUpperArm, PartId::RightLowerArm});
  const float leftLeg = LimbAttention({PartId::LeftUpperLeg, PartId::LeftLowerLeg, PartId::LeftFoot});
  const float rightLeg = LimbAttention({PartId::RightUpperLeg, PartId::RightLowerLeg, PartId::RightFoot});
  const float core = LimbAttention({PartId::Hips, PartId::Torso});
  const float head = ResolveHeadAttention(bindLevels_[Index(PartId::Head)], attentionLimbThreshold,
                                          headReleaseFullLevel, headBindReleaseFix);

  float support = 1 - fallRelease * std::max({leftArm, rightArm, leftLeg, rightLeg, core, head});
  if (inCluster_) {
    const float floor = ResolveClusterBalanceFloor(clusterRolling_, clusterBoundBalanceFloor, clusterRollBalanceFloor,
                                                   clusterRollBalanceFloorOverride_);
    support = clusterRolling_ ? floor : std::max(support, floor);  // one who stood up would hold back all the others
  }
  const bool isDropped = !obeyed_.stands || bindPopSupportHeld_;
  if (isDropped) support = 0;
  controller->AttentionPosePartial(leftArm * leftHandAtBody_, rightArm * rightHandAtBody_, leftLeg, rightLeg,
                                   staysCurledUp_ ? 0 : attentionWeight, support);
  if (isDropped) return;
  controller->SetBalanceAssist(support * controller->Config()->balanceAssist);
  controller->SetGroupWeight(RagdollGroup::Hips, support);
}

float RagdollBindable::LimbAttention(std::initializer_list<PartId> parts) const {
  float level = 0;
  for (const PartId part : parts) level = std::max(level, bindLevels_[Index(part)]);
  return ResolveHeadAttention(level, attentionLimbThreshold, 1, false);
}

float RagdollBindable::ResolveHeadAttention(float level, float threshold, float fullLevel, bool releaseFix) {
  const float start = std::min(threshold, 0.99f), full = releaseFix ? std::max(fullLevel, start + 0.01f) : 1;
  return Clamp01((level - start) / (full - start));
}

}  // namespace Doduva::Bola
