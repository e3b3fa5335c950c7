/*
 * Looks up how a thing's face is made, by the prefab of its model or by number.
 */
#include "game/things/faces/PropFaceSet.h"

#include "game/RoundList.h"
#include "game/people/feelings/EmotionReactionSet.h"
#include "game/people/feelings/PersonalityProfile.h"

namespace Doduva::Bola {

ASSET(PropFaceSet);

int PropFaceSet::IndexOfPrefab(const SceneObject* modelPrefab) const {
  const auto found =
      std::ranges::find_if(entries, [&](const PropFaceEntry& entry) { return entry.modelPrefab.get() == modelPrefab; });
  // A null prefab is a miss even if an entry has none set, which would compare equal. If two
  // entries share a prefab, the first counts.
  return !modelPrefab || found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

const PropFaceEntry* PropFaceSet::Get(int index) const { return RoundAt(entries, index); }

}  // namespace Doduva::Bola
