/*
 * The element hub reports where a bola's element took effect, and Gust turns a wind report near
 * the zone into one push for the people inside it. The margin widens the zone for that point
 * alone, not for the search for people. The element must not be null.
 */
#include "game/gimmicks/power/PerchWindToppler.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/power/PowerLineConductor.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(PerchWindToppler);

void PerchWindToppler::OnEnable() { Bola::ElementFieldHub::Register(this); }
void PerchWindToppler::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

void PerchWindToppler::Gust(Vec3 point, const Element& element) {
  const Bounds zone = WorldBounds();
  if (element->kind != Bola::BolaElementKind::Wind || Time::Now() < nextGustTime_ ||
      !PowerLineConductor::Expand(zone, strikeMargin).Contains(point))
    return;
  // The cooldown starts even if nobody is toppled.
  nextGustTime_ = Time::Now() + std::max(reGustCooldown, 0.0f);
  const Vec3 origin = zone.ClosestPoint(point), anchor = Owner().PointToWorld(landingAnchor);
  lastToppledCount_ = 0;
  for (auto* person : GimmickRagdoll::WithinBox(zone.center, zone.extents)) {
    const Vec3 hips = GimmickRagdoll::BodyPoint(person);
    // Falls from 1 at the origin to 0 at gustRadius: with 4.5 m, hips 2.25 m away get half, so
    // 0.45 m/s inward and 0.3 m/s up.
    const float strength = InverseLerp(gustRadius, 0, Distance(origin, hips));
    if (strength <= 0 || person->GetHitLine().base.y < minFootY) continue;
    const Vec3 push = PushDirection(anchor, hips) * pushSpeed + Up * upSpeed;
    lastToppledCount_ += GimmickRagdoll::Launch(person, push * strength, 0, {.sleepers = true}) ? 1 : 0;
  }
  LevelFx::SpawnOnGround(gustFxPrefab.get(), origin, gustFxScale, std::max(gustFxLifetime, 0.1f));
}

}  // namespace Doduva
