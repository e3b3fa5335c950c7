// Chooses among faces or voice lines by their tags, and by the character of who shows or says them.
#pragma once

#include <string>
#include <vector>

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva {

struct FacePersonality {  // −1..1; 0 without one
  float courage = 0, sensitivity = 0;
};

// Factors of the weight of whatever has a tag, for both ends of each trait.
struct FaceTagPersonalityMultiplier {
  std::string tagId;
  float courageAtMinusOne = 1, courageAtPlusOne = 1;
  float sensitivityAtMinusOne = 1, sensitivityAtPlusOne = 1;
  FIELDS(tagId, courageAtMinusOne, courageAtPlusOne, sensitivityAtMinusOne, sensitivityAtPlusOne)

  bool IsValid() const;
  float Evaluate(const FacePersonality& personality) const;
};

struct FaceTagRule {
  using Tags = std::vector<std::string>;
  Tags requiredAllTagIds, requiredAnyTagIds, excludedTagIds;
  std::vector<FaceTagPersonalityMultiplier> personalityMultipliers;  // the first of each tag counts
  FIELDS(requiredAllTagIds, requiredAnyTagIds, excludedTagIds, personalityMultipliers)

  bool Accepts(const Tags& tags) const;
  float Weigh(float baseWeight, const Tags& tags, const FacePersonality& personality) const;  // 0: never chosen
  std::string ValidateMultipliers(const std::string& ruleId) const;  // what is wrong; empty when all is well
  static bool IsFiniteNonNegative(float value);
  static bool IsBlank(const std::string& text) { return text.find_first_not_of(" \t") == std::string::npos; }
};

}  // namespace Doduva
