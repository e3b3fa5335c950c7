/*
 * Burns a cord from where a fire bola meets it towards both ends, and raises Reached when front_
 * gets to the far one. Landings and flights come in through the hub and end in Ignite; from then
 * on OnFrame moves the fires in metres along the path, and OnLateFrame draws cord, ash and sparks
 * from the same metres. The path is built anew at each use, since its last points move with the
 * cannon.
 */
#include "game/gimmicks/launchers/CannonFuse.h"

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/flow/AdPauseGate.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(CannonFuse);

void CannonFuse::OnEnable() {
  Bola::ElementFieldHub::Register(this);
  Bola::ElementFieldHub::RegisterFlight(this);
}

void CannonFuse::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  Bola::ElementFieldHub::UnregisterFlight(this);
  SeManager::Instance().StopLoop(std::exchange(loop_, 0));
}

Polyline CannonFuse::Path() const {
  std::vector<Vec3> points;
  for (const Vec3 point : floorPoints) points.push_back(Owner().PointToWorld(point));
  for (const auto& anchor : cannonAnchors)
    if (anchor) points.push_back(anchor->Position());
  return Polyline(std::move(points));
}

// ---- Lit -----------------------------------------------------------------------------------------

void CannonFuse::OnElementLanded(Bola::BolaView&, Vec3 point, const Element& element) {
  const Polyline::Place place = Path().NearestOnGround(point);
  if (element->kind == Bola::BolaElementKind::Fire && place.away <= igniteRadius) Ignite(place.along);
}

void CannonFuse::OnElementFlightSweep(Bola::BolaView&, Vec3 from, Vec3 to, const Element& element) {
  constexpr float apart = 0.1f;  // m
  if (lit_ || element->kind != Bola::BolaElementKind::Fire) return;
  const Polyline path = Path();
  Polyline::Place nearest = path.Nearest(from);
  // The flight is sampled about every 0.1 m, 10 points to the metre. The cord catches where it was
  // nearest to a sample, not where the bola first came within reach.
  for (const Vec3 at : Polyline({from, to}).EvenPerMetre(1 / apart))
    if (const auto place = path.Nearest(at); place.away < nearest.away) nearest = place;
  if (nearest.away <= flightHitRadius) Ignite(nearest.along);
}

void CannonFuse::Ignite(float along) {
  if (std::exchange(lit_, true)) return;
  const float at = Clamp(along, 0.0f, Path().Length());
  Light(front_, at);
  // Lit at its free end, the cord has nothing behind the fire, so back_ stays out as it began.
  if (at > 0) Light(back_, at);
  SeManager::Instance().Play(igniteSe, igniteVolume);
  loop_ = SeManager::Instance().PlayLoop(burnLoopSe, burnLoopVolume);
}

void CannonFuse::Light(Fire& fire, float along) {
  fire.along = along;
  fire.isOut = false;
  if (!sparkPrefab) return;
  fire.sparks = &Instantiate(*sparkPrefab, &Owner());
  fire.sparks->SetLocalScale(sparkScale);
}

// ---- It burns ------------------------------------------------------------------------------------

void CannonFuse::OnFrame() {
  if (!lit_ || AdPauseGate::Active()) return;
  // Noted before the fires move, so that Reached is raised just in the frame in which front_ goes
  // out. A 6 m cord lit at 2 m, at 1.5 m/s, loses back_ after 1.33 s and front_ after 2.67 s.
  const bool isComing = !front_.isOut;
  Burn(back_, 0);
  Burn(front_, Path().Length());
  if (front_.isOut && back_.isOut) SeManager::Instance().StopLoop(std::exchange(loop_, 0));
  if (isComing && front_.isOut) Reached();
}

void CannonFuse::Burn(Fire& fire, float end) {
  if (fire.isOut) return;
  fire.along = MoveTowards(fire.along, end, std::max(burnSpeed, 0.01f) * Time::Delta());
  if (fire.along != end) return;
  fire.isOut = true;
  Destroy(fire.sparks.get());
}

void CannonFuse::OnLateFrame() {
  const Polyline path = Path();
  // One second into that example back_ is at 0.5 m and front_ at 3.5 m: the tail covers 0 to 0.5,
  // the ash 0.5 to 3.5, the head the rest. Unlit, the head is the whole cord.
  if (cordHead) cordHead->points = path.Between(lit_ ? front_.along : 0, path.Length());
  if (cordTail) cordTail->points = path.Between(0, back_.isOut ? 0 : back_.along);
  if (ash) ash->points = lit_ ? path.Between(back_.isOut ? 0 : back_.along, front_.along) : std::vector<Vec3>();
  if (const Camera* camera = Camera::Main(); cordOutline && camera) {
    cordOutline->points = path.Between(0, path.Length());
    for (Vec3& point : cordOutline->points)
      point += DirectionOr(point - camera->Owner().Position(), Zero) * outlineBackOffset;
  }
  for (const Fire& fire : {front_, back_})
    if (fire.sparks) fire.sparks->SetPosition(path.PointAt(fire.along) + Up * sparkLift);
}

}  // namespace Doduva
