// How fast the rope winds up: each weight keeps its speed while its free rope grows shorter, so the coil
// turns ever quicker.
#pragma once

#include <array>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

class WrapPath;

class WrapScheduler {
 public:
  // Speeds across the axis in m/s; durationClamp holds the shortest and the longest time of a side in seconds.
  WrapScheduler(const WrapPath& path, float tangentialSpeedA, float tangentialSpeedB, float speedFloor,
                Engine::Vec2 durationClamp);

  void Advance(float dt) { time_ += dt; }
  float Time() const { return time_; }  // seconds since the wrap began

  float CommittedArc(int side) const;          // rope laid by now
  float FrontierAngularSpeed(int side) const;  // rad/s of the weight round the target
  bool SideComplete(int side) const;
  bool IsComplete() const { return SideComplete(0) && SideComplete(1); }
  float Progress01() const;

 private:
  std::array<float, 2> speed_{};
  std::array<float, 2> sideLength_{};
  std::array<float, 2> sMax_{};
  std::array<float, 2> cordPerRadian_{};
  float time_ = 0;
};

}  // namespace Doduva::Bola::Sim
