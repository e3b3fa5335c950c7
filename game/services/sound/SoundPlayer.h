// Plays one of some clips through the maker's sound manager, never quite the same twice: when it appears, or when told
// to.
#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class SoundPlayer : public Component {
 public:
  std::vector<std::string> clipNames;
  float volumeMin = 0, volumeMax = 0;  // dB
  float pitchMin = 1, pitchMax = 1;
  float delayMin = 0, delayMax = 0;  // s
  bool manual = false;               // only when told to
  FIELDS(clipNames, volumeMin, volumeMax, pitchMin, pitchMax, delayMin, delayMax, manual)

  void Play();
  void OnEnable() override;
};

}  // namespace Pelko::HyperCasual
