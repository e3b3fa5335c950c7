/*
 * Fills the places below the level's root with targets and renews them once they are done. OnStart
 * collects a slot for each place and fills those on show. From then on doneAt is a slot's clock:
 * HandleBound or WatchFallen starts it, and OnFrame empties and refills the slot when the delay is
 * over. RequestReload only leaves a note, which OnFrame carries out through ApplyReload when
 * neither a bola nor an advert is in the way. A change of targets has to end in HandOverTargets,
 * since the launcher works from the list it is given there.
 */
#include "game/ui/range/ShootingRangeStage.h"

#include "engine/base/Random.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/flow/AdPauseGate.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/throw/targets/IBindable.h"
#include "game/ui/range/ShootingRangeConfig.h"
#include "game/ui/range/ShootingRangeMath.h"
#include "game/view/aiming/DrawDimFx.h"

namespace Doduva {

COMPONENT(ShootingRangeStage);
COMPONENT(ShootingRangeElementSet);  // waits for targets for one element alone

using Bola::BindClusterRegistry;
using Kind = Bola::BolaElementKind;

// ---- Who stands where ----------------------------------------------------------------------------------

void ShootingRangeStage::OnStart() {
  if (!launcher) launcher = Owner().Get<Bola::BolaLauncher>();
  if (!rangeConfig) rangeConfig = std::make_shared<ShootingRangeConfig>();
  if (SceneObject* root = Owner().Parent())
    CollectSlots(*root);
  else
    Log::Warning("[ShootingRangeStage] レベルルートが無い。的なしで起動する", this);
  for (Slot& slot : slots_)
    if (IsShown(slot.set)) Fill(slot);
  HandOverTargets();
}

void ShootingRangeStage::CollectSlots(SceneObject& root) {
  if (SceneObject* common = root.Child(CommonHolderName))
    CollectGroup(*common, Kind::None);
  else
    Log::Warning("[ShootingRangeStage] Targets ノードが無い。共通の的なしで起動する", this);
  for (SceneObject* holder : root.Children()) {
    if (!holder->Name().starts_with(ElementHolderPrefix)) continue;
    // "Targets_Ice" leaves "Ice", which has to be the name of a kind. The common holder "Targets"
    // lacks the underscore and was passed over above.
    const auto kind = FromText<Kind>(std::string_view(holder->Name()).substr(ElementHolderPrefix.size()));
    // None is refused as well, because it marks the common targets.
    if (!kind || *kind == Kind::None) {
      Log::Warning("[ShootingRangeStage] 属性名として読めないグループ: " + holder->Name(), this);
      continue;
    }
    const auto* set = holder->Get<ShootingRangeElementSet>();
    elementSets_[*kind] = {holder, set && set->replacesCommon};
    // An element's places are collected now but stay hidden until ApplyReload brings their set on.
    holder->SetActive(false);
    CollectGroup(*holder, *kind);
  }
}

// Without a "Template…" below it, what is inactive is the original.
void ShootingRangeStage::CollectGroup(SceneObject& holder, Kind set) {
  for (SceneObject* spawn : holder.Children()) {
    const auto& children = spawn->Children();
    const auto isNamed = [](const SceneObject* child) { return ShootingRangeSlotMath::IsTemplateName(child->Name()); };
    // One child with the template name is enough for names to decide for the whole place. An
    // active child beside an inactive "Template_A" then becomes the current target, and the
    // template is the original.
    const bool byName = std::any_of(children.begin(), children.end(), isNamed);
    Slot slot{set, spawn};
    for (SceneObject* child : children) {
      const bool isOriginal = byName ? isNamed(child) : !child->IsActive();
      child->SetActive(!isOriginal);
      (isOriginal ? slot.original : slot.current) = child;
    }
    // A place with nobody in it is dropped. One with a current target but no original is kept,
    // though OnFrame will not replace that target.
    if (slot.original || slot.current) slots_.push_back(slot);
  }
}

bool ShootingRangeStage::IsShown(Kind set) const {
  // An element's set shows only while it is active. The common set shows too, unless the active
  // set replaces it.
  if (set != Kind::None) return set == activeSet_;
  const auto active = elementSets_.find(activeSet_);
  return active == elementSets_.end() || !active->second.replacesCommon;
}

int ShootingRangeStage::TargetCount() const {
  return static_cast<int>(std::count_if(slots_.begin(), slots_.end(), [](const Slot& slot) { return slot.target; }));
}

// ---- Coming and going ----------------------------------------------------------------------------------

void ShootingRangeStage::Fill(Slot& slot) {
  // A target already standing in the scene is used as it is, and a copy is made only when the
  // place is empty.
  if (!slot.current && slot.original) {
    SceneObject& target = Instantiate(*slot.original, slot.spawn.get());
    std::string name = slot.original->Name();
    // Each "Template" in the name becomes "Target", so "Template_A" is copied as "Target_A". The
    // loop ends because the new word does not contain the old one.
    for (std::size_t at; (at = name.find(ShootingRangeSlotMath::TemplateNamePrefix)) != name.npos;)
      name.replace(at, ShootingRangeSlotMath::TemplateNamePrefix.size(), "Target");
    target.SetName(name);
    target.SetLocalPose(Zero, Quat());
    slot.current = &target;
  }
  if (!slot.current) return;
  // The target is moved before it is switched on, so that it appears where it belongs.
  Place(slot);
  slot.current->SetActive(true);
  slot.doneAt.reset();
  // The subscription belongs to this one target, so each newcomer needs its own, or being bound
  // would not start its clock.
  slot.target = slot.current->InChildren<Bola::IBindable>();
  if (slot.target) slot.target->BoundEvent().Add(this, &ShootingRangeStage::HandleBound);
}

// Some way further back than its place, so that no two throws are the same.
void ShootingRangeStage::Place(const Slot& slot) const {
  const float back = ShootingRangeJitterMath::ResolveBackwardOffset(rangeConfig->respawnDepthJitterM, Random::Value());
  slot.current->SetPosition(slot.spawn->Position() + Forward * back);
}

void ShootingRangeStage::HandleBound(Bola::IBindable& target) {
  for (Slot& slot : slots_)
    if (slot.target == &target) slot.doneAt = Time::RealNow();
}

// Knocked over by somebody's ice, say.
void ShootingRangeStage::WatchFallen(Slot& slot) {
  const auto* person = dynamic_cast<const Bola::RagdollBindable*>(slot.target.get());
  // The clock of somebody bound was started by HandleBound. Without this return the reset below
  // would wipe it out, and no one would follow.
  if (!person || person->IsBound()) return;
  // Whoever does not lie for good loses the clock again. For those who do it starts once, as
  // setting it on every frame would keep the delay from ever running out.
  if (!GimmickRagdoll::LiesForGood(person))
    slot.doneAt.reset();
  else if (!slot.doneAt)
    slot.doneAt = Time::RealNow();
}

void ShootingRangeStage::Empty(Slot& slot) {
  if (Bola::IBindable* target = slot.target.get()) {
    auto* member = dynamic_cast<Bola::IClusterBindMember*>(target);
    // The cluster and the registry let go of the target while it still exists, before the loop
    // below destroys it.
    if (auto* cluster = BindClusterRegistry::TryGetBoundCluster(target); cluster && member)
      cluster->ReleaseMember(*member);
    BindClusterRegistry::UnregisterBoundMember(target);
    BindClusterRegistry::Release(target);
  }
  // This is a copy, because destroying a child changes the list that would otherwise be walked.
  // The original is spared, since the next target is made from it.
  const std::vector<SceneObject*> left = slot.spawn->Children();  // with what fell off the target
  for (SceneObject* child : left)
    if (slot.original != child) DestroyNow(child);
  slot.target = nullptr;
  slot.doneAt.reset();
}

void ShootingRangeStage::HandOverTargets() {
  std::vector<Ref<Bola::IBindable>> targets;
  for (const Slot& slot : slots_) {
    // Slots that are empty or not on show have no target and are left out.
    if (!slot.target) continue;
    targets.push_back(slot.target);
    const auto* component = dynamic_cast<Component*>(slot.target.get());
    // Copies bring new renderers with them, so the marks are set again on every handover.
    DrawDimFx::MarkBindableRenderers(component);
    DrawDimFx::MarkOutlineRenderers(component);
  }
  if (launcher) launcher->SetTargets(std::move(targets));
}

// ---- Frames --------------------------------------------------------------------------------------------

// Nobody is replaced while a bola flies, which may still mean them.
void ShootingRangeStage::OnFrame() {
  const bool isAdvert = AdPauseGate::Active();
  const int liveBolas = launcher ? launcher->CountLiveBolas() : 0;
  // A reload renews everyone on show, so the single replacements below are skipped for this frame.
  if (reloadPending_ && ShootingRangeReloadMath::CanApply(liveBolas, isAdvert)) return ApplyReload();

  bool isChanged = false;
  for (Slot& slot : slots_) {
    WatchFallen(slot);
    if (!slot.doneAt) continue;
    // During an advert the mark moves along with real time, so the delay stands still. A target
    // bound at 10 s, followed by a 30 s advert, counts as bound at 40 s.
    if (isAdvert)
      *slot.doneAt += Time::RealDelta();
    else if (slot.original && ShootingRangeGate::CanRespawn(Time::RealNow() - *slot.doneAt,
                                                            rangeConfig->respawnDelaySeconds, liveBolas)) {
      Empty(slot);
      Fill(slot);
      LevelFx::Spawn(arrivalFx.get(), slot.current->Position());
      isChanged = true;
    }
  }
  // One handover serves all the slots replaced in this frame.
  if (isChanged) HandOverTargets();
}

void ShootingRangeStage::RequestReload(Kind kind) {
  const auto setOf = [this](Kind one) {
    return ShootingRangeReloadMath::ResolveTargetSet(one, elementSets_.contains(one));
  };
  // The first request has nothing to differ from, so it reloads only if its set is not the active
  // one. Later, going from one element without a group to another still renews the targets, while
  // asking for the same element again does not.
  const bool isOther = requested_ && *requested_ != kind;  // also when both have the common targets
  requested_ = kind;
  if (isOther || setOf(kind) != activeSet_) reloadPending_ = true;
}

void ShootingRangeStage::ApplyReload() {
  reloadPending_ = false;
  if (launcher) launcher->ClearRetiredBolas();
  // This has to run before activeSet_ changes, because IsShown would then pick the slots of the
  // new set and leave the old targets standing.
  for (Slot& slot : slots_)
    if (IsShown(slot.set)) Empty(slot);  // those of other elements still wait for their turn
  if (const auto old = elementSets_.find(activeSet_); old != elementSets_.end()) old->second.holder->SetActive(false);
  // requested_ has a value here, since only RequestReload raises the pending flag, and it stores
  // the kind first.
  const auto next = elementSets_.find(*requested_);
  activeSet_ = next == elementSets_.end() ? Kind::None : next->first;
  // The holder is switched on before its slots are filled, so the new targets do not start below a
  // hidden parent.
  if (next != elementSets_.end()) next->second.holder->SetActive(true);
  for (Slot& slot : slots_)
    if (IsShown(slot.set)) Fill(slot);
  HandOverTargets();
}

}  // namespace Doduva
