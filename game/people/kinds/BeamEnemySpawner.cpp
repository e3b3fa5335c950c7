/*
 * Supplies the base spawner with the anchors of a row and sends each person who arrives to stop at
 * his slot's distance. The slot's index ties the overrides together.
 */
#include "game/people/kinds/BeamEnemySpawner.h"

#include <fmt/format.h>

#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

COMPONENT(BeamEnemySpawner);

std::vector<SceneObject*> BeamEnemySpawner::Anchors() const {
  std::vector<SceneObject*> anchors;
  // An unset anchor stays in as null, or later indices would point to the wrong slot.
  for (const Slot& slot : slots) anchors.push_back(slot.anchor.get());
  return anchors;
}

std::string BeamEnemySpawner::NameOf(std::size_t place, const std::string& type) const {
  // Place 2 and type "Tall" give "Enemy_Beam_2_Tall".
  return fmt::format("Enemy_Beam_{}_{}", place, type);
}

void BeamEnemySpawner::Arrived(std::size_t place, SceneObject& person, const SceneObject& prefab) {
  if (auto* walker = person.InChildren<ActiveRagdoll::RagdollWalker>(Search::IncludeInactive))
    return walker->SetStopDistance(slots[place].stopDistance);
  Complain(prefab.Name() +
           " に RagdollWalker が無い（その場に立ち尽くす）。Doduva/Levels/Build Beam Enemy Prefabs を実行し直すこと");
}

}  // namespace Doduva
