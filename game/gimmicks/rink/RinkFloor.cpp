/*
 * At a set interval, tests everybody in the level for a foot on the ice, lets the slip schedule
 * decide who falls, and adds up those it tripped.
 */
#include "game/gimmicks/rink/RinkFloor.h"

#include "engine/core/Time.h"
#include "game/levels/InLevel.h"

namespace Doduva {

COMPONENT(RinkFloor);

bool RinkFloor::IsFootOnRink(const Bounds& box, float tolerance, Vec3 foot) {
  const Vec3 from = foot - box.center;
  return std::abs(from.x) <= box.extents.x && std::abs(from.z) <= box.extents.z &&
         std::abs(from.y - box.extents.y) <= tolerance;
}

float RinkFloor::NextTripDelay(float min, float max, float r) {
  const float low = std::max(std::min(min, max), 0.0f);
  return Lerp(low, std::max({min, max, low}), r);
}

void RinkFloor::OnFrame() {
  constexpr float shortestInterval = 0.02f;
  if (Time::Now() < nextScanTime_) return;
  nextScanTime_ = Time::Now() + std::max(scanInterval, shortestInterval);
  const Bounds box = WorldBounds();
  trippedCount_ +=
      schedule_.Step(InLevel::People(*this), [&](Vec3 foot) { return IsFootOnRink(box, footTolerance, foot); },
                     {firstDelayMin, firstDelayMax, intervalMin, intervalMax, downSeconds, footKickSpeed});
}

}  // namespace Doduva
