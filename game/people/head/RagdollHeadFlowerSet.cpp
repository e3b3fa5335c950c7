/*
 * Looks up head flowers and their colours in an asset, by an index that counts round or by name.
 */
#include "game/people/head/RagdollHeadFlowerSet.h"

#include "engine/picture/Material.h"
#include "game/RoundList.h"

namespace Doduva::ActiveRagdoll {

ASSET(RagdollHeadFlowerSet);

const HeadFlowerEntry* RagdollHeadFlowerSet::Get(int index) const { return RoundAt(entries, index); }

std::shared_ptr<Material> RagdollHeadFlowerSet::GetColor(int index) const {
  const auto* color = RoundAt(colorVariants, index);
  // RoundAt gives a pointer into the list, null when the list is empty; a slot may itself hold
  // null.
  return color ? *color : nullptr;
}

int RagdollHeadFlowerSet::IndexOf(std::string_view name) const {
  const auto found =
      std::find_if(entries.begin(), entries.end(), [name](const HeadFlowerEntry& entry) { return entry.name == name; });
  return name.empty() || found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

}  // namespace Doduva::ActiveRagdoll
