/*
 * Casts a ray or a ball straight down and takes the nearest hit that passes the floor test.
 * TryMeasureFloorY and Below both go through TryMeasureFloor, and the collider overload of
 * IsFloorCollider only gathers the facts on which the other one decides.
 */
#include "game/levels/floor/FloorProbe.h"

#include <array>

#include "engine/physics/Physics.h"
#include "game/levels/floor/NotFloorSurface.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva {

COMPONENT(NotFloorSurface);

std::optional<float> FloorProbe::TryMeasureFloorY(Vec3 origin, float distance) {
  const auto floor = TryMeasureFloor(origin, distance);
  return floor ? std::optional(floor->y) : std::nullopt;
}

std::optional<FloorProbe::Floor> FloorProbe::TryMeasureFloor(Vec3 origin, float distance, bool staticBindablesAreFloor,
                                                             float probeRadius) {
  // Put as a negation so that NaN is turned away along with zero and negative distances.
  if (!(distance > 0)) return std::nullopt;
  const bool isBall = probeRadius > 0.001f;
  std::array<Hit, 64> found;
  const auto hits = isBall ? Physics::SphereCastAll(found, origin, probeRadius, -Up, distance, Layers::All)
                           : Physics::RayAll(found, origin, -Up, distance, Layers::All);
  // A ball's hit at distance 0 is something it already overlapped at the start, so it is passed
  // over.
  for (const Hit& hit : hits)  // nearest first
    if (!(isBall && hit.distance <= 0) && IsFloorCollider(hit.collider, staticBindablesAreFloor))
      return Floor{hit.point.y, hit.collider};
  return std::nullopt;
}

FloorProbe::Floor FloorProbe::Below(Vec3 point, float distance) {
  // Starting higher finds a floor exactly at the point too. The default 30 m then ends 29.7 m
  // below it.
  constexpr float above = 0.3f;  // m
  return TryMeasureFloor(point + Up * above, distance).value_or(Floor());
}

bool FloorProbe::IsFloorCollider(const Collider* collider, bool staticBindablesAreFloor) {
  if (!collider) return false;
  const SceneObject& object = collider->Owner();
  const Rigidbody* body = collider->Body();
  return IsFloorCollider(object.InParents<Bola::IBindable>(), body, body && body->IsKinematic(),
                         staticBindablesAreFloor, object.InParents<NotFloorSurface>());
}

bool FloorProbe::IsFloorCollider(bool isBindable, bool hasRigidbody, bool isKinematic, bool staticBindablesAreFloor,
                                 bool isDecorative) {
  // A body that physics moves is never floor. A bindable object needs the caller's consent and no
  // body at all, not even a kinematic one.
  if (isDecorative || (hasRigidbody && !isKinematic)) return false;
  return !isBindable || (staticBindablesAreFloor && !hasRigidbody);
}

}  // namespace Doduva
