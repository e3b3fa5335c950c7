/*
 * Answers a clip sign with one sound drawn from its entry, its pitch within 6 % of the configured
 * one; signs without an entry stay silent.
 */
#include "game/sound/ClipSounds.h"

#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(ClipSounds);

void ClipSounds::OnClipSign(std::string_view name) {
  const auto found = sounds.find(std::string(name));
  if (found == sounds.end()) return;
  const auto& [clips, volume, pitch] = found->second;
  SeManager::Instance().PlayVaried(clips, volume, pitch * 0.94f, pitch * 1.06f);
}

}  // namespace Doduva
