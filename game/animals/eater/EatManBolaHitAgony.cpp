/*
 * Passes a bola's strike on to the reaction, first by its element and otherwise as a plain shock.
 */
#include "game/animals/eater/EatManBolaHitAgony.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/animals/eater/EatManSwallowReaction.h"
#include "game/elements/BolaElementDefinition.h"

namespace Doduva {

COMPONENT(EatManBolaHitAgony);

void EatManBolaHitAgony::OnCreate() {
  if (!reaction) reaction = Owner().Get<EatManSwallowReaction>();
  if (!reaction)
    Log::Warning("[EatManBolaHitAgony] " + Owner().Name() + ": EatManSwallowReaction が無い（被弾しても何も起きない）",
                 this);
}

void EatManBolaHitAgony::OnBolaObstacleHit(const Strike& strike) {
  // A hit within the cooldown doesn't prolong it: at 0.8 s, of hits at 0, 0.5 and 0.9 s the first
  // and last count.
  if (!reaction || Time::Now() - lastHit_ < cooldownSeconds) return;
  lastHit_ = Time::Now();
  if (!strike.element || !reaction->ElementHit(strike.element->kind)) reaction->Shock();
}

}  // namespace Doduva
