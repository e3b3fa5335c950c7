#include "game/rope/coil/WrapScheduler.h"

#include <algorithm>
#include <cmath>

#include "game/rope/coil/WrapPath.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr float NoCoil = 1e-5f;  // metres; a side this short has nothing to lay

}  // namespace

// The free rope L − s turns at speed / (L − s) and lays cordPerRadian each radian, so that
// (L − s)² = L² − 2·cordPerRadian·speed·time.
WrapScheduler::WrapScheduler(const WrapPath& path, float tangentialSpeedA, float tangentialSpeedB, float speedFloor,
                             Vec2 durationClamp)
    : sideLength_(path.sideLength), sMax_(path.sMax), cordPerRadian_(path.cordPerRadian) {
  const float weightSpeed[2] = {tangentialSpeedA, tangentialSpeedB};
  for (int side = 0; side < 2; ++side) {
    sideLength_[side] = std::max(sideLength_[side], 1.2f * sMax_[side]);  // a long coil would end in a blur
    speed_[side] = std::max(speedFloor, std::abs(weightSpeed[side]));
    if (sMax_[side] <= NoCoil || cordPerRadian_[side] <= 1e-6f) continue;
    const float way = sMax_[side] * (2 * sideLength_[side] - sMax_[side]) / (2 * cordPerRadian_[side]);
    speed_[side] = way / Clamp(way / speed_[side], durationClamp.x, durationClamp.y);
  }
}

float WrapScheduler::CommittedArc(int side) const {
  const float length = sideLength_[side];
  const float freeSquared = length * length - 2 * cordPerRadian_[side] * speed_[side] * time_;
  return std::min(length - std::sqrt(std::max(freeSquared, 0.0f)), sMax_[side]);
}

float WrapScheduler::FrontierAngularSpeed(int side) const {
  constexpr float ShortestFreeRope = 0.05f;  // metres
  return speed_[side] / std::max(sideLength_[side] - CommittedArc(side), ShortestFreeRope);
}

bool WrapScheduler::SideComplete(int side) const { return CommittedArc(side) >= sMax_[side] - 1e-4f; }

float WrapScheduler::Progress01() const {
  float sum = 0;
  int sides = 0;
  for (int side = 0; side < 2; ++side) {
    if (sMax_[side] <= NoCoil) continue;
    sum += Clamp01(CommittedArc(side) / sMax_[side]);
    ++sides;
  }
  return sides > 0 ? sum / static_cast<float>(sides) : 0.0f;
}

}  // namespace Doduva::Bola::Sim
