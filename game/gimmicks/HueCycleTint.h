// Props that run through all colours, as on a dance floor.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Renderer;
}

namespace Doduva {

class HueCycleTint : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<Renderer>> targets;  // all below it unless set
  float cycleSeconds = 8;              // for all hues; 0: it stands still
  float phase01 = 0;                   // 0..1, so that several differ
  float saturation = 0.55f;            // 0..1
  float value = 1;
  bool tintBaseColor = true;   // false: its texture keeps its own colours
  float emissionStrength = 0;  // from 1.1 on it glows; 0: doesn't shine
  FIELDS(targets, cycleSeconds, phase01, saturation, value, tintBaseColor, emissionStrength)

  static float HueAt(float time, float cycleSeconds, float phase01);  // 0..1

  void OnStart() override;
  void OnFrame() override;
};

}  // namespace Doduva
