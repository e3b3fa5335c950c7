// How strongly people of one kind are moved by what happens, and how each feeling looks and sounds.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"
#include "game/people/feelings/EmotionKind.h"
#include "game/people/feelings/EmotionStimulusKind.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Emotion {

class EmotionReactionSet : public Asset {
 public:
  struct StimulusRule {
    EmotionStimulusKind kind = EmotionStimulusKind::BolaNearMiss;
    // How the mood of the bravest and of the most timid changes: pleasure, excitement.
    Vec2 braveDeltaVA{}, timidDeltaVA{};
    float radius = 6;       // m at which it is felt no more; 0: felt anywhere
    float cooldown = 0.5f;  // s before the same moves somebody again; 0: all the time
    FIELDS(kind, braveDeltaVA, timidDeltaVA, radius, cooldown)
  };
  struct EmotionPresentation {
    EmotionKind kind = EmotionKind::Neutral;
    ExpressionType expression = ExpressionType::Normal;
    Ref<SceneObject> fxPrefab;      // over its head, once; gone after 4 s
    float fxCooldown = 4;           // s between two effects of one person, at least 0.5
    std::shared_ptr<AudioClip> se;  // silent unless set
    float seCooldown = 4;
    float minHoldSeconds = 1.2f;  // that the face stays, at least 0.1
    FIELDS(kind, expression, fxPrefab, fxCooldown, se, seCooldown, minHoldSeconds)
  };
  std::vector<StimulusRule> rules;  // the first of each kind counts, as below
  std::vector<EmotionPresentation> presentations;
  FIELDS(rules, presentations)

  const StimulusRule* GetRule(EmotionStimulusKind kind) const;         // null: it leaves them cold
  const EmotionPresentation* GetPresentation(EmotionKind kind) const;  // null: nobody sees it
};

}  // namespace Doduva::Emotion
