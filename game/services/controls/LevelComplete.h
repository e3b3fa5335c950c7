// The banner of a cleared level: it pops in over a glow that swells and fades.
#pragma once

#include "engine/canvas/Canvas.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class LevelComplete : public Component {
 public:
  bool autoUpdate = true;        // else whoever shows it steps it
  bool animationEnabled = true;  // else it is there at once, without glow
  float mainScaleSpeed = 16;     // 1/s, how fast it comes near its size
  float backScaleSpeed = 12;
  float backMaxScale = 1.2f;
  float backAlphaDecaySpeed = 4;  // 1/s
  Ref<Image> back, main;          // glow and banner
  FIELDS(autoUpdate, animationEnabled, mainScaleSpeed, backScaleSpeed, backMaxScale, backAlphaDecaySpeed, back, main)

  void Show();
  void Hide();
  void SetEnableAnimation(bool enabled) { animationEnabled = enabled; }
  void ManualUpdate(float deltaTime);

  void OnStart() override { Hide(); }
  void OnFrame() override;
};

}  // namespace Pelko::HyperCasual
