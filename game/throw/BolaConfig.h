// The tuning of everything about a throw, from the stroke to the end of the level. Its records stand with those who use
// them: a new number is written there and nowhere else. The launcher, the drag line and the game controller of every
// level share one.
//
// Lengths are metres, times seconds; real seconds are never slowed. A pair is least and greatest.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/elements/look/FxLightTuning.h"
#include "game/levels/clear/ForfeitTuning.h"
#include "game/rope/ThrowTuning.h"
#include "game/throw/bola/BolaFxTuning.h"
#include "game/throw/bola/ContactTuning.h"
#include "game/throw/bola/MissTuning.h"
#include "game/throw/bola/RopeLookTuning.h"
#include "game/throw/bola/WeightTuning.h"
#include "game/throw/bundle/ClusterTuning.h"
#include "game/throw/bundle/WrapFxTuning.h"
#include "game/throw/stroke/DrawFxTuning.h"
#include "game/throw/stroke/StrokeTuning.h"
#include "game/ui/ShopTuning.h"
#include "game/view/aiming/DrawLeanTuning.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaElementGrantPolicy;

using BolaRecords =
    Records<Sim::ThrowTuning, StrokeTuning, DrawFxTuning, DrawLeanTuning, RopeLookTuning, WeightTuning, BolaFxTuning,
            ContactTuning, MissTuning, ClusterTuning, WrapFxTuning, ForfeitTuning, FxLightTuning, ShopTuning>;

class BolaConfig : public Asset, public BolaRecords {
 public:
  // ---- The throw
  int ropePointCount = 33;      // of the simulated rope, both ends included
  float spinPlaneTiltDeg = 10;  // shows the spinning disk a little from above
  int maxLiveBolas = 3;         // in the air or wrapping; 0: no limit. A level may say otherwise

  // ---- Special bolas
  // Levels and tables store places in these lists, counted from 1: only ever append.
  std::vector<std::shared_ptr<BolaElementDefinition>> bolaElements;
  int bolaElementIndex = 0;                                                // of every shot; 0: none
  std::vector<std::shared_ptr<BolaElementGrantPolicy>> bolaGrantPolicies;  // which shots are special
  int bolaGrantPolicyIndex = 0;                                            // 0: all or none

  // ---- The bind
  bool bolaWeightAnchorFix = false;      // the weights snap onto the wrap when it completes
  bool boundTailSwayEnabled = true;      // the loose ends swing on
  bool verticalLoopBoundRagdoll = true;  // whoever is wrapped lengthwise hangs limp but for head and shins
  float toppleImpulse = 4;               // on a bound cylinder, N·s
  float boundToCompleteDelay = 1;        // from the last bind to the end of the level
  FIELDS_AFTER(BolaRecords, ropePointCount, spinPlaneTiltDeg, maxLiveBolas, bolaElements, bolaElementIndex,
               bolaGrantPolicies, bolaGrantPolicyIndex, bolaWeightAnchorFix, boundTailSwayEnabled,
               verticalLoopBoundRagdoll, toppleImpulse, boundToCompleteDelay)
};

}  // namespace Doduva::Bola
