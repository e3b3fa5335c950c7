/*
 * Once a frame, late, it reads the rope's line points and turns each weight's up axis along the
 * rope. Init hands over the line, two weights and their radius. OnLateFrame passes each weight
 * that still exists to Orient, which gathers points from the nearer rope end and lets
 * TryResolveCapDirection choose among them.
 */
#include "game/throw/bola/BolaMagnetWeightOrienter.h"

#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

COMPONENT(BolaMagnetWeightOrienter);

void BolaMagnetWeightOrienter::Init(LineRenderer* rope, SceneObject* weightA, SceneObject* weightB,
                                    float weightRadius) {
  rope_ = rope;
  weights_ = {weightA, weightB};
  // A radius of 0.1 gives 0.12, a little outside the weight; the lower bound keeps it above zero.
  clearRadius_ = std::max(weightRadius * 1.2f, 0.001f);
}

void BolaMagnetWeightOrienter::OnLateFrame() {
  if (!rope_ || rope_->points.size() < 2) return;
  for (const auto& weight : weights_)
    if (weight) Orient(*weight);
}

void BolaMagnetWeightOrienter::Orient(SceneObject& weight) {
  const auto pointAt = [&](std::size_t i) {
    return rope_->worldSpace ? rope_->points[i] : rope_->Owner().PointToWorld(rope_->points[i]);
  };
  const Vec3 center = weight.Position();
  const std::size_t count = rope_->points.size(), last = count - 1;
  // The nearer end is found anew on each call, so neither weight is tied to one end; on a tie the
  // first point wins.
  const bool isAtStart = LengthSquared(pointAt(0) - center) <= LengthSquared(pointAt(last) - center);
  std::array<Vec3, MaxProbePoints> probe;
  const std::size_t taken = std::min(count, MaxProbePoints);
  for (std::size_t i = 0; i < taken; ++i) probe[i] = pointAt(isAtStart ? i : last - i);
  // Without a direction the weight keeps the rotation it had.
  if (const auto direction = TryResolveCapDirection(center, std::span(probe).first(taken), clearRadius_))
    weight.SetRotation(FromToRotation(Up, *direction));
}

std::optional<Vec3> BolaMagnetWeightOrienter::TryResolveCapDirection(Vec3 center, std::span<const Vec3> endwardPoints,
                                                                     float clearRadius) {
  Vec3 furthest{};
  for (const Vec3 point : endwardPoints) {
    const Vec3 way = point - center;
    if (LengthSquared(way) > LengthSquared(furthest)) furthest = way;
    if (LengthSquared(way) > clearRadius * clearRadius) break;
  }
  if (LengthSquared(furthest) < 1e-8f) return std::nullopt;
  return Normalize(furthest);
}

}  // namespace Doduva::Bola
