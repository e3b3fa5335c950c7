/*
 * Leaves flames on the floor below a given point and lets them burn out by a timer. TryPlace
 * measures the floor, makes a splash and smoke over water, and otherwise adds a spot that may hold
 * a share of the ground fire sound; Tick, DouseAllWithin and FoldAll end spots through Fold, which
 * gives the share back. The static searches go through live, a list of bare pointers, so an
 * instance has to leave it before it dies.
 */
#include "game/elements/fire/ground/GroundFireSpots.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/ground/FireGroundLoopSe.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/elements/water/jet/WaterJetMath.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/levels/floor/MovingFloorCarrier.h"

namespace Doduva::Bola {

PerRun<Event<Vec3>> GroundFireSpots::FireSpotPlaced;

namespace {
PerRun<std::vector<GroundFireSpots*>> live;  // who has left any
constexpr float MinSeconds = 0.1f;
}  // namespace

// ---- Lit -----------------------------------------------------------------------------------------

bool GroundFireSpots::TryPlace(const Element& element, Vec3 origin) {
  constexpr float probeUp = 0.5f, probeDistance = 5, maxHeight = 1.6f;  // m
  // placed_ isn't lowered when a spot folds, so those that have burnt out still count towards
  // MaxSpots.
  if (!element || !element->burn.groundFirePrefab || placed_ >= MaxSpots) return false;
  const std::optional<float> floorY = FloorProbe::TryMeasureFloorY(origin + Up * probeUp, probeDistance);
  // From 1.5 m above the floor a flame still reaches it; from 1.7 m nothing is left.
  if (!floorY || origin.y - *floorY > maxHeight) return false;
  const Vec3 floor{origin.x, *floorY, origin.z};
  if (WaterBody* water = WaterBody::TryGetWaterAt(floor)) {
    Douse(element, *water, origin);
    return false;
  }
  SceneObject* fx = LevelFx::SpawnOnGround(element->burn.groundFirePrefab.get(), floor);
  if (!fx) return false;
  BolaElementFx::Fit(*fx, element->burn.groundFireScale);
  MovingFloorCarrier::Attach(fx, floor);

  // Entered once however many spots it has, or the searches would meet its fires twice.
  if (std::find(live->begin(), live->end(), this) == live->end()) live->push_back(this);
  loopSeElement_ = element;
  spots_.push_back({fx, std::max(element->burn.groundFireDuration, MinSeconds), true,
                    FireGroundLoopSe::TryAcquire(element.get(), owner_)});
  lastFloorY_ = floorY;
  ++placed_;
  (*FireSpotPlaced)(floor);
  return true;
}

void GroundFireSpots::Douse(const Element& element, WaterBody& water, Vec3 origin) {
  water.SpawnSplash(origin);
  const Vec3 surface{origin.x, water.SurfaceY(), origin.z};
  SceneObject* smoke = LevelFx::SpawnOnGround(element->smokePrefab.get(), surface);
  if (!smoke) return;
  smoke->SetLocalScale(smoke->LocalScale() * std::max(element->smokeScale, 0.01f));
  MovingFloorCarrier::Attach(smoke, surface);
  // Smoke runs on the same timer as flames but holds no share of the sound.
  spots_.push_back({smoke, std::max(element->smokeLingerSeconds, MinSeconds), false, false});
}

// ---- Burnt out -----------------------------------------------------------------------------------

void GroundFireSpots::Tick(float dt) {
  // An effect that has gone by itself is folded too, so that its share is given back.
  for (Spot& spot : spots_)
    if ((spot.remaining -= dt) <= 0 || !spot.fx) Fold(spot);
  std::erase_if(spots_, [](const Spot& spot) { return !spot.fx; });
}

void GroundFireSpots::Fold(Spot& spot) {
  constexpr float linger = 2;  // s
  LevelFx::LetDieDown(std::exchange(spot.fx, nullptr).get(), linger);
  if (std::exchange(spot.holdsSe, false)) FireGroundLoopSe::Release(loopSeElement_.get());
}

void GroundFireSpots::FoldAll() {
  for (Spot& spot : spots_) Fold(spot);
  // Clearing without folding would leave the loop's user count too high.
  spots_.clear();
  Leave();
}

void GroundFireSpots::Leave() { std::erase(*live, this); }

// ---- Asked for -----------------------------------------------------------------------------------

int GroundFireSpots::LoopSeHolderCount() const {
  return static_cast<int>(std::count_if(spots_.begin(), spots_.end(), [](const Spot& spot) { return spot.holdsSe; }));
}

std::optional<Vec3> GroundFireSpots::TryFindFireWithin(Vec3 point, float radius) {
  if (radius <= 0) return std::nullopt;
  std::optional<Vec3> nearest;
  float best = radius * radius;
  for (const GroundFireSpots* fires : *live)
    for (const Spot& spot : fires->spots_) {
      if (!spot.Burns()) continue;
      const float distance = LengthSquared(Flat(spot.fx->Position() - point));
      if (distance > best) continue;
      // A radius of 3 m starts best at 9; a flame at 2 m lowers it to 4, so one at 2.5 m, with
      // 6.25, is then passed over.
      best = distance;
      nearest = spot.fx->Position();
    }
  return nearest;
}

std::vector<Vec3> GroundFireSpots::DouseAllWithin(Vec3 origin, Vec3 dir, float range, float cosHalfAngle) {
  std::vector<Vec3> doused;
  for (GroundFireSpots* fires : *live)
    for (Spot& spot : fires->spots_) {
      if (!spot.Burns() || WaterJetMath::ConeWeight(origin, dir, spot.fx->Position(), range, cosHalfAngle) <= 0)
        continue;
      // Read before Fold, which takes fx away. The spot itself stays in the list until a later
      // Tick, so the loop can go on.
      doused.push_back(spot.fx->Position());
      fires->Fold(spot);
    }
  return doused;
}

}  // namespace Doduva::Bola
