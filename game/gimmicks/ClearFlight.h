// Flies off in an arc as soon as the level is cleared: the ball into the empty goal, pigeons from a roof. Whose goal it
// is itself jumps for joy.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/Level.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class ClearFlight : public Component {
 public:
  Ref<SceneObject> goal;
  float flightSeconds = 0.8f;
  std::shared_ptr<AudioClip> startSe;
  FIELDS(goal, flightSeconds, startSe)

  void OnEnable() override;
  void OnDisable() override;

 private:
  void HandleLevelState(Level& level, Level::State state);
};

}  // namespace Doduva
