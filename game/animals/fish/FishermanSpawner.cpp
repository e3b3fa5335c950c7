/*
 * Offers the slots' anchors as places for people and, once a person has arrived, ties the fish of
 * his slot to him and his rod tip.
 */
#include "game/animals/fish/FishermanSpawner.h"

namespace Doduva {

COMPONENT(FishermanSpawner);

std::vector<SceneObject*> FishermanSpawner::Anchors() const {
  std::vector<SceneObject*> anchors;
  // An empty anchor keeps its entry, so that a place still matches its slot in Arrived.
  for (const Slot& slot : slots) anchors.push_back(slot.anchor.get());
  return anchors;
}

std::string FishermanSpawner::NameOf(std::size_t place, const std::string& /*type*/) const {
  return "Fisherman_" + std::to_string(place);
}

void FishermanSpawner::Arrived(std::size_t place, SceneObject& person, const SceneObject& prefab) {
  auto* angler = person.InChildren<Bola::RagdollBindable>(Search::IncludeInactive);
  SceneObject* rodTip = person.Descendant(rodTipAnchorName);
  if (!angler) Complain(prefab.Name() + " に RagdollBindable が無い（的にならない）");
  if (!rodTip)
    Complain(prefab.Name() + " に " + rodTipAnchorName +
             " が無い（糸が竿先に付かない）。Doduva/Levels/Build Fisherman Prefabs を実行し直すこと");
  // A missing angler or rod tip is only complained about; the fish are still configured, with null
  // in its place.
  for (const Ref<HookedFish>& fish : slots[place].smallCatches)
    if (fish) fish->ConfigureFisherman(angler, person.Get<FlopMotion>(), rodTip);
  if (const auto& shark = slots[place].heavyCatch) shark->ConfigureFisherman(angler, nullptr, rodTip);
}

}  // namespace Doduva
