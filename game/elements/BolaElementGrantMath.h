// When the next special throw is due, and which element it gets.
#pragma once

#include <memory>
#include <span>

#include "game/Names.h"
#include "game/elements/BolaElementGrantPolicy.h"

namespace Engine {
class RandomStream;
}

namespace Doduva::Bola {

class BolaElementGrantMath {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;

  // The throw that is asked about isn't counted yet.
  static int PendingUnits(BolaGrantTrigger trigger, int triggerCount) {
    return trigger == BolaGrantTrigger::ShotCount ? triggerCount + 1 : triggerCount;
  }
  static bool IsGranted(int units, int next) { return next > 0 && units >= next; }
  // The fallback when no candidate can come.
  static Element PickElement(std::span<const Element> candidates, std::span<const float> weights,
                             const Element& fallback, RandomStream& random);
  static float WeightOf(std::span<const Element> candidates, std::span<const float> weights, std::size_t i);
};

}  // namespace Doduva::Bola
