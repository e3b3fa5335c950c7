// Keeps an effect on the floor below its tornado, and turns it along.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ITornadoFxSource;

class WindTornadoFxFollower : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 2000;  // after what moves the tornado

  // fallbackY: height of the floor where none is found. visualGain: 0 keeps the effect from turning.
  void Bind(ITornadoFxSource& source, float fallbackY, float visualGain);
  void Release() { source_ = nullptr; }  // stays where it is
  float YawDeg() const { return yawDeg_; }
  float GroundY() const { return groundY_; }

  void OnLateFrame() override;

 private:
  void Step(float dt);

  Ref<ITornadoFxSource> source_;
  float spinVisualGain_ = 1, yawDeg_ = 0;
  float groundY_ = 0;
  std::optional<Vec3> lastProbeCenter_;
};

}  // namespace Doduva::Bola
