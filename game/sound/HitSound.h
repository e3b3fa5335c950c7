// A loose thing that is heard when it hits something, the louder the harder.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class HitSound : public Component {
 public:
  std::vector<std::shared_ptr<AudioClip>> clips;  // one of them
  float leastSpeed = 1, fullSpeed = 6;            // m/s from which it is heard, and at full volume
  FIELDS(clips, leastSpeed, fullSpeed)

  void OnContactBegin(const Contact& contact) override;

 private:
  float silentUntil_ = 0;  // s of game time: it rattles for a moment
};

}  // namespace Doduva
