/*
 * Finds voice lines by id and checks a whole library for mistakes. Validate goes through the
 * entries in order, tests each id itself and leaves the rest of the entry to Problem. Both stop at
 * the first complaint, so repairing one may bring up the next.
 */
#include "game/sound/speech/VoiceLineLibrary.h"

#include <set>

#include "engine/sound/Sound.h"
#include "game/people/face/choice/FaceTagRule.h"
#include "game/people/face/lips/LipSyncCueSheet.h"

namespace Doduva {

ASSET(VoiceLineLibrary);

namespace {
// The order matters: clip and cues are tested for null before the cue sheet is read.
std::string Problem(const VoiceLineLibrary::Entry& entry) {
  if (!entry.clip) return fmt::format("セリフ '{0}' の音声が未設定です", entry.id);
  if (!entry.cues) return fmt::format("セリフ '{0}' の口形時刻表が未設定です", entry.id);
  // Compares the clip objects themselves, so a second clip with the same sound does not pass.
  if (entry.cues->clip != entry.clip) return fmt::format("セリフ '{0}' の口形時刻表が別の音声を指しています", entry.id);
  if (!FaceTagRule::IsFiniteNonNegative(entry.baseWeight))
    return fmt::format("セリフ '{0}' の基本重み {1} が不正です", entry.id, entry.baseWeight);
  // Written as a negation so that NaN fails too; 0 and 1 are both allowed.
  if (!(entry.volume >= 0 && entry.volume <= 1))
    return fmt::format("セリフ '{0}' の音量 {1} が 0〜1 の外です", entry.id, entry.volume);
  std::set<std::string> tags;
  for (const std::string& tag : entry.tagIds)
    if (FaceTagRule::IsBlank(tag) || !tags.insert(tag).second)
      return fmt::format("セリフ '{0}' のタグ '{1}' が未登録または重複です", entry.id, tag);
  const std::vector<std::string> mouth = entry.cues->Validate();
  return mouth.empty() ? "" : fmt::format("セリフ '{0}': {1}", entry.id, mouth.front());
}
}  // namespace

const VoiceLineLibrary::Entry* VoiceLineLibrary::Find(std::string_view id) const {
  // Searches from the back, so the last of several entries with one id wins. The result points
  // into entries, so it must not be kept across changes to that vector.
  const auto found = std::find_if(entries.rbegin(), entries.rend(), [&](const Entry& entry) { return entry.id == id; });
  return id.empty() || found == entries.rend() ? nullptr : &*found;
}

std::string VoiceLineLibrary::Validate() const {
  std::set<std::string> ids;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    const Entry& entry = entries[i];
    if (FaceTagRule::IsBlank(entry.id)) return fmt::format("セリフ[{0}]のIDが空です", i);
    if (!ids.insert(entry.id).second) return fmt::format("セリフID '{0}' が重複しています", entry.id);
    if (std::string problem = Problem(entry); !problem.empty()) return problem;
  }
  return {};
}

}  // namespace Doduva
