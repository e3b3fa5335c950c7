/*
 * Finds faces by id, checks the list for mistakes and adds new faces as copies of others. The
 * copying methods ask IsTaken first, so an id that is in use or retired yields null and changes
 * nothing. Entries are handed out as pointers into the vector, so adding another may leave earlier
 * ones dangling.
 */
#include "game/people/face/FaceExpressionLibrary.h"

#include <set>

#include "game/people/face/FaceExpressionSet.h"
#include "game/people/face/choice/FaceExpressionTagCatalog.h"
#include "game/people/face/choice/FaceIdentityProfile.h"
#include "game/people/face/choice/FaceTagRule.h"

namespace Doduva {

ASSET(FaceExpressionLibrary);

const FaceExpressionLibrary::Entry* FaceExpressionLibrary::Find(std::string_view id) const {
  // Searched from the back, so that the later of two entries with the same id is found.
  const auto found = std::find_if(entries.rbegin(), entries.rend(), [&](const Entry& entry) { return entry.id == id; });
  return id.empty() || found == entries.rend() ? nullptr : &*found;
}

std::string FaceExpressionLibrary::Validate() const {
  // With the retired ids in the set from the start, one failed insert reports both a repeated id
  // and the reuse of an old one.
  std::set<std::string> ids(retiredIds.begin(), retiredIds.end());
  for (std::size_t i = 0; i < entries.size(); ++i) {
    const Entry& entry = entries[i];
    if (FaceTagRule::IsBlank(entry.id)) return fmt::format("表情[{0}]のIDが空です", i);
    if (!ids.insert(entry.id).second) return fmt::format("表情ID '{0}' が重複または廃止IDの再利用です", entry.id);
    if (!entry.identity) return fmt::format("表情 '{0}' の顔系統またはポーズが未設定です", entry.id);
    if (!FaceTagRule::IsFiniteNonNegative(entry.baseWeight))
      return fmt::format("表情 '{0}' の基本重み {1} が不正です", entry.id, entry.baseWeight);
    std::set<std::string> tags;
    // Tags may recur in other entries but not within one. Without a catalogue any tag that isn't
    // blank will do.
    for (const std::string& tag : entry.tagIds)
      if (FaceTagRule::IsBlank(tag) || !tags.insert(tag).second || (tagCatalog && !tagCatalog->Contains(tag)))
        return fmt::format("表情 '{0}' のタグ '{1}' が未登録または重複です", entry.id, tag);
  }
  return {};
}

// ---- For authors -------------------------------------------------------------------------------

std::string FaceExpressionLibrary::LegacyStableId(ExpressionType type) {
  // Built from the number of the type, so renaming an enumerator keeps the id, while renumbering
  // it changes it.
  return fmt::format("legacy_{:03}", static_cast<int>(type));
}

bool FaceExpressionLibrary::IsTaken(const std::string& id) const {
  return Find(id) || std::find(retiredIds.begin(), retiredIds.end(), id) != retiredIds.end();
}

FaceExpressionLibrary::Entry* FaceExpressionLibrary::TryAddLegacyCopy(
    const FaceExpression& legacy, const std::shared_ptr<FaceIdentityProfile>& identity) {
  const std::string id = LegacyStableId(legacy.type);
  if (!identity || IsTaken(id)) return nullptr;
  return &entries.emplace_back(
      Entry{.id = id, .displayName = ToText(legacy.type), .identity = identity, .pose = legacy});
}

int FaceExpressionLibrary::CopyMissing(const FaceExpressionSet& legacy,
                                       const std::shared_ptr<FaceIdentityProfile>& identity) {
  // The predicate does the adding, and the count is of those added. Of two expressions with one
  // type only the first gets in, as its id is taken by then.
  return static_cast<int>(
      std::count_if(legacy.expressions.begin(), legacy.expressions.end(),
                    [&](const FaceExpression& one) { return TryAddLegacyCopy(one, identity) != nullptr; }));
}

FaceExpressionLibrary::Entry* FaceExpressionLibrary::TryAddIndependentCopy(
    const Entry& source, std::string newId, std::string displayName, std::shared_ptr<FaceIdentityProfile> identity) {
  if (FaceTagRule::IsBlank(newId) || IsTaken(newId)) return nullptr;
  // Usages, tags and weight aren't taken over; they begin at their defaults. The source may itself
  // lie in entries, so all of it must be read before emplace_back, which can move them.
  Entry copy{.id = std::move(newId),
             .displayName = std::move(displayName),
             .identity = identity ? std::move(identity) : source.identity,
             .pose = source.pose};
  // A copy can be worked on even when its original is locked as finished.
  copy.pose.isLocked = false;
  copy.derivedFromId = source.id;
  copy.baseRevisionAtCreation = std::max(source.revision, 1);
  return &entries.emplace_back(std::move(copy));
}

}  // namespace Doduva
