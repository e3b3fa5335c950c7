/*
 * Describes water as an upright box with a surface height, and finds the water that holds a point
 * or a body. Enabled waters stand in one shared list, which OnEnable and OnDisable keep and both
 * searches read through Newest. Box and waterSurfaceY are separate values, and SetSurfaceY moves
 * them together.
 */
#include "game/gimmicks/water/WaterBody.h"

#include <algorithm>

#include "engine/core/PerRun.h"
#include "engine/core/SceneObject.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

COMPONENT(WaterBody);

namespace {
PerRun<std::vector<Ref<WaterBody>>> all;

template <class Holds>
WaterBody* Newest(const Holds& holds) {
  // Searched from the back, so where waters overlap the one enabled last wins.
  const auto found = std::find_if(all->rbegin(), all->rend(), [&](const auto& water) {
    return water && !water.IsAside() && holds(water->WorldBounds());
  });
  return found == all->rend() ? nullptr : found->get();
}
}  // namespace

const std::vector<Ref<WaterBody>>& WaterBody::All() { return *all; }
void WaterBody::OnEnable() { all->emplace_back(this); }
void WaterBody::OnDisable() { std::erase(*all, this); }

WaterBody* WaterBody::TryGetWaterAt(Vec3 point) {
  return Newest([&](const Bounds& box) { return box.Contains(point); });
}

WaterBody* WaterBody::TryGetBodyInWater(Vec3 bodyCenter, float bodyHalfHeight) {
  return Newest([&](const Bounds& box) { return IsBodyInside(box, bodyCenter, bodyHalfHeight); });
}

bool WaterBody::IsBodyInside(const Bounds& box, Vec3 bodyCenter, float bodyHalfHeight) {
  // The body counts as a line without width: it is inside as soon as its lower end reaches the
  // box, even with its middle above.
  return box.Overlaps({bodyCenter, {0, std::max(bodyHalfHeight, 0.0f), 0}});
}

Bounds WaterBody::ExpandUpward(const Bounds& box, float upwardMargin) {
  return upwardMargin > 0 ? Bounds::FromMinMax(box.Min(), box.Max() + Up * upwardMargin) : box;
}

Bounds WaterBody::WorldBounds() const { return {Owner().Position() + boxCenter, glm::abs(boxSize) * 0.5f}; }

bool WaterBody::Holds(Bola::RagdollBindable& person) const {
  const Bola::HitLine body = person.GetHitLine();
  return IsBodyInside(WorldBounds(), body.Middle(), body.height / 2);
}

void WaterBody::SetSurfaceY(float surfaceY) {
  constexpr float leastDepth = 0.01f;  // m
  // Read before boxSize changes, since the bottom stays and only the top moves: with the bottom at
  // -2, a surface at -0.5 gives a height of 1.5 and a middle at -1.25.
  const float bottom = WorldBounds().Min().y;
  boxSize.y = std::max(surfaceY - bottom, leastDepth);
  boxCenter.y = bottom + boxSize.y / 2 - Owner().Position().y;
  waterSurfaceY = surfaceY;
}

void WaterBody::SpawnSplash(Vec3 point) {
  LevelFx::SpawnOnGround(splashFxPrefab.get(), {point.x, waterSurfaceY, point.z}, splashScale,
                         std::max(splashLifetime, 0.1f));
}

}  // namespace Doduva
