// The frame rate and what it depends on, over the game. It measures all the time, so that it knows when it is shown.
#pragma once

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Engine {
class Image;
class Text;
}  // namespace Engine

namespace Pelko::HyperCasual {

class SystemService;

class FpsView : public Component {
 public:
  Ref<Text> text;
  Ref<Image> background;
  float spikePower = 8;         // how much more a long frame counts in the second number
  float interpolation = 0.05f;  // weight of the newest frame, up to 1
  FIELDS(text, background, spikePower, interpolation)

  void Show(SystemService& systemService);
  void Hide();
  bool Visible() const;
  void OnFrame() override;

 private:
  void SetVisible(bool visible);
  void Write();
  Ref<SystemService> systemService_;
  float frameTime_ = 0;         // s, smoothed
  float frameTimePowered_ = 0;  // the same of its power
};

}  // namespace Pelko::HyperCasual
