// What a rope meets, what it hangs on when it is bound, and the body that it bends along with.
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/CoilAnchor.h"
#include "game/people/bound/RagdollBindableInside.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "game/people/shape/PelvisLockedCurveSource.h"
#include "game/people/shape/VisualBodyCurveSource.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/TautCoil.h"

namespace Doduva::Bola {

Sim::CylinderSurface RagdollBindable::GetHitSurface() { return shape.GetHitSurface(); }
HitLine RagdollBindable::GetHitLine() { return shape.GetHitLine(); }
Sim::CylinderSurface RagdollBindable::GetWrapSurface(const Sim::WrapSurfaceQuery& query) {
  return shape.GetWrapSurface(query);
}

// Made at the first request and kept, so later calls hand out the same anchor, and where it sits
// is settled then: on the physics bone of the hips, or on the owner itself when there is no whole
// body or no such bone.
SceneObject* RagdollBindable::AttachRoot() {
  if (!inside_->attachRoot) {
    SceneObject* hips = HasParts() ? shape.PartOf(PartId::Hips).physBone.get() : nullptr;
    inside_->attachRoot = &CoilAnchor::Make(hips ? *hips : Owner());
  }
  return inside_->attachRoot.get();
}

// Without a whole body there are no bones to bend along with, whatever the setting says.
bool RagdollBindable::CoilFollowEnabled() const { return enableCoilFollow && HasParts(); }

// An empty curve when the shape has no nodes, so callers must expect a count of 0. BodyNodes may
// yield at most MaxNodes points, since the copy runs to its end. The 2 is the place of the hips,
// counted from 0, in the order feet, knees, hips, chest, head.
ICoilFollowSource::BodyCurve RagdollBindable::GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) {
  const auto body = shape.BodyNodes();
  if (!body) return {};
  std::copy(body->begin(), body->end(), nodes.begin());
  return {static_cast<int>(body->size()), 2};
}

Quat RagdollBindable::CoilRollReference() const {
  const SceneObject* hips = HasParts() ? shape.PartOf(PartId::Hips).physBone.get() : nullptr;
  return hips ? PersonBones::BonePose(*hips).rotation : Quat();
}

// For a coil round the body this is null when there is no costume to follow, and the caller has to
// cope with that. A loop over head and legs gets a source either way, as the costume is only
// handed on to it.
std::shared_ptr<ICoilFollowSource> RagdollBindable::ResolveCoilFollowSource(bool verticalLoop) {
  const auto costume = inside_->CostumeCurveSource();
  if (!verticalLoop) return costume;
  return std::make_shared<PelvisLockedCurveSource>(this, costume);
}

void RagdollBindable::AddBodyShapes(std::vector<BodyShape>& into) const {
  const float tight = 0.09f * BindScale(), rope = 0.02f * BindScale();  // m off the body, and off wide clothes
  if (!HasParts()) return;
  for (int id = 0; id < Inside::PartCount; ++id) {
    // Parts without a body or a collider are left out and the others appended to what the list
    // already holds, so a place in it is no part id.
    const ActiveRagdoll::RagdollPart& part = shape.PartOf(static_cast<PartId>(id));
    const auto* collider = part.body ? part.body->Owner().Get<Collider>() : nullptr;
    if (!collider) continue;
    // Clothes count once they stand off more than 0.07 m at scale 1: 0.05 gives 0.05 + 0.02 =
    // 0.07, raised to 0.09, while 0.10 gives 0.12. Everything grows with the person, so the
    // turning point does too.
    into.push_back({*collider,
                    {part.physBone->Position(), part.physBone->Rotation()},
                    {part.body->Position(), part.body->Rotation()},
                    std::max(ClothesOn(static_cast<PartId>(id)) * BindScale() + rope, tight)});
  }
}

// One is measured a frame; whoever waits for his turn has the rope lie on the plain body so long.
SeenBody* RagdollBindable::Seen() {
  static PerRun<long> measuredIn;
  // The frame number is shared by all people, and is touched only by somebody not yet measured;
  // who has a body already takes nobody's turn. If three ask in every frame from 100 on, they get
  // theirs in 100, 101 and 102, and null until then.
  if (!inside_->seen && std::exchange(*measuredIn, Time::Frame()) != Time::Frame())
    inside_->seen = std::make_unique<SeenBody>(*this);
  return inside_->seen.get();
}

// Coils that take in the arms were measured on what is seen. Null without a costume.
std::shared_ptr<ICoilFollowSource> RagdollBindable::Inside::CostumeCurveSource() {
  if (!BolaLauncher::ArmInclusiveWrap() || !its.HasParts()) return nullptr;
  auto* costume = ActiveRagdoll::SuitVisualRetarget::FindBodyRetarget(&its);
  if (!costume) return nullptr;
  const auto boneOf = [&](PartId part) { return costume->FindSuitBoneFor(PartOf(part).physBone.get()); };
  // The order runs from the feet up, left before right, like the nodes of the plain body.
  return VisualBodyCurveSource::Create(
      &its, costume,
      {boneOf(PartId::LeftFoot), boneOf(PartId::RightFoot), boneOf(PartId::LeftLowerLeg), boneOf(PartId::RightLowerLeg),
       boneOf(PartId::Hips), boneOf(PartId::Torso), boneOf(PartId::Head)});
}

}  // namespace Doduva::Bola
