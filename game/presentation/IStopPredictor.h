// Somebody who walks up to a place and stops there: people.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class IStopPredictor {
 public:
  virtual ~IStopPredictor() = default;
  virtual std::optional<Vec3> PredictStopOffset() const = 0;  // m from here to there; none when it won't walk on
};

}  // namespace Doduva
