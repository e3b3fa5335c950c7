/*
 * Turns what the element hub reports of a bola, that it bound, landed or swept through the air,
 * into at most one strike on the water. Every way in ends in Strike, which checks element,
 * cooldown and place, shocks people and then lets sparks and sound go. By the newer rules a bola
 * may strike while still flying, which swept_ remembers until its flight ends, or wait in falls_
 * until OnFrame finds it down. OnFrame also drives the stuns and the sparks.
 */
#include "game/gimmicks/water/WaterZapVolume.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/gimmicks/ElementSparkFx.h"
#include "game/gimmicks/water/IWaterConductor.h"
#include "game/gimmicks/water/IWaterShockReactor.h"
#include "game/gimmicks/water/WaterSparks.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(WaterZapVolume);

using Bola::BolaView;
using Bola::ElementReactionApplier;
using Bola::RagdollBindable;

namespace {
bool IsElectric(const WaterZapVolume::Element& element) {
  return element && element->kind == Bola::BolaElementKind::Electric;
}
}  // namespace

void WaterZapVolume::OnEnable() {
  Bola::ElementFieldHub::Register(this);
  Bola::ElementFieldHub::RegisterFlight(this);
}

// Leaves the hub first, so that no report refills the lists cleared below. A mark left in swept_
// would swallow that bola's next landing.
void WaterZapVolume::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  Bola::ElementFieldHub::UnregisterFlight(this);
  stuns_.End();
  falls_.clear();
  sparks_.Clear();
  swept_.clear();
}

bool WaterZapVolume::IsV2() const { return FeatureKeys::IsOnFor(LevelFeatureKeys::WaterZapV2, this); }

// ---- Where a bola meets the water --------------------------------------------------------------------

std::optional<Vec3> WaterZapVolume::TryGetSurfaceEntry(Vec3 landed, Vec3 flightDirection, float surfaceY,
                                                       const Bounds& water) {
  constexpr float level = -1e-4f;
  if (flightDirection.y >= level || landed.y >= surfaceY) return std::nullopt;
  // Both the height difference and flight.y fix the sign: the factor is negative and leads back up
  // the way. Landed 1 m under the surface at a velocity of (2, -4, 0), it is 1 / -4 = -0.25, so
  // the entry lies 0.5 m back and 1 m up. The direction needs no unit length.
  Vec3 entry = landed + flightDirection * ((surfaceY - landed.y) / flightDirection.y);
  entry.y = surfaceY;
  return WaterSparks::IsAbove(water, entry) ? std::optional(entry) : std::nullopt;
}

std::optional<Vec3> WaterZapVolume::TryGetSweepEntry(Vec3 from, Vec3 to, float surfaceY, const Bounds& water) {
  // Strictly above at the start, at or below at the end: of two sweeps that meet exactly on the
  // surface only the first counts, and the divisor below is never zero. From 3 m above to 1 m
  // below, the share is 3 / 4.
  if (from.y <= surfaceY || to.y > surfaceY) return std::nullopt;
  Vec3 entry = Lerp(from, to, (from.y - surfaceY) / (from.y - to.y));
  entry.y = surfaceY;
  return WaterSparks::IsAbove(water, entry) ? std::optional(entry) : std::nullopt;
}

void WaterZapVolume::OnElementBindReaction(BolaView& bola, Vec3 point, const Element& element) {
  if (!HasSwept(bola)) Strike(point, element);
}

void WaterZapVolume::OnElementLanded(BolaView& bola, Vec3 point, const Element& element) {
  // HasSwept must come first, since it also takes the mark away, whatever the other tests say.
  if (HasSwept(bola) || !water_ || !IsElectric(element)) return;
  if (!IsV2()) return Strike(point, element);
  const Bounds reach = StrikeBounds();
  const bool isAbove = WaterSparks::IsAbove(reach, point);
  // Over the water but above the strike box, perhaps caught on something: it waits in falls_ and
  // strikes when it comes down.
  if (isAbove && point.y > reach.Max().y) {
    falls_.push_back({&bola, element, point});
    return;
  }
  const Vec3 flight = bola.Sim() ? bola.Sim()->FlightVelocity() : Vec3();
  const std::optional<Vec3> entry = TryGetSurfaceEntry(point, flight, water_->SurfaceY(), WorldBounds());
  // Below the box it has sunk through the water; beside the box it has only if its way back
  // crosses the surface over the water. A bola inside the box strikes where it lies.
  const bool hasSunk = isAbove ? point.y < reach.Min().y : entry.has_value();
  // Without an entry, as when it sank with no downward speed left, the strike goes straight up to
  // the surface.
  Strike(hasSunk ? entry.value_or(OnSurface(point)) : point, element);
}

void WaterZapVolume::OnElementFlightSweep(BolaView& bola, Vec3 from, Vec3 to, const Element& element) {
  if (!water_ || !IsElectric(element)) return;
  const std::optional<Vec3> entry = TryGetSweepEntry(from, to, water_->SurfaceY(), WorldBounds());
  if (!entry || !IsV2() || std::find(swept_.begin(), swept_.end(), &bola) != swept_.end()) return;
  // Marked before the strike and whether or not the cooldown lets that through, so the landing
  // that follows stays silent either way.
  swept_.emplace_back(&bola);
  Strike(*entry, element);
}

// Asked once for each bola, at the end of its flight.
bool WaterZapVolume::HasSwept(const BolaView& bola) {
  return std::erase_if(swept_, [&](const auto& swept) { return swept.get() == &bola; }) > 0;
}

bool WaterZapVolume::HasComeDown(Fall& fall) const {
  constexpr float longest = 3;  // s
  fall.elapsed += Time::Delta();
  // Tested before the bola is touched, as it may be gone. The strike then falls where it was last
  // seen, at first its landing point.
  if (!fall.bola || fall.bola->IsBaked() || fall.elapsed >= longest) return true;
  fall.last = fall.bola->RopeCenter();
  return fall.last.y <= water_->SurfaceY() + std::max(strikeVerticalMargin, 0.0f);
}

void WaterZapVolume::OnFrame() {
  if (!water_) return;
  stuns_.Step();
  std::vector<Fall> down;
  // HasComeDown also advances the clock of each fall, so it must run once a frame for each. Those
  // that are down are copied out first and strike after, when falls_ is no longer being changed.
  std::erase_if(falls_, [&](Fall& fall) { return HasComeDown(fall) && (down.push_back(fall), true); });
  for (const Fall& fall : down) Strike(OnSurface(fall.last), fall.element);
  sparks_.Leap({surfaceFxPrefab.get(), surfaceFxScale, std::max(surfaceFxLifetime, 0.1f)});
}

// ---- The strike --------------------------------------------------------------------------------------

void WaterZapVolume::Strike(Vec3 point, const Element& element) {
  if (!water_ || !IsElectric(element) || Time::Now() < nextStrikeTime_) return;
  // A fall that has drifted off the water ends here without a strike.
  if (!StrikeBounds().Contains(point) && !IsNearConducted(point)) return;
  // Set before anyone is shocked and even if nobody is: a strike at 10 s with a cooldown of 0.5 s
  // bars the next until 10.5 s.
  nextStrikeTime_ = Time::Now() + std::max(reStrikeCooldown, 0.0f);
  ++strikeCount_;
  lastStruckCount_ = ShockPeople(element);
  // The older rules show nothing when nobody was struck.
  if (lastStruckCount_ > 0 || IsV2()) Discharge(point, element);
}

std::vector<RagdollBindable*> WaterZapVolume::ConductedPeople() const {
  std::vector<RagdollBindable*> people;
  if (!conductorsEnabled) return people;
  // Several conductors may link the same person, who is listed once and so shocked once.
  for (const auto& conductor : InLevel::All<IWaterConductor>(*this))
    if (RagdollBindable* person = conductor->ConductedBody(WorldBounds());
        person && std::find(people.begin(), people.end(), person) == people.end())
      people.push_back(person);
  return people;
}

bool WaterZapVolume::IsNearConducted(Vec3 point) const {
  if (IsV2()) return false;
  const std::vector<RagdollBindable*> people = ConductedPeople();
  return std::any_of(people.begin(), people.end(), [&](RagdollBindable* person) {
    return Distance(point, person->GetHitLine().Middle()) <= conductorReactionRadius;
  });
}

bool WaterZapVolume::Holds(RagdollBindable& person) const {
  constexpr float limbs = 0.3f;  // m from the middle of whoever lies at the water's edge
  // Needs water_, which Strike has checked.
  return water_->Holds(person) && (!reaches || reaches(person.GetHitLine().Middle(), limbs));
}

int WaterZapVolume::ShockPeople(const Element& element) {
  // All whom this strike hits share one event id.
  const int eventId = ElementReactionApplier::ClaimFieldEventId();
  int struck = 0;
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    if (!StunSchedule::CanShock(*person) || !Holds(*person)) continue;
    stuns_.Shock(*person, element, eventId, stunSeconds);
    ++struck;
  }
  for (RagdollBindable* person : ConductedPeople()) {
    // Whoever the water holds was dealt with in the loop above.
    if (!StunSchedule::CanShock(*person) || Holds(*person)) continue;
    ShockConducted(*person, element, eventId);
    ++struck;
  }
  if (conductorsEnabled)
    for (const auto& reactor : InLevel::All<IWaterShockReactor>(*this)) reactor->OnWaterShock(WorldBounds());
  return struck;
}

void WaterZapVolume::ShockConducted(RagdollBindable& person, const Element& element, int eventId) {
  const Vec3 at = person.GetHitLine().Middle();
  if (IsV2()) {
    const float stun = Random::Jittered(conductorStunSeconds, conductorStunJitter);
    const float down = Random::Jittered(conductorDownSeconds, conductorDownJitter);
    const Vec3 lean = AngleAxis(Random::Range(0.0f, 360.0f), Up) * Forward * conductorLeanSpeed;
    // True means the collapse took hold and there is nothing to add. Otherwise, and always by the
    // older rules, the person is stunned on their feet below.
    if (ElementReactionApplier::EnsureZapCollapse(&person, element, at, eventId, down, true, stun, 0, true, lean))
      return;
  } else {
    ElementReactionApplier::EnsureZap(&person, element, at, false, eventId);
  }
  stuns_.Stun(person.Owner().Get<ActiveRagdoll::RagdollWalker>(), stunSeconds);
}

// ---- How it looks and sounds -------------------------------------------------------------------------

void WaterZapVolume::Discharge(Vec3 point, const Element& element) {
  constexpr float ring = 0.5f;  // m that a spark spreads on the water
  ElementSparkFx::Crackle(element.get());
  if (!surfaceFxPrefab) return;

  const auto lifted = [&](Vec3 at) { return OnSurface(at) + Up * ElementSparkFx::SurfaceLift; };
  if (!IsV2()) {
    for (const Vec3 at : WaterSparks::AllOver(WorldBounds())) sparks_.Add({lifted(at), 0, element});
    return;
  }
  // A strike beside or above the box starts its sparks from the nearest point of the water.
  const Vec3 origin = lifted(WorldBounds().ClosestPoint(point));
  int count = 0;
  for (const Vec3 at : WaterSparks::Around(WorldBounds(), origin, sparkReach, sparkSweepCount)) {
    // The negative margin keeps only points at least a ring's width inside, so that no spark
    // spreads over the shore.
    if (reaches && !reaches(at, -ring)) continue;
    const float delay = WaterSparks::ArrivalTime(Distance(at, origin), sparkSpreadSpeed);
    // The count rises only for sparks that are kept, so skipped points use up none of MaxLit.
    sparks_.Add({at, Time::Now() + delay, element, count++ < WaterSparks::MaxLit});
  }
}

}  // namespace Doduva
