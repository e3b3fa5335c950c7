/*
 * Registers the speech settings as an asset and copies their distances to a voice.
 */
#include "game/presentation/SpeechSettings.h"

#include "engine/sound/Sound.h"
#include "game/presentation/VoiceLineLibrary.h"
#include "game/presentation/VoiceSelectionPolicy.h"

namespace Doduva {

ASSET(SpeechSettings);

void SpeechSettings::ApplySpatial(AudioSource& voice) const {
  voice.spatial = spatialBlend;
  voice.fullDistance = minDistanceMeters;
  // Stays beyond the full distance: 5 and 3 give 5.1.
  voice.silentDistance = std::max(maxDistanceMeters, minDistanceMeters + 0.1f);
}

}  // namespace Doduva
