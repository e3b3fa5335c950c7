// What levels change about their people by feature key. Later ones find what earlier ones have set.
#include "engine/core/PerRun.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/RagdollFallReaction.h"
#include "game/people/face/lips/MouthFit.h"
#include "game/people/falls/LooseFooting.h"
#include "game/people/figure/EnemyCandyPalette.h"
#include "game/people/head/BodyBigHeadFeature.h"
#include "game/people/kinds/BoxingCrowdThrash.h"
#include "game/people/kinds/DogParkPoliceLaunchFeature.h"
#include "game/people/kinds/KeeperKo.h"
#include "game/people/kinds/OfficeBindJump.h"
#include "game/people/kinds/PoolSwimmerUprightAxisFeature.h"
#include "game/people/kinds/SoccerHeadFeature.h"
#include "game/sound/steps/EnemyImpactSeVoice.h"

namespace Doduva {
namespace {

using namespace Bola;

// All entries must share one signature, taking a RagdollBindable&, or the braced list has no
// single type to deduce. Nobody is changed here: the functions are only hooked to the static event
// Started, and each gets the person later as its argument. Those for the pool, the office and the
// football heads look at his name and level themselves, so a swimmer passes through
// OfficeBindJump::ApplyIfOn untouched.
const AfterFirstScene install([] {
  for (auto* apply :
       {&BodyBigHeadFeature::ApplyIfOn, &EnemyCandyPaletteFeature::ApplyIfOn, &DogParkPoliceLaunchFeature::ApplyIfOn,
        &PoolSwimmerUprightAxisFeature::ApplyIfOn, &RagdollFallReaction::ApplyIfOn, &SoccerHeadFeature::ApplyIdleIfOn,
        &KeeperKoTarget::ApplyIfOn, &BoxingCrowdThrash::ApplyIfOn, &OfficeBindJump::ApplyIfOn,
        &EnemyImpactSeVoice::ApplyIfOn, &MouthFit::ApplyIfOn, &LooseFooting::ApplyIfRaised})
    RagdollBindable::Started->Add(apply);
});

}  // namespace
}  // namespace Doduva
