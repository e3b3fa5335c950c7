#include "game/throw/bola/TautCoil.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"

namespace Doduva::Bola {

BodyShape::BodyShape(const Collider& collider, const Pose& drawn, const Pose& simulated, float clothes)
    : collider(&collider), drawn(drawn), simulated(simulated), clothes(clothes) {
  const Bounds bounds = collider.WorldBounds();
  centre = drawn.ToWorld(simulated.ToLocal(bounds.center));
  radius = Length(bounds.extents);
}

Vec3 BodyShape::ClosestTo(Vec3 point) const {
  return drawn.ToWorld(simulated.ToLocal(collider->ClosestPoint(simulated.ToWorld(drawn.ToLocal(point)))));
}

TautCoil::Way TautCoil::WayToBody(Vec3 point) const {
  Way way;
  float distance = Infinity;  // to the clothes
  for (const BodyShape& shape : body) {
    if (Distance(point, shape.centre) - shape.radius - shape.clothes >= distance) continue;
    const Vec3 toBody = shape.ClosestTo(point) - point;
    if (const float its = Length(toBody) - shape.clothes; its < distance) way = {toBody, shape.clothes}, distance = its;
  }
  return way;
}

void TautCoil::Draw(std::span<Vec3> coil, float share, Vec3 axis) {
  if (coil.empty() || body.empty()) return;
  constexpr std::size_t Stride = 4;  // the points between go along
  constexpr float Haste = 20;        // 1/s: between two limbs a point would jump from one to the other
  const std::size_t last = coil.size() - 1;
  shifts_.resize((last + Stride - 1) / Stride + 1);
  const float step = 1 - std::exp(-Haste * Time::Delta());
  for (std::size_t i = 0; i < shifts_.size(); ++i) {
    const auto [way, farthest] = WayToBody(coil[std::min(i * Stride, last)]);
    const Vec3 along = Project(way, axis);
    const float gap = Length(way);
    const Vec3 wanted =
        gap > farthest ? (way - ClampLength(along, 2 * farthest)) * (share * (1 - farthest / gap)) : Zero;
    shifts_[i] = Lerp(shifts_[i], wanted, step);
  }
  for (std::size_t i = 0; i <= last; ++i)
    coil[i] += Lerp(shifts_[i / Stride], shifts_[std::min(i / Stride + 1, shifts_.size() - 1)],
                    static_cast<float>(i % Stride) / Stride);
}

}  // namespace Doduva::Bola
