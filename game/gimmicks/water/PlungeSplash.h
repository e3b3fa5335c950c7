// Beside a WaterBody: people who fall into it make it splash. Where entry splashes are on, these do it.
#pragma once

#include <memory>
#include <unordered_set>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/water/WaterBody.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class PlungeSplash : public Component {
 public:
  using Companions = With<WaterBody>;
  static constexpr bool Single = true;

  float leastSpeed = 2;  // m/s downward: who wades in doesn't splash
  std::vector<std::shared_ptr<AudioClip>> sounds;
  float volume = 1;
  FIELDS(leastSpeed, sounds, volume)

  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  std::vector<Ref<Bola::RagdollBindable>> people_;
  float nextSearchTime_ = 0;
  std::unordered_set<Ref<Bola::RagdollBindable>> above_;  // whose hips were, one step ago
};

}  // namespace Doduva
