// Saves the progress when the player leaves the app, and tells the play's telemetry.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class PlayDataAutoSave : public Component {
 public:
  void OnPause(bool paused) override;
  void OnFocus(bool focused) override;

 private:
  static void Leave();
};

}  // namespace Doduva
