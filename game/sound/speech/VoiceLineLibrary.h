// Everything that people can say.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/face/choice/FaceUsageContext.h"
#include "game/people/feelings/EmotionKind.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class LipSyncCueSheet;

class VoiceLineLibrary : public Asset {
 public:
  struct Entry {
    std::string id;
    std::string displayName;                // for authors
    std::string voice;                      // whose it is: the name of their bind reactions, "Woman"; empty: anybody's
    std::shared_ptr<AudioClip> clip;        // never said without one
    std::shared_ptr<LipSyncCueSheet> cues;  // of the same recording
    std::vector<FaceUsageContext> usages;   // when it may be said
    std::vector<Emotion::EmotionKind> emotions;  // that it suits; none: any, when nothing suits better
    std::vector<std::string> tagIds;
    float baseWeight = 1;
    float volume = 1;  // 0..1
    FIELDS(id, displayName, voice, clip, cues, usages, emotions, tagIds, baseWeight, volume)

    bool MayBeUsedFor(FaceUsageContext context) const { return Shares(usages, context); }
  };
  std::vector<Entry> entries;
  FIELDS(entries)

  const Entry* Find(std::string_view id) const;  // the last of its name; null without one
  std::string Validate() const;                  // the first thing that is wrong; empty when all is well
};

}  // namespace Doduva
