// How people speak, "Speech/SpeechSettings_LT012".
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Engine {
class AudioSource;
}

namespace Doduva {

class VoiceLineLibrary;
class VoiceSelectionPolicy;

class SpeechSettings : public Asset {
 public:
  static constexpr const char* ResourcePath = "Speech/SpeechSettings_LT012";

  std::shared_ptr<VoiceLineLibrary> library;
  std::shared_ptr<VoiceSelectionPolicy> policy;
  float startLineDelaySeconds = 0.6f;                            // after the level's start
  float idleIntervalMinSeconds = 0, idleIntervalMaxSeconds = 0;  // between lines that nothing has caused; 0: none
  float pitchJitter = 0.04f;                                     // either way
  float masterVolume = 1;
  float mouthReleaseSeconds = 0.12f;                    // in which the mouth comes to rest after a line
  float spatialBlend = 1;                               // 0: as near as other sounds; 1: comes from the mouth
  float minDistanceMeters = 4, maxDistanceMeters = 30;  // full loudness, silence
  FIELDS(library, policy, startLineDelaySeconds, idleIntervalMinSeconds, idleIntervalMaxSeconds, pitchJitter,
         masterVolume, mouthReleaseSeconds, spatialBlend, minDistanceMeters, maxDistanceMeters)

  void ApplySpatial(AudioSource& voice) const;
};

}  // namespace Doduva
