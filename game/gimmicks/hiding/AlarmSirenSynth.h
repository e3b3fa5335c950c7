// The siren of alarms that have no sound of their own: a howl that rises and falls once a second, and a bell over it.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class AlarmSirenSynth {
 public:
  static std::shared_ptr<AudioClip> GetClip();  // a loop that everybody shares
  static float Sample(float t);                 // −1..1 at so many seconds
};

}  // namespace Doduva
