// The rubber of a belt as it is seen: its pattern runs on as far as the belt does.
#pragma once

#include <optional>

#include "engine/core/Fields.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"

namespace Doduva {

class BeltFace {
 public:
  Ref<Renderer> beltRenderer;  // best of Materials/Props/Belt
  float uvPerMeter = 0.522f;   // of its texture, along the belt
  float uvSign = -1;           // which way the texture counts: −1 toward +z
  FIELDS(beltRenderer, uvPerMeter, uvSign)

  static float UvOffsetStep(float speed, float uvPerMeter, float sign, float dt) {
    return speed * uvPerMeter * dt * (sign < 0 ? -1.0f : 1.0f);
  }
  void Run(float distance);  // m
  void Tint(Color color);    // for good

 private:
  std::optional<Vec4> tiling_;  // of its material: scale and offset
  float offset_ = 0;            // 0..1
};

}  // namespace Doduva
