/*
 * Finds a person's head bone and swaps named items on it. Whoever wants a new item first discards
 * the one of that name and then puts a copy there. Costumes live on a second skeleton, so the
 * physics head is mapped to the suit's bone before its renderers are collected.
 */
#include "game/people/head/HeadItems.h"

#include "engine/core/SceneObject.h"
#include "engine/picture/Renderer.h"
#include "game/people/body/ActiveRagdollBuilder.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/figure/SuitVisualRetarget.h"

namespace Doduva::ActiveRagdoll {

SceneObject* HeadItems::HeadOf(const Component& onPerson) {
  const auto* controller = onPerson.Owner().Get<ActiveRagdollController>();
  const auto bones = ActiveRagdollBuilder::TryResolveKeyBones(controller ? controller->PhysicsRoot() : nullptr);
  return bones ? bones.head : nullptr;
}

std::vector<MeshRenderer*> HeadItems::WornBy(const Component& person) {
  const auto* suit = SuitVisualRetarget::FindBodyRetarget(&person);
  const SceneObject* head = suit ? suit->FindSuitBoneFor(HeadOf(person)) : nullptr;
  return head ? head->AllInChildren<MeshRenderer>() : std::vector<MeshRenderer*>();
}

void HeadItems::Discard(const SceneObject& head, std::string_view name, bool immediate) {
  SceneObject* old = head.Child(name);
  if (!old) return;
  if (immediate) return DestroyNow(old);
  // Destroy works later, so without the new name a search for this child could still find the old
  // item after its successor is put there.
  old->SetName(old->Name() + "_Discarded");
  old->SetActive(false);
  Destroy(old);
}

SceneObject& HeadItems::Put(SceneObject& head, std::string_view name, const SceneObject& item) {
  SceneObject& copy = Instantiate(item, &head);
  copy.SetName(std::string(name));
  return copy;
}

}  // namespace Doduva::ActiveRagdoll
