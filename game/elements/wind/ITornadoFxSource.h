// A tornado that its effect follows.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ITornadoFxSource {
 public:
  virtual ~ITornadoFxSource() = default;
  virtual float SpinDegPerSec() const = 0;  // as it is to be seen
  virtual std::optional<Vec3> TryGetCenter() const = 0;
};

}  // namespace Doduva::Bola
