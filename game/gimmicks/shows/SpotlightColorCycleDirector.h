// Stage lights that run through all colours, each a little ahead of the one before, with their cones and the pools of
// light on the floor.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"

namespace Doduva {

class SpotlightColorCycleDirector : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<Light>> lights;
  std::vector<Ref<Renderer>> cones, pools;  // in the order of the lights
  float cycleSeconds = 10;                  // for all hues
  float phaseStep01 = 0.18f;                // from one light to the next
  float saturation = 0.7f, value = 1;
  FIELDS(lights, cones, pools, cycleSeconds, phaseStep01, saturation, value)

  void OnFrame() override;
};

}  // namespace Doduva
