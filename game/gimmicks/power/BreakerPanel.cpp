/*
 * Turns what strikes the panel into effects that happen once each, because the flag set by an
 * effect is not cleared again. A wrap arrives as two calls, one for the rope and one for its
 * element, and OnFrame joins them in a later frame. Fire and water close by go straight to
 * ApplyElement, while a flight through the box can open the door or start the surge. Sparks and
 * stuns wait in sparks_ and stuns_, which OnFrame moves on.
 */
#include "game/gimmicks/power/BreakerPanel.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/gimmicks/ElementSparkFx.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/Polyline.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(BreakerPanel);

using Bola::BolaElementKind;
using Bola::ElementReactionApplier;

namespace {
constexpr float SparkSeconds = 2;

// Null past the end, since lamps, lights and bulbs may be fewer than the cables whose index is
// used here. The index must not be negative.
template <class T>
T* At(const std::vector<Ref<T>>& list, int index) {
  return index < std::ssize(list) ? list[index].get() : nullptr;
}
}  // namespace

void BreakerPanel::OnCreate() {
  if (auto* body = Owner().Get<Rigidbody>()) {
    body->SetKinematic(true);
    body->SetLockMotion(true);
    body->SetLockRotation(true);
  }
  if (door) door->SetKinematic(true);
  litLamps_ = static_cast<int>(lamps.size());
  Owner().Get<Bola::BindableProp>()->BindReactionEvent.Add(this, [this] { wrapFrame_ = Time::Frame(); });
}

void BreakerPanel::OnEnable() {
  Bola::ElementFieldHub::Register(this);
  Bola::ElementFieldHub::RegisterFlight(this);
}

// The flags of what has already happened stay set, so a panel that is enabled again does not lose
// its door or short a second time.
void BreakerPanel::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  Bola::ElementFieldHub::UnregisterFlight(this);
  sparks_.Clear();
  stuns_.End();
}

void BreakerPanel::OnFrame() {
  sparks_.Leap({sparkFx.get(), surgeSparkScale, SparkSeconds, true});
  stuns_.Step();
  if (surges_) StepSurge();
  // A wrap noted in frame 100 is dealt with in the first OnFrame of frame 101 or later.
  if (wrapFrame_ < 0 || Time::Frame() <= wrapFrame_) return;  // the element may be told of after the wrap
  wrapFrame_ = -1;
  OpenDoor();
  StartSurge();
  // The exchange empties the stored element, so that a later wrap without one cannot use it again.
  ApplyElement(std::exchange(wrapElement_, nullptr));
}

// ---- What strikes it -------------------------------------------------------------------------------------

void BreakerPanel::OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) {
  if (element->kind != BolaElementKind::Water && element->kind != BolaElementKind::Fire) return;
  if (FlatDistance(point, Owner().Position()) > reactRadius) return;
  // Claimed last, so a bola that binds out of reach has not used up its shot and can still count
  // when it lands within it.
  if (GimmickVehicleKit::TryClaimShot(handledShotId_, bola.ShotId())) ApplyElement(element);
}

void BreakerPanel::OnElementFlightSweep(Bola::BolaView& bola, Vec3 from, Vec3 to, const Element& element) {
  // Both questions come before the box test, which is skipped once there is nothing left to set
  // off. The element must not be null, as its kind is read here.
  const bool trips = anyHitTrips_ && !opened_;
  const bool surges = element->kind == BolaElementKind::Electric && !surgeStarted_ && !surgeCurrents.empty();
  if ((!trips && !surges) || !IsHitBy(bola, from, to)) return;
  if (trips) OpenDoor();
  if (surges) StartSurge();
}

bool BreakerPanel::SegmentHitsBox(const Bounds& box, Vec3 from, Vec3 to) {
  // The direction is the whole way, not a unit vector, so the share is a part of it: 0.5 is
  // halfway, and 1.5 would be a hit beyond its end.
  const std::optional<float> share = box.HitBy(from, to - from);
  return share && *share <= 1;
}

// Tries the path flown first, then each stretch between neighbouring rope points, so a rope that
// sweeps across the box counts even if the path misses it.
bool BreakerPanel::IsHitBy(const Bola::BolaView& bola, Vec3 from, Vec3 to) {
  const Bounds box = FlightBox();
  if (SegmentHitsBox(box, from, to)) return true;
  if (!bola.Sim()) return false;
  const std::vector<Vec3>& rope = bola.Sim()->Rope().cur;
  for (std::size_t i = 1; i < rope.size(); ++i)
    if (SegmentHitsBox(box, rope[i - 1], rope[i])) return true;
  return false;
}

// Worked out at the first question and kept in world space, with extents other than zero as the
// sign that it is done. It does not follow a panel that moves afterwards.
Bounds BreakerPanel::FlightBox() {
  if (flightBox_.extents != Zero) return flightBox_;
  flightBox_ = {Owner().Position() + Up * 0.85f, {0.5f, 0.75f, 0.5f}};
  bool isFirst = true;
  for (const Collider* collider : Owner().AllInChildren<Collider>(Search::IncludeInactive)) {
    if (collider->IsTrigger() || (door && collider->Body() == door)) continue;
    // The first solid collider replaces the default box instead of growing it; the default remains
    // only if none is found.
    if (std::exchange(isFirst, false)) flightBox_ = collider->WorldBounds();
    flightBox_.Include(collider->WorldBounds());
  }
  flightBox_.extents += std::max(flightHitMargin, 0.0f);
  return flightBox_;
}

// ---- Tripped ---------------------------------------------------------------------------------------------

Vec3 BreakerPanel::SparkPoint() const { return sparkPoint ? sparkPoint->Position() : Owner().Position() + Up; }

void BreakerPanel::Spark(Vec3 at, bool lit) const {
  if (SceneObject* fx = ElementSparkFx::SpawnFacingCamera(sparkFx.get(), at, electricDef.get(), sparkFxScale, lit))
    Destroy(fx, SparkSeconds);
  ElementSparkFx::Crackle(electricDef.get());
}

void BreakerPanel::Shock(Vec3 around, float radius, int eventId) {
  if (!electricDef) return;
  // The ball is a coarse sieve, 1 m wider than the radius; the distance on the ground then
  // decides. With zapRadius 2.6 it asks within 3.6 m and keeps those up to 2.6 m away.
  for (Bola::RagdollBindable* person : GimmickRagdoll::WithinBall(around, radius + 1))
    if (StunSchedule::CanShock(*person) && FlatDistance(GimmickRagdoll::BodyPoint(person), around) <= radius)
      stuns_.Shock(*person, electricDef, eventId, fallbackStunSeconds);
}

void BreakerPanel::OpenDoor() {
  if (std::exchange(opened_, true)) return;
  if (door) {
    // Taken out from under the panel before it becomes dynamic, so that it no longer moves along
    // with it.
    door->Owner().SetParent(Owner().Parent());
    GimmickVehicleKit::MakeDynamic(door.get(), Owner().DirectionToWorld(doorLaunchLocal));
    door->SetAngularVelocity(Owner().Right() * -doorSpin);
  }
  Spark(SparkPoint());
  Shock(SparkPoint(), zapRadius, ElementReactionApplier::ClaimFieldEventId());
  // Told last, so listeners find the door loose and Opened() true.
  Tripped();
}

// Null is allowed: it is a wrap for which no element was told. Kinds other than these three add
// nothing here.
void BreakerPanel::ApplyElement(const Element& element) {
  if (!element) return;
  if (element->kind == BolaElementKind::Electric) Electrify();
  if (element->kind == BolaElementKind::Fire) Burn(element);
  if (element->kind == BolaElementKind::Water) ShortCircuit();
}

// ---- Shorted ---------------------------------------------------------------------------------------------

void BreakerPanel::ShortCircuit() {
  if (std::exchange(shorted_, true)) return;
  Spark(SparkPoint());
  // One id for all lamps, so their shocks carry the same event although the sparks arrive at
  // different times.
  const int eventId = ElementReactionApplier::ClaimFieldEventId();
  for (int i = 0; i < std::ssize(cables); ++i) {
    const Polyline way = Polyline::Of(cables[i].get());
    // Without a way no spark runs, and the lamp of that index stays lit and counted.
    if (!way.IsWay()) continue;
    const float seconds = sparks_.Send(way, surgeSpacing, surgeSpeed, electricDef);
    After(seconds, [this, i, eventId] { Start(BurnOut(i, eventId)); });
  }
}

Routine BreakerPanel::BurnOut(int lamp, int eventId) {
  const SceneObject* place = At(lamps, lamp);
  const Ref<Light> light = At(lampLights, lamp);
  // Falls back from the lamp to its light, then to the panel itself.
  const Vec3 at = (place ? place : light ? &light->Owner() : &Owner())->Position();
  Spark(at, false);
  Shock(at, lampZapRadius, eventId);
  // Read once before the loop, which sets the light to 0. Three flickers of 0.07 and 0.09 s take
  // 0.48 s, and the light is checked again after each wait.
  const float before = light ? light->intensity : 0;
  for (int flicker = 0; flicker < 3; ++flicker) {
    if (light) light->intensity = before * 3;
    co_await Seconds(0.07f);
    if (light) light->intensity = 0;
    co_await Seconds(0.09f);
  }
  if (light) light->SetEnabled(false);
  if (Renderer* bulb = At(lampBulbs, lamp)) {
    // Changes a copy of the bulb's block, so its other properties are kept.
    PropertyBlock block = bulb->Block();
    block.SetColor("_BaseColor", burntBulbColor);
    block.SetColor("_EmissionColor", Color::Black);
    bulb->SetBlock(std::move(block));
  }
  // Held at 0, since more cables than lamps can burn out.
  litLamps_ = std::max(litLamps_ - 1, 0);
}

// ---- Burning ---------------------------------------------------------------------------------------------

void BreakerPanel::Burn(const Element& fire) {
  if (std::exchange(burning_, true)) return;
  // Flames end before the smoke: 6 s of 10.
  const float flameSeconds = smokeSeconds * 0.6f;
  const SceneObject* flame = fire->burn.burnFxPrefab.get();
  const Vec3 at = smokePoint ? smokePoint->Position() : Owner().Position() + Up * 1.4f;
  ShowFor(smokeFx.get(), at, smokeScale, smokeSeconds);
  ShowFor(flame, at, burnFxScale, flameSeconds);
  for (const auto& cable : cables) {
    const Polyline way = Polyline::Of(cable.get());
    // Spaced evenly without touching the ends: two flames on a 9 m cable stand at 3 and 6 m.
    for (int i = 1; way.IsWay() && i <= cableFlames; ++i)
      ShowFor(flame, way.PointAt(way.Length() * static_cast<float>(i) / static_cast<float>(cableFlames + 1)),
              burnFxScale * 0.6f, flameSeconds);
  }
}

void BreakerPanel::ShowFor(const SceneObject* effect, Vec3 at, float scale, float seconds) {
  const Ref<SceneObject> fx = LevelFx::Spawn(effect, at, scale, 0);
  After(seconds, [fx] { LevelFx::LetDieDown(fx.get(), 2); });
}

}  // namespace Doduva
