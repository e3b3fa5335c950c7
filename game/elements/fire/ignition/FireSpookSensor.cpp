/*
 * Turns fires near one point into frights for the IFireSpookable found on this object or above it.
 * Bolas report their landing through ElementFieldHub, while the other fires are looked for at
 * intervals in OnFrame. Both ways end in TrySpook, which holds the one cooldown they share. All
 * times here are real time.
 */
#include "game/elements/fire/ignition/FireSpookSensor.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/elements/fire/ground/GroundFireSpots.h"
#include "game/elements/fire/ignition/FireDetonateFeature.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"
#include "game/flow/AdPauseGate.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva::Bola {

COMPONENT(FireSpookSensor);

void FireSpookSensor::OnEnable() {
  target_ = Owner().InParents<IFireSpookable>(Search::IncludeInactive);
  if (!target_)
    Log::Warning(
        fmt::format("[FireSpookSensor] {}: 怯える相手（IFireSpookable）が同じノードにも親にも無い。何も起きない",
                    Owner().Name()),
        this);
  ElementFieldHub::Register(this);
}

void FireSpookSensor::OnDisable() { ElementFieldHub::Unregister(this); }

Vec3 FireSpookSensor::SensePoint() const { return sensePoint ? sensePoint->Position() : Owner().Position(); }

bool FireSpookSensor::ShouldSpook(const BolaElementDefinition* element, Vec3 point, Vec3 center, float radius) {
  return FireDetonateFeature::IsFireBola(element) && radius > 0 &&
         IgniteOnElement::WithinCircleXZ(point, center, radius);
}

// The cooldown starts only when the target takes the fright, so a refused attempt costs nothing
// and can be repeated at the next scan.
bool FireSpookSensor::TrySpook(Vec3 firePoint) {
  const float now = Time::RealNow();
  if (!target_ || !target_->CanBeSpooked() || now - lastSpook_ < cooldownSeconds) return false;
  lastSpook_ = now;
  ++spookCount_;
  target_->OnFireSpook(firePoint);
  return true;
}

void FireSpookSensor::OnElementLanded(BolaView&, Vec3 point, const Element& element) {
  if (!FireDetonateFeature::IsFireBola(element.get())) return;
  if (ShouldSpook(element.get(), point, SensePoint(), landingRadius) && TrySpook(point)) return;
  // A bola of fire that frightened nobody, being too far off or too early, is kept for the scans.
  // With a cooldown of 4 s, one that lands 1 s after a fright can still work 3 s later, within its
  // 4 s of lingering.
  landedPoint_ = point;
  landedUntil_ = Time::RealNow() + landingLingerSeconds;
}

void FireSpookSensor::OnFrame() {
  const float now = Time::RealNow();
  if (AdPauseGate::Active() || now < nextScan_) return;
  nextScan_ = now + std::max(scanInterval, 0.05f);
  const Vec3 center = SensePoint();
  if (now < landedUntil_ && landingRadius > 0 && IgniteOnElement::WithinCircleXZ(landedPoint_, center, landingRadius) &&
      TrySpook(landedPoint_)) {
    // Forgotten once it has worked, or the same landing would frighten again after the cooldown.
    landedUntil_ = -Infinity;
    return;
  }
  // The first kind of fire found wins, even if one of a later kind is nearer.
  std::optional<Vec3> fire = GroundFireSpots::TryFindFireWithin(center, groundFireRadius);
  if (!fire) fire = GrassBurnable::TryFindBurningWithin(center, burningPropRadius);
  if (!fire) fire = TryFindBurningRagdollWithin(*this, center, burningEnemyRadius);
  if (fire) TrySpook(*fire);
}

std::optional<Vec3> FireSpookSensor::TryFindBurningRagdollWithin(const Component& context, Vec3 center, float radius) {
  std::optional<Vec3> nearest;
  for (const Ref<RagdollBurnReaction>& burn : InLevel::All<RagdollBurnReaction>(context, Search::Active)) {
    const Vec3 body = GimmickRagdoll::BodyPoint(burn->Owner().Get<RagdollBindable>());
    const float distance = FlatDistance(body, center);
    if (!burn->IsBurning() || distance > radius) continue;
    // The radius shrinks to the best distance so far, so only somebody as near or nearer replaces
    // it: of 2.0, 1.2 and 1.5 m, the one at 1.2 stays.
    radius = distance;
    nearest = body;
  }
  return nearest;
}

}  // namespace Doduva::Bola
