// A treadmill's belt. It runs as fast as the feet on it at every moment of their stride, so that they never slide.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/Event.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"

namespace Engine {
class Animator;
}

namespace Doduva {

// How fast a running clip's feet go back while they are on the ground: build/release/strides measures it.
class TreadmillSpeedProfile : public Asset {
 public:
  std::vector<float> speedCurve;  // m/s, evenly over the clip, which loops
  float meanSpeed = 3;
  FIELDS(speedCurve, meanSpeed)

  float EvaluateSpeed(float phase01) const;  // of any round
};

class TreadmillBelt : public Component {
 public:
  static constexpr bool Single = true;

  std::shared_ptr<TreadmillSpeedProfile> profile;
  Ref<Renderer> beltRenderer;  // with a material that has an "_Offset" in m; its own object's unless set
  float speedMultiplier = 1;   // of belt, feet and launch
  Vec3 beltTravelLocal{0, 0, -1};
  FIELDS(profile, beltRenderer, speedMultiplier, beltTravelLocal)

  Event<> PowerScaleChanged;

  float PowerScale() const { return powerScale_; }
  void SetPowerScale(float scale);  // by whoever overloads it
  float EffectiveSpeedMultiplier() const { return speedMultiplier * powerScale_; }
  float CurrentSpeed() const;            // m/s
  Vec3 BeltTravelWorld() const;          // level, unit
  void SetRider(const Animator* rider);  // whose feet it follows; null: it runs on by itself

  static float ClampPowerScale(float scale);

  void OnCreate() override;
  void OnFrame() override;

 private:
  float powerScale_ = 1;
  float offset_ = 0;  // m
  Ref<const Animator> rider_;
};

}  // namespace Doduva
