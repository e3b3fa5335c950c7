/*
 * Turns what happens to an artwork into an alarm. While enabled it is registered with the element
 * hub; direct hits, element bindings, landings and catches all lead to Raise, which triggers the
 * cage trap. Landings count only inside a box around what is visible, worked out anew each time. A
 * direct hit may also take the artwork off its wall.
 */
#include "game/gimmicks/hiding/AlarmArtwork.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

COMPONENT(AlarmArtwork);

void AlarmArtwork::OnEnable() { Bola::ElementFieldHub::Register(this); }
void AlarmArtwork::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

// The trap is looked up in the level once and then kept. Each call triggers it again, so several
// touches count as several alarms there. Without a trap raisedAlarm_ stays as it was.
bool AlarmArtwork::Raise() {
  if (!trap) trap = InLevel::RootOf(*this).InChildren<AlarmCageTrap>();
  if (!trap) return false;
  trap->Trigger(*this, targetedBy);
  return raisedAlarm_ = true;
}

// ---- What touches it -----------------------------------------------------------------------------

void AlarmArtwork::OnBolaObstacleHit(Vec3, Vec3 direction) {
  // Comes before the alarm and doesn't depend on it: the artwork falls even where Raise finds no
  // trap.
  if (dropOnHit) DropFromWall(direction);
  Raise();
}

void AlarmArtwork::OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) {
  // A magnet that has a free body to pull at raises the alarm wherever the point lies. Other cases
  // are judged by the point, like a landing.
  auto* metal = element->kind == Bola::BolaElementKind::Magnet ? Owner().Get<Bola::MagneticMetal>() : nullptr;
  if (metal && metal->TryGetFreeBody())
    Raise();
  else
    OnElementLanded(bola, point, element);
}

void AlarmArtwork::OnElementLanded(Bola::BolaView&, Vec3 point, const Element&) {
  if (CurrentStrikeBounds().Contains(point)) Raise();
}

Bounds AlarmArtwork::StrikeBounds(const Bounds& visual, float reach, bool toFloor, float floorY) {
  constexpr float belowFloor = 0.1f;  // m
  // A negative reach counts as 0. With a reach of 0.6 m, a picture from 1 to 2 m high gets a box
  // from 0.4 to 2.6 m; a floor at 0 then lowers the bottom to -0.1 m.
  Bounds box{visual.center, visual.extents + std::max(reach, 0.0f)};
  if (toFloor && floorY < box.Min().y)
    box = Bounds::FromMinMax({box.Min().x, floorY - belowFloor, box.Min().z}, box.Max());
  return box;
}

Bounds AlarmArtwork::CurrentStrikeBounds() const {
  constexpr float below = 0.05f, floorReach = 10;  // m
  std::optional<Bounds> seen;
  for (const Renderer* renderer : Owner().AllInChildren<Renderer>()) {
    if (!renderer->IsVisible()) continue;
    if (seen)
      seen->Include(renderer->WorldBounds());
    else
      seen = renderer->WorldBounds();
  }
  // With nothing visible the box starts from the owner's position.
  const Bounds box = seen.value_or(Bounds{Owner().Position()});
  const Vec3 from(box.center.x, box.Min().y - below, box.center.z);
  const auto floorY = reachToFloor ? FloorProbe::TryMeasureFloorY(from, floorReach) : std::nullopt;
  // Without a measured floor the visible bottom is passed, which isn't below the grown box, so
  // nothing is extended.
  return StrikeBounds(box, elementReach, reachToFloor, floorY.value_or(box.Min().y));
}

// ---- Off the wall --------------------------------------------------------------------------------

Vec3 AlarmArtwork::WallOutward(Vec3 hitDirection, Vec3 fallback) {
  constexpr float least = 0.01f;
  // The bola flies toward the wall, so outward is against its level direction: a hit along (0, -1,
  // 3) gives (0, 0, -1). A nearly vertical hit says nothing about the wall and leaves it to the
  // fallback.
  if (Length(Flat(hitDirection)) > least) return Normalize(-Flat(hitDirection));
  return Length(Flat(fallback)) > least ? Normalize(Flat(fallback)) : -Forward;
}

void AlarmArtwork::DropFromWall(Vec3 hitDirection) {
  // Later hits must not push and spin it again.
  if (std::exchange(dropped_, true)) return;
  const Camera* camera = Camera::Main();
  const Vec3 outward = WallOutward(hitDirection, camera ? camera->Owner().Position() - Owner().Position() : Zero);
  auto& body = *Owner().Get<Rigidbody>();
  GimmickVehicleKit::MakeDynamic(&body, outward * dropOutSpeed);
  // Turning about this axis moves the upper edge outward. 90 degrees per second become about 1.57
  // rad/s.
  body.SetAngularVelocity(Cross(Up, outward) * (dropTipDegPerSec * DegToRad));
}

}  // namespace Doduva
