/*
 * Answers an element that strikes the bridge with a push for the people on it, a motion, a fire or
 * a flood. React drops strikes that miss, come too soon or find the bridge broken, then hands over
 * by kind. Pushes go through ThrowOff, which acts after a delay; a fire runs on burn_ until
 * BreakAt collapses the deck or Douse stops it. OnFrame only moves the water.
 */
#include "game/gimmicks/towers/RopeBridgeReactor.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/gimmicks/metal/ConductiveSurface.h"
#include "game/gimmicks/towers/CollapseKit.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(RopeBridgeReactor);

using Bola::BolaElementKind;

void RopeBridgeReactor::OnEnable() { Bola::ElementFieldHub::Register(this); }
void RopeBridgeReactor::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

Bounds RopeBridgeReactor::StrikeBounds() const {
  return ConductiveSurface::Expand(deck_->DeckBounds(), strikeHorizontalMargin, strikeUpMargin, strikeDownMargin);
}

void RopeBridgeReactor::React(Vec3 point, const Element& element) {
  const Vec3 at = Owner().PointToLocal(point);
  if (!element || deck_->IsCollapsed() || !StrikeBounds().Contains(at)) return;
  // Each kind has its own wait, so water can follow fire at once. A strike outside the bounds
  // doesn't start it.
  float& nextTime = nextReactTime_[static_cast<std::size_t>(element->kind)];
  if (Time::Now() < nextTime) return;
  nextTime = Time::Now() + reactCooldown;

  // Struck at x = 0.4 with the middle at 0, toward is 1 and away points to -x. Right in the
  // middle, both are +x.
  const float middle = deck_->DeckBounds().center.x;
  const int toward = at.x >= middle ? 1 : -1;
  const Vec3 away = Owner().Right() * (at.x <= middle ? 1.0f : -1.0f);
  switch (element->kind) {
    case BolaElementKind::Electric:
      return ThrowOff(zapDropDelay, away * zapDropSpeed + Up * zapDropUp);
    case BolaElementKind::Ice:
      return ThrowOff(iceSlideDelay, away * iceSlideSpeed + Up * iceSlideUp);
    case BolaElementKind::Fire:
      return Ignite(point, element);
    case BolaElementKind::Water:
      return Flood();
    case BolaElementKind::Wind:
      Gust(point);
      return ThrowOff(0, away * gustPushSpeed + Up * gustUpSpeed);
    case BolaElementKind::Magnet:
      deck_->Tilt(toward, tiltDegrees, tiltRise, tiltHold, tiltFall);
      return ThrowOff(tiltSlideDelay,
                      Owner().Right() * (static_cast<float>(toward) * tiltSlideSpeed) + Up * tiltSlideUp);
    case BolaElementKind::None:
      return;
  }
}

// ---- Who is on it --------------------------------------------------------------------------------

std::vector<Ref<Bola::RagdollBindable>> RopeBridgeReactor::PeopleOnDeck() const {
  // These bounds are of the planks at rest, so sway and tilt don't change who counts.
  const Bounds contact = ConductiveSurface::TopBand(deck_->DeckBounds(), contactHorizontalMargin, contactHeightBand);
  auto people = InLevel::People(*this, Search::Active);
  std::erase_if(people, [&](const Ref<Bola::RagdollBindable>& person) {
    return !contact.Contains(Owner().PointToLocal(CollapseKit::FootOf(*person)));
  });
  return people;
}

void RopeBridgeReactor::ThrowOff(float delay, Vec3 velocity) {
  After(delay, [this, velocity] {
    // The bridge may have broken during the delay. People are looked up only now, so whoever
    // stepped on meanwhile is pushed too.
    if (deck_->IsCollapsed()) return;
    lastDropped_ = 0;
    for (const auto& person : PeopleOnDeck())
      if (GimmickRagdoll::Launch(person.get(), velocity, 0, {.sleepers = true})) ++lastDropped_;
  });
}

// ---- Fire ----------------------------------------------------------------------------------------

void RopeBridgeReactor::Ignite(Vec3 point, const Element& element) {
  if (IsBurning()) return;
  const int first = deck_->PlankIndexAt(point);
  // IsBurning reads burn_, so it is set before the flames are scheduled, which check it.
  burn_ = After(std::max(burnSeconds, 0.1f), [this, first] { BreakAt(first); });
  // 1.2 s and 5 flames give steps of 0.3 s. With a stride of 2 they appear 0, 2, 4, 6 and 8 planks
  // away on either side.
  const float step = flameSpreadSeconds / static_cast<float>(std::max(flameCount - 1, 1));
  for (int i = 0; i < flameCount; ++i)
    After(step * static_cast<float>(i), [this, first, away = i * std::max(flameStride, 1), element] {
      if (!IsBurning()) return;
      AddFlames(first - away, element->burn.groundFirePrefab.get());
      // At the first plank both ways are the same one, which would burn twice.
      if (away > 0) AddFlames(first + away, element->burn.groundFirePrefab.get());
    });
}

void RopeBridgeReactor::AddFlames(int plank, const SceneObject* flame) {
  constexpr float belowRail = 0.12f, longer = 1.5f;  // m; s that they burn on the falling planks
  // Near an end the spread runs past the last plank; those flames are left out.
  if (plank < 0 || plank >= deck_->PlankCount()) return;
  for (const int side : {-1, 1}) {
    const Vec3 at = deck_->RailPoint(plank, side) - Up * belowRail;
    SceneObject* fx = LevelFx::SpawnOnGround(flame, at, flameFxScale, burnSeconds + longer);
    if (!fx) continue;
    // Tied to its plank, the flame sways with it and goes along when it falls.
    fx->SetParent(&deck_->planks[static_cast<std::size_t>(plank)]->Owner());
    flames_.push_back(fx);
  }
}

void RopeBridgeReactor::BreakAt(int plank) {
  // Looked up while the deck is still whole; they are dropped once it has come apart.
  const auto people = PeopleOnDeck();
  deck_->Collapse(plank);
  for (const auto& person : people) GimmickRagdoll::Drop(person.get());
}

void RopeBridgeReactor::Douse() {
  constexpr float linger = 0.6f;  // s
  if (!IsBurning()) return;
  burn_.Stop();
  for (const auto& flame : std::exchange(flames_, {}))
    if (flame) LevelFx::LetDieDown(flame.get(), linger);
}

// ---- Wind and water ------------------------------------------------------------------------------

void RopeBridgeReactor::Gust(Vec3 point) {
  deck_->Sway(swayAmplitude, swayDuration);
  // A strike counts well above the deck too, so the gust is shown at the nearest point of the deck
  // itself.
  const Vec3 onDeck = deck_->DeckBounds().ClosestPoint(Owner().PointToLocal(point));
  LevelFx::SpawnOnGround(gustFxPrefab.get(), Owner().PointToWorld(onDeck), gustFxScale, gustFxLifetime);
}

void RopeBridgeReactor::Flood() {
  Douse();
  // A second flood starts the water over from its lowest, even if it is still up.
  floodStart_ = Time::Now();
  ThrowOff(floodLaunchDelay, DirectionOr(Flat(floodDirection), Right) * floodPushSpeed + Up * floodUpSpeed);
}

float RopeBridgeReactor::FloodHeight(float t, float rise, float hold, float fall, float restY, float peakY) {
  // Borrows the tilt's curve, with metres for degrees: from -8.6 to 0.4 it spans 9 m, so halfway
  // through the rise the water is at -4.1.
  return restY + RopeBridgeDeck::TiltAngle(t, rise, hold, fall, peakY - restY);
}

void RopeBridgeReactor::OnFrame() {
  if (!IsFlooding()) return;
  const float passed = Time::Now() - floodStart_;
  if (floodPlane) {
    const Vec3 at = floodPlane->Position();
    floodPlane->SetPosition({at.x, FloodHeight(passed, floodRise, floodHold, floodFall, floodRestY, floodPeakY), at.z});
  }
  // Comes after the move, so that the last frame leaves the plane at floodRestY.
  if (passed > floodRise + floodHold + floodFall) floodStart_ = -1;
}

}  // namespace Doduva
