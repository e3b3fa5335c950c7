// The tags that faces may have, so that a misspelt one is noticed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva {

class FaceExpressionTagCatalog : public Asset {
 public:
  struct Definition {
    std::string id;           // "emotion.fear"
    std::string displayName;  // for authors
    FIELDS(id, displayName)
  };
  std::vector<Definition> definitions;
  FIELDS(definitions)

  const Definition* Find(std::string_view id) const;  // null without one
  bool Contains(std::string_view id) const { return Find(id) != nullptr; }
  std::string Validate() const;  // the first thing that is wrong; empty when all is well
};

}  // namespace Doduva
