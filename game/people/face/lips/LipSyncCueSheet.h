// The shapes that a mouth takes while a recording is heard.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

enum class LipSyncViseme : int { A = 0, I = 1, U = 2, E = 3, O = 4, Sil = 5 };  // vowels, and a closed mouth

struct LipSyncCue {
  std::string word;  // for authors
  LipSyncViseme viseme = LipSyncViseme::A;
  float start = 0, end = 0;  // s
  float weight = 100;
  FIELDS(word, viseme, start, end, weight)
};

class LipSyncCueSheet : public Asset {
 public:
  std::shared_ptr<AudioClip> clip;
  float endSeconds = 0;            // of speech; 0: the clip's end
  float attackSeconds = 0.05f;     // out of silence
  float releaseSeconds = 0.07f;    // and back
  float crossfadeSeconds = 0.04f;  // from one shape to the next
  std::vector<LipSyncCue> cues;
  FIELDS(clip, endSeconds, attackSeconds, releaseSeconds, crossfadeSeconds, cues)

  float ResolveEndSeconds() const;
  std::vector<std::string> Validate() const;  // all that is wrong
};

}  // namespace Doduva
