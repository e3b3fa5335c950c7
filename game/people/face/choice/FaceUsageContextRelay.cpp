/*
 * Passes signals about people on to listeners through one shared event. RaiseFrom builds a signal
 * from a person and its current emotion, then hands it to Raise; a signal given to Raise directly
 * keeps the emotion that its sender filled in.
 */
#include "game/people/face/choice/FaceUsageContextRelay.h"

#include "engine/core/Event.h"
#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"
#include "game/people/feelings/EnemyEmotionController.h"

namespace Doduva {

namespace {
PerRun<Event<const FaceUsageContextSignal&>> raised;
}

std::string FaceUsageContextSignal::Text() const {
  // Rounds the duration to hundredths, so 1.234 is written as 1.23, and copes with a signal that
  // has no root.
  return fmt::format("{0} {1} emotion={2} detail={3} dur={4} legacyVoice={5}", root ? root->Name() : "(null)",
                     ToText(context), ToText(emotion), detail.empty() ? "-" : detail,
                     std::round(durationHint * 100) / 100, ToText(hasLegacyVoice));
}

void FaceUsageContextRelay::Listen(Object* listener, std::function<void(const FaceUsageContextSignal&)> handler) {
  // The handler is moved into the wrapper, which lives on in the event. Each handler gets a guard
  // of its own, tied to the signal's person.
  raised->Add(listener, [handler = std::move(handler)](const FaceUsageContextSignal& signal) {
    World::Guarded(signal.root, [&] { handler(signal); });
  });
}
void FaceUsageContextRelay::StopListening(Object* listener) { raised->Remove(listener); }

void FaceUsageContextRelay::Raise(const FaceUsageContextSignal& signal) { (*raised)(signal); }

void FaceUsageContextRelay::RaiseFrom(SceneObject* root, FaceUsageContext context, std::string_view detail,
                                      float durationHint, bool hasLegacyVoice) {
  // With nobody listening, neither the emotion is looked up nor the detail copied.
  if (!raised->IsEmpty())
    Raise({root, context, ResolveEmotion(root), std::string(detail), durationHint, hasLegacyVoice});
}

Emotion::EmotionKind FaceUsageContextRelay::ResolveEmotion(const SceneObject* root) {
  // No person, or one without the controller, counts as Neutral.
  const auto* feelings = root ? root->Get<Emotion::EnemyEmotionController>() : nullptr;
  return feelings ? feelings->CurrentKind() : Emotion::EmotionKind::Neutral;
}

}  // namespace Doduva
