/*
 * Looks up foods in an asset, by an index that counts round or by name.
 */
#include "game/people/head/RagdollHeadFoodSet.h"

#include "game/RoundList.h"

namespace Doduva::ActiveRagdoll {

ASSET(RagdollHeadFoodSet);

const HeadFoodEntry* RagdollHeadFoodSet::Get(int index) const { return RoundAt(entries, index); }

int RagdollHeadFoodSet::IndexOf(std::string_view name) const {
  const auto found =
      std::find_if(entries.begin(), entries.end(), [name](const HeadFoodEntry& entry) { return entry.name == name; });
  // Entries that share a name yield the first; an empty name finds none.
  return name.empty() || found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

}  // namespace Doduva::ActiveRagdoll
