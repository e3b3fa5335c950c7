/*
 * Hands the spatial settings to a voice and keeps silence beyond full loudness: with both
 * distances at 4 m, silence begins at 4.1 m.
 */
#include "game/sound/speech/SpeechSettings.h"

#include "engine/sound/Sound.h"
#include "game/sound/speech/VoiceLineLibrary.h"
#include "game/sound/speech/VoiceSelectionPolicy.h"

namespace Doduva {

ASSET(SpeechSettings);

void SpeechSettings::ApplySpatial(AudioSource& voice) const {
  voice.spatial = spatialBlend;
  voice.fullDistance = minDistanceMeters;
  voice.silentDistance = std::max(maxDistanceMeters, minDistanceMeters + 0.1f);
}

}  // namespace Doduva
