/*
 * Spreads items evenly between two ends, then moves them on each frame, wraps them round and
 * scales them by their distance to the nearer end, so that with a fade the jump back happens at
 * size 0.
 */
#include "game/gimmicks/belts/DecorBeltFlow.h"

#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(DecorBeltFlow);

// With ends at -2.6 and 3.9 an item at 4.0 comes back at -2.5.
float DecorBeltFlow::WrapAlong(float z, float start, float end) {
  return end - start <= 1e-4f ? start : start + Repeat(z - start, end - start);
}

float DecorBeltFlow::EdgeScale(float z, float start, float end, float fade) {
  return fade <= 1e-4f ? 1 : SmoothStep01(std::min(z - start, end - z) / fade);
}

void DecorBeltFlow::OnStart() {
  // An empty entry still takes its share of the length, so it leaves a gap.
  const float spacing = std::max(endZ - startZ, 0.01f) / static_cast<float>(std::max<std::size_t>(items.size(), 1));
  for (std::size_t i = 0; i < items.size(); ++i)
    if (items[i])
      moving_.push_back({items[i], items[i]->LocalScale(), startZ + spacing * (static_cast<float>(i) + 0.5f)});
  for (const Item& item : moving_) Place(item);
}

void DecorBeltFlow::OnFrame() {
  const float distance = speed * Time::Delta();
  for (Item& item : moving_) {
    item.along = WrapAlong(item.along + distance, startZ, endZ);
    Place(item);
  }
  Run(distance);
}

void DecorBeltFlow::Place(const Item& item) const {
  if (!item.object) return;
  const Vec3 at = item.object->LocalPosition();
  item.object->SetLocalPosition({at.x, at.y, item.along});
  item.object->SetLocalScale(item.size * EdgeScale(item.along, startZ, endZ, fadeLength));
}

}  // namespace Doduva
