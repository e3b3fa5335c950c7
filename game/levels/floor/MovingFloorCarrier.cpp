/*
 * Keeps a list of the enabled carriers and makes an object a child of the nearest one whose zone
 * holds its ground point, so that it moves along. OnEnable and OnDisable maintain the list,
 * TryGetAt searches it, and Attach changes the parent only after CanCarry has accepted the
 * carrier's scale.
 */
#include "game/levels/floor/MovingFloorCarrier.h"

#include <vector>

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/SceneObject.h"

namespace Doduva {

COMPONENT(MovingFloorCarrier);

namespace {
PerRun<std::vector<Ref<MovingFloorCarrier>>> live;  // the enabled ones
}

void MovingFloorCarrier::OnEnable() { live->push_back(this); }
void MovingFloorCarrier::OnDisable() { std::erase(*live, Ref<MovingFloorCarrier>(this)); }
int MovingFloorCarrier::LiveCount() { return static_cast<int>(live->size()); }

bool MovingFloorCarrier::IsInside(Vec3 center, float radius, float heightTolerance, Vec3 point) {
  // The zone is an upright cylinder, borders included; height and flat distance are tested
  // separately.
  return std::abs(point.y - center.y) <= heightTolerance && LengthSquared(Flat(point - center)) <= radius * radius;
}

bool MovingFloorCarrier::IsUnitScale(Vec3 scale) {
  const Vec3 off = glm::abs(scale - One);
  return std::max({off.x, off.y, off.z}) <= 0.001f;
}

MovingFloorCarrier* MovingFloorCarrier::TryGetAt(Vec3 worldPoint) {
  MovingFloorCarrier* nearest = nullptr;
  float least = Infinity;
  for (const auto& carrier : *live) {
    if (!carrier || carrier.IsAside()) continue;
    const Vec3 center = carrier->Owner().Position();
    const float distance = LengthSquared(Flat(worldPoint - center));
    // Distances stay squared, which keeps their order without a root. Of two equally near carriers
    // the one enabled first wins.
    if (distance >= least || !IsInside(center, carrier->radius, carrier->heightTolerance, worldPoint)) continue;
    nearest = carrier.get();
    least = distance;
  }
  return nearest;
}

bool MovingFloorCarrier::Attach(SceneObject* object) { return object && Attach(object, object->Position()); }

bool MovingFloorCarrier::Attach(SceneObject* object, Vec3 groundPoint) {
  MovingFloorCarrier* carrier = object ? TryGetAt(groundPoint) : nullptr;
  if (!carrier || !carrier->CanCarry()) return false;
  object->SetParent(&carrier->Owner());
  // Counts successful calls, not present children: it isn't lowered when something leaves.
  ++carrier->attachedCount_;
  return true;
}

bool MovingFloorCarrier::CanCarry() {
  const Vec3 scale = Owner().Scale();
  if (IsUnitScale(scale)) return true;
  // The exchange lets each carrier warn once, however often it refuses.
  if (!std::exchange(warnedScale_, true))
    Log::Warning(fmt::format("MovingFloorCarrier: {} の lossyScale が 1 でないので何も乗せない（{}）。不変条件1",
                             Owner().Name(), ToText(scale)),
                 this);
  return false;
}

}  // namespace Doduva
