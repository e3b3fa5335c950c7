// Which throws of a level are special: every few shots, binds or rewards the next one carries an element.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

enum class BolaGrantTrigger : int {
  None = 0,
  ShotCount = 1,
  BindCount = 2,
  Reward = 3
};  // what is counted; None: never special

class BolaElementGrantPolicy : public Asset {
 public:
  BolaGrantTrigger trigger = BolaGrantTrigger::ShotCount;
  int intervalMin = 5, intervalMax = 9;                            // from one to the next, by chance; at least 1
  std::vector<std::shared_ptr<BolaElementDefinition>> candidates;  // one of them; none: the level's usual element
  std::vector<float> weights;  // how often each comes, beside the candidates; 1 where none stands, 0: never
  FIELDS(trigger, intervalMin, intervalMax, candidates, weights)
};

}  // namespace Doduva::Bola
