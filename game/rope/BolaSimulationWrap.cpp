// The wrap: the rope lays itself onto its target along the planned coil, tightens and holds.
#include <algorithm>
#include <cmath>

#include "game/rope/BolaSimulation.h"
#include "game/rope/VerletRope.h"
#include "game/rope/coil/WrapPathGenerator.h"
#include "game/rope/loop/IVerticalLoopBoneSource.h"
#include "game/rope/loop/VerticalLoopLiveSkin.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr float ReferenceRadius = 0.5f;  // m, for which the tuning gives coil spacing and loose ends
constexpr float SettledDamping = 0.9f;   // of the loose ends when the settle is over

// Takes away the part along the axis, which must have unit length; what is left winds the rope
// round.
float TangentialSpeed(Vec3 velocity, Vec3 axis) { return Length(velocity - axis * Dot(velocity, axis)); }

}  // namespace

// Each step feeds the next. The target's id and the downed flags are set first because the
// providers and the request depend on them, the request needs the chosen surface, and the
// scheduler needs the finished wrap. LoosenRope comes last, for it rewrites the previous positions
// from which the request has taken the weights' velocities. A target out of reach ends in a miss
// before any coil is laid.
void BolaSimulation::BeginWrap(const Target& target, const RopeHitInfo& hit, float dt, const WrapPlan& plan) {
  hitTargetId_ = target.id;
  hitPoint_ = hit.point;
  downedAlignWrap_ = plan.downedAlign;
  downedLoopWrap_ = plan.downedLoop;

  ChooseWrapSurface(target.surface, plan);
  if (wrapSurface_.IsOutOfReach()) return LoseTarget(dt);
  const WrapRequest request = MakeWrapRequest(hit, dt, plan, AskWrapOverrides());
  if (plan.loopSection) {
    LayVerticalLoop(plan.loopSection, request);
  } else {
    LayCoil(target.surface, request);
  }
  const Vec3 axis = plan.loopSection ? plan.loopSection->SpinAxis() : wrapSurface_.axis;
  scheduler_.emplace(*wrap_, TangentialSpeed(request.weightAVel, axis), TangentialSpeed(request.weightBVel, axis),
                     params_.tangentialSpeedFloor, params_.wrapDurationClamp);
  laid_ = {};
  LoosenRope();

  floorGracePending_ = false;
  hitstopRemaining_ = params_.hitstopDuration;
  state_ = BolaState::Wrapping;
  Raise(OnHit);
}

// A person is wrapped along the body, a bundle round all its members; anything else as it was hit.
void BolaSimulation::ChooseWrapSurface(const CylinderSurface& hitSurface, const WrapPlan& plan) {
  const bool mayBlend =
      !plan.loopSection && !plan.downedAlign && clusterTiltBlendQuery != nullptr && params_.tiltBlendTangle;
  // A plain wrap carries desiredWrapAxis_ through unchanged, so the exact comparison finds it and
  // puts the drawn axis in its place. An axis that the tilt gate or a loop has chosen stays as it
  // is.
  wrapQuery_ = {plan.axis == desiredWrapAxis_ ? DrawnAxis() : plan.axis, hitPoint_, rope_.cordLength,
                plan.downedAlign || plan.loopSection != nullptr,
                ClusterTiltBlendWeight(mayBlend, SlantDeg(hitSurface), params_.tiltBlendCleanDeg,
                                       params_.tiltBlendFullDeg, params_.clusterTiltBlendScale)};
  const auto provided = AskWrapSurface();
  // RefreshWrapSurface asks the provider again only if it gave the surface here; a wrap on the hit
  // surface keeps that one.
  wrapSurfaceFromProvider_ = provided.has_value();
  wrapSurface_ = provided.value_or(hitSurface);
}

std::optional<CylinderSurface> BolaSimulation::AskWrapSurface() const {
  // Without an answer the caller falls back on the surface that was hit, or leaves the current one
  // as it is.
  if (!wrapSurfaceProvider || params_.wrapAxisMode == WrapAxisMode::TargetUp) return std::nullopt;
  return wrapSurfaceProvider(hitTargetId_, wrapQuery_);
}

// Also changes the settle times, so it has to run before the settle begins. A negative duration
// keeps the one already set, while 0 is a real value and lets StepWrapping finish without a
// settle.
WrapOverrides BolaSimulation::AskWrapOverrides() {
  const auto overrides = wrapOverrideProvider ? wrapOverrideProvider(hitTargetId_) : std::nullopt;
  if (!overrides) return {};
  if (overrides->settleDuration >= 0.0f) settleDuration_ = overrides->settleDuration;
  settleMin_ = std::max(overrides->minSettleDuration, 0.0f);
  return *overrides;
}

WrapRequest BolaSimulation::MakeWrapRequest(const RopeHitInfo& hit, float dt, const WrapPlan& plan,
                                            const WrapOverrides& overrides) {
  // Both sides need some rope, even when a weight itself struck.
  const float cord = rope_.cordLength, least = params_.minSideLength;
  const bool nearA = hit.sHit < least;
  const bool nearB = hit.sHit > cord - least;
  const bool firstHalf = hit.sHit <= cord * 0.5f;
  // With a cord of 2 m and a least side of 0.2, a hit at 0.05 is moved to 0.2 and one at 1.95 to
  // 1.8. The flags still remember that a weight struck.
  sHit_ = nearA ? least : nearB ? cord - least : hit.sHit;

  const int last = rope_.count - 1;
  // Thick targets get wider coils and longer loose ends: a radius of 0.25 m gives 0.5, and one of
  // 3 m would give 6 but stops at 3.
  const float size = Clamp(wrapSurface_.radius / ReferenceRadius, 0.2f, 3.0f);
  WrapRequest request;
  request.hitPoint = hit.point;
  request.sHit = sHit_;
  request.cordLength = cord;
  request.ropeRadius = params_.ropeRadius;
  request.weightAPos = rope_.cur[0];
  request.weightBPos = rope_.cur[last];
  // Velocities come from the last step of the flight, so dt must be the length of that step.
  request.weightAVel = rope_.Velocity(0, dt);
  request.weightBVel = rope_.Velocity(last, dt);
  request.flightDir = flightDir_;
  request.spinAxis = spinAxis_;
  request.spinSign = spinSign_;
  request.pitchMin = params_.pitchMin;
  request.pitchMaxFactor = params_.pitchMaxFactor;
  request.pitchMaxAbs = params_.pitchMaxAbs;
  request.dangleReserve = size * params_.dangleReserve;
  request.jitterRadius = params_.jitterRadius;
  request.jitterPhaseRad = params_.jitterPhaseRad;
  request.jitterPitchFrac = params_.jitterPitchFrac;
  request.jitterSeed = WrapPathGenerator::MakeJitterSeed(hit.point, sHit_);
  request.maxTurnsPerSide = params_.maxTurnsPerSide;
  request.wrapCordScale = params_.wrapCordScale;
  request.chirality = params_.chiralityMode;
  request.fullBodyWrap = params_.fullBodyWrap;
  request.coilSpacing = size * params_.coilSpacing;
  request.maxTurnsCap = params_.maxWrapTurnsPerSide;
  request.turnsPerSideOverride = overrides.turnsPerSide;
  request.coilSpacingOverride = overrides.coilSpacing;
  // On a cord shorter than twice the least side a hit can be near both ends. The half it lies in
  // then decides, so that no more than one weight counts as touching.
  request.weightAAtContact = nearA && (!nearB || firstHalf);
  request.weightBAtContact = nearB && (!nearA || !firstHalf);
  request.floorAt = plan.loopSection ? 0.0f : ShoesAlongAxis();
  // A given number of turns takes precedence over the single band round the hit.
  request.centerBandOnHit = !plan.loopSection && params_.singleWrapBand && !(overrides.turnsPerSide > 0.0f);
  request.verticalLoopTangle = plan.loopSection != nullptr && params_.verticalLoopTangle;
  request.tangleSagWorld = downedLoopWrap_ ? -Up : Zero;
  return request;
}

void BolaSimulation::LayVerticalLoop(const LoopSection& section, const WrapRequest& request) {
  wrap_.emplace(WrapPathGenerator::GenerateVerticalLoop(wrapSurface_, section, request));
  // The floor is raised by the rope's radius because the path is that of its middle line.
  if (downedLoopWrap_ && floorProvider)
    if (const auto floorY = floorProvider(hitTargetId_)) wrap_->SetLoopFloor(*floorY + params_.ropeRadius);
  if (verticalLoopBoneProvider)
    wrap_->SetLiveSkin(VerticalLoopLiveSkin::Build(*wrap_, verticalLoopBoneProvider(hitTargetId_)));
}

// Their upper edge, of somebody upright, from the foot of the surface. Whoever stands higher than those bound with him
// has the rope round his feet.
float BolaSimulation::ShoesAlongAxis() const {
  constexpr float Upright = 0.8f;
  constexpr float Coils = 0.25f;  // m that they need below the top
  // The axis must point well upwards, which also keeps the division below away from zero.
  // Otherwise the floor isn't asked for and the result is 0.
  const auto floorY = floorProvider && wrapSurface_.axis.y > Upright ? floorProvider(hitTargetId_) : std::nullopt;
  if (!floorY) return 0.0f;
  const float shoes = shoeHeightProvider ? shoeHeightProvider(hitTargetId_) : 0.0f;
  // Dividing by axis.y turns a height into a way along the axis: 0.1 m above the foot on an axis
  // with y = 0.9 are about 0.11 m. The cap leaves the coils their room below the top.
  return std::min((*floorY + shoes - wrapSurface_.basePoint.y) / wrapSurface_.axis.y, wrapSurface_.height - Coils);
}

// The tilt blend comes before the live skin, as only a blended wrap that isn't a cluster's gets
// the tangle skin.
void BolaSimulation::LayCoil(const CylinderSurface& hitSurface, const WrapRequest& request) {
  wrap_.emplace(WrapPathGenerator::GenerateCylinderWrap(wrapSurface_, request));
  ApplyTiltBlend(hitSurface, request);
  if (wrap_->BlendFrame() && !tiltBlendCluster_ && verticalLoopBoneProvider)
    wrap_->SetLiveSkin(VerticalLoopLiveSkin::BuildTangle(*wrap_, verticalLoopBoneProvider(hitTargetId_)));

  // An anchor is of use only on a surface that the provider can move later.
  if (!request.centerBandOnHit || !wrapSurfaceFromProvider_ || !wrapAnchorProvider) return;
  if (const auto anchor = wrapAnchorProvider(hitTargetId_)) {
    wrapAnchorActive_ = true;
    // Both starting values are kept so that RefreshWrapSurface can add just the way the anchor has
    // moved since.
    wrapAnchorZ0_ = wrapSurface_.AxialCoord(*anchor);
    wrapZHit0_ = wrap_->zHit;
  }
}

// Every point learns its place on the coil, and the rope loses most of its way forward.
void BolaSimulation::LoosenRope() {
  // A residual of 0.2 leaves 0.08 m of a forward step of 0.4 m; motion across the flight direction
  // stays whole.
  const float lost = 1.0f - Clamp01(params_.flightMomentumResidual);
  for (int i = 0; i < rope_.count; ++i) {
    coil_[i] = {rope_.arcCoord[i] < sHit_ ? WrapPath::SideA : WrapPath::SideB, std::abs(rope_.arcCoord[i] - sHit_)};
    // The weights were pinned in flight. From here on a point is held only once the coil has
    // reached it.
    rope_.pinned[i] = 0;
    const Vec3 moved = rope_.cur[i] - rope_.prev[i];
    rope_.prev[i] = rope_.cur[i] - (moved - flightDir_ * (lost * Dot(moved, flightDir_)));
  }
  const auto isNearer = [](const CoilPoint& a, const CoilPoint& b) { return a.sFromHit < b.sFromHit; };
  const Vec3 start = rope_.cur[std::min_element(coil_.begin(), coil_.end(), isNearer) - coil_.begin()];
  // The rope seldom lies just where the coil begins. LooseRopeStart fades this gap out, so the
  // loose ends don't jump at the hit.
  hitGap_ = start - wrap_->Eval(WrapPath::SideA, 0);
  looseWay_ = {Normalize(rope_.cur.front() - start), Normalize(rope_.cur.back() - start)};
}

// Clears the id before Miss raises its event or starts the fall, so the rope belongs to nobody by
// then.
void BolaSimulation::LoseTarget(float dt) {
  hitTargetId_ = -1;
  Miss(dt);
}

// Keeps the coil on a target that moves while it is being wrapped. The state is tested first
// because wrap_ is used without a further check. If the provider has no answer, the last surface
// stays; if it reports one out of reach, the wrap ends as a miss.
void BolaSimulation::RefreshWrapSurface() {
  if (state_ != BolaState::Wrapping && state_ != BolaState::Settle) return;
  if (VerticalLoopLiveSkin* skin = wrap_->LiveSkin()) skin->Refresh();
  const auto moved = wrapSurfaceFromProvider_ ? AskWrapSurface() : std::nullopt;
  if (!moved) return;
  if (moved->IsOutOfReach()) return LoseTarget(lastStepDt_);
  wrapSurface_ = *moved;
  wrap_->RebindSurface(*moved);
  if (!wrapAnchorActive_) return;
  // The hit height follows the anchor: started at 1.0 with the anchor at 1.2, it goes to 0.9 when
  // the anchor sinks to 1.1. It stays a rope radius away from both ends of the surface.
  if (const auto anchor = wrapAnchorProvider(hitTargetId_))
    wrap_->zHit = Clamp(wrapZHit0_ + moved->AxialCoord(*anchor) - wrapAnchorZ0_, params_.ropeRadius,
                        moved->height - params_.ropeRadius);
}

// ---- Steps -------------------------------------------------------------------------------------

void BolaSimulation::StepWrapping(float dt) {
  if (hitstopRemaining_ > 0.0f) {
    hitstopRemaining_ -= dt;
    return;
  }
  wrapTime_ += dt;
  scheduler_->Advance(dt);
  UpdateCommittedPoints();
  StepFreePoints(dt);
  LayRope(dt);
  RaiseWrapPulses();
  RaiseWhipCrack();
  if (!scheduler_->IsComplete()) return;

  // Raised when the coil is complete but before the settle, and so ahead of OnBound.
  Raise(OnBindReactionCue);
  if (settleDuration_ <= 0.0f) return FinishWrap();
  state_ = BolaState::Settle;
}

void BolaSimulation::RaiseWrapPulses() {
  float turned = 0;
  for (const int side : {WrapPath::SideA, WrapPath::SideB})
    if (wrap_->cordPerRadian[side] > 1e-6f)
      turned = std::max(turned, scheduler_->CommittedArc(side) / wrap_->cordPerRadian[side]);
  RaisePulses(OnWrapPulse, wrapPulseCount_, turned, params_.wrapPulsesPerTurn);
}

// Fires once in a wrap, as soon as the faster side exceeds the limit.
void BolaSimulation::RaiseWhipCrack() {
  if (whipCrackFired_ || std::max(scheduler_->FrontierAngularSpeed(WrapPath::SideA),
                                  scheduler_->FrontierAngularSpeed(WrapPath::SideB)) <= params_.whipCrackAngularSpeed)
    return;
  whipCrackFired_ = true;
  Raise(OnWhipCrack);
}

void BolaSimulation::StepSettle(float dt) {
  settleTime_ += dt;
  const float t = SettleProgress01();
  const float loose = 1.0f - t;
  // Without a curve the rope tightens fast at first and gently at the end: halfway through, 87.5
  // percent of cinchAmount is reached.
  const float cinch = params_.cinchCurve.IsSet() ? params_.cinchCurve.At(t) : 1.0f - loose * loose * loose;
  // Set before the points are placed, since they take their positions from wrap_.
  wrap_->radiusOffset = -params_.cinchAmount * cinch;
  UpdateCommittedPoints();
  StepFreePoints(dt);
  LayRope(dt);

  // The target can end the settle early, but not before settleMin_. The full duration ends it in
  // any case, even if settleMin_ is longer.
  const bool converged = settleTime_ >= settleMin_ && settleConvergedQuery && settleConvergedQuery(hitTargetId_);
  if (converged || settleTime_ >= settleDuration_) FinishWrap();
}

float BolaSimulation::SettleProgress01() const { return Clamp01(settleTime_ / std::max(settleDuration_, 1e-4f)); }

// The state changes before OnBound goes out, so listeners find the rope bound.
void BolaSimulation::FinishWrap() {
  if (params_.weightAnchorFix || RefitVerticalLoopForBound()) SnapCommittedPointsToWrap();
  // LayRope has a limited pace and may lag behind; a bound rope counts as laid to its full
  // committed length.
  laid_ = {scheduler_->CommittedArc(WrapPath::SideA), scheduler_->CommittedArc(WrapPath::SideB)};
  state_ = BolaState::Bound;
  Raise(OnBound);
}

// A loop that didn't follow the limbs is laid anew onto the pose that the body has come to.
bool BolaSimulation::RefitVerticalLoopForBound() {
  if (!wrap_->IsLoop()) return false;
  if (wrap_->LiveSkin()) return true;
  if (!verticalLoopProvider) return false;
  const auto section = verticalLoopProvider(hitTargetId_, wrap_->LoopSpinAxisFollowed() * wrap_->Loop()->sign,
                                            params_.ropeRadius, std::nullopt);
  if (section) wrap_->RefitLoop(section);
  return section != nullptr;
}

// ---- Points on the coil ------------------------------------------------------------------------

bool BolaSimulation::IsCommitted(const CoilPoint& point) const {
  return point.sFromHit <= scheduler_->CommittedArc(point.side);
}

void BolaSimulation::UpdateCommittedPoints() {
  const float now = wrapTime_ + settleTime_;
  for (int i = 0; i < rope_.count; ++i) {
    CoilPoint& point = coil_[i];
    if (!IsCommitted(point)) continue;
    // A negative committedAt marks a point that the coil hasn't reached before.
    if (point.committedAt < 0.0f) {
      point.committedAt = now;
      point.commitFrom = rope_.cur[i];
    }
    const float w = SmoothStep01((now - point.committedAt) / std::max(params_.commitBlendTime, 1e-4f));
    const Vec3 place = wrap_->Eval(point.side, point.sFromHit);
    rope_.PinMove(i, w >= 1.0f ? place : LerpUnclamped(point.commitFrom, place, w));
  }
}

// Leaves out the blend, so points caught a moment ago jump to their places.
void BolaSimulation::SnapCommittedPointsToWrap() {
  for (int i = 0; i < rope_.count; ++i)
    if (IsCommitted(coil_[i])) rope_.PinMove(i, wrap_->Eval(coil_[i].side, coil_[i].sFromHit));
}

// Appends to the list and returns how many were added. Points still blending onto the coil are
// left out, and without a wrap the result is 0.
int BolaSimulation::CollectCommittedPoints(std::vector<Vec3>& into) const {
  if (!wrap_) return 0;
  const std::size_t before = into.size();
  for (int i = 0; i < rope_.count; ++i) {
    const CoilPoint& point = coil_[i];
    if (IsCommitted(point) && point.committedAt >= 0.0f &&
        wrapTime_ + settleTime_ - point.committedAt >= params_.commitBlendTime)
      into.push_back(rope_.cur[i]);
  }
  return static_cast<int>(into.size() - before);
}

// ---- Loose points --------------------------------------------------------------------------------

void BolaSimulation::StepFreePoints(float dt) {
  const bool wrapping = state_ == BolaState::Wrapping;
  const float subDt = PrepareSubDt(dt, params_.verletSubsteps);
  const float damping = wrapping ? params_.damping : Lerp(params_.damping, SettledDamping, SettleProgress01());
  const float subDamping = VerletRope::ScaleDamping(damping, subDt, BolaSimParams::ReferenceSubDt);
  const auto floorY = floorProvider ? floorProvider(hitTargetId_) : std::nullopt;
  for (int substep = 0; substep < params_.verletSubsteps; ++substep) {
    VerletRope::Integrate(rope_, subDt, -Up * params_.gravityFree, subDamping);
    if (wrapping && params_.freeTailSteer > 0.0f) SteerFreePoints(subDt);
    if (wrapping)
      VerletRope::SolveDistanceConstraints(rope_, params_.verletIterations * 2, 1.0f, 0.0f);  // taut, or it would curl
    else
      VerletRope::SolveDistanceConstraints(rope_, params_.verletIterations);
    VerletRope::PushOutOfCylinder(rope_, wrapSurface_, params_.ropeRadius);
    // Comes after the solver and the push out of the cylinder, both of which can move a point
    // further from the coil than its rope allows.
    if (wrapping) TakeInFreePoints();
    if (floorY) ClampTailToFloor(*floorY, params_.weightRadius);
  }
}

Vec3 BolaSimulation::LooseRopeStart(int side) const {
  constexpr float OntoCoil = 0.12f;  // s in which the rope slides from where it hit to where the coil begins
  // The whole gap counts at the start, half of it after 0.06 s and none from 0.12 s on.
  return wrap_->Eval(side, scheduler_->CommittedArc(side)) + hitGap_ * (1 - SmoothStep01(wrapTime_ / OntoCoil));
}

// Swings the loose ends round until the rope leaves the coil straight on.
void BolaSimulation::SteerFreePoints(float subDt) {
  constexpr float Fastest = 25;  // m/s of a weight, as in flight
  for (const int side : {WrapPath::SideA, WrapPath::SideB}) {
    const float arc = scheduler_->CommittedArc(side);
    // On a cord of 2 m hit at 0.8, with 0.3 m already taken in on each side, 0.5 m is loose on
    // side A and 0.9 m on side B.
    const float loose = (side == WrapPath::SideA ? sHit_ : rope_.cordLength - sHit_) - arc;
    if (loose <= 0.0f) continue;
    const Vec3 from = LooseRopeStart(side), along = wrap_->Tangent(side, arc);
    // Points from the axis to the start of the loose rope, with the part along the rope's own way
    // removed.
    const Vec3 outward =
        Normalize(ProjectOnPlane(from - wrapSurface_.AxisPointAt(wrapSurface_.AxialCoord(from)), along));
    Vec3& way = looseWay_[side];
    const bool isInside = Dot(way, outward) < 0.0f && Dot(way, along) < 0.0f;  // the short way leads through the target
    // The speed at which the coil swallows rope, times how far the loose end is from lying
    // straight on; it is 0 once both directions agree.
    const float pull = scheduler_->FrontierAngularSpeed(side) * wrap_->cordPerRadian[side] * Distance(along, way);
    const float swing = std::max(Fastest - pull, Fastest / 2);  // m/s; the coil draws the weight along as well
    // Dividing by the loose length turns the weight's speed into an angle: 25 m/s for 0.002 s on
    // 0.5 m give 0.1 radians. A short end therefore swings round faster than a long one.
    way = RotateTowards(way, isInside ? outward : along, swing * subDt / loose, 0.0f);
    for (int i = 0; i < rope_.count; ++i) {
      if (coil_[i].side != side || rope_.pinned[i] || coil_[i].sFromHit <= arc) continue;
      // Each point is led to its place on a straight line from the coil, by the share
      // freeTailSteer in every substep.
      const Vec3 step = (from + way * (coil_[i].sFromHit - arc) - rope_.cur[i]) * params_.freeTailSteer;
      rope_.cur[i] += step;  // both, for it is led and not thrown
      rope_.prev[i] += step;
    }
  }
}

// The end of the coil, where a weight is seen, runs no faster than a weight flies, however long the turn.
void BolaSimulation::LayRope(float dt) {
  constexpr float Fastest = 25;   // m/s
  constexpr float Piece = 0.03f;  // m of rope
  for (const int side : {WrapPath::SideA, WrapPath::SideB}) {
    const float due = scheduler_->CommittedArc(side);
    // A step of 0.02 s allows 0.5 m, or about 17 pieces. The last piece may go slightly over,
    // since the rest is tested before it is laid.
    float way = Fastest * dt;
    // Measured on the coil as it lies now, so the target's own movement doesn't use up the
    // allowance.
    Vec3 end = wrap_->Eval(side, laid_[side]);
    while (laid_[side] < due && way > 0) {
      const float next = std::min(laid_[side] + Piece, due);
      const Vec3 there = wrap_->Eval(side, next);
      way -= Distance(end, there);
      end = there;
      laid_[side] = next;
    }
  }
}

// The coil takes in rope faster than the pull between neighbours runs along it.
void BolaSimulation::TakeInFreePoints() {
  for (int i = 0; i < rope_.count; ++i) {
    const float arc = scheduler_->CommittedArc(coil_[i].side);
    if (rope_.pinned[i] || coil_[i].sFromHit <= arc) continue;
    const Vec3 from = LooseRopeStart(coil_[i].side);
    // A point 0.7 m from the hit, with 0.5 m committed, may be no more than 0.2 m from where the
    // loose rope starts. Moving cur and prev alike brings it in without giving it speed.
    const Vec3 step = from + ClampLength(rope_.cur[i] - from, coil_[i].sFromHit - arc) - rope_.cur[i];
    rope_.cur[i] += step;
    rope_.prev[i] += step;
  }
}

// ---- Slanted coils -----------------------------------------------------------------------------

// Coils of a stroke drawn aslant lean that way, up to a tangle round the limbs.
void BolaSimulation::ApplyTiltBlend(const CylinderSurface& hitSurface, const WrapRequest& request) {
  if (!params_.tiltBlendTangle) return;
  if (request.turnsPerSideOverride > 0.0f) {
    if (!downedAlignWrap_) ApplyClusterTiltBlend(hitSurface, request);
    return;
  }
  if (params_.fullBodyWrap) return;
  if (!downedAlignWrap_ && !(tiltBlendTargetQuery && PassesTiltGate(hitSurface) &&
                             tiltBlendTargetQuery(hitTargetId_, hitPoint_, desiredWrapAxis_)))
    return;

  tiltBlendThetaDeg_ = downedAlignWrap_ ? DownedTiltBlendThetaDeg(desiredWrapAxis_) : SlantDeg(hitSurface);
  const float weight = TiltBlendWeight(tiltBlendThetaDeg_, params_.tiltBlendCleanDeg, params_.tiltBlendFullDeg);
  if (weight <= 0.0f) return;

  // Stays empty for a downed alignment or without a provider, and is passed on like that.
  LoopSection frame;
  if (!downedAlignWrap_ && tiltBlendFrameProvider)
    frame = tiltBlendFrameProvider(hitTargetId_, desiredWrapAxis_, wrap_->v, params_.ropeRadius);
  WrapPathGenerator::ApplyTiltBlend(*wrap_, request,
                                    {.weight = weight,
                                     .turnTiltDeg = params_.tiltBlendTurnTiltDeg,
                                     .jitterScale = params_.tiltBlendJitterScale,
                                     .catchMinWeight = params_.tiltBlendCatchMinW},
                                    frame);
  tiltBlendW_ = weight;
}

void BolaSimulation::ApplyClusterTiltBlend(const CylinderSurface& hitSurface, const WrapRequest& request) {
  // The query must be set and also say yes, whereas ChooseWrapSurface only looks whether it is
  // set.
  if (!clusterTiltBlendQuery || !clusterTiltBlendQuery() || !PassesTiltGate(hitSurface)) return;
  tiltBlendThetaDeg_ = SlantDeg(hitSurface);
  const float weight = ClusterTiltBlendWeight(true, tiltBlendThetaDeg_, params_.tiltBlendCleanDeg,
                                              params_.tiltBlendFullDeg, params_.clusterTiltBlendScale);
  if (weight <= 0.0f) return;

  LoopSection frame;
  if (params_.clusterTiltBlendMaxLoops >= 1 && clusterTiltBlendFrameProvider)
    frame = clusterTiltBlendFrameProvider(hitTargetId_, wrap_->surface, desiredWrapAxis_, wrap_->v, params_.ropeRadius);
  // The weight is at most 1, so a catchMinWeight of 2 is out of its reach.
  WrapPathGenerator::ApplyTiltBlend(*wrap_, request,
                                    {.weight = weight,
                                     .turnTiltDeg = params_.tiltBlendTurnTiltDeg,
                                     .jitterScale = params_.tiltBlendJitterScale,
                                     .catchMinWeight = 2.0f,  // a bundle's rope hooks nobody's arm
                                     .maxSwing = params_.clusterTiltBlendMaxSwing,
                                     .maxLoops = params_.clusterTiltBlendMaxLoops,
                                     .radiusFollow = true},
                                    frame);
  tiltBlendCluster_ = true;
  tiltBlendW_ = weight;
}

// Of the rope as it was drawn: a level stroke at somebody's feet flies down steeply, and its coils still lie level.
Vec3 BolaSimulation::DrawnAxis() const {
  const Vec3 heading = Flat(flightDir_);
  return LengthSquared(heading) > 1e-4f ? FromToRotation(flightDir_, heading) * desiredWrapAxis_ : desiredWrapAxis_;
}

// Level strokes aren't slanted on somebody who cowers either.
float BolaSimulation::SlantDeg(const CylinderSurface& surface) const {
  const Vec3 drawn = DrawnAxis();
  // The smallest angle wins, against the body's axis either way round or the vertical. An upright
  // drawn axis thus gives 0 even on a body that leans by 50 degrees.
  return std::min({Angle(drawn, surface.axis), Angle(drawn, -surface.axis), DownedTiltBlendThetaDeg(drawn)});
}

// Gives 0 for an upright axis and 90 for a level one, whichever way it points.
float BolaSimulation::DownedTiltBlendThetaDeg(Vec3 drawnAxis) {
  return std::min(Angle(drawnAxis, Up), Angle(drawnAxis, -Up));
}

// With 20 as clean and 60 as full, 20 degrees give 0, 40 give 0.5 and 60 give 1. If the limits
// meet or cross, the weight jumps from 0 to 1 at cleanDeg, which also avoids dividing by zero.
float BolaSimulation::TiltBlendWeight(float thetaDeg, float cleanDeg, float fullDeg) {
  if (thetaDeg <= cleanDeg) return 0.0f;
  if (cleanDeg >= fullDeg || thetaDeg >= fullDeg) return 1.0f;
  return SmoothStep01((thetaDeg - cleanDeg) / (fullDeg - cleanDeg));
}

// The scale caps the blend: a weight of 0.5 with a scale of 0.6 gives 0.3, and a scale above 1
// adds nothing.
float BolaSimulation::ClusterTiltBlendWeight(bool on, float thetaDeg, float cleanDeg, float fullDeg, float scale) {
  return on ? TiltBlendWeight(thetaDeg, cleanDeg, fullDeg) * Clamp01(scale) : 0.0f;
}

}  // namespace Doduva::Bola::Sim
