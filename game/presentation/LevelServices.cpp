// What is heard of a level and its people, each by a key of its own.
#include "game/bola/BolaHooks.h"
#include "game/flow/FeatureKeys.h"
#include "game/presentation/AmbientBed.h"
#include "game/presentation/EnemyFootsteps.h"
#include "game/presentation/SpeechDirector.h"

namespace Doduva {

namespace {
const bool hooked = [] {
  Bola::BolaHooks::Get().levelStarted.push_back([](Level& level) {
    if (FeatureKeys::IsOn(LevelFeatureKeys::CharacterSpeech, &level)) SpeechDirector::EnsureFor(level);
    EnemyFootsteps::EnsureFor(level);
    AmbientBed::EnsureFor(level);
  });
  return true;
}();
}  // namespace

}  // namespace Doduva
