/*
 * Works out when speech ends and lists the faults in a cue sheet. Validate gathers all it finds
 * instead of stopping at the first, so one pass shows an author everything.
 */
#include "game/people/face/lips/LipSyncCueSheet.h"

#include "engine/sound/Sound.h"

namespace Doduva {

ASSET(LipSyncCueSheet);

// A result of 0 means that no end is known, and Validate then skips the check of cues against it.
float LipSyncCueSheet::ResolveEndSeconds() const { return endSeconds > 0 ? endSeconds : clip ? clip->Length() : 0; }

std::vector<std::string> LipSyncCueSheet::Validate() const {
  // Lets times that were rounded pass: with an end of 2, a cue may end at 2.0004 but not at 2.001.
  constexpr float tolerance = 0.0005f;  // s
  const float end = ResolveEndSeconds();
  std::vector<std::string> problems;
  if (!clip) problems.emplace_back("clip が未設定");
  if (cues.empty()) problems.emplace_back("cues が空");
  for (std::size_t i = 0; i < cues.size(); ++i) {
    const LipSyncCue& cue = cues[i];
    const std::string which = fmt::format("cues[{0}] {1}/{2}: ", i, cue.word, ToText(cue.viseme));
    // A cue of no length is reported too.
    if (cue.start >= cue.end) problems.push_back(fmt::format("{}end({}) <= start({})", which, cue.end, cue.start));
    if (cue.start < 0) problems.push_back(which + "start が負");
    if (end > 0 && cue.end > end + tolerance)
      problems.push_back(fmt::format("{}end({}) が終端({})を超える", which, cue.end, end));
  }
  // Zero is allowed; the smallest of the three tells whether any is negative.
  if (std::min({attackSeconds, releaseSeconds, crossfadeSeconds}) < 0) problems.emplace_back("補間秒に負の値がある");
  return problems;
}

}  // namespace Doduva
