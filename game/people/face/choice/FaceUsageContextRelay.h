// Tells whoever wants to know what people are going through: the voices that answer it.
//
//   FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Damage, "damage.fire", 2, true);
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "game/Names.h"
#include "game/people/face/choice/FaceUsageContext.h"
#include "game/people/feelings/EmotionKind.h"

namespace Engine {
class Object;
class SceneObject;
}  // namespace Engine

namespace Doduva {

struct FaceUsageContextSignal {
  SceneObject* root = nullptr;  // the person
  FaceUsageContext context = FaceUsageContext::None;
  Emotion::EmotionKind emotion = Emotion::EmotionKind::Neutral;
  std::string detail;           // "bind.start", "bind.hit", "taunt", or the tag of a damage
  float durationHint = 0;       // s that it may last; 0: unknown
  bool hasLegacyVoice = false;  // a scream is heard already

  std::string Text() const;  // for logs
};

class FaceUsageContextRelay {
 public:
  static void Listen(Object* listener,
                     std::function<void(const FaceUsageContextSignal&)> handler);  // what it throws ends there
  static void StopListening(Object* listener);

  static void Raise(const FaceUsageContextSignal& signal);
  static void RaiseFrom(SceneObject* root, FaceUsageContext context, std::string_view detail = {},
                        float durationHint = 0, bool hasLegacyVoice = false);
  static Emotion::EmotionKind ResolveEmotion(const SceneObject* root);
};

}  // namespace Doduva
