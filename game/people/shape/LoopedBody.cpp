/*
 * Gathers what a vertical loop needs from the person's current pose: the builders get a surface
 * round the body axis and the bones beside it, the collectors give out limbs as capsules or
 * segments. TryGetAround feeds the three builders, which return null when no axis can be
 * estimated. Arm serves both sides, so a loop is laid out and caught with the same arm thickness.
 * The collectors write into the caller's span, drop what doesn't fit and return how many entries
 * they wrote.
 */
#include "game/people/shape/LoopedBody.h"

#include "engine/physics/Collider.h"
#include "game/people/shape/PersonShape.h"
#include "game/rope/loop/VerticalLoopCatch.h"
#include "game/rope/loop/VerticalLoopSectionBuilder.h"
#include "game/rope/loop/VerticalLoopSkin.h"

namespace Doduva::Bola {

using Sim::VerticalLoopArm;
using Sim::VerticalLoopSectionBuilder;

namespace {

// Serves arms as well as thighs, and falls back on 7 cm times the bind scale without a bone or
// capsule.
float ThighRadiusOf(const SceneObject* thigh, float bindScale) {
  const auto* capsule = thigh ? thigh->Get<CapsuleCollider>() : nullptr;
  return capsule ? capsule->WorldRadius() : 0.07f * bindScale;
}

// Without a capsule on the forearm, the hand is put as far beyond the elbow as the shoulder is
// before it: a shoulder at height 1.4 and an elbow at 1.1 give 0.8. A missing bone gives an empty
// arm, which the collectors sort out with Valid().
VerticalLoopArm ArmOf(const SceneObject* upper, const SceneObject* lower, float bindScale) {
  if (!upper || !lower) return {};
  const Pose forearm = PersonBones::BonePose(*lower);
  const Vec3 shoulder = PersonBones::BonePose(*upper).position, elbow = forearm.position;
  VerticalLoopArm arm{shoulder, elbow, elbow * 2.0f - shoulder,
                      std::max(ThighRadiusOf(upper, bindScale), ThighRadiusOf(lower, bindScale))};
  if (const auto* capsule = lower->Get<CapsuleCollider>()) {  // the hand is its far end
    const std::array axes{Right, Up, Forward};
    const Vec3 center = forearm.ToWorld(capsule->Center() * lower->Scale());
    // From the capsule's middle to the centre of a round end: 0.09 for a height of 0.26 and a
    // radius of 0.04, and 0 for a capsule no longer than its two caps.
    const Vec3 reach = forearm.rotation * axes[static_cast<std::size_t>(capsule->Axis())] *
                       std::max(capsule->WorldHeight() * 0.5f - capsule->WorldRadius(), 0.0f);
    // The axis may point either way along the forearm, so the end farther from the elbow is taken.
    arm.hand = Distance(center - reach, elbow) > Distance(center + reach, elbow) ? center - reach : center + reach;
  }
  return arm;
}

}  // namespace

// ---- The way round the body --------------------------------------------------------------------

struct LoopedBody::Around {
  Sim::CylinderSurface surface;
  Sim::VerticalLoopBones bones;
};

std::optional<LoopedBody::Around> LoopedBody::TryGetAround() {
  const auto line = shape_.TryEstimateBodyAxis();
  if (!line) return std::nullopt;
  const float scale = BindScale();
  Around body{shape_.BuildBodyAxisSurface(line->origin, line->axis), {}};
  // Has to come before the bones, as headCenter may read the surface's height.
  if (shape_.losesHead) body.surface = shape_.EndWhereCoilsHold(body.surface);
  const Sim::CylinderSurface& surface = body.surface;
  const Vec3 head = PartPosition(PartId::Head);
  // The left thigh's radius stands for both legs. Without a sphere head the centre lies halfway
  // between the head bone and the top of the surface: 1.5 and 1.7 along the axis give 1.6.
  body.bones = {.leftUpperLeg = PartPosition(PartId::LeftUpperLeg),
                .leftLowerLeg = PartPosition(PartId::LeftLowerLeg),
                .rightUpperLeg = PartPosition(PartId::RightUpperLeg),
                .rightLowerLeg = PartPosition(PartId::RightLowerLeg),
                .thighRadius = ThighRadiusOf(PartOf(PartId::LeftUpperLeg).physBone.get(), scale),
                .headCenter = measures_.SphereHeadActive()
                                  ? head + line->axis * (measures_.SphereHeadCenterOffsetEff() * scale)
                                  : surface.AxisPointAt((surface.AxialCoord(head) + surface.height) * 0.5f),
                .crotchDrop = measures_.LoopDrop() * scale,
                .maxBand = measures_.verticalLoopMaxBand * scale,
                .leftArm = Arm(true),
                .rightArm = Arm(false)};
  return body;
}

LoopedBody::LoopSection LoopedBody::BuildSection(Vec3 wrapAxis, float ropeRadius, std::optional<Vec3> pivot) {
  constexpr int rows = 24;
  const auto body = TryGetAround();
  return body ? VerticalLoopSectionBuilder::Build(body->surface, wrapAxis, body->bones, ropeRadius, rows, pivot)
              : nullptr;
}

LoopedBody::LoopSection LoopedBody::BuildTiltFrame(Vec3 drawnAxis, Vec3 fallbackLateral, float ropeRadius) {
  const auto body = TryGetAround();
  return body ? VerticalLoopSectionBuilder::BuildBodyFrame(body->surface, drawnAxis, fallbackLateral, body->bones,
                                                           ropeRadius)
              : nullptr;
}

// Nobody's arms catch the rope of a whole bundle.
LoopedBody::LoopSection LoopedBody::BuildTiltFrame(const Sim::CylinderSurface& bundle, Vec3 drawnAxis,
                                                   Vec3 fallbackLateral, float ropeRadius) {
  // The surface made here gives way to the bundle's, but this person's legs and head are still
  // needed, so a missing body axis gives null here too.
  auto body = TryGetAround();
  if (!body) return nullptr;
  body->bones.leftArm = body->bones.rightArm = {};
  return VerticalLoopSectionBuilder::BuildBodyFrame(bundle, drawnAxis, fallbackLateral, body->bones, ropeRadius);
}

// ---- What the rope holds on to -----------------------------------------------------------------

VerticalLoopArm LoopedBody::Arm(bool left) const {
  const PartId upper = left ? PartId::LeftUpperArm : PartId::RightUpperArm,
               lower = left ? PartId::LeftLowerArm : PartId::RightLowerArm;
  constexpr float WidestSleeve = 0.07f;  // m off the arm; what is wider hangs from the trunk
  VerticalLoopArm arm = ArmOf(PartOf(upper).physBone.get(), PartOf(lower).physBone.get(), BindScale());
  // The wider sleeve counts for the whole arm, and the cap comes before the scale: clothes of 0.03
  // and 0.1 at scale 1.2 add 0.07 * 1.2 = 0.084.
  arm.radius += std::min(std::max(measures_.ClothesOn(upper), measures_.ClothesOn(lower)), WidestSleeve) *
                BindScale();  // no rope goes into it
  return arm;
}

std::optional<Pose> LoopedBody::TryGetPartPose(int part) const {
  if (part < 0 || part >= ActiveRagdoll::RagdollPartCount || !HasParts()) return std::nullopt;
  const SceneObject* bone = PartOf(static_cast<PartId>(part)).physBone.get();
  return bone ? std::optional(BonePose(*bone)) : std::nullopt;
}

int LoopedBody::CollectCatchCapsules(int armPick, bool thighs, std::span<VerticalLoopCatchCapsule> into) const {
  if (!HasParts()) return 0;
  std::size_t count = 0;
  const auto add = [&](const VerticalLoopCatchCapsule& capsule) {
    if (count < into.size()) into[count++] = capsule;
  };
  // A negative pick leaves the arms out. Otherwise an odd one takes the right arm and an even one
  // the left, unless just one is valid: pick 2 without a left arm takes the right.
  if (armPick >= 0) {
    const VerticalLoopArm left = Arm(true), right = Arm(false);
    const bool isRight = right.Valid() && (!left.Valid() || armPick % 2 == 1);
    const VerticalLoopArm& arm = isRight ? right : left;
    const PartId bone = isRight ? PartId::RightUpperArm : PartId::LeftUpperArm;
    if (arm.Valid())
      add({static_cast<int>(bone), arm.shoulder, arm.elbow, arm.radius, VerticalLoopCatch::ArmTMin,
           VerticalLoopCatch::ArmReach});
  }
  for (const auto& leg : {LeftLegChain, RightLegChain}) {
    const SceneObject *thigh = PartOf(leg[0]).physBone.get(), *shin = PartOf(leg[1]).physBone.get();
    if (!thighs || !thigh || !shin) continue;
    const float clothes = measures_.ClothesOn(leg[0]) * BindScale();  // what lies on a skirt stays there
    // Clothes thicken the capsule and shorten its reach by the same amount, so the two add up to
    // the same distance from the bone with or without a skirt.
    add({static_cast<int>(leg[0]), BonePose(*thigh).position, BonePose(*shin).position,
         ThighRadiusOf(thigh, BindScale()) + clothes, VerticalLoopCatch::ThighTMin,
         VerticalLoopCatch::ThighReach - clothes});
  }
  return static_cast<int>(count);
}

int LoopedBody::CollectSkinBones(bool leftArm, bool rightArm, std::span<VerticalLoopSkinBone> into) const {
  const auto head = TryGetPartPose(static_cast<int>(PartId::Head)),
             torso = TryGetPartPose(static_cast<int>(PartId::Torso)),
             hips = TryGetPartPose(static_cast<int>(PartId::Hips));
  // Head and trunk are required, limbs are not. Getting past this also means that HasParts() held,
  // which Arm relies on below.
  if (!head || !torso || !hips) return 0;
  std::size_t count = 0;
  const auto add = [&](PartId bone, Vec3 from, Vec3 to) {
    if (count < into.size()) into[count++] = {static_cast<int>(bone), from, to};
  };
  const auto addLimb = [&](PartId bone, PartId end) {
    const auto from = TryGetPartPose(static_cast<int>(bone)), to = TryGetPartPose(static_cast<int>(end));
    if (from && to) add(bone, from->position, to->position);
  };
  const auto addArm = [&](bool left) {
    const VerticalLoopArm arm = Arm(left);
    if (!arm.Valid()) return;
    add(left ? PartId::LeftUpperArm : PartId::RightUpperArm, arm.shoulder, arm.elbow);
    add(left ? PartId::LeftLowerArm : PartId::RightLowerArm, arm.elbow, arm.hand);
  };
  // Head and trunk go in first, so a short span loses limbs before them.
  add(PartId::Head, head->position, HeadCenter());
  add(PartId::Torso, torso->position, head->position);
  add(PartId::Hips, hips->position, torso->position);
  addLimb(PartId::LeftUpperLeg, PartId::LeftLowerLeg);
  addLimb(PartId::RightUpperLeg, PartId::RightLowerLeg);
  addLimb(PartId::LeftLowerLeg, PartId::LeftFoot);
  addLimb(PartId::RightLowerLeg, PartId::RightFoot);
  if (leftArm) addArm(true);
  if (rightArm) addArm(false);
  return static_cast<int>(count);
}

}  // namespace Doduva::Bola
