// Draws the face that somebody makes.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "game/Names.h"
#include "game/people/face/FaceExpressionLibrary.h"
#include "game/people/face/choice/FaceTagRule.h"
#include "game/people/face/choice/FaceUsageContext.h"

namespace Doduva {

class FaceSelectionRandom;
struct FaceSelectionRule;

enum class FaceSelectionResultKind : int {
  Candidate = 0,        // drawn among those that suit the moment
  ContextFallback = 1,  // what the identity shows in such moments
  BaseExpression = 2,   // its usual face
  LegacyFallback = 3,   // none: the face that everybody can make
  KeepCurrent = 4       // none: the face stays as it is
};

struct FaceSelectionQuery {
  FaceUsageContext context = FaceUsageContext::None;
  std::optional<FacePersonality> personality;
  std::span<const std::string_view> eventTags;
  std::string_view previousExpressionId;  // isn't drawn again, if there is another
};

struct FaceSelectionResult {
  const FaceExpressionLibrary::Entry* entry = nullptr;
  FaceSelectionResultKind kind = FaceSelectionResultKind::KeepCurrent;
  float weight = 0;  // of a candidate
};

class FaceExpressionSelector {
 public:
  using Entry = FaceExpressionLibrary::Entry;

  static FaceSelectionResult Select(const FaceExpressionLibrary* library, const FaceIdentityProfile* identity,
                                    const FaceSelectionRule* rule, const FaceSelectionQuery& query,
                                    FaceSelectionRandom& random);
  // What happens rules out the faces that speak of something else of its kind: on fire nobody looks struck by
  // lightning.
  static bool MatchesEventTags(const Entry& entry, std::span<const std::string_view> eventTags);
  static std::string_view TagGroup(std::string_view tagId);  // "damage" of "damage.fire"

 private:
  static FaceSelectionResult ResolveFallback(const FaceExpressionLibrary* library, const FaceIdentityProfile* identity,
                                             FaceUsageContext context);
};

}  // namespace Doduva
