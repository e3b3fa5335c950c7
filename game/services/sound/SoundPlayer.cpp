/*
 * Picks a random clip, level, pitch and delay and hands them to the sound manager's PlaySe;
 * without a manager or clips it does nothing.
 */
#include "game/services/sound/SoundPlayer.h"

#include "engine/base/Random.h"
#include "game/services/sound/SoundManager.h"

namespace Pelko::HyperCasual {

COMPONENT(SoundPlayer);

void SoundPlayer::Play() {
  SoundManager* sound = SoundManager::Instance();
  if (!sound || clipNames.empty()) return;
  // Counts on the int Range leaving out its upper end.
  const std::string& name = clipNames[static_cast<std::size_t>(Random::Range(0, static_cast<int>(clipNames.size())))];
  const float volume = Random::Range(volumeMin, volumeMax);
  const float pitch = Random::Range(pitchMin, pitchMax);
  sound->PlaySe(name, volume, false, true, pitch, Random::Range(delayMin, delayMax));
}

void SoundPlayer::OnEnable() {
  if (!manual) Play();
}

}  // namespace Pelko::HyperCasual
