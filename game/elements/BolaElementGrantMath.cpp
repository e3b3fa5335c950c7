/*
 * Picks an element by chance in proportion to its weight: it adds up the weights, takes a random
 * point in that sum and walks along the candidates until the point is passed. Sum and walk both go
 * through WeightOf, so they agree on who counts.
 */
#include "game/elements/BolaElementGrantMath.h"

#include "engine/base/Random.h"

namespace Doduva::Bola {

float BolaElementGrantMath::WeightOf(std::span<const Element> candidates, std::span<const float> weights,
                                     std::size_t i) {
  // An empty candidate can't be drawn, whatever weight stands beside it.
  if (!candidates[i]) return 0;
  return i < weights.size() ? std::max(weights[i], 0.0f) : 1;
}

BolaElementGrantMath::Element BolaElementGrantMath::PickElement(std::span<const Element> candidates,
                                                                std::span<const float> weights, const Element& fallback,
                                                                RandomStream& random) {
  double total = 0;
  for (std::size_t i = 0; i < candidates.size(); ++i) total += WeightOf(candidates, weights, i);
  if (total <= 0) return fallback;
  // Weights 1, 0 and 3 with a roll of 0.5 leave 2, then 1 after the first; the second is skipped,
  // and the third takes it to −2 and is picked.
  double left = random.Double() * total;
  Element picked = fallback;
  for (std::size_t i = 0; i < candidates.size() && left >= 0; ++i) {
    const float weight = WeightOf(candidates, weights, i);
    if (weight <= 0) continue;
    picked = candidates[i];  // rounding may leave a rest: then the last
    left -= weight;
  }
  return picked;
}

}  // namespace Doduva::Bola
