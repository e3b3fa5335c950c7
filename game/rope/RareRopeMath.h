// Now and then a throw gets a rope of a rare colour.
#pragma once

#include <optional>
#include <span>

#include "engine/base/Maths.h"

namespace Engine {
class RandomStream;
}

namespace Doduva::Bola::Sim {

class RareRopeMath {
 public:
  struct Throw {
    bool isRare = false;
    int count = 0;  // throws so far, this one included
    int next = 0;   // the count at which the next rare one is due
  };
  // Counts one throw. A next of 0 means that none has been settled yet.
  static Throw Advance(int count, int next, int intervalMin, int intervalMax, Engine::RandomStream& random);
  static int RollInterval(int intervalMin, int intervalMax, Engine::RandomStream& random);  // at least 1, both ends
  static std::optional<Engine::Color> TryPickTint(std::span<const Engine::Color> tints, Engine::RandomStream& random);
};

}  // namespace Doduva::Bola::Sim
