// Which loop is heard in which level, "AmbientBedSettings".
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class AmbientBedSettings : public Asset {
 public:
  struct Row {
    std::string contains;  // a part of the level's name, in any case
    std::shared_ptr<AudioClip> clip;
    float volumeScale = 1;  // 0..2
    float lowPassHz = 0;    // makes it distant; 0: none
    FIELDS(contains, clip, volumeScale, lowPassHz)
  };
  std::vector<Row> rows;                              // the first that fits counts
  float volume = 0.2f;                                // below that of footsteps
  float fadeInSeconds = 0.6f, fadeOutSeconds = 0.8f;  // of real time
  FIELDS(rows, volume, fadeInSeconds, fadeOutSeconds)

  const Row* FindRow(std::string_view levelName) const;  // null when none fits
  float VolumeFor(const Row& row) const { return Clamp01(volume * row.volumeScale); }
};

}  // namespace Doduva
