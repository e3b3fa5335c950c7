/*
 * Raises a waterspout where a wind bola lands, whirls fish up in it and rains them down on the
 * shore. Begin sets up the column, the wind field and the fish; physics steps then drive the field
 * and lift the fish until End blows the field away and tosses them. A fish goes from Whirled to
 * Tossed to Landed, and that state decides which step may touch it. fish_ outlives a single spout,
 * so fish of an earlier one may still lie about when the next begins.
 */
#include "game/gimmicks/water/WaterSpoutZone.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/animals/fish/FishSchoolMath.h"
#include "game/animals/fish/FlopMotion.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/elements/wind/WindTornadoField.h"
#include "game/elements/wind/WindTornadoLook.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/elements/wind/WindTuning.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

COMPONENT(WaterSpoutZone);

using Bola::WindTornadoField;
using Bola::WindTornadoLook;
using Bola::WindTornadoMath;

namespace {
// Spreads them evenly: of 4, each stands 90 degrees on from the last. The count must not be 0.
Vec3 OnCircle(int index, int count) {
  return AngleAxis(360.0f * static_cast<float>(index) / static_cast<float>(count), Up) * Forward;
}
}  // namespace

// Defined here, where WindTornadoField is a complete type, as the unique_ptr to it needs that to
// delete it.
WaterSpoutZone::WaterSpoutZone() = default;
WaterSpoutZone::~WaterSpoutZone() = default;

void WaterSpoutZone::OnCreate() {
  if (!water) water = Owner().Get<WaterBody>();
}

void WaterSpoutZone::OnEnable() { Bola::ElementFieldHub::Register(this); }

// Breaks a running spout off without the rain. With spouting_ cleared and the field gone, a later
// physics step finds nothing to drive.
void WaterSpoutZone::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  HideColumn();
  if (field_) field_->StopLoopSe();
  field_.reset();
  spouting_ = false;
}

void WaterSpoutZone::OnElementLanded(Bola::BolaView&, Vec3 point, const Element& element) {
  if (!water || spouting_ || Time::Now() < nextSpoutTime_) return;
  if (!element || element->kind != Bola::BolaElementKind::Wind) return;
  if (WaterBody::ExpandUpward(water->WorldBounds(), strikeVerticalMargin).Contains(point)) Begin(point, element);
}

// ---- The column --------------------------------------------------------------------------------------

void WaterSpoutZone::Begin(Vec3 point, const Element& element) {
  // The cooldown counts from the beginning of a spout, not its end; while one runs, spouting_
  // alone keeps out the next.
  nextSpoutTime_ = Time::Now() + cooldownSeconds;
  spouting_ = true;
  elapsed_ = 0;
  foot_ = {point.x, water->SurfaceY(), point.z};
  water->SpawnSplash(foot_);
  ShowColumn(*element);
  field_ = std::make_unique<WindTornadoField>();
  field_->Configure(element, nullptr, nullptr, false);
  // Has to come before SpawnFish, or the new fish would be left out of the wind too.
  for (const Fish& fish : fish_) field_->ExcludeBody(fish.body.get());  // those of the last one are done with it
  field_->BeginLoopSe();
  SpawnFish();
}

void WaterSpoutZone::ShowColumn(const Bola::BolaElementDefinition& element) {
  column_ = LevelFx::SpawnOnGround(element.wind.windFxPrefab.get(), foot_);
  if (!column_) return;
  Bola::BolaElementFx::Fit(*column_, element.wind.windFxScale * columnFxScale);
  if (auto* look = column_->Get<WindTornadoLook>()) look->BeginAppear(element.wind.windFxScaleInSeconds);
}

void WaterSpoutZone::HideColumn() {
  constexpr float lingerSeconds = 1.5f;
  // Emptying column_ first makes a second call harmless, as when the zone is disabled after the
  // spout has ended.
  SceneObject* column = std::exchange(column_, nullptr).get();
  if (!column) return;
  if (auto* look = column->Get<WindTornadoLook>()) look->BeginVanish();
  LevelFx::LetDieDown(column, lingerSeconds);
}

void WaterSpoutZone::OnPhysicsStep() {
  const float dt = Time::Delta();
  // While it spouts, field_ is set, because Begin fills it in the same call. Afterwards the field
  // is still ticked as long as it has damping left to finish.
  if (spouting_) {
    elapsed_ += dt;
    const float ramp = WindTornadoMath::Ramp01(elapsed_, spinUpSeconds);
    field_->Tick(foot_, dt, ramp);
    Lift(ramp);
    if (elapsed_ >= spoutSeconds) End();
  } else if (field_ && field_->HasPendingDamping()) {
    field_->TickAfterBlowaway(dt);
  }
  // Runs after the spout as well, since the tossed fish come down only then.
  Land();
}

void WaterSpoutZone::End() {
  spouting_ = false;
  // Before Rain, so that the velocities Rain sets for the fish come after the blast and replace
  // what it gave them.
  field_->Blowaway(foot_);
  field_->StopLoopSe();
  Rain();
  HideColumn();
}

// ---- The fish ----------------------------------------------------------------------------------------

void WaterSpoutZone::SpawnFish() {
  constexpr float spin = 6;  // rad/s
  // An empty list of prefabs ends this at once, and an empty entry leaves a gap in the circle.
  for (int i = 0; i < fishCount && !fishPrefabs.empty(); ++i) {
    const SceneObject* kind = fishPrefabs[static_cast<std::size_t>(Random::Range(0, std::ssize(fishPrefabs)))].get();
    if (!kind) continue;
    const Vec3 out = OnCircle(i, fishCount);
    // They start under the surface and shoot up and outward from there.
    SceneObject& fish =
        Instantiate(*kind, foot_ + out * spawnRadius - Up * spawnDepth, Random::Rotation(), Owner().Parent());
    auto& body = fish.GetOrAdd<Rigidbody>();
    body.SetVelocity(out * riseSpread + Up * riseSpeed);
    body.SetAngularVelocity(Random::OnUnitSphere() * spin);
    fish_.push_back({&body});
  }
  // New fish are added at the end, so the oldest go first. At least one may stay, even with a
  // limit of 0.
  while (LiveFishCount() > std::max(maxLiveFish, 1)) {
    if (fish_.front().body) Destroy(&fish_.front().body->Owner());
    fish_.erase(fish_.begin());
  }
}

// Up to where they are seen; without it they would be back in the sea before the column ends.
void WaterSpoutZone::Lift(float ramp) const {
  const float gravity = Length(Physics::Gravity());
  // Fish from an earlier spout are no longer Whirled and stay where they are. The ramp lets the
  // lift grow along with the wind.
  for (const Fish& fish : fish_)
    if (fish.body && fish.state == Fish::Whirled)
      fish.body->AddForce(
          Up * ramp *
              WindTornadoMath::ColumnLiftAccel(fish.body->Position().y, fish.body->Velocity().y, foot_.y, columnHeight,
                                               columnLiftKp, columnLiftKd, gravity, columnLiftMaxAccel),
          Push::Acceleration);
}

// Moves the column's point straight across the shore line to lie inland of it, keeping its place
// along the shore. With the sea toward +z, the shore at 10 and 3 m inland, a column at z 25 gives
// 25 - (25 - 10 + 3) = 7. Without a normal the fish rain down under the column.
Vec3 WaterSpoutZone::RainCenter(Vec3 column, Vec3 shoreNormal, float shoreDistance, float inland, float groundY) {
  const Vec3 toSea = DirectionOr(Flat(shoreNormal), Zero);
  if (toSea != Zero) column -= toSea * (Dot(toSea, column) - shoreDistance + inland);
  column.y = groundY;
  return column;
}

void WaterSpoutZone::Rain() {
  constexpr float apexRise = 0.35f, spin = 8;  // m, rad/s
  const Vec3 center = RainCenter(foot_, shoreNormal, shoreDistance, rainInlandDistance, rainGroundY);
  for (int i = 0; i < LiveFishCount(); ++i) {
    Fish& fish = fish_[static_cast<std::size_t>(i)];
    if (!fish.body || fish.state != Fish::Whirled) continue;
    // Each fish gets its own spot on a circle about the centre, so they don't all come down in one
    // heap.
    fish.body->SetVelocity(FishSchoolMath::LandingToss(fish.body->Position(),
                                                       center + OnCircle(i, LiveFishCount()) * rainScatterRadius,
                                                       Length(Physics::Gravity()), rainMaxHorizontalSpeed, apexRise));
    fish.body->SetAngularVelocity(Random::OnUnitSphere() * spin);
    fish.state = Fish::Tossed;
  }
}

void WaterSpoutZone::Land() {
  // Must come first, as the loop below uses every body unchecked.
  std::erase_if(fish_, [](const Fish& fish) { return !fish.body; });
  for (Fish& fish : fish_) {
    // The downward speed is asked for as well, or a fish tossed from low down would count as
    // landed while still rising.
    const bool isDown = fish.body->Velocity().y <= 0 && fish.body->Position().y <= rainGroundY + flopBeginHeight;
    if (fish.state != Fish::Tossed || !isDown) continue;
    // Leaving Tossed makes the damping and the flopping start just once for each fish.
    fish.state = Fish::Landed;
    fish.body->SetDamping(landedDamping);
    fish.body->SetAngularDamping(landedAngularDamping);
    if (auto* flop = fish.body->Owner().Get<FlopMotion>()) flop->Begin();
  }
}

}  // namespace Doduva
