/*
 * Moves rope points by position alone: a point's speed is the difference between its current and
 * previous position, so moving one without the other also changes its speed. Integrate shifts the
 * free points first, and SolveDistanceConstraints then restores the spacing which that step
 * disturbed. Pinned points stay where they are in all of these functions, and pull on their
 * neighbours without yielding.
 */
#include "game/rope/VerletRope.h"

#include <algorithm>
#include <cmath>

#include "game/rope/RopeState.h"
#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr float SamePlace = 1e-7f;  // m, neighbours this close have no direction to be moved along

}  // namespace

void VerletRope::Integrate(RopeState& rope, float dt, Vec3 gravity, float damping) {
  Integrate(rope, dt, gravity, damping, damping, damping);
}

void VerletRope::Integrate(RopeState& rope, float dt, Vec3 gravity, float endDamping, float ropeDamping) {
  Integrate(rope, dt, gravity, endDamping, endDamping, ropeDamping);
}

void VerletRope::Integrate(RopeState& rope, float dt, Vec3 gravity, float firstDamping, float lastDamping,
                           float ropeDamping) {
  // Speeds are kept as displacement per step, so gravity takes the square of the step length.
  const Vec3 fall = gravity * (dt * dt);
  for (int i = 0; i < rope.count; ++i) {
    if (rope.pinned[i]) continue;
    // In a rope of a single point, that point counts as the first end.
    const float damping = i == 0 ? firstDamping : i == rope.count - 1 ? lastDamping : ropeDamping;
    const Vec3 old = rope.cur[i];
    rope.cur[i] = old + (old - rope.prev[i]) * damping + fall;
    rope.prev[i] = old;
  }
}

void VerletRope::SolveDistanceConstraints(RopeState& rope, int iterations) {
  // Every segment starts from what the one before it has just moved, and so disturbs that one
  // again; more passes come closer to the rest length.
  for (int iteration = 0; iteration < iterations; ++iteration) {
    for (int j = 0; j + 1 < rope.count; ++j) {
      const bool fixedA = rope.pinned[j], fixedB = rope.pinned[j + 1];
      if (fixedA && fixedB) continue;
      const Vec3 delta = rope.cur[j + 1] - rope.cur[j];
      const float length = Length(delta);
      if (length < SamePlace) continue;
      // Points towards the other point when stretched and away when squeezed: at length 0.12 and
      // rest length 0.10 it is a sixth of delta, or 0.02, and two free points take 0.01 each.
      const Vec3 correction = delta * ((length - rope.segmentRestLength) / length);
      if (fixedB) {
        rope.cur[j] += correction;
      } else if (fixedA) {
        rope.cur[j + 1] -= correction;
      } else {
        rope.cur[j] += correction * 0.5f;
        rope.cur[j + 1] -= correction * 0.5f;
      }
    }
  }
}

void VerletRope::SolveDistanceConstraints(RopeState& rope, int iterations, float endMass, float compressionScale) {
  if (compressionScale >= 1.0f && Approximately(endMass, 1.0f)) return SolveDistanceConstraints(rope, iterations);

  // With endMass 4 an end yields 0.25 against 1 for its neighbour, so it takes a fifth of the
  // correction. The lower bound limits the yield to 100.
  const float endYield = 1.0f / std::max(endMass, 0.01f);  // how readily an end moves
  const float compression = Clamp01(compressionScale);
  const auto yieldOf = [&](int i) { return rope.pinned[i] ? 0.0f : i == 0 || i == rope.count - 1 ? endYield : 1.0f; };
  for (int iteration = 0; iteration < iterations; ++iteration) {
    for (int j = 0; j + 1 < rope.count; ++j) {
      const float yieldA = yieldOf(j), yieldB = yieldOf(j + 1);
      // Both points are pinned; the sum is a divisor below.
      if (yieldA + yieldB <= 0.0f) continue;
      const Vec3 delta = rope.cur[j + 1] - rope.cur[j];
      const float length = Length(delta);
      if (length < SamePlace) continue;
      float excess = length - rope.segmentRestLength;
      // Only squeezed segments are softened: at scale 0 they stay bunched, while stretched ones
      // are still pulled in fully.
      if (excess < 0.0f) excess *= compression;
      const Vec3 correction = delta * (excess / length / (yieldA + yieldB));
      rope.cur[j] += correction * yieldA;
      rope.cur[j + 1] -= correction * yieldB;
    }
  }
}

float VerletRope::ScaleDamping(float damping, float subDt, float referenceSubDt) {
  if (subDt <= 0.0f || referenceSubDt <= 0.0f || Approximately(subDt, referenceSubDt)) return damping;
  // Damping multiplies up over steps, hence the power: 0.9 at the reference step becomes about
  // 0.949 at half of it, and two such steps give 0.9 again.
  return std::pow(Clamp01(damping), subDt / referenceSubDt);
}

void VerletRope::RescaleImplicitVelocity(RopeState& rope, float factor) {
  if (factor <= 0.0f || Approximately(factor, 1.0f)) return;
  // Shifts the previous position and not the current one, so nothing jumps. At half the step
  // length, factor 0.5 halves the displacement per step.
  for (int i = 0; i < rope.count; ++i)
    if (!rope.pinned[i]) rope.prev[i] = rope.cur[i] - (rope.cur[i] - rope.prev[i]) * factor;
}

// A bundle is much wider than deep, so that its outline counts and not the radius round all of it.
void VerletRope::PushOutOfCylinder(RopeState& rope, const CylinderSurface& body, float ropeRadius) {
  const float farthest = body.radius + ropeRadius;
  for (int i = 0; i < rope.count; ++i) {
    if (rope.pinned[i]) continue;
    const float z = body.AxialCoord(rope.cur[i]);
    const Vec3 out = rope.cur[i] - body.AxisPointAt(z);
    // Sorts out by the base radius before the outline is asked, so a point farther out than that
    // is left alone.
    if (z < -ropeRadius || z > body.height + ropeRadius || Length(out) >= farthest) continue;
    const float distance = body.IsPolar() ? body.RadiusAt(z, Normalize(out)) + ropeRadius : farthest;
    if (Length(out) < distance) rope.cur[i] = body.PushOutRadially(rope.cur[i], distance);
  }
}

}  // namespace Doduva::Bola::Sim
