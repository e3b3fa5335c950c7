// What happens when all is over, for those who still watch: some things appear, others are gone. What appears may be
// animated, and begins from its start.
#pragma once

#include "engine/core/Component.h"
#include "game/levels/Level.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class ClearSurprise : public Component {
 public:
  std::vector<Ref<SceneObject>> appear, vanish;
  float delaySeconds = 0.6f;  // after the last bind
  std::shared_ptr<AudioClip> se;
  FIELDS(appear, vanish, delaySeconds, se)

  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Doduva
