// For who builds treadmills, beside a TreadmillRunner: tells how well the foot that stands on the belt goes with it.
#pragma once

#include <array>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva {

class TreadmillBelt;

class TreadmillSyncVerifier : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 2000;  // all have moved

  bool run = false;
  float warmup = 0.5f, duration = 3;  // s
  float contactBand = 0.05f;          // m above the lowest toe in which one stands on the belt
  FIELDS(run, warmup, duration, contactBand)

  void Begin(float measureSeconds);
  bool Finished() const { return finished_; }
  float MedianRatio() const;  // the foot's speed to the belt's: 1 is perfect; NaN when none has stood on it

  void OnLateFrame() override;

 private:
  struct Sample {
    float ratio;
    float height;     // m in the world
    float beltSpeed;  // m/s
  };
  std::vector<Sample> OnTheBelt() const;  // by their ratios, ascending
  void Report() const;

  std::array<Ref<SceneObject>, 2> toes_;
  std::array<Vec3, 2> before_{};
  float timer_ = 0;
  bool finished_ = false;
  std::vector<Sample> samples_;
};

}  // namespace Doduva
