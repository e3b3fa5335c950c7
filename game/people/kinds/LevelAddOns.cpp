// What levels change about their people by feature key. Later ones find what earlier ones have set.
#include "engine/core/PerRun.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/sound/steps/EnemyImpactSeVoice.h"

namespace Doduva {
namespace {

const AfterFirstScene install([] {
  for (auto* apply : {&EnemyImpactSeVoice::ApplyIfOn}) Bola::RagdollBindable::Started->Add(apply);
});

}  // namespace
}  // namespace Doduva
