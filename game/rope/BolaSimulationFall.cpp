// What comes after: the loose ends of a bound rope sway, and a rope that missed falls and comes to rest.
#include <algorithm>
#include <cmath>

#include "engine/base/Curve.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/VerletRope.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr float BoundTailFloorFriction = 0.35f;  // share of its sideways speed that a point loses at each touch

// A random direction across the given one, not longer than √2. The same seed, the same direction.
Vec3 Astray(Vec3 direction, float seed) {
  const Vec3 side = Normalize(Cross(direction, std::abs(direction.y) < 0.9f ? Up : Right));
  return side * (2.0f * Noise(seed, 0.37f) - 1.0f) + Cross(direction, side) * (2.0f * Noise(0.37f, seed) - 1.0f);
}

float SeedOf(float noiseSeed, int point) { return noiseSeed + static_cast<float>(point) * 0.173f; }

}  // namespace

// ---- Loose ends of a bound rope ------------------------------------------------------------------

std::optional<BolaSimulation::BoundTail> BolaSimulation::TryBeginBoundTail() {
  if (state_ != BolaState::Bound) return std::nullopt;
  const auto first = std::find(rope_.pinned.begin(), rope_.pinned.end(), 1);
  if (first == rope_.pinned.end()) return std::nullopt;
  const auto last = std::find(rope_.pinned.rbegin(), rope_.pinned.rend(), 1);
  boundTailAnchorA_ = static_cast<int>(first - rope_.pinned.begin());
  // With points 8 to 13 of 20 on the coil, rend() − last is 14, so the last anchor is 13; 8 points
  // hang loose before the coil and 6 after it.
  boundTailAnchorB_ = static_cast<int>(rope_.pinned.rend() - last) - 1;
  const BoundTail tail{boundTailAnchorA_, boundTailAnchorB_, boundTailAnchorA_, rope_.count - 1 - boundTailAnchorB_};
  return tail.freeCountA > 0 || tail.freeCountB > 0 ? std::optional(tail) : std::nullopt;
}

void BolaSimulation::StepBoundTail(float dt, Vec3 anchorA, Vec3 anchorB, const CylinderSurface* pushSurface,
                                   float floorY, float endClearance) {
  if (!(dt > 0.0f) || state_ != BolaState::Bound || boundTailAnchorA_ < 0) return;
  rope_.PinMove(boundTailAnchorA_, anchorA);
  rope_.PinMove(boundTailAnchorB_, anchorB);
  const float subDt = PrepareSubDt(dt, params_.verletSubsteps);
  const float damping = VerletRope::ScaleDamping(params_.boundTailDamping, subDt, BolaSimParams::ReferenceSubDt);
  for (int substep = 0; substep < params_.verletSubsteps; ++substep) {
    VerletRope::Integrate(rope_, subDt, -Up * params_.gravityFree, damping);
    VerletRope::SolveDistanceConstraints(rope_, params_.verletIterations);
    if (pushSurface) VerletRope::PushOutOfCylinder(rope_, *pushSurface, params_.ropeRadius);
    // The floor comes last, for the constraints and the push off the body can both press a point
    // below it.
    if (floorY != -Infinity) ClampTailToFloor(floorY, endClearance);
  }
}

void BolaSimulation::ClampTailToFloor(float floorY, float endClearance) {
  for (int i = 0; i < rope_.count; ++i) {
    const float lowest = floorY + Clearance(i, endClearance);
    if (!rope_.pinned[i] && rope_.cur[i].y < lowest) SlideOnFloor(i, lowest);
  }
}

// Between a point's middle and the floor; the weights are thicker than the rope.
float BolaSimulation::Clearance(int i, float endClearance) const {
  const bool isWeight = i == 0 || i == rope_.count - 1;
  return isWeight ? std::max(params_.ropeRadius, endClearance) : params_.ropeRadius;
}

void BolaSimulation::SlideOnFloor(int i, float lowest) {
  Vec3 &cur = rope_.cur[i], &prev = rope_.prev[i];
  cur.y = lowest;
  // Speed is the way from prev to cur, so friction moves prev: from 0.90 toward a cur of 1.00 it
  // goes to 0.935, and 0.065 of the 0.10 is left.
  prev.x += (cur.x - prev.x) * BoundTailFloorFriction;
  prev.z += (cur.z - prev.z) * BoundTailFloorFriction;
  prev.y = std::max(prev.y, lowest);  // falls no further, and isn't thrown up either
}

// ---- A rope that missed ----------------------------------------------------------------------------

void BolaSimulation::SetMissedFallEnvironment(float floorY, float endClearance, const std::optional<Bounds>& ends,
                                              float besideY) {
  // ResetMissedFall leaves these four as they are, so a resumed fall goes on with the last floor
  // unless a new one is set.
  fall_.floorY = floorY;
  fall_.endClearance = endClearance;
  fall_.floorEnds = ends;
  fall_.besideY = besideY;
}

// Off a surface with that normal, or at the end of the flight without one.
void BolaSimulation::BeginMissedFall(Vec3 normal, float dt) {
  const bool bounced = LengthSquared(normal) >= 1e-8f;
  // Set directly and not by PrepareSubDt, since the loop below writes every displacement anew for
  // this length; rescaling them as well would change the speed twice.
  const float subDt = lastSubDt_ = dt / static_cast<float>(std::max(params_.missedFallSubsteps, 1));
  const Vec3 pull = DirectionOr(rope_.cur.back() - rope_.cur.front(), Zero) *
                    (subDt * std::max(params_.missedFallEndConvergeSpeed, 0.0f));
  for (int i = 0; i < rope_.count; ++i) {
    // The weights were placed once in the step, the points between them moved in each substep.
    const float movedIn = rope_.pinned[i] ? dt : dt / static_cast<float>(std::max(params_.verletSubsteps, 1));
    const float seed = SeedOf(params_.noiseSeed, i);
    // A weight that moved 0.4 m in a step of 0.02 s had 20 m/s, which makes 0.1 m in a substep of
    // 0.005 s at a release scale of 1. The pins tell which time applies, so they are cleared only
    // afterwards.
    Vec3 delta = rope_.Velocity(i, movedIn) * (subDt * params_.missedFallReleaseSpeedScale);
    delta = bounced ? ReflectFallDeltaWithNoise(delta, normal, params_.envBounceRestitution,
                                                params_.envBounceMinNormalSpeed, subDt, params_.envBounceNoise, seed, 0)
                    : ScatterFallDelta(delta, params_.missedFallReleaseNoise, seed);
    if (i == 0) delta += pull;
    if (i == rope_.count - 1) delta -= pull;
    rope_.prev[i] = rope_.cur[i] - delta;
    rope_.pinned[i] = 0;
  }
  ResetMissedFall(!bounced || params_.missedFallSagOnBounce);
  fall_.fromDistanceCutoff = !bounced;
  // Raised last, so that a handler finds the fall fully set up.
  Raise(OnMissed);
}

void BolaSimulation::ResetMissedFall(bool sagging) {
  state_ = BolaState::MissedFall;
  fall_.time = 0;
  fall_.stillSteps = 0;
  fall_.floorTouched = false;
  fall_.sagging = sagging;
  // NaN marks that there is no earlier height to compare with; SaggingEnds then goes by the ends'
  // own speeds.
  fall_.lastLowestEndY = NaN;
  fall_.contactHold = 0;
}

bool BolaSimulation::ResumeMissedFall() {
  if (state_ != BolaState::Missed || !params_.physicsFallEnabled) return false;
  // CarryMissed moves cur alone, so without this the way it was carried would turn into speed.
  rope_.prev = rope_.cur;
  std::fill(rope_.pinned.begin(), rope_.pinned.end(), 0);
  ResetMissedFall(params_.missedFallSagOnBounce);
  return true;
}

void BolaSimulation::CarryMissed(const std::function<Vec3(Vec3)>& move) {
  if (state_ == BolaState::Missed) std::transform(rope_.cur.begin(), rope_.cur.end(), rope_.cur.begin(), move);
}

void BolaSimulation::StepMissedFall(float dt) {
  fall_.contactSpeed = 0;
  fall_.contactThisStep = false;
  fall_.time += dt;
  const int substeps = std::max(params_.missedFallSubsteps, 1);
  const float subDt = PrepareSubDt(dt, substeps);
  if (fall_.sagging && SaggingEnds(dt, subDt)) fall_.sagging = false;
  FallFreely(subDt, substeps);
  fall_.lastLowestEndY = LowestEndY();

  float fastest = 0;
  for (int i = 0; i < rope_.count; ++i) fastest = std::max(fastest, Length(rope_.Velocity(i, subDt)));
  // Rest takes a run of slow steps, and one fast step starts the count again, so a moment's
  // standstill at the top of a bounce needn't end the fall. The longest duration ends it in any
  // case, even in the air.
  fall_.stillSteps = fastest < params_.missedFallSettleSpeed ? fall_.stillSteps + 1 : 0;
  if (fall_.stillSteps < std::max(params_.missedFallSettleFrames, 1) && fall_.time < params_.missedFallMaxDuration)
    return;
  rope_.prev = rope_.cur;
  state_ = BolaState::Missed;
}

float BolaSimulation::LowestEndY() const { return std::min(rope_.cur.front().y, rope_.cur.back().y); }

// A rope sags while it is high up, and is firm again when it comes to land.
bool BolaSimulation::SaggingEnds(float dt, float subDt) const {
  if (fall_.floorTouched && !params_.missedFallSagBetweenBounces) return true;
  if (!HasMissedFallFloor()) return false;
  const float lowest = LowestEndY();
  const float fallSpeed = std::isnan(fall_.lastLowestEndY)
                              ? -std::min(rope_.Velocity(0, subDt).y, rope_.Velocity(rope_.count - 1, subDt).y)
                              : (fall_.lastLowestEndY - lowest) / std::max(dt, 1e-6f);
  // Falling at 6 m/s with a lookahead of 0.1 s reaches 0.6 m, which beats a fixed approach of 0.3
  // m, so the rope firms up 0.6 m above the floor. A rising rope counts as speed 0 and leaves only
  // the fixed distance.
  const float reach = std::max(std::max(params_.missedFallSagFloorApproach, 0.0f),
                               std::max(fallSpeed, 0.0f) * std::max(params_.missedFallSagFloorLookahead, 0.0f));
  return reach > 0.0f && lowest <= fall_.floorY + reach;
}

void BolaSimulation::FallFreely(float subDt, int substeps) {
  // Chance holds one weight back more than the other, so that the rope doesn't fall as level as a stick.
  const float drag = std::max(params_.missedFallEndDragPerSec, 0.0f);
  // The cap at 0.95 keeps the weaker drag from being cancelled. With a drag of 2 and an asymmetry
  // of 0.3 the ends get 2.6 and 1.4, and noiseSeed picks which gets more, so the same seed favours
  // the same end.
  const float uneven = Clamp(params_.missedFallEndDragAsymmetry, 0.0f, 0.95f) *
                       (Noise(11.37f + params_.noiseSeed * 0.6180339f, 4.71f) >= 0.5f ? 1.0f : -1.0f);
  const float dampingA = std::exp(-subDt * drag * (1.0f + uneven));
  const float dampingB = std::exp(-subDt * drag * (1.0f - uneven));
  const float dampingRope = std::exp(-subDt * std::max(params_.missedFallRopeDragPerSec, 0.0f));
  for (int substep = 0; substep < substeps; ++substep) {
    VerletRope::Integrate(rope_, subDt, -Up * params_.gravityFree, dampingA, dampingB, dampingRope);
    // Read before it is counted down, so a hold of 3 stiffens the next 3 substeps, not 2.
    const bool held = fall_.contactHold > 0;
    if (held) --fall_.contactHold;
    const bool soft = fall_.sagging && !held && (params_.missedFallSagBetweenBounces || !fall_.floorTouched);
    VerletRope::SolveDistanceConstraints(
        rope_, params_.verletIterations,
        soft ? params_.missedFallAirborneEndConstraintMass : params_.missedFallEndConstraintMass,
        soft ? Clamp01(params_.missedFallAirborneCompression) : 1.0f);
    if (HasMissedFallFloor()) BounceOrClampMissedFallFloor(subDt);
  }
}

// True past the end of the floor. There a point hangs down, and doesn't swing back in through the side.
bool BolaSimulation::KeepBesideFloor(int i) {
  if (!fall_.floorEnds) return false;
  Vec3 &cur = rope_.cur[i], &prev = rope_.prev[i];
  const Vec3 way = cur - fall_.floorEnds->center, inside = fall_.floorEnds->extents - glm::abs(way);
  if (inside.x < 0 || inside.z < 0) return true;
  const int side = inside.x < inside.z ? 0 : 2;
  // A point 0.30 m in from the edge and 0.05 m under the floor sank through the top; one 0.02 m in
  // and 0.10 m under came through the side and is pushed out. A point above the floor has a
  // negative depth and stays where it is.
  if (inside[side] > fall_.floorY - cur.y) return false;  // it came from above
  // prev is set along with cur, so the push leaves no speed along that axis.
  cur[side] = prev[side] =
      fall_.floorEnds->center[side] + Sign(way[side]) * (fall_.floorEnds->extents[side] + params_.ropeRadius);
  return true;
}

void BolaSimulation::BounceOrClampMissedFallFloor(float subDt) {
  for (int i = 0; i < rope_.count; ++i) {
    if (rope_.pinned[i]) continue;
    // Asked first, as it may move the point. Past the edge besideY applies, and at −infinity the
    // point falls on without a contact.
    const float floorY = KeepBesideFloor(i) ? fall_.besideY : fall_.floorY;
    const float lowest = floorY + Clearance(i, fall_.endClearance);
    if (!(rope_.cur[i].y < lowest)) continue;
    // Has to be taken before cur.y is lifted, which would hide the speed of the impact.
    const Vec3 moved = rope_.cur[i] - rope_.prev[i];
    const float downSpeed = -moved.y / std::max(subDt, 1e-6f);
    fall_.floorTouched = true;
    fall_.contactHold = std::max(fall_.contactHold, params_.missedFallSagContactHoldSubsteps);
    RecordMissedFallContact(rope_.cur[i], downSpeed);

    const bool isWeight = i == 0 || i == rope_.count - 1;
    // Only a weight that lands fast enough bounces. Slow ones slide like the rope, so that small
    // hops die out and the rope can come to rest.
    if (!isWeight || downSpeed <= params_.missedFallFloorBounceMinSpeed) {
      SlideOnFloor(i, lowest);
      continue;
    }
    rope_.cur[i].y = lowest;
    // At a restitution of 0.4 a weight that moved (0.1, −0.05, 0) goes back by (0.04, 0.02, 0),
    // before the noise. prev is placed that far behind, so cur stays on the floor until the next
    // substep.
    rope_.prev[i] = rope_.cur[i] - ReflectFallDeltaWithNoise(moved, Up, params_.missedFallFloorRestitution, 0, subDt,
                                                             params_.missedFallBounceNoise,
                                                             SeedOf(params_.noiseSeed, i), fall_.time);
  }
}

// Only the hardest contact of a step is heard and seen.
void BolaSimulation::RecordMissedFallContact(Vec3 at, float downSpeed) {
  if (fall_.contactThisStep && downSpeed < fall_.contactSpeed) return;
  fall_.contactThisStep = true;
  fall_.contactSpeed = std::max(downSpeed, 0.0f);
  fall_.contactPoint = {at.x, fall_.floorY, at.z};
}

// ---- Thrown back and scattered ---------------------------------------------------------------------

Vec3 BolaSimulation::ReflectFallDelta(Vec3 delta, Vec3 normal, float restitution, float minNormalSpeed, float dt) {
  if (LengthSquared(normal) < 1e-8f) return delta;
  const Vec3 n = Normalize(normal);
  const Vec3 back = (delta - n * (2.0f * Dot(n, delta))) * std::max(restitution, 0.0f);
  const float least = std::max(minNormalSpeed, 0.0f) * std::max(dt, 1e-6f);
  // Mirroring (0.1, −0.02, 0) at an upward normal with restitution 0.5 gives (0.05, 0.01, 0). A
  // least speed of 3 m/s over 0.005 s is 0.015 m, so y is raised to 0.015. As least is never
  // negative, the result doesn't point into the surface, even when the point was already leaving
  // it.
  return back + n * std::max(least - Dot(n, back), 0.0f);
}

Vec3 BolaSimulation::ReflectFallDeltaWithNoise(Vec3 delta, Vec3 normal, float restitution, float minNormalSpeed,
                                               float dt, float noiseFrac, float seed, float time) {
  const Vec3 back = ReflectFallDelta(delta, normal, restitution, minNormalSpeed, dt);
  if (!(noiseFrac > 0.0f) || LengthSquared(normal) < 1e-8f) return back;
  const Vec3 n = Normalize(normal);
  // The scatter runs across the normal, so the speed off the surface stays as it was. A rebound of
  // 0.1 with a noise of 0.2 strays by 0.028 at most.
  return back + Astray(n, seed + 5.0f * time) * (std::abs(Dot(n, back)) * noiseFrac);
}

Vec3 BolaSimulation::ScatterFallDelta(Vec3 delta, float noise, float seed) {
  const float length = Length(delta);
  // Hardly any motion has no direction to scatter across, and dividing by its length would blow
  // up.
  if (!(noise > 0.0f) || length < 1e-7f) return delta;
  return delta + Astray(delta / length, seed) * (length * noise);
}

}  // namespace Doduva::Bola::Sim
