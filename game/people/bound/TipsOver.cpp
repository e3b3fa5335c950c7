/*
 * Each physics step adds up time, and about every quarter of a second TipsOver looks whether its
 * person stands bound with nothing else holding him. After 1.5 s of that without a break, Tip
 * gives him a push upwards and towards the middle and has FaceUp turn him. In a bundle only the
 * first person's component acts, and it pushes the whole bundle.
 */
#include "game/people/bound/TipsOver.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/BoundHop.h"
#include "game/people/bound/FaceUp.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonShape.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(TipsOver);

using PartId = RagdollBindable::PartId;

namespace {

bool Stands(const RagdollBindable& person) {
  constexpr float steep = 0.7f, low = 0.45f, high = 1.3f;  // cosine; m of the hips above the floor
  if (!person.HasParts()) return false;
  const Vec3 hips = person.shape.PartPosition(PartId::Hips), head = person.shape.PartPosition(PartId::Head);
  // The line from hips to head may lean about 45 degrees from the vertical, since the cosine of
  // that is 0.7.
  if (Normalize(head - hips).y < steep) return false;
  // Dividing by the scale lets one range fit every size: hips 1.6 m up at scale 2 count as 0.8,
  // which is standing.
  const float height = (hips.y - FloorProbe::Below(hips).y) / person.BindScale();
  return height > low && height < high;
}

// Neither a rope nor a machine nor a jet has him, and he isn't in a cage.
bool IsLeftAlone(const RagdollBindable& person) {
  const Rigidbody* body = person.ClusterAnchorBody();
  const BodyHold may = person.May(&person);
  return body && !body->IsKinematic() && may.straightens && may.drifts && !person.IsWrapHidden() &&
         !person.IsBeingWound() && !IceCrystalPresenter::TryGetForOwner(&person.Owner());
}

}  // namespace

bool TipsOver::IsTiedToWhatStands(const RagdollBindable& person) {
  constexpr float wide = 0.25f, upright = 0.94f;  // m; cosine
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&person);
  if (!bundle) return false;
  // Besides a pillar, a member that is no person counts if it leans less than about 20 degrees and
  // is thicker than 0.25 m in radius.
  return bundle->HasPillar() || std::ranges::any_of(bundle->Members(), [](const Ref<IClusterBindMember>& member) {
           if (!member || dynamic_cast<const RagdollBindable*>(member.get())) return false;
           const auto body = member->TryGetClusterBodyAxis();
           return body && body->axis.y > upright && member->ClusterBodyRadius() > wide;
         });
}

void TipsOver::OnCreate() { person_ = Owner().Get<RagdollBindable>(); }

void TipsOver::OnPhysicsStep() {
  constexpr float interval = 0.25f, patience = 1.5f;  // s
  sinceLook_ += Time::Delta();
  if (sinceLook_ < interval) return;
  // The time since the last look is added, not the interval, so long steps count in full. One look
  // that fails starts the count again; about six good ones in a row are needed.
  standsSeconds_ = StandsAlone() ? standsSeconds_ + sinceLook_ : 0;
  sinceLook_ = 0;
  if (standsSeconds_ < patience) return;
  // Cleared before the hop, so that he gets another 1.5 s to fall before the next one.
  standsSeconds_ = 0;
  Tip();
}

// The first of a bundle looks after all of it.
bool TipsOver::StandsAlone() const {
  if (!person_ || !person_->IsBound()) return false;
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(person_.get());
  if (!bundle) return Stands(*person_) && IsLeftAlone(*person_);
  const auto people = bundle->People();
  // One who stands is enough to tip the bundle, but one who is held by something else keeps all of
  // it where it is.
  return people.front() == person_.get() && !bundle->IsCarried() && !IsTiedToWhatStands(*person_) &&
         std::ranges::any_of(people, [](const RagdollBindable* one) { return Stands(*one); }) &&
         std::ranges::all_of(people, [](const RagdollBindable* one) { return IsLeftAlone(*one); });
}

// Higher each time, until he is free of whatever holds him up.
void TipsOver::Tip() {
  constexpr float least = 2, more = 0.5f, most = 4, aside = 1;  // m/s
  const Vec3 inward = ClampLength(BoundHop::WayToMiddle(person_->ClusterCenterOfMass()), aside);
  // The upward part goes 2, 2.5, 3, 3.5 and then stays at 4 m/s. The count isn't cleared when he
  // falls, so a later hop goes on from there.
  const Vec3 hop = Up * std::min(least + more * static_cast<float>(hops_++), most) + inward;
  BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(person_.get());
  if (bundle) {
    bundle->ApplyBundleRigidStep(hop, Zero);
    FaceUp::Turn(*bundle);
  } else {
    person_->ApplyClusterRigidField(hop, Zero, person_->ClusterCenterOfMass());
    FaceUp::Turn(*person_);
  }
}

}  // namespace Doduva::Bola
