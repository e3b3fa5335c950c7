/*
 * Looks tags up in a flat list by exact id, and checks that list for blank and repeated ids.
 * Validate leans on Find returning the first match.
 */
#include "game/people/face/choice/FaceExpressionTagCatalog.h"

#include "game/people/face/choice/FaceTagRule.h"

namespace Doduva {

ASSET(FaceExpressionTagCatalog);

const FaceExpressionTagCatalog::Definition* FaceExpressionTagCatalog::Find(std::string_view id) const {
  const auto found =
      std::find_if(definitions.begin(), definitions.end(), [&](const Definition& one) { return one.id == id; });
  // An empty id finds nothing, even if a definition has an empty one.
  return id.empty() || found == definitions.end() ? nullptr : &*found;
}

std::string FaceExpressionTagCatalog::Validate() const {
  for (std::size_t i = 0; i < definitions.size(); ++i) {
    if (FaceTagRule::IsBlank(definitions[i].id)) return fmt::format("タグ[{0}]のIDが空です", i);
    // A repeated id leads Find to the earlier definition, whose address differs: with "a", "b",
    // "a", the third finds the first.
    if (Find(definitions[i].id) != &definitions[i])
      return fmt::format("タグID '{0}' が重複しています", definitions[i].id);
  }
  return {};
}

}  // namespace Doduva
