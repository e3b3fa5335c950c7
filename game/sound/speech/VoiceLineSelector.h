// Draws the line that somebody says.
#pragma once

#include <string>
#include <string_view>

#include "game/Names.h"
#include "game/people/face/choice/FaceTagRule.h"
#include "game/people/face/choice/FaceUsageContext.h"
#include "game/people/feelings/EmotionKind.h"
#include "game/sound/speech/VoiceLineLibrary.h"

namespace Doduva {

class FaceSelectionRandom;
struct VoiceSelectionRule;

enum class VoiceSelectionTier : int { None = 0, Exact = 1, Group = 2, Any = 3 };  // how well it suits a feeling

struct VoiceSelectionResult {
  const VoiceLineLibrary::Entry* entry = nullptr;
  VoiceSelectionTier tier = VoiceSelectionTier::None;
  float weight = 0;
};

class VoiceLineSelector {
 public:
  struct Speaker {
    Emotion::EmotionKind emotion = Emotion::EmotionKind::Neutral;
    FacePersonality personality;
    std::string voice{};
  };
  // By weight among those that suit the feeling best. Not the previous one again, if there is another.
  static VoiceSelectionResult Select(const VoiceLineLibrary& library, const VoiceSelectionRule& rule,
                                     FaceUsageContext context, const Speaker& speaker, std::string_view previousId,
                                     FaceSelectionRandom& random);
  // Whether this line is among those to choose from.
  static VoiceSelectionResult Rate(const VoiceLineLibrary::Entry& entry, const VoiceSelectionRule& rule,
                                   FaceUsageContext context, const Speaker& speaker);
};

}  // namespace Doduva
