/*
 * Turns the floor contacts of a missed bola into one ground patch and, for puddles, later
 * splashes. TryBegin hooks the anchor to the bola's contact event; HandleContact tries to place
 * the patch until that succeeds, and from then on treats contacts as possible rebounds. The time
 * of the last splash is shared by both stages.
 */
#include "game/elements/water/puddles/WaterPuddleAnchor.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ground/ElementGroundField.h"
#include "game/elements/ground/ElementGroundFieldSpawner.h"
#include "game/elements/ground/SlipperyPatch.h"
#include "game/elements/water/puddles/PuddleSurface.h"
#include "game/elements/water/puddles/WaterPuddleSpreadFeature.h"
#include "game/elements/wind/WindGroundField.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

std::shared_ptr<WaterPuddleAnchor> WaterPuddleAnchor::TryBegin(ElementGroundFieldSpawner& owner, BolaView& bola,
                                                               const Element& element) {
  const bool staysThere =
      SlipperyPatch::SpreadsInPlace(&bola, element.get()) || element->fieldPrefab->Get<WindGroundField>();
  if (!staysThere || !bola.RetiredOnField()) return nullptr;
  auto anchor = std::make_shared<WaterPuddleAnchor>(owner, bola, element);
  // The handler holds a shared pointer, so the anchor stays alive as long as the handler does,
  // even if the caller drops the result.
  bola.MissedFallFloorContact.Add(
      [anchor](BolaView&, Vec3 point, float downSpeed) { anchor->HandleContact(point, downSpeed, Time::Now()); });
  return anchor;
}

// puddle_ reads the member element_, since the parameter has been moved from by then; element_
// must therefore stay declared before puddle_.
WaterPuddleAnchor::WaterPuddleAnchor(ElementGroundFieldSpawner& owner, BolaView& bola, Element element)
    : owner_(owner),
      bola_(bola),
      element_(std::move(element)),
      puddle_(WaterPuddleSpreadFeature::ResolvePuddle(element_.get())) {}

void WaterPuddleAnchor::HandleContact(Vec3 point, float downSpeed, float now) {
  if (!placed_) return TryPlace(point, now);
  if (!puddle_ || !puddle_->ShouldSpawnReboundSplash(downSpeed, now - lastSplashTime_)) return;
  // The cooldown starts again even if no splash comes of it, but the count below rises for real
  // ones alone.
  lastSplashTime_ = now;
  if (puddle_->SpawnReboundSplash(point)) ++reboundSplashCount_;
}

// Where there is no room for it the next contact may find some.
void WaterPuddleAnchor::TryPlace(Vec3 point, float now) {
  field_ = ElementGroundField::TryPlace(element_, point);
  if (!field_) return;
  placed_ = true;
  // Placing counts as a splash, so a bounce right after it has to wait out the cooldown.
  lastSplashTime_ = now;
  owner_.Adopt(*field_, bola_);
}

}  // namespace Doduva::Bola
