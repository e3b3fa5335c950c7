// Clips by name, the last ones asked for first. Some are kept for later.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/services/sound/SoundManager.h"

namespace Engine {
class AudioClip;
}

namespace Pelko {

class SoundManager::ClipManager {
 public:
  struct Clip {
    std::string name;
    std::shared_ptr<AudioClip> sound;  // null: there is none of that name
  };
  using Held = std::shared_ptr<const Clip>;  // by a channel, for as long as it plays it

  ClipManager(std::string_view rootPath, int cacheSize);
  Held Load(const std::string& name);  // null when it is missing, which is told once
  void Trim();                         // down to the number to be kept
  void UnloadUnused();
  int Count() const { return static_cast<int>(clips_.size()); }

 private:
  std::string rootPath_;
  int cacheSize_;
  std::vector<std::shared_ptr<Clip>> clips_;
};

}  // namespace Pelko
