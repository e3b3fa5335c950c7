/*
 * Keeps loaded clips in one list, the last asked for in front, and shares them with the channels;
 * Trim drops from the back what nobody else holds.
 */
#include "game/services/sound/SoundManagerClips.h"

#include <stdexcept>

#include "engine/core/Log.h"
#include "engine/sound/Sound.h"

namespace Pelko {

namespace {
bool IsUnused(const std::shared_ptr<SoundManager::ClipManager::Clip>& clip) { return clip.use_count() == 1; }
}  // namespace

SoundManager::ClipManager::ClipManager(std::string_view rootPath, int cacheSize)
    : rootPath_(rootPath.empty() ? "" : std::string(rootPath) + "/"), cacheSize_(cacheSize) {}

SoundManager::ClipManager::Held SoundManager::ClipManager::Load(const std::string& name) {
  auto known = std::find_if(clips_.begin(), clips_.end(), [&](const auto& clip) { return clip->name == name; });
  if (known == clips_.end()) {
    const auto sound = Assets::Load<AudioClip>(rootPath_ + name);
    if (!sound) Log::Exception(std::runtime_error("can't load asset name=" + name));
    // A missing clip is listed too, with a null sound, so that the next Load doesn't search again.
    known = clips_.insert(clips_.end(), std::make_shared<Clip>(Clip{name, sound}));
  }
  std::rotate(clips_.begin(), known, known + 1);
  return clips_.front()->sound ? clips_.front() : nullptr;
}

void SoundManager::ClipManager::Trim() {
  // Held clips are passed over: to keep 2 of a, b, c, d with d held, c and b go.
  for (int i = Count() - 1; i >= 0 && Count() > cacheSize_; --i)
    if (IsUnused(clips_[static_cast<std::size_t>(i)])) clips_.erase(clips_.begin() + i);
}

void SoundManager::ClipManager::UnloadUnused() { std::erase_if(clips_, IsUnused); }

}  // namespace Pelko
