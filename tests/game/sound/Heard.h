// What the game plays, each sound on a voice of its own.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

inline std::shared_ptr<AudioClip> MakeClip(std::string name, float seconds = 30) {
  constexpr int rate = 8000;
  return std::make_shared<AudioClip>(std::move(name), rate,
                                     std::vector<float>(static_cast<std::size_t>(seconds * rate), 0.1f));
}

inline std::vector<AudioSource*> Heard() {
  std::vector<AudioSource*> voices = SeManager::Instance().Owner().GetAll<AudioSource>();
  std::erase_if(voices, [](const AudioSource* voice) { return !voice->IsPlaying(); });
  return voices;
}

}  // namespace Doduva
