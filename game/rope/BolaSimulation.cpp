/*
 * Sets a thrown rope up from its points, passes each step on to the method for the current state,
 * and settles which targets the flight may meet. Targets lie in one list and are found by id. A
 * role tells whom the throw is meant for, and others give way while the rest of the flight can
 * still reach one of those. Once a wrap has begun, the queries at the end read its path and
 * scheduler.
 */
#include "game/rope/BolaSimulation.h"

#include <algorithm>
#include <cmath>

#include "game/rope/AimIntentReach.h"
#include "game/rope/VerletRope.h"
#include "game/rope/coil/WrapAxisResolver.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

Vec3 Centroid(std::span<const Vec3> points) {
  Vec3 sum{};
  for (const Vec3 point : points) sum += point;
  return sum / static_cast<float>(points.size());
}

// Where the spin starts: the rope as drawn, across the spin axis. A rope along the axis starts anywhere.
Vec3 SpinStart(Vec3 rope, Vec3 spinAxis) {
  // Takes away the part along the axis, which has to be a unit vector: a rope (3, 4, 0) about (0,
  // 1, 0) leaves (3, 0, 0).
  Vec3 across = rope - spinAxis * Dot(rope, spinAxis);
  if (LengthSquared(across) < 1e-8f) across = Cross(spinAxis, Up);
  if (LengthSquared(across) < 1e-8f) across = Cross(spinAxis, Right);
  return Normalize(across);
}

}  // namespace

// Fields are initialised in the order in which the header declares them, and later ones read
// earlier ones: spinAxis_ needs flightDir_, spinE2_ needs spinE1_. Moving a declaration can break
// that. The points must not be empty.
BolaSimulation::BolaSimulation(const BolaSimParams& params, std::span<const Vec3> points, float cordLength,
                               Vec3 flightDir, Vec3 spinAxis, float spinSign)
    : params_(params),
      rope_(points, cordLength),
      flightDir_(Normalize(flightDir)),
      spinAxis_(DirectionOr(spinAxis, flightDir_)),
      desiredWrapAxis_(WrapAxisResolver::Resolve(spinAxis_, params.wrapAxisMode)),
      spinSign_(spinSign),
      spinE1_(SpinStart(points.back() - points.front(), spinAxis_)),
      spinE2_(Cross(spinAxis_, spinE1_)),
      spinRadius_(cordLength * 0.5f),
      center_(Centroid(points)),
      posBefore_(points.begin(), points.end()),
      settleDuration_(params.settleDuration),
      coil_(points.size()) {
  // The cap makes a long rope turn faster, not reach less far: 2 m of cord give a spinRadius_ of
  // 1, and with a cap of 0.5 and a tip speed of 10 the spin is 20 rad/s instead of 10.
  const float radius = std::min(spinRadius_, params.spinRadiusCap);
  spinOmega_ = radius > 1e-4f ? params.spinTipSpeed / radius * spinSign : 0.0f;
}

void BolaSimulation::Step(float dt) {
  if (!(dt > 0.0f)) return;
  lastStepDt_ = dt;
  switch (state_) {
    case BolaState::Flight:
      return StepFlight(dt);
    case BolaState::Wrapping:
      return StepWrapping(dt);
    case BolaState::Settle:
      return StepSettle(dt);
    case BolaState::MissedFall:
      return StepMissedFall(dt);
    case BolaState::Bound:
    case BolaState::Missed:
      return;
  }
}

// The length of a substep. Points remember their speed as a displacement, which has to fit that length.
float BolaSimulation::PrepareSubDt(float dt, int substeps) {
  const float subDt = dt / static_cast<float>(std::max(substeps, 1));
  // Going from substeps of 0.005 s to 0.01 s gives a ratio of 2, as the same speed covers twice
  // the way. Before the first integration lastSubDt_ is 0 and there is nothing to convert.
  if (subDt > 0.0f && lastSubDt_ > 0.0f && !Approximately(subDt, lastSubDt_))
    VerletRope::RescaleImplicitVelocity(rope_, subDt / lastSubDt_);
  return lastSubDt_ = subDt;
}

void BolaSimulation::Raise(const std::function<void()>& event) {
  if (const auto handler = event) handler();  // a copy, for the handler may take itself off
}

void BolaSimulation::RaisePulses(const std::function<void()>& event, int& raised, float angle, int perTurn) {
  // How many pulses the angle has earned so far: with 2 per turn one falls due every 3.14 radians,
  // so 7 radians make 2. The loop raises those still owed, several at once after a long step.
  const float due = std::floor(angle / (2.0f * Pi / static_cast<float>(std::max(perTurn, 1))));
  // An infinite angle would keep the loop running without end.
  if (!IsFinite(due)) return;
  for (; static_cast<float>(raised) < due; ++raised) Raise(event);
}

// ---- Targets -----------------------------------------------------------------------------------

void BolaSimulation::RegisterTarget(const CylinderSurface& surface, int id, bool isBound, bool wrappable) {
  targets_.push_back({surface, id, isBound, wrappable});
}

BolaSimulation::Target* BolaSimulation::FindTarget(int id) {
  // The pointer leads into the vector, so it mustn't be kept across RegisterTarget, which may move
  // the elements.
  const auto found = std::find_if(targets_.begin(), targets_.end(), [id](const Target& t) { return t.id == id; });
  return found == targets_.end() ? nullptr : &*found;
}

const BolaSimulation::Target* BolaSimulation::FindTarget(int id) const {
  return const_cast<BolaSimulation*>(this)->FindTarget(id);
}

void BolaSimulation::UpdateTargetSurface(int id, const CylinderSurface& surface, bool isBound, bool wrappable) {
  Target* target = state_ == BolaState::Flight ? FindTarget(id) : nullptr;
  if (!target) return;
  target->surface = surface;
  target->isBound = isBound;
  target->wrappable = wrappable;
}

void BolaSimulation::SetTargetPassThrough(int id, bool passThrough) {
  if (Target* target = FindTarget(id)) target->passThrough = passThrough;
}

void BolaSimulation::SetAimIntentRole(int id, AimIntentRole role) {
  Target* target = FindTarget(id);
  if (!target) return;
  target->aimRole = role;
  if (role != AimIntentRole::None) aimIntentActive_ = true;
}

void BolaSimulation::WrapWhomeverItMeets() {
  for (Target& target : targets_) target.aimRole = AimIntentRole::None;
  aimIntentActive_ = false;
}

AimIntentRole BolaSimulation::GetAimIntentRole(int id) const {
  const Target* target = FindTarget(id);
  return target ? target->aimRole : AimIntentRole::None;
}

bool BolaSimulation::IsAimIntentLatched(int id) const {
  const Target* target = FindTarget(id);
  return target && target->aimLatched;
}

bool BolaSimulation::CanReachTarget(int id) const {
  const Target* target = FindTarget(id);
  return target && CanReach(*target);
}

bool BolaSimulation::CanReach(const Target& target) const {
  const float remaining = std::max(params_.maxFlightDistance - traveledDistance_, 0.0f);
  return AimIntentReach::CanReach(center_, flightDir_, spinAxis_, spinRadius_, remaining, target.surface,
                                  params_.ropeRadius);
}

// The search for the nearest approach is dear, and its answer holds for the whole step.
const BolaSimulation::AimedReach& BolaSimulation::ReachableAimed() const {
  if (aimedReach_.evaluatedAt == flightTime_) return aimedReach_;
  aimedReach_ = {flightTime_};
  for (const Target& target : targets_) {
    if (target.aimRole != AimIntentRole::Aimed || !target.IsSweepCandidate() || !CanReach(target)) continue;
    aimedReach_.any = true;
    aimedReach_.free |= !target.isBound;
  }
  return aimedReach_;
}

// Others yield to those whom the rope is meant for, and who is bound to the free among them.
bool BolaSimulation::AimIntentSkips(const Target& target) const {
  if (!aimIntentActive_) return false;
  if (target.aimRole == AimIntentRole::Offscreen) return true;
  const bool isOther = target.aimRole == AimIntentRole::Other;
  if (!isOther && !target.isBound) return false;
  // An Other target gives way to any aimed one in reach, a bound one of another role only to a
  // free one. A latched target stays skipped even when nobody is in reach any more.
  return target.aimLatched || (isOther ? ReachableAimed().any : ReachableAimed().free);
}

// Whom the rope flies right through goes before those it only passes closely.
const BolaSimulation::Target* BolaSimulation::NearestAimed() const {
  const Target* nearest = nullptr;
  // Pairs compare their first half first, and false comes before true, so a target that is met
  // beats a nearer one that isn't.
  std::pair least{true, Infinity};
  for (const Target& target : targets_) {
    if (target.aimRole != AimIntentRole::Aimed || target.isBound || !CanReach(target)) continue;
    const float way = Dot(target.surface.basePoint - center_, flightDir_);
    const Vec3 foot = target.surface.basePoint - center_ - flightDir_ * way;
    const Vec3 up = target.surface.axis * target.surface.height;
    const float low = Dot(foot, spinAxis_), high = low + Dot(up, spinAxis_);
    // Low and high differ in sign when the body's axis crosses the plane of the spin. With −0.5
    // and 1.3 it does so at 0.5 / 1.8 = 0.28 of the height, and that spot has to lie within the
    // spin radius. The sign test also keeps the divisor from being zero.
    const bool isMet = low * high < 0 && Length(foot + up * (low / (low - high))) <= spinRadius_;
    if (std::pair(!isMet, way) >= least) continue;
    nearest = &target;
    least = {!isMet, way};
  }
  return nearest;
}

// On one side of its course the rope swings back as fast as people there go by, and may never touch them. On the other
// it swings toward them.
void BolaSimulation::SpinToMeetAimed() {
  const Target* target = NearestAimed();
  if (!target) return;
  const Vec3 beside = target->surface.AxisPointAt(target->surface.height * 0.5f) - center_;
  // Negative where the rope moves backward as it passes the target. Flying along +Z about +Y, with
  // the target at (1, 0, 5), the cross product is (5, 0, −1), so a spin of +1 is turned round.
  if (Dot(Cross(spinAxis_, beside), flightDir_) * spinSign_ >= 0.0f) return;
  spinSign_ = -spinSign_;
  spinOmega_ = -spinOmega_;
}

// ---- State -------------------------------------------------------------------------------------

float BolaSimulation::SpinRevPerSec() const { return std::abs(spinOmega_) / (2.0f * Pi); }

Vec3 BolaSimulation::WrapSpinWorld() const {
  if (!wrap_) return spinAxis_;
  return wrap_->IsLoop() ? wrap_->LoopSpinAxis() : wrapSurface_.axis * wrap_->dominantSigma;
}

float BolaSimulation::WrapProgress01() const {
  if (state_ == BolaState::Wrapping) return scheduler_->Progress01();
  return state_ == BolaState::Settle || state_ == BolaState::Bound ? 1.0f : 0.0f;
}

std::array<float, 2> BolaSimulation::LaidRope() const { return laid_; }

std::optional<WrapCoverage> BolaSimulation::TryGetWrapCoverage() const {
  if (!wrap_ || wrap_->IsLoop()) return std::nullopt;
  const auto end = [this](int side) {
    // Committed rope counts only up to the end of the helix: 1.4 m on a helix of 1.2 m gives the
    // height at 1.2 m.
    return wrap_->ZAt(side, std::min(scheduler_->CommittedArc(side), wrap_->HelixSMax(side)));
  };
  const float zA = end(WrapPath::SideA), zB = end(WrapPath::SideB);
  return WrapCoverage{wrap_->surface, std::min(zA, zB), std::max(zA, zB), WrapProgress01()};
}

}  // namespace Doduva::Bola::Sim
