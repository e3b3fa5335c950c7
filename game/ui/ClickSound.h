// A button or switch that is heard when it is pressed.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class ClickSound : public Component {
 public:
  std::shared_ptr<AudioClip> clip;
  FIELDS(clip)

  void OnStart() override;
};

}  // namespace Doduva
