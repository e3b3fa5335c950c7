/*
 * Turns a hit on the wire's band into shocks for the people who hold it. React sorts the hits: an
 * electric one goes to Strike at once, one of water arms a short that OnFrame later sends through
 * the same Strike. Strike and StrikeNear meet in StrikeBodies, which starts the cooldown, shocks
 * those whom TouchingPeople finds and shows the spark. StrikeNear doesn't ask for the cooldown, so
 * a pole's strike gets through at any time, yet it still holds back the next strike on the wire.
 */
#include "game/gimmicks/power/PowerLineConductor.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/gimmicks/ElementSparkFx.h"
#include "game/gimmicks/power/PowerLineZapDrop.h"
#include "game/gimmicks/power/PowerPoleSurge.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

COMPONENT(PowerLineConductor);

using Bola::BolaElementKind;
using Bola::ElementReactionApplier;

void PowerLineConductor::OnEnable() { Bola::ElementFieldHub::Register(this); }

void PowerLineConductor::OnStart() {
  if (FeatureKeys::IsOnFor(LevelFeatureKeys::PowerLineZapDrop, this)) zapDrop_ = &Owner().GetOrAdd<PowerLineZapDrop>();
}

// A short still pending is forgotten, or it would go off in the first frame after the wire is
// enabled again.
void PowerLineConductor::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  stuns_.End();
  shortAt_ = 0;
}

// ---- What strikes it -----------------------------------------------------------------------------------

void PowerLineConductor::React(Vec3 point, const Element& element) {
  if (!StrikeBounds().Contains(point)) return;
  if (element->kind == BolaElementKind::Electric) {
    // Striking here as well would shock people before the pole's sparks have reached the top.
    if (!IsLeftToPole(point)) Strike(point, element);
  } else if (element->kind == BolaElementKind::Water && Time::Now() >= nextStrikeTime_ && !ShortPending()) {
    // Without an electricDef the short uses the water's own element.
    shortElement_ = electricDef ? electricDef : element;
    shortPoint_ = point;
    shortAt_ = Time::Now() + std::max(wetShortDelay, 0.0f);
    PlaySpark(point, shortElement_);
  }
}

bool PowerLineConductor::IsLeftToPole(Vec3 point) const {
  const auto poles = InLevel::All<PowerPoleSurge>(*this, Search::Active);
  return std::any_of(poles.begin(), poles.end(), [&](const auto& pole) {
    return pole->IsEnabled() && pole->conductor == this && pole->StrikeBounds().Contains(point);
  });
}

void PowerLineConductor::OnFrame() {
  if (ShortPending() && Time::Now() >= shortAt_) {
    // Cleared first, so a short is spent even if Strike turns it down. Water at 10 s sets it for
    // 10.35 s; an electric strike at 10.1 s blocks the wire until 10.6 s, and the short comes to
    // nothing.
    shortAt_ = 0;
    Strike(shortPoint_, shortElement_);
  }
  stuns_.Step();
}

void PowerLineConductor::Strike(Vec3 point, const Element& element) {
  // A radius of 0 sets no limit: all who touch the wire are struck.
  if (Time::Now() >= nextStrikeTime_) StrikeBodies(point, 0, element, ElementReactionApplier::ClaimFieldEventId());
}

void PowerLineConductor::StrikeNear(Vec3 poleTop, float radius, const Element& element, int eventId) {
  StrikeBodies(poleTop, radius, element, eventId);
}

// ---- Whom it shocks ------------------------------------------------------------------------------------

bool PowerLineConductor::IsBodyTouching(const Bounds& band, Vec3 bodyCenter, float bodyHalfHeight, float reach) {
  const float r = std::max(reach, 0.0f);
  // The reach is added below but not above, as hands are held over the head. With a band from 4.75
  // to 5.25 m, a half height of 0.9 and a reach of 0.5, a body's middle may be between 3.35 and
  // 6.15 m.
  const Vec3 low = band.Min() - Vec3(r, bodyHalfHeight + r, r), high = band.Max() + Vec3(r, bodyHalfHeight, r);
  return Bounds::FromMinMax(low, high).Contains(bodyCenter);
}

std::vector<PowerLineConductor::Person*> PowerLineConductor::TouchingPeople() const {
  std::vector<Person*> touching;
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    const Bola::HitLine body = person->GetHitLine();
    // Measured against the bare band: strikeMargin makes the wire easier to hit, not easier to
    // touch.
    if (StunSchedule::CanShock(*person) && IsBodyTouching(WorldBounds(), body.Middle(), body.height / 2, handReach))
      touching.push_back(person.get());
  }
  return touching;
}

void PowerLineConductor::StrikeBodies(Vec3 point, float radius, const Element& element, int eventId) {
  // The cooldown starts even if the strike finds nobody.
  nextStrikeTime_ = Time::Now() + std::max(reStrikeCooldown, 0.0f);
  lastStruckCount_ = 0;
  for (Person* person : TouchingPeople()) {
    if (radius > 0 && FlatDistance(person->GetHitLine().Middle(), point) > radius) continue;
    stuns_.Shock(*person, element, eventId, stunSeconds);
    ++lastStruckCount_;
    if (zapDrop_) zapDrop_->OnBodyStruck(*person, element, eventId);
  }
  // With nobody shocked there is neither spark nor crackle.
  if (lastStruckCount_ == 0) return;
  PlaySpark(point, element);
  ElementSparkFx::Crackle(element.get());
}

void PowerLineConductor::PlaySpark(Vec3 point, const Element& element) const {
  // The point may lie in the margin round the band, so the spark is moved to the nearest place on
  // the band itself.
  const Vec3 at = WorldBounds().ClosestPoint(point);
  if (SceneObject* spark = ElementSparkFx::Spawn(sparkFxPrefab.get(), at, element.get(), sparkFxScale, true))
    Destroy(spark, std::max(sparkFxLifetime, 0.1f));
}

}  // namespace Doduva
