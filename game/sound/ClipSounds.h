// Beside an Animator: is heard at the signs of its clips. For animals and machines, whose steps, bites and cries belong
// to what they do.
//
//   "ClipSounds": { "sounds": { "LeftStep": { "clips": ["Sounds/Body/Thud1"], "volume": 0.4, "pitch": 0.7 } } }
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class ClipSounds : public Component, public IClipSignReceiver {
 public:
  struct Sound {
    std::vector<std::shared_ptr<AudioClip>> clips;  // one of them
    float volume = 1, pitch = 1;                    // a little higher or lower each time
    FIELDS(clips, volume, pitch)
  };
  std::map<std::string, Sound> sounds;  // by sign
  FIELDS(sounds)

  void OnClipSign(std::string_view name) override;
};

}  // namespace Doduva
