// What the coils hold: how firmly each part is wrapped, and what that does to it.
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/bound/RagdollBindableInside.h"
#include "game/people/head/RagdollWigLaunch.h"
#include "game/rope/coil/WrapCoverage.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollEffector;
using ActiveRagdoll::RagdollEffectorId;
using ActiveRagdoll::RagdollGroup;

// Measures how far the rope's coils cover each body part and turns that into muscle strength, pose
// and support. UpdateBindTargets writes target levels of 0..1 from the coils' extent along their
// axis, and StepBindLevels moves the current levels towards them in each physics step.
// ApplyBindLevels then reads the current levels, so the body reacts gradually even when the coils
// change at once. FreezeHeldParts works from the targets instead and does not wait for the ramp.
// Both level arrays are indexed by PartId through Index().
float RagdollBindable::GetBindTargetLevel(PartId part) const { return inside_->bindTargetLevels[Inside::Index(part)]; }

// ---- While the rope winds ----------------------------------------------------------------------

void RagdollBindable::OnLoopOverHead() {
  // Sets the target alone; the head's current level still has to climb there in StepBindLevels. A
  // later UpdateBindTargets computes every target anew and so replaces this 1.
  inside_->bindTargetLevels[Inside::Index(PartId::Head)] = 1;
  RagdollWigLaunch::KnockHatOff(*this);
}

// Each part becomes a span lo..hi on the coils' axis, and its target is the share of that span
// inside the widened band. With a part at 0.2..0.6 and a band of 0.4..1.0, the overlap is 0.2 of
// 0.4, so the level is 0.5.
void RagdollBindable::Inside::UpdateBindTargets(const Sim::WrapCoverage& coverage) {
  const float scale = its.BindScale(), margin = its.bindCoverageMargin * scale,
              halfExtent = its.terminalHalfExtent * scale;
  const float bandLo = coverage.zMin - margin, bandHi = coverage.zMax + margin;
  for (int i = 0; i < PartCount; ++i) {
    const auto part = static_cast<PartId>(i);
    const float near = coverage.surface.AxialCoord(PartPosition(part));
    const std::optional<Vec3> end = TryGetDistalPoint(part);
    const float far = end ? coverage.surface.AxialCoord(*end) : near;
    // Head and feet have no far end, so they get a span of twice halfExtent centred on their bone.
    const float lo = end ? std::min(near, far) : near - halfExtent;
    const float hi = end ? std::max(near, far) : near + halfExtent;
    // A part outside the band gives a negative overlap, which the clamp turns into 0. The floor of
    // 0.01 keeps a limb lying square to the axis, with hardly any span, from dividing by zero.
    bindTargetLevels[i] = Clamp01((std::min(hi, bandHi) - std::max(lo, bandLo)) / std::max(hi - lo, 0.01f));
    bandPartLo[i] = lo;
    bandPartHi[i] = hi;
  }
  // Has to follow the loop, because it raises the head's level that the loop has just written.
  if (its.headBindSphereFix) ApplySphereHeadBindTarget(coverage, bandLo, bandHi);
  if (!its.headBindReleaseFix) return;
  // If the band falls in a gap between all the spans, the nearest part counts as fully held, so
  // that a rope is never left holding nothing. The spans tested are those stored by the loop, not
  // the head's sphere.
  if (const auto nearest = ResolveBandFallbackPart(bandPartLo, bandPartHi, bandLo, bandHi))
    bindTargetLevels[*nearest] = 1;
}

std::optional<Vec3> RagdollBindable::Inside::TryGetDistalPoint(PartId part) const {
  switch (part) {
    case PartId::Hips:
      return PartPosition(PartId::Torso);
    case PartId::Torso:
      return PartPosition(PartId::Head);
    case PartId::LeftUpperArm:
      return PartPosition(PartId::LeftLowerArm);
    case PartId::LeftLowerArm:
      return HandPoint(RagdollEffectorId::LeftHand, part);
    case PartId::RightUpperArm:
      return PartPosition(PartId::RightLowerArm);
    case PartId::RightLowerArm:
      return HandPoint(RagdollEffectorId::RightHand, part);
    case PartId::LeftUpperLeg:
      return PartPosition(PartId::LeftLowerLeg);
    case PartId::LeftLowerLeg:
      return PartPosition(PartId::LeftFoot);
    case PartId::RightUpperLeg:
      return PartPosition(PartId::RightLowerLeg);
    case PartId::RightLowerLeg:
      return PartPosition(PartId::RightFoot);
    default:
      return std::nullopt;
  }
}

Vec3 RagdollBindable::Inside::HandPoint(RagdollEffectorId hand, PartId fallback) const {
  const RagdollEffector* effector = controller->GetEffector(hand);
  // Without a control point the forearm's own bone stands in for the hand, and the forearm then
  // counts as a point without length.
  return effector && effector->controlPoint ? effector->controlPoint->Position() : PartPosition(fallback);
}

std::optional<RagdollBindable::Inside::HeadSphere> RagdollBindable::Inside::ResolveHeadFixSphere() const {
  // An active sphere head takes precedence; the fitted profile is consulted only without one. Both
  // give sizes before BindScale, which the caller multiplies in.
  if (its.SphereHeadActive()) return HeadSphere{its.SphereHeadAxialR(), its.SphereHeadCenterOffsetEff()};
  if (!its.fittedProfileValid || !its.fittedSphereHead || its.fittedSphereHeadRadius <= MinSphereHeadRadius)
    return std::nullopt;
  // The fitted axial radius may be missing or too small to use, in which case the head is taken as
  // equally large in every direction.
  const float axialRadius = its.fittedSphereHeadAxialRadius > MinSphereHeadRadius ? its.fittedSphereHeadAxialRadius
                                                                                  : its.fittedSphereHeadRadius;
  return HeadSphere{axialRadius, its.fittedSphereHeadCenterOffset};
}

// The head's bone sits at the neck, and a coil round the head itself may well miss it.
void RagdollBindable::Inside::ApplySphereHeadBindTarget(const Sim::WrapCoverage& coverage, float bandLo, float bandHi) {
  const std::optional<HeadSphere> sphere = ResolveHeadFixSphere();
  if (!sphere) return;
  const std::optional<PersonShape::AxisLine> body = shape.TryEstimateBodyAxis();
  // The sphere is offset along the body's own axis, so it follows a person who leans. World up
  // serves when no axis can be estimated.
  const Vec3 axis = body ? body->axis : Up, head = PartPosition(PartId::Head);
  const float scale = its.BindScale();
  // Projects both poles of the head onto the coils' axis. Which one comes out lower depends on how
  // body and coils lie to each other, hence the min and max after it.
  const float a = coverage.surface.AxialCoord(head + axis * ((sphere->centerOffset - sphere->axialRadius) * scale));
  const float b = coverage.surface.AxialCoord(head + axis * ((sphere->centerOffset + sphere->axialRadius) * scale));
  const float lo = std::min(a, b), hi = std::max(a, b);
  // When the body lies nearly square to the coils' axis, the poles almost coincide and their
  // overlap would say nothing useful, so the level from the bone stands.
  if (hi - lo <= 0.02f * scale) return;
  const float covered = std::min(hi, bandHi) - std::max(lo, bandLo);
  float& level = bindTargetLevels[Index(PartId::Head)];
  // Only ever raises the level. headBindFullFraction is the share of the head that counts as fully
  // held: with a head 0.25 long, a fraction of 0.4 and 0.05 covered, the level is 0.05 / 0.1 =
  // 0.5.
  level = std::max(level, Clamp01(covered / std::max((hi - lo) * its.headBindFullFraction, 0.01f * scale)));
}

// Gives the part with the smallest gap to the band, or nothing if any part overlaps it or the
// spans are empty. With parts at 0..0.3 and 0.8..1.0 and a band of 0.4..0.5, the gaps are 0.1 and
// 0.3, so index 0 wins.
std::optional<int> RagdollBindable::ResolveBandFallbackPart(std::span<const float> partLo,
                                                            std::span<const float> partHi, float bandLo, float bandHi) {
  std::optional<int> nearest;
  float best = std::numeric_limits<float>::max();
  for (std::size_t i = 0; i < std::min(partLo.size(), partHi.size()); ++i) {
    // One overlap anywhere discards a nearest part already found, which is why the loop must run
    // to its end before it can answer.
    if (std::min(partHi[i], bandHi) > std::max(partLo[i], bandLo)) return std::nullopt;
    const float distance = partHi[i] < bandLo ? bandLo - partHi[i] : partLo[i] - bandHi;
    // On a tie the lower index stays.
    if (distance >= best) continue;
    best = distance;
    nearest = static_cast<int>(i);
  }
  return nearest;
}

// ---- Once it is bound --------------------------------------------------------------------------

void RagdollBindable::Inside::StepBindLevels(float dt) {
  // The ramp is linear and independent of the step length: at a rate of 2 per second and steps of
  // 0.02 s, a level moves by 0.04 per step and needs 25 steps from 0 to 1.
  for (int i = 0; i < PartCount; ++i)
    bindLevels[i] = MoveTowards(bindLevels[i], bindTargetLevels[i], its.bindLevelRampRate * dt);
  if (bindPopSupportHeld) {
    bindPopSupportHoldTimer -= dt;
    bindPopSupportHeld = bindPopSupportHoldTimer > 0;
    // Can be true only in the one step in which the hold runs out, since the enclosing branch is
    // not entered again until a new hold begins.
    const bool wasTipped = !bindPopSupportHeld && !inCluster && its.bindPopFallDeg > 0;
    if (wasTipped) its.SuppressStandingSupport();  // also whom a wall has kept from falling
  }
  // Checked before ApplyBindLevels, so that support is already dropped when this step's pose and
  // balance are set.
  if (HasFallenOver() || HasFallenDeep()) its.SuppressStandingSupport();
  ApplyBindLevels();
}

// It would rise again as if on a string. A bundle keeps its people up by itself.
bool RagdollBindable::Inside::HasFallenOver() const {
  constexpr float fallen = 0.5f;  // the body's axis rises less steeply than 30°
  if (inCluster) return false;
  const std::optional<PersonShape::AxisLine> body = shape.TryEstimateBodyAxis();
  // A body whose axis can't be estimated counts as fallen, and so does one that is upside down, as
  // its y is negative.
  return !body || body->axis.y < fallen;
}

// Off a roof, say: its animation still stands up there and would hold it in the air.
bool RagdollBindable::Inside::HasFallenDeep() const {
  constexpr float deep = 1.2f;  // who lies on the same floor isn't that far down
  const SceneObject* standing = PartOf(PartId::Hips).animBone.get();
  // Compares the animated hips with the simulated ones. At scale 1, animated hips at height 10 and
  // real ones at 8.5 differ by 1.5, which is more than 1.2. Without an animation bone the answer
  // is no.
  return standing && standing->Position().y - PartPosition(PartId::Hips).y > deep * its.BindScale();
}

// Rope wound round somebody who dances would tear on one who stands up.
void RagdollBindable::Inside::FreezeHeldParts() {
  // Uses the targets rather than the ramped levels, so a part stops following its animation before
  // its muscles have reached their bound strength.
  for (int i = 0; i < PartCount; ++i)
    controller->SetPartAnimFreeze(static_cast<PartId>(i), bindTargetLevels[i] >= its.poseFreezeThreshold);
  leftHandAtBody = HandAtBody(RagdollEffectorId::LeftHand, PartId::LeftLowerArm, -1);
  rightHandAtBody = HandAtBody(RagdollEffectorId::RightHand, PartId::RightLowerArm, 1);
}

// 0..1: hands that the rope caught elsewhere, over the head or before the face, stay there.
float RagdollBindable::Inside::HandAtBody(RagdollEffectorId hand, PartId arm, float side) const {
  const float scale = its.BindScale();
  // The configured offset is for the right hand; a side of -1 mirrors its x for the left one.
  const Vec3 place = controller->Config()->attentionHandOffset * Vec3(side, 1, 1);
  // Dividing by the scale brings the hand into the unscaled measure of the configured offset, so
  // the limits below fit people of every size.
  const float away = Distance(controller->WorldToCharacterFrame(HandPoint(hand, arm)) / scale, place);
  // The limits are given in reverse, so that nearer means more: 0.3 away gives 1, 0.4 gives 0.5
  // and 0.5 gives 0.
  return InverseLerp(0.5f, 0.3f, away);
}

// Muscle weights are set for every bound person, but pose and support only while the current hold
// lets the body straighten. A boost of 1.5 at level 0.5 gives a weight of 1.25.
void RagdollBindable::Inside::ApplyBindLevels() {
  for (int i = 0; i < PartCount; ++i)
    controller->SetPartWeight(static_cast<PartId>(i), 1 + (its.boundMuscleBoost - 1) * Clamp01(bindLevels[i]));
  if (!obeyed.straightens) return;

  const float leftArm = LimbAttention({PartId::LeftUpperArm, PartId::LeftLowerArm});
  const float rightArm = LimbAttention({PartId::RightUpperArm, PartId::RightLowerArm});
  const float leftLeg = LimbAttention({PartId::LeftUpperLeg, PartId::LeftLowerLeg, PartId::LeftFoot});
  const float rightLeg = LimbAttention({PartId::RightUpperLeg, PartId::RightLowerLeg, PartId::RightFoot});
  const float core = LimbAttention({PartId::Hips, PartId::Torso});
  const float head = ResolveHeadAttention(bindLevels[Index(PartId::Head)], its.attentionLimbThreshold,
                                          its.headReleaseFullLevel, its.headBindReleaseFix);

  // The most firmly held region alone decides how much support is lost. With fallRelease at 0.8
  // and a strongest attention of 0.5, support is 1 - 0.4 = 0.6.
  float support = 1 - its.fallRelease * std::max({leftArm, rightArm, leftLeg, rightLeg, core, head});
  if (inCluster) {
    const float floor = ResolveClusterBalanceFloor(clusterRolling, its.clusterBoundBalanceFloor,
                                                   its.clusterRollBalanceFloor, clusterRollBalanceFloorOverride);
    support = clusterRolling ? floor : std::max(support, floor);  // one who stood up would hold back all the others
  }
  const bool isDropped = !obeyed.stands || bindPopSupportHeld;
  if (isDropped) support = 0;
  // A hand caught away from the body scales its arm's share down, so that the arm isn't pulled to
  // the side through the rope. Someone curled up gets no attention weight at all.
  controller->AttentionPosePartial(leftArm * leftHandAtBody, rightArm * rightHandAtBody, leftLeg, rightLeg,
                                   staysCurledUp ? 0 : its.attentionWeight, support);
  // Balance and hip weight are left as they are here; writing them would interfere with support
  // that has been dropped.
  if (isDropped) return;
  controller->SetBalanceAssist(support * controller->Config()->balanceAssist);
  controller->SetGroupWeight(RagdollGroup::Hips, support);
}

// The most tightly held part speaks for the whole limb: levels of 0.2 and 0.8 count as 0.8.
float RagdollBindable::Inside::LimbAttention(std::initializer_list<PartId> parts) const {
  float level = 0;
  for (const PartId part : parts) level = std::max(level, bindLevels[Index(part)]);
  return ResolveHeadAttention(level, its.attentionLimbThreshold, 1, false);
}

float RagdollBindable::ResolveHeadAttention(float level, float threshold, float fullLevel, bool releaseFix) {
  const float start = std::min(threshold, 0.99f), full = releaseFix ? std::max(fullLevel, start + 0.01f) : 1;
  return Clamp01((level - start) / (full - start));
}

}  // namespace Doduva::Bola
