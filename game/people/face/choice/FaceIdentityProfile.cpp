/*
 * Finds the expression id that an identity falls back to in a context, and checks the identity
 * against a library. ResolveFallbackId goes by list order: the first fallback that shares a
 * context flag wins, even if a later one fits more closely. The view it returns points into this
 * profile's own string.
 */
#include "game/people/face/choice/FaceIdentityProfile.h"

#include "game/people/face/FaceExpressionLibrary.h"
#include "game/people/face/choice/FaceTagRule.h"

namespace Doduva {

ASSET(FaceIdentityProfile);

std::string_view FaceIdentityProfile::ResolveFallbackId(FaceUsageContext context) const {
  const auto found = std::find_if(fallbacks.begin(), fallbacks.end(),
                                  [&](const ContextFallback& one) { return Shares(one.context, context); });
  return found == fallbacks.end() ? std::string_view() : found->expressionId;
}

std::string FaceIdentityProfile::Validate(const FaceExpressionLibrary& library) const {
  if (FaceTagRule::IsBlank(id)) return "顔系統IDが空です";
  if (FaceTagRule::IsBlank(baseExpressionId)) return fmt::format("顔系統 '{0}' に基準顔がありません", id);
  const auto* base = library.Find(baseExpressionId);
  // Compares the object and not its id: an entry of another profile with an equal id is refused,
  // as it is when the selector looks for a base expression.
  if (!base || base->identity.get() != this)
    return fmt::format("顔系統 '{0}' の基準顔 '{1}' が同じ系統にありません", id, baseExpressionId);
  return {};
}

}  // namespace Doduva
