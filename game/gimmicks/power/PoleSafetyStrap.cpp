/*
 * Looks for a worker near the pole, draws a strap round both and drops it for good once that
 * person falls or strays too far. Each late frame searches if there is no worker, then decides
 * whether the strap breaks, then rebuilds the line. The object must carry a LineRenderer.
 */
#include "game/gimmicks/power/PoleSafetyStrap.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(PoleSafetyStrap);

void PoleSafetyStrap::OnEnable() { searchUntil_ = Time::Now() + searchSeconds; }

void PoleSafetyStrap::FindWorker() {
  constexpr float nearHeight = 1;  // m above or below the strap
  const Vec3 axis = Owner().Position();
  float nearest = searchRadius;
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    const Vec3 hips = GimmickRagdoll::BodyPoint(person.get());
    const float distance = FlatDistance(axis, hips);
    if (distance >= nearest || std::abs(hips.y - axis.y) > nearHeight) continue;
    // Narrows the limit with each match, so the closest person within searchRadius is left at the
    // end.
    nearest = distance;
    worker_ = person;
  }
}

bool PoleSafetyStrap::ShouldBreak(Vec3 axis, Vec3 hip, float breakDistance, float breakDrop) {
  // Only a drop counts in height; a hip that rises doesn't break the strap.
  return hip.y - axis.y < -breakDrop || FlatDistance(axis, hip) > breakDistance;
}

void PoleSafetyStrap::OnLateFrame() {
  if (broken_) return;
  if (!worker_) FindWorker();
  const Vec3 hips = GimmickRagdoll::BodyPoint(worker_.get());
  // With nobody found, it gives up when the search time is over. The line is emptied in the same
  // frame, as later ones return at once.
  broken_ = worker_ ? ShouldBreak(Owner().Position(), hips, breakDistance, breakDrop) : Time::Now() > searchUntil_;
  auto& line = *Owner().Get<LineRenderer>();
  line.worldSpace = line.closed = true;
  line.points = worker_ && !broken_ ? Loop(hips) : std::vector<Vec3>();
}

std::vector<Vec3> PoleSafetyStrap::Loop(Vec3 hip) const {
  constexpr float slide = 0.25f;  // m that it moves along the pole
  const Vec3 axis = Owner().Position(), out = DirectionOr(Flat(hip - axis), -Forward), side = Cross(Up, out);
  // The strap follows the hips up or down the pole by at most the slide, and slants beyond that.
  const Vec3 pole = {axis.x, std::clamp(hip.y, axis.y - slide, axis.y + slide), axis.z};
  const int segments = Clamp(wrapSegments, 1, 64);
  std::vector<Vec3> points;
  const auto turn = [&](Vec3 middle, Vec3 from, Vec3 over, float radius) {
    for (int i = 0; i <= segments; ++i) {
      const float angle = Pi * static_cast<float>(i) / static_cast<float>(segments);
      points.push_back(middle + (from * std::cos(angle) + over * std::sin(angle)) * radius);
    }
  };
  // Two half circles, round the far side of the pole and the far side of the waist. Each begins on
  // the side where the other ends, so the closed line joins them with straight, uncrossed
  // stretches; 8 segments make 18 points.
  turn(pole, side, -out, poleRadius);
  turn(hip, -side, out, waistRadius);
  return points;
}

}  // namespace Doduva
