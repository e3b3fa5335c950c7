// Who is in a bundle, and how they leave it.
#include <algorithm>

#include "engine/physics/Joint.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

// Null is turned away first, since the entry of a member that is gone is empty and could match it.
bool BindCluster::Has(const IClusterBindMember* member) const {
  return member && std::find(members_.begin(), members_.end(), member) != members_.end();
}

// The cast gives null for a gone member as well as for one that is no person, so both drop out
// here.
std::vector<RagdollBindable*> BindCluster::People() const {
  std::vector<RagdollBindable*> people;
  for (const Ref<IClusterBindMember>& member : members_)
    if (auto* person = dynamic_cast<RagdollBindable*>(member.get())) people.push_back(person);
  return people;
}

// An entry can outlive its member and is then empty, so members_.size() may be too high.
int BindCluster::AliveMemberCount() const {
  return static_cast<int>(
      std::count_if(members_.begin(), members_.end(), [](const auto& member) { return static_cast<bool>(member); }));
}

bool BindCluster::AnyMemberAlive() const { return AliveMemberCount() > 0; }

// Takes one member out; for someone who isn't in the bundle it does nothing. When nobody alive is
// left, it also clears up the ropes and destroys the bundle, so a caller mustn't count on the
// bundle afterwards.
void BindCluster::ReleaseMember(IClusterBindMember& member, SceneObject* inheritRoot) {
  const auto found = std::find(members_.begin(), members_.end(), &member);
  if (found == members_.end()) return;
  wrapFrame_ = PresentFrame();
  // ties_ runs parallel to members_: the member at index 2 has the tie at index 2. Both entries
  // must go, or StepPull would pair everyone behind them with a neighbour's tie.
  const auto tie = ties_.begin() + (found - members_.begin());
  if (tie->joint) tie->joint->SetEnabled(false);  // whoever releases it may throw it in the same step
  Destroy(tie->joint.get());
  ties_.erase(tie);
  members_.erase(found);
  framePose_ = RidingPose();

  auto* target = dynamic_cast<IBindable*>(&member);
  // Both records go, so that the target can be claimed again and isn't looked up in a bundle it
  // has left. The registry ignores null, which the cast gives for a member that isn't bindable.
  BindClusterRegistry::Release(target);
  BindClusterRegistry::UnregisterBoundMember(target);
  if (AnyMemberAlive()) return;
  const auto* heir = inheritRoot ? inheritRoot->Get<BindCluster>() : nullptr;
  // If the heir is tied to the same pillar, the ropes there stay for it.
  if (HasPillar() && !(heir && SharesPillarWith(*heir))) DestroyPillarRopes(member);
  // Must come before the destruction of the owner, whose children the coils still are.
  TransferAttachedCoils(inheritRoot);
  Destroy(&Owner());
}

// They hang on the pillar and would stay there, wound round nobody.
void BindCluster::DestroyPillarRopes(const IClusterBindMember& last) const {
  // The last member is already out of members_ by now, which is why it is passed in and looked for
  // among those the rope has bound.
  const auto isLast = [&](const Ref<IBindable>& bound) {
    return dynamic_cast<const IClusterBindMember*>(bound.get()) == &last;
  };
  for (const Ref<BolaView>& rope : InLevel::All<BolaView>(*this)) {
    const BolaView::Members bound = rope->BoundMembers();
    if (rope->ClusterPillar() && std::any_of(bound.begin(), bound.end(), isLast)) Destroy(&rope->Owner());
  }
}

BindCluster::MemberList BindCluster::ReleaseAllMembers() {
  // A copy, because ReleaseMember erases from members_ while this loop runs.
  const MemberList all = members_;
  for (const Ref<IClusterBindMember>& member : all)
    if (member) ReleaseMember(*member);
  return all;
}

void BindCluster::TransferAttachedCoils(SceneObject* inheritRoot) {
  if (!inheritRoot || inheritRoot == &Owner()) return;
  const std::vector<SceneObject*> ropes = Owner().Children();
  for (SceneObject* rope : ropes) rope->SetParent(inheritRoot);
  auto* heir = inheritRoot->InParents<BindCluster>(Search::IncludeInactive);
  if (!heir || heir == this) return;
  for (BolaView* bola : inheritRoot->AllInChildren<BolaView>(Search::IncludeInactive)) heir->AdoptInheritedCoil(*bola);
}

// Clears the records of those still inside when the bundle goes by another way than ReleaseMember,
// such as with its level.
void BindCluster::OnDestroy() {
  for (const Ref<IClusterBindMember>& member : members_) {
    auto* target = dynamic_cast<IBindable*>(member.get());
    BindClusterRegistry::Release(target);
    BindClusterRegistry::UnregisterBoundMember(target);
  }
}

}  // namespace Doduva::Bola
