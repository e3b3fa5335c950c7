/*
 * Picks the wrap's axis from the spin's.
 */
#include "game/rope/coil/WrapAxisResolver.h"

#include <cmath>

namespace Doduva::Bola::Sim {

using namespace Engine;

Vec3 WrapAxisResolver::Resolve(Vec3 spinAxis, WrapAxisMode mode) {
  constexpr float Cos45 = 0.70710678f;
  const Vec3 axis = DirectionOr(spinAxis, Up);
  if (mode != WrapAxisMode::SnapCardinal) return axis;
  // An axis 50° above level becomes upright and keeps its sense; one at 40° is laid level.
  return std::abs(axis.y) >= Cos45 ? Up * Sign(axis.y) : Normalize(Flat(axis));
}

}  // namespace Doduva::Bola::Sim
