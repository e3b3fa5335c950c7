// The flight: the bola spins along its course until the rope meets a target, a wall or the end of its way.
#include <algorithm>
#include <cmath>

#include "game/rope/BolaSimulation.h"
#include "game/rope/CylinderHitDetector.h"
#include "game/rope/VerletRope.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

// For a unit normal, 0.7 is the cosine of about 45.6 degrees, so a floor with that slope or less
// can be skimmed along.
constexpr float FloorGraceMinNormalY = 0.7f;  // a steeper floor isn't skimmed along

// The box in which the rope can touch a target, with a centimetre to spare.
Bounds TouchBounds(const CylinderSurface& surface, float ropeRadius) {
  Bounds bounds{surface.basePoint};
  bounds.Include(surface.AxisPointAt(surface.height));
  // The margin goes onto every axis, whichever way the cylinder leans, so the box is larger than
  // the shape and only sorts out targets before the exact sweep.
  bounds.extents += surface.radius + ropeRadius + 0.01f;
  return bounds;
}

// Needs a non-empty "from" and a "to" of at least the same length. A box round both ends of a
// straight step holds the whole step.
Bounds SweptBounds(const std::vector<Vec3>& from, const std::vector<Vec3>& to) {
  Vec3 low = from[0], high = from[0];
  for (std::size_t i = 0; i < from.size(); ++i) {
    low = glm::min(low, glm::min(from[i], to[i]));
    high = glm::max(high, glm::max(from[i], to[i]));
  }
  return Bounds::FromMinMax(low, high);
}

// PassesTiltGate wants a tilt strictly under bounceTiltDeg, hence the half degree: with a limit of
// 60, a setting of 70 becomes 59.5.
float InsideTiltGate(float tiltDeg, const BolaSimParams& params) {
  return Clamp(tiltDeg, 0.0f, std::max(params.bounceTiltDeg - 0.5f, 0.0f));
}

}  // namespace

// The order matters: posBefore_ is saved before anything moves, the weights are pinned round the
// moved centre, the rope between them follows, and the sweep then compares both sets of positions.
// Once bounced, the rope no longer looks for targets. When the sweep returns true, the flight has
// turned into a wrap, a bounce or a miss, so the end isn't checked in this step.
void BolaSimulation::StepFlight(float dt) {
  std::copy(rope_.cur.begin(), rope_.cur.end(), posBefore_.begin());
  flightTime_ += dt;
  MoveCenter(dt);
  RaisePulses(OnSpinPulse, spinPulseCount_, std::abs(phase_), params_.spinPulsesPerRev);
  PlaceWeights();
  StepFlyingRope(dt);
  if (!hasBounced_ && SweepTargets(dt)) return;
  EndFlightWhenDue(dt);
}

void BolaSimulation::MoveCenter(float dt) {
  if (hasBounced_) {
    bounceTime_ += dt;
    // The velocity changes first and the centre then moves with the new one. The floor grace plays
    // no part after a bounce.
    bounceVel_ -= Up * (params_.bounceGravity * dt);
    center_ += bounceVel_ * dt;
    traveledDistance_ += Length(bounceVel_ * dt);
    phase_ += spinOmega_ * params_.bounceSpinFactor * dt;
    return;
  }
  const Vec3 before = center_;
  phase_ += spinOmega_ * dt;
  center_ += flightDir_ * (params_.flightSpeed * dt);
  traveledDistance_ += params_.flightSpeed * dt;
  if (!floorGracePending_) return;
  ClampCenterToGracePlane();
  // Only the way along the floor uses up the grace: 0.4 m flown at 30 degrees down onto a level
  // floor count as about 0.35 m.
  floorGraceTraveled_ += Length(ProjectOnPlane(center_ - before, floorGraceNormal_));
}

// The weights sit opposite each other, so center_ stays their midpoint. At phase 0 the last one is
// at center_ + spinE1_ * spinRadius_.
void BolaSimulation::PlaceWeights() {
  const Vec3 arm = (spinE2_ * std::sin(phase_) + spinE1_ * std::cos(phase_)) * spinRadius_;
  rope_.PinMove(0, center_ - arm);
  rope_.PinMove(rope_.count - 1, center_ + arm);
}

// The rope between the weights lags behind and is drawn straight as the spin takes hold.
void BolaSimulation::StepFlyingRope(float dt) {
  const float subDt = PrepareSubDt(dt, params_.verletSubsteps);
  const float damping = VerletRope::ScaleDamping(params_.damping, subDt, BolaSimParams::ReferenceSubDt);
  // With a ramp of 0.2 s, the pull has a quarter of straightenRate after 0.05 s. The lower limit
  // keeps a ramp of 0 from dividing by zero.
  const float rate = params_.straightenRate * Clamp01(flightTime_ / std::max(params_.straightenRampTime, 1e-4f));
  const Vec3 first = rope_.cur.front(), last = rope_.cur.back();
  for (int substep = 0; substep < params_.verletSubsteps; ++substep) {
    // No gravity acts on the rope in flight.
    VerletRope::Integrate(rope_, subDt, Zero, damping);
    for (int i = 1; i + 1 < rope_.count; ++i) {
      const Vec3 straight = Lerp(first, last, rope_.arcCoord[i] / rope_.cordLength);
      // Only cur moves, so the integration turns this correction into speed in the next substep.
      // The solver afterwards mends the lengths it has disturbed.
      rope_.cur[i] += (straight - rope_.cur[i]) * rate;
    }
    VerletRope::SolveDistanceConstraints(rope_, params_.verletIterations);
  }
}

// ---- Targets -----------------------------------------------------------------------------------

// Free targets come first: one that is bound already is only wrapped when nobody else is touched or meant.
bool BolaSimulation::SweepTargets(float dt) {
  const Bounds swept = SweptBounds(posBefore_, rope_.cur);
  return SweepTargets(dt, swept, false) || SweepTargets(dt, swept, true);
}

// The first target in list order that takes the rope ends the search; distances aren't compared.
// True means that the flight mustn't go on in this step.
bool BolaSimulation::SweepTargets(float dt, const Bounds& swept, bool bound) {
  for (Target& target : targets_) {
    if (target.isBound != bound || !target.IsSweepCandidate()) continue;
    std::optional<RopeHitInfo> hit;
    if (swept.Overlaps(TouchBounds(target.surface, params_.ropeRadius)))
      hit = CylinderHitDetector::SweptHit(posBefore_, rope_.cur, rope_.arcCoord, target.surface, params_.ropeRadius);
    if (!hit) {
      // One step without contact ends the latch, even if the box test alone has ruled the target
      // out.
      target.aimLatched = false;
      continue;
    }
    if (AimIntentSkips(target)) {
      target.aimLatched = target.aimRole != AimIntentRole::Offscreen;  // until the rope has left it
      continue;
    }
    if (WrapOrBounce(target, *hit, dt)) return true;
  }
  return false;
}

// False when the rope passes the target by.
bool BolaSimulation::WrapOrBounce(const Target& target, const RopeHitInfo& hit, float dt) {
  const TiltGateAnswer answer = ClassifyTiltGate(target, hit.point);
  // A plain wrap goes ahead whatever stands nearby. Any other verdict on a free target gives way
  // to a neighbour that the rope can wind round.
  if (answer.verdict != TiltGateVerdict::Wrap && !target.isBound && HasWrappableNeighbor(target, hit.point))
    return false;

  WrapPlan plan{answer.axis};
  switch (answer.verdict) {
    case TiltGateVerdict::Wrap:
    case TiltGateVerdict::ClampWrap:
      break;
    case TiltGateVerdict::DownedAlign:
      plan.downedAlign = true;
      break;
    case TiltGateVerdict::VerticalLoop:
    case TiltGateVerdict::DownedLoop:
      // ClassifyTiltGate gives the two loop verdicts only when verticalLoopProvider is set, so it
      // is called here without a test.
      plan.loopSection = verticalLoopProvider(target.id, desiredWrapAxis_, params_.ropeRadius, hit.point);
      if (plan.loopSection) {
        plan.axis = plan.loopSection->frame.up;
        plan.downedLoop = answer.verdict == TiltGateVerdict::DownedLoop;
        break;
      }
      [[fallthrough]];  // no way round this body
    case TiltGateVerdict::Bounce:
      // A bound target is never bounced off: the rope flies on and the sweep tries the next one.
      if (target.isBound) return false;
      Bounce(hit.point, hit.normal);
      return true;
  }
  BeginWrap(target, hit, dt, plan);
  return true;
}

// ---- The tilt gate: a rope that runs along its target can't simply wind round it -----------------

float BolaSimulation::AxisTiltDeg(const CylinderSurface& surface) const {
  // The axis counts as a line, so the tilt lies between 0 and 90 degrees: 170 degrees to one end
  // are 10 to the other.
  return std::min(Angle(desiredWrapAxis_, surface.axis), Angle(desiredWrapAxis_, -surface.axis));
}

bool BolaSimulation::PassesTiltGate(const CylinderSurface& surface) const {
  return !params_.bounceEnabled || AxisTiltDeg(surface) < params_.bounceTiltDeg;
}

// The downed wraps are asked first and are the only ones, besides a plain wrap, open to a bound
// target. A free one may then get a loop, next a clamped axis, and bounces the rope if neither is
// allowed. A query that isn't set counts as a refusal.
BolaSimulation::TiltGateAnswer BolaSimulation::ClassifyTiltGate(const Target& target, Vec3 hitPoint) const {
  if (PassesTiltGate(target.surface)) return {TiltGateVerdict::Wrap, desiredWrapAxis_};

  const auto agrees = [&](const TargetQuery& query, Vec3 axis) { return query && query(target.id, hitPoint, axis); };

  if (params_.downedWrap == DownedWrapArm::Align) {
    // The query is asked about the clamped axis, as that is the one the wrap will use.
    const Vec3 axis = ClampWrapAxis(desiredWrapAxis_, target.surface.axis, EffectiveDownedAlignTiltDeg(params_));
    if (agrees(downedWrapTargetQuery, axis)) return {TiltGateVerdict::DownedAlign, axis};
  }
  if (params_.downedWrap == DownedWrapArm::Loop && verticalLoopProvider &&
      agrees(downedWrapTargetQuery, desiredWrapAxis_))
    return {TiltGateVerdict::DownedLoop, desiredWrapAxis_};
  if (target.isBound) return {TiltGateVerdict::Bounce, desiredWrapAxis_};
  if (params_.verticalStrokeLoopWrap && verticalLoopProvider && agrees(verticalLoopTargetQuery, desiredWrapAxis_))
    return {TiltGateVerdict::VerticalLoop, desiredWrapAxis_};
  if (params_.verticalStrokeClampWrap) {
    const Vec3 axis = ClampWrapAxis(desiredWrapAxis_, target.surface.axis, EffectiveClampWrapTiltDeg(params_));
    if (agrees(clampWrapTargetQuery, axis)) return {TiltGateVerdict::ClampWrap, axis};
  }
  return {TiltGateVerdict::Bounce, desiredWrapAxis_};
}

float BolaSimulation::EffectiveClampWrapTiltDeg(const BolaSimParams& params) {
  return InsideTiltGate(params.verticalStrokeClampTiltDeg, params);
}

float BolaSimulation::EffectiveDownedAlignTiltDeg(const BolaSimParams& params) {
  return InsideTiltGate(params.downedAlignTiltDeg, params);
}

// Turns the body axis towards the desired one by no more than maxTiltDeg. With 75 degrees between
// them and a limit of 40, the result leans 40 degrees from the body.
Vec3 BolaSimulation::ClampWrapAxis(Vec3 desiredAxis, Vec3 bodyAxis, float maxTiltDeg) {
  Vec3 body = DirectionOr(bodyAxis, Up);
  const Vec3 desired = DirectionOr(desiredAxis, body);
  if (Dot(body, desired) < 0.0f) body = -body;  // a line has no direction
  return Normalize(RotateTowards(body, desired, std::max(maxTiltDeg, 0.0f) * DegToRad, 0.0f));
}

// The rope passes a target it can't wind round when one that it can is close by.
bool BolaSimulation::HasWrappableNeighbor(const Target& hitTarget, Vec3 hitPoint) const {
  // A cord of 2 m and a factor of 0.5 reach 0.5 m, measured from the hit point to the side of the
  // neighbour's cylinder.
  const float reach = rope_.cordLength * 0.5f * params_.clusterRadiusFactor;
  return std::any_of(targets_.begin(), targets_.end(), [&](const Target& target) {
    if (&target == &hitTarget || !target.IsSweepCandidate() || AimIntentSkips(target) ||
        !PassesTiltGate(target.surface))
      return false;
    const CylinderSurface& surface = target.surface;
    const float z = Clamp(surface.AxialCoord(hitPoint), 0.0f, surface.height);
    return Distance(hitPoint, surface.AxisPointAt(z)) - surface.radius <= reach;
  });
}

// ---- Bounces and the end -------------------------------------------------------------------------

void BolaSimulation::Bounce(Vec3 point, Vec3 normal) {
  hitPoint_ = point;
  bounceNormal_ = normal;
  floorGracePending_ = false;
  // Mirrors the direction at the surface: (0.6, -0.8, 0) on a level floor becomes (0.6, 0.8, 0).
  const Vec3 reflected = flightDir_ - normal * (2.0f * Dot(flightDir_, normal));
  flightDir_ = Normalize(LengthSquared(reflected) < 1e-8f ? -flightDir_ : reflected);
  bounceTime_ = 0;
  hasBounced_ = true;
  bounceVel_ = flightDir_ * (params_.flightSpeed * params_.bounceSpeedFactor) + Up * params_.bounceUpSpeed;
  Raise(OnBounced);
  if (params_.physicsFallEnabled) BeginMissedFall(normal, lastStepDt_);
}

bool BolaSimulation::TryBounceOff(Vec3 point, Vec3 normal) {
  if (state_ != BolaState::Flight || hasBounced_ || LengthSquared(normal) < 1e-8f) return false;
  Bounce(point, Normalize(normal));
  return true;
}

// True when the contact is news: a bounce, or the first touch of a floor to skim along. Later
// touches move the plane but keep the distance already used and the first hover.
bool BolaSimulation::TryEnvContact(Vec3 point, Vec3 normal, float hover) {
  if (state_ != BolaState::Flight || hasBounced_ || LengthSquared(normal) < 1e-8f) return false;
  normal = Normalize(normal);
  if (params_.envFloorGraceDistance <= 0.0f || normal.y < FloorGraceMinNormalY) return TryBounceOff(point, normal);

  const bool begins = !floorGracePending_;
  if (begins) {
    floorGracePending_ = true;
    floorGraceTraveled_ = 0;
    floorGraceHover_ = std::max(hover, 0.0f);
  }
  floorGracePoint_ = point;
  floorGraceNormal_ = normal;
  ClampCenterToGracePlane();
  return begins;
}

void BolaSimulation::ClampCenterToGracePlane() {
  const float height = Dot(center_ - floorGracePoint_, floorGraceNormal_);
  // With a hover of 0.3 and a height of 0.1 the centre is lifted by 0.2; a centre that is high
  // enough stays where it is.
  if (height < floorGraceHover_) center_ += floorGraceNormal_ * (floorGraceHover_ - height);
}

void BolaSimulation::DeadenBounce() {
  if (!hasBounced_) return;
  bounceVel_ = Zero;
  if (state_ != BolaState::MissedFall) return;
  // The speed of a Verlet point is the gap between cur and prev, so moving prev slows the rope
  // without shifting it.
  for (int i = 0; i < rope_.count; ++i) rope_.prev[i] = rope_.cur[i] - DeadenFallDelta(rope_.cur[i] - rope_.prev[i]);
}

void BolaSimulation::EndFlightWhenDue(float dt) {
  const bool farEnough = traveledDistance_ >= params_.maxFlightDistance;
  // A rope skimming the floor ends in a bounce and not in a miss, even when the full flight
  // distance is used up first. The hit point is the centre lowered by the hover.
  if (floorGracePending_ && (farEnough || floorGraceTraveled_ >= params_.envFloorGraceDistance))
    return Bounce(center_ - floorGraceNormal_ * floorGraceHover_, floorGraceNormal_);

  // Before a bounce only the distance counts, after it only the time.
  if (hasBounced_ ? bounceTime_ < params_.bounceLifetime : !farEnough) return;
  Miss(dt);
}

void BolaSimulation::Miss(float dt) {
  if (!hasBounced_ && params_.physicsFallEnabled) return BeginMissedFall(Zero, dt);
  state_ = BolaState::Missed;
  Raise(OnMissed);
}

}  // namespace Doduva::Bola::Sim
