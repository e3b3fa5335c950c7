// Many faces to choose from, each with what it suits. Everybody keeps to those of one identity.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/face/FaceExpression.h"
#include "game/people/face/choice/FaceUsageContext.h"

namespace Doduva {

class FaceExpressionSet;
class FaceExpressionTagCatalog;
class FaceIdentityProfile;

class FaceExpressionLibrary : public Asset {
 public:
  struct Entry {
    std::string id;           // never used for another face, also once this one is gone
    std::string displayName;  // for authors
    std::shared_ptr<FaceIdentityProfile> identity;
    std::vector<FaceUsageContext> usages;  // when it may be shown
    std::vector<std::string> tagIds;
    float baseWeight = 1;
    FaceExpression pose;
    std::string derivedFromId;       // of a copy: the original,
    int baseRevisionAtCreation = 0;  // and what revision that had
    int revision = 1;
    FIELDS(id, displayName, identity, usages, tagIds, baseWeight, pose, derivedFromId, baseRevisionAtCreation, revision)
  };
  std::shared_ptr<FaceExpressionTagCatalog> tagCatalog;  // the tags that there are; any unless set
  std::vector<Entry> entries;
  std::vector<std::string> retiredIds;
  FIELDS(tagCatalog, entries, retiredIds)

  const Entry* Find(std::string_view id) const;  // the last of its name; null without one
  std::string Validate() const;                  // the first thing that is wrong; empty when all is well

  // ---- For authors: new faces begin as copies. Null when there is one of that id, or was.
  static std::string LegacyStableId(ExpressionType type);  // "legacy_004"
  Entry* TryAddLegacyCopy(const FaceExpression& legacy, const std::shared_ptr<FaceIdentityProfile>& identity);
  // Without an identity it takes over the source's.
  Entry* TryAddIndependentCopy(const Entry& source, std::string newId, std::string displayName,
                               std::shared_ptr<FaceIdentityProfile> identity);
  int CopyMissing(const FaceExpressionSet& legacy, const std::shared_ptr<FaceIdentityProfile>& identity);  // how many

 private:
  bool IsTaken(const std::string& id) const;
};

}  // namespace Doduva
