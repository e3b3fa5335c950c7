// Heat or frost in a metal floor: a disc that grows from where it was struck, holds, and fades away.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class MetalSpread {
 public:
  struct Pace {
    float speed;       // m/s; 0: everywhere at once
    float hold, fade;  // s that it lasts once it has spread, and s to its end
  };

  void Start(Vec3 source, float reach, float now) {  // m to where the floor ends
    source_ = source;
    reach_ = std::max(reach, 0.0f);
    start_ = now;
    isOn_ = true;
  }
  void End() { isOn_ = false; }
  // The other one has struck: from now on it fades, as large as it is.
  void Quench(float now, const Pace& pace) {
    reach_ = Radius(now, pace);
    start_ = std::min(start_, now - FullUntil(pace));
  }

  bool IsOn() const { return isOn_; }
  bool IsOver(float now, const Pace& pace) const { return now - start_ >= FullUntil(pace) + std::max(pace.fade, 0.0f); }
  Vec3 Source() const { return source_; }  // of the last one, too
  float Radius(float now, const Pace& pace) const {
    if (!isOn_) return 0;
    return pace.speed <= 0 ? reach_ : std::clamp((now - start_) * pace.speed, 0.0f, reach_);
  }
  float Intensity(float now, const Pace& pace) const {  // 0..1
    const float fading = now - start_ - FullUntil(pace);
    if (!isOn_) return 0;
    return fading <= 0 ? 1 : pace.fade <= 0 ? 0 : Clamp01(1 - fading / pace.fade);
  }

 private:
  float FullUntil(const Pace& pace) const {  // s from its start
    return (pace.speed <= 0 ? 0 : reach_ / pace.speed) + std::max(pace.hold, 0.0f);
  }

  Vec3 source_{};
  float reach_ = 0;
  float start_ = 0;  // s of game time
  bool isOn_ = false;
};

}  // namespace Doduva
