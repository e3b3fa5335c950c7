// A rope that runs over a person's head and between the legs: what of the body it needs to know, and what it does to
// the person.
#include "engine/physics/Collider.h"
#include "game/people/bound/PersonLoopBones.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/rope/loop/VerticalLoopCatch.h"
#include "game/rope/loop/VerticalLoopSectionBuilder.h"
#include "game/rope/loop/VerticalLoopSkin.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollGroup;
using Sim::VerticalLoopArm;
using Sim::VerticalLoopSectionBuilder;

// ---- Limbs -------------------------------------------------------------------------------------

float RagdollBindable::ThighRadiusOf(const SceneObject* thigh, float bindScale) {
  const auto* capsule = thigh ? thigh->Get<CapsuleCollider>() : nullptr;
  return capsule ? capsule->WorldRadius() : 0.07f * bindScale;
}

VerticalLoopArm RagdollBindable::VerticalLoopArmOf(const SceneObject* upper, const SceneObject* lower,
                                                   float bindScale) {
  if (!upper || !lower) return {};
  const Pose forearm = PersonBones::BonePose(*lower);
  const Vec3 shoulder = PersonBones::BonePose(*upper).position, elbow = forearm.position;
  VerticalLoopArm arm{shoulder, elbow, elbow * 2.0f - shoulder,
                      std::max(ThighRadiusOf(upper, bindScale), ThighRadiusOf(lower, bindScale))};
  if (const auto* capsule = lower->Get<CapsuleCollider>()) {  // the hand is its far end
    const std::array axes{Right, Up, Forward};
    const Vec3 center = forearm.ToWorld(capsule->Center() * lower->Scale());
    const Vec3 reach = forearm.rotation * axes[static_cast<std::size_t>(capsule->Axis())] *
                       std::max(capsule->WorldHeight() * 0.5f - capsule->WorldRadius(), 0.0f);
    arm.hand = Distance(center - reach, elbow) > Distance(center + reach, elbow) ? center - reach : center + reach;
  }
  return arm;
}

VerticalLoopArm RagdollBindable::LoopArm(bool left) const {
  const PartId upper = left ? PartId::LeftUpperArm : PartId::RightUpperArm,
               lower = left ? PartId::LeftLowerArm : PartId::RightLowerArm;
  return VerticalLoopArmOf(PartOf(upper).physBone.get(), PartOf(lower).physBone.get(), BindScale());
}

void RagdollBindable::CollectVerticalLoopArms(std::vector<VerticalLoopArm>& into) const {
  if (!HasParts()) return;
  for (const bool left : {true, false}) into.push_back(LoopArm(left));
}

// ---- The way round the body --------------------------------------------------------------------

struct RagdollBindable::LoopBody {
  Sim::CylinderSurface surface;
  Sim::VerticalLoopBones bones;
};

std::optional<RagdollBindable::LoopBody> RagdollBindable::TryGetVerticalLoopBody() {
  const auto line = shape.TryEstimateBodyAxis();
  if (!line) return std::nullopt;
  const float scale = BindScale();
  LoopBody body{shape.BuildBodyAxisSurface(line->origin, line->axis), {}};
  const Sim::CylinderSurface& surface = body.surface;
  const Vec3 head = PartPosition(PartId::Head);
  body.bones = {.leftUpperLeg = PartPosition(PartId::LeftUpperLeg),
                .leftLowerLeg = PartPosition(PartId::LeftLowerLeg),
                .rightUpperLeg = PartPosition(PartId::RightUpperLeg),
                .rightLowerLeg = PartPosition(PartId::RightLowerLeg),
                .thighRadius = ThighRadiusOf(PartOf(PartId::LeftUpperLeg).physBone.get(), scale),
                .headCenter = SphereHeadActive()
                                  ? head + line->axis * (SphereHeadCenterOffsetEff() * scale)
                                  : surface.AxisPointAt((surface.AxialCoord(head) + surface.height) * 0.5f),
                .crotchDrop = LoopDrop() * scale,
                .maxBand = verticalLoopMaxBand * scale,
                .leftArm = LoopArm(true),
                .rightArm = LoopArm(false)};
  return body;
}

IPersonTarget::LoopSection RagdollBindable::TryBuildVerticalLoopSection(Vec3 wrapAxis, float ropeRadius,
                                                                        std::optional<Vec3> pivot) {
  constexpr int Rows = 24;
  const auto body = TryGetVerticalLoopBody();
  return body ? VerticalLoopSectionBuilder::Build(body->surface, wrapAxis, body->bones, ropeRadius, Rows, pivot)
              : nullptr;
}

IPersonTarget::LoopSection RagdollBindable::TryBuildTiltBlendFrame(Vec3 drawnAxis, Vec3 fallbackLateral,
                                                                   float ropeRadius) {
  const auto body = TryGetVerticalLoopBody();
  return body ? VerticalLoopSectionBuilder::BuildBodyFrame(body->surface, drawnAxis, fallbackLateral, body->bones,
                                                           ropeRadius)
              : nullptr;
}

// Nobody's arms catch the rope of a whole bundle.
IPersonTarget::LoopSection RagdollBindable::TryBuildClusterTiltBlendFrame(const Sim::CylinderSurface& cluster,
                                                                          Vec3 drawnAxis, Vec3 fallbackLateral,
                                                                          float ropeRadius) {
  auto body = TryGetVerticalLoopBody();
  if (!body) return nullptr;
  body->bones.leftArm = body->bones.rightArm = {};
  return VerticalLoopSectionBuilder::BuildBodyFrame(cluster, drawnAxis, fallbackLateral, body->bones, ropeRadius);
}

// ---- What the rope holds on to -----------------------------------------------------------------

std::shared_ptr<const Sim::IVerticalLoopBoneSource> RagdollBindable::LoopBones() {
  if (!loopBones_) loopBones_ = std::make_shared<PersonLoopBones>(this);
  return loopBones_;
}

std::optional<Pose> RagdollBindable::TryGetPartPose(int part) const {
  if (part < 0 || part >= PartCount || !HasParts()) return std::nullopt;
  const SceneObject* bone = PartOf(static_cast<PartId>(part)).physBone.get();
  return bone ? std::optional(PersonBones::BonePose(*bone)) : std::nullopt;
}

int RagdollBindable::CollectVerticalLoopCatchCapsules(int armPick, bool thighs,
                                                      std::span<VerticalLoopCatchCapsule> into) const {
  if (!HasParts()) return 0;
  std::size_t count = 0;
  const auto add = [&](const VerticalLoopCatchCapsule& capsule) {
    if (count < into.size()) into[count++] = capsule;
  };
  if (armPick >= 0) {
    const VerticalLoopArm left = LoopArm(true), right = LoopArm(false);
    const bool isRight = right.Valid() && (!left.Valid() || armPick % 2 == 1);
    const VerticalLoopArm& arm = isRight ? right : left;
    const PartId bone = isRight ? PartId::RightUpperArm : PartId::LeftUpperArm;
    if (arm.Valid())
      add({static_cast<int>(bone), arm.shoulder, arm.elbow, arm.radius, VerticalLoopCatch::ArmTMin,
           VerticalLoopCatch::ArmReach});
  }
  for (const auto& leg : {PersonBones::LeftLegChain, PersonBones::RightLegChain}) {
    const SceneObject *thigh = PartOf(leg[0]).physBone.get(), *shin = PartOf(leg[1]).physBone.get();
    if (!thighs || !thigh || !shin) continue;
    const float clothes = ClothesOn(leg[0]);  // what lies on a skirt stays there
    add({static_cast<int>(leg[0]), PersonBones::BonePose(*thigh).position, PersonBones::BonePose(*shin).position,
         ThighRadiusOf(thigh, BindScale()) + clothes, VerticalLoopCatch::ThighTMin,
         VerticalLoopCatch::ThighReach - clothes});
  }
  return static_cast<int>(count);
}

int RagdollBindable::CollectVerticalLoopSkinBones(bool leftArm, bool rightArm,
                                                  std::span<VerticalLoopSkinBone> into) const {
  const auto head = TryGetPartPose(static_cast<int>(PartId::Head)),
             torso = TryGetPartPose(static_cast<int>(PartId::Torso)),
             hips = TryGetPartPose(static_cast<int>(PartId::Hips));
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
    const VerticalLoopArm arm = LoopArm(left);
    if (!arm.Valid()) return;
    add(left ? PartId::LeftUpperArm : PartId::RightUpperArm, arm.shoulder, arm.elbow);
    add(left ? PartId::LeftLowerArm : PartId::RightLowerArm, arm.elbow, arm.hand);
  };
  add(PartId::Head, head->position, shape.HeadCenter());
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

// ---- Limp in the rope, with limbs that flail ---------------------------------------------------

void RagdollBindable::PrepareVerticalLoopBound(bool limp, bool tangled) {
  verticalLoopRagdollPending_ = limp && !isBound_;
  verticalLoopTangledPending_ = verticalLoopRagdollPending_ && tangled;
  motion.SetCaught(false, false, false);
}

void RagdollBindable::StartVerticalLoopFlail() {
  motion.StartFlail(std::exchange(verticalLoopTangledPending_, false));
  if (!HasParts()) return;
  controller->Recover();
  for (int part = 0; part < PartCount; ++part)
    controller->SetPartWeight(static_cast<PartId>(part), VerticalLoopFlailPartWeight(static_cast<PartId>(part)));
  DropSupport();
}

bool RagdollBindable::OnHorizontalRewrap() {
  if (!motion.IsFlailing()) return false;
  motion.EndFlail();
  if (HasParts())
    for (int part = 0; part < PartCount; ++part) controller->SetPartWeight(static_cast<PartId>(part), 1);
  TriggerAttention();
  return true;
}

float RagdollBindable::VerticalLoopFlailPartWeight(PartId part) {
  return part == PartId::Hips || part == PartId::Torso ? 0 : 1;
}

}  // namespace Doduva::Bola
