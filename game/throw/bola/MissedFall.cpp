/*
 * Looks after a missed bola from the start of its fall until it rests or leaves the play.
 * MeasureFloor probes below the rope and gives the simulation a floor height; TakeEnd notices once
 * that the rope has come to rest and decides whether it lies on a floor. From then on TakeRide
 * yields the floor's motion, and LeaveFloor makes the rope fall again. IsOutOfPlay judges a rope
 * without a floor by its depth and by the camera. The remembered floor, its bounds and its height
 * are shared by nearly all of these steps.
 */
#include "game/throw/bola/MissedFall.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/levels/floor/MovingFloorCarrier.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/MissTuning.h"

namespace Doduva::Bola {

using Sim::BolaState;

namespace {

constexpr float FootprintMargin = 0.5f;  // m round a floor that still count as above it

Vec3 Middle(const std::vector<Vec3>& rope) { return (rope.front() + rope.back()) * 0.5f; }
Pose PoseOf(const Component& component) { return {component.Owner().Position(), component.Owner().Rotation()}; }

}  // namespace

void MissedFall::Begin() {
  isFalling_ = true;
  // Zero starts the shrinking in TickWeightScale; a negative value means it is done.
  shrunk_ = 0;
}

// ---- The floor ---------------------------------------------------------------------------------------

// A rope may drift off the edge of its floor with one weight still above it. Then the last height counts on, or the
// rope would fall through the ground.
void MissedFall::MeasureFloor(float endRadius) {
  constexpr int interval = 10;           // physics steps
  constexpr float leastStepDown = 0.1f;  // m; less is no edge
  // Comes before the countdown, because ForgetFloor sets that to zero and so has a new floor
  // sought in this same call.
  if (HasLostFloor()) ForgetFloor();
  // After a probe, ten calls merely count from 10 down to 0; the next one probes again.
  if (floorAge_-- > 0) return;
  floorAge_ = interval;

  const std::vector<Vec3>& rope = rope_.Rope().cur;
  // In order of preference: the ends are asked only if there is no floor below the middle.
  const std::array points{Middle(rope), rope.front(), rope.back()};
  float probedY = -Infinity;
  for (const Vec3& point : points) {
    const auto floor = FloorProbe::Below(point, std::max(tuning_.missedFallFloorProbeDistance, 1.0f));
    if (!floor.collider) continue;
    probedY = floor.y;
    // A copy from the time of the probe; HasLostFloor compares it with where the floor is later.
    floorBounds_ = floor.collider->WorldBounds();
    floor_ = floor.collider;
    break;
  }

  const bool isAbove = !floorBounds_ || std::any_of(points.begin(), points.end(), [this](Vec3 point) {
    return IsInsideStickyFloorFootprint(point, *floorBounds_, FootprintMargin);
  });
  floorY_ = ResolveMissedFallFloorY(probedY, floorY_, tuning_.missedFallFloorProbeSticky, isAbove);
  // Outlives floorY_, which may fall back to minus infinity, so that IsOutOfPlay can still tell
  // how far the rope is below its last floor.
  if (IsFinite(floorY_)) lastKnownFloorY_ = floorY_;

  // Past its edge the ends hang down, to a lower floor if there is one.
  bool hasEdge = false;
  float besideY = -Infinity;
  for (const Vec3& point : points) {
    // No margin this time: an end 0.3 m past the edge still keeps the remembered height above, yet
    // hangs over the edge here.
    if (!floorBounds_ || IsInsideStickyFloorFootprint(point, *floorBounds_, 0)) continue;
    const float y = FloorProbe::Below(point).y;
    // With the floor at 2 m, ground at 1.95 m beside it is taken as the same floor, ground at 1.5
    // m as a drop.
    if (y > floorY_ - leastStepDown) continue;
    hasEdge = true;
    besideY = std::max(besideY, y);
  }
  rope_.SetMissedFallEnvironment(floorY_, endRadius, hasEdge ? floorBounds_ : std::nullopt, besideY);
}

bool MissedFall::IsInsideStickyFloorFootprint(Vec3 point, const Bounds& floor, float margin) {
  return std::abs(point.x - floor.center.x) <= floor.extents.x + margin &&
         std::abs(point.z - floor.center.z) <= floor.extents.z + margin;
}

// A fresh find always wins. Without one, a remembered height of 2 m stays 2 m if sticky and inside
// the footprint, else it becomes minus infinity, which stands for no floor.
float MissedFall::ResolveMissedFallFloorY(float probed, float remembered, bool sticky, bool insideFootprint) {
  if (IsFinite(probed)) return probed;
  return sticky && insideFootprint ? remembered : -Infinity;
}

void MissedFall::ForgetFloor() {
  floorBounds_.reset();
  floor_ = nullptr;
  carrier_ = nullptr;
  floorAge_ = 0;
  floorY_ = -Infinity;
  hasRidden_ = false;
}

// Also when nobody said so: it was destroyed, taken out of the play, or has fallen or driven off.
bool MissedFall::HasLostFloor() const {
  constexpr float least = 0.1f;  // m
  if (!floorBounds_) return false;
  if (!floor_ || !floor_->IsActiveAndEnabled()) return true;
  // A floor that moved isn't lost by that alone: the height below the rope's middle must also be
  // off by more than 0.1 m. One that slid sideways but still reaches under the rope keeps it.
  return isLying_ && (hasRidden_ || Distance(floor_->WorldBounds().center, floorBounds_->center) > least) &&
         std::abs(FloorProbe::Below(Middle(rope_.Rope().cur)).y - floorY_) > least;
}

std::function<Vec3(Vec3)> MissedFall::TakeRide() {
  constexpr float still = 0.01f;  // m/s
  if (!isLying_) return nullptr;
  if (carrier_) {
    // Storing the new pose at once hands out each motion just once. If the carrier went from x = 3
    // to x = 5 without turning, a point at 4 goes to 6.
    const Pose now = PoseOf(*carrier_), before = std::exchange(carrierPose_, now);
    if (now.position == before.position && now.rotation == before.rotation) return nullptr;
    return [=](Vec3 point) { return now.ToWorld(before.ToLocal(point)); };
  }
  const Rigidbody* body = floor_ ? floor_->Body() : nullptr;
  if (!body || Length(Flat(body->VelocityAt(Middle(rope_.Rope().cur)))) < still) return nullptr;
  // From now on HasLostFloor checks the height below the rope even if the floor's bounds have
  // hardly shifted.
  hasRidden_ = true;
  // Holds a bare pointer to the body and covers one physics step, so use it at once and don't keep
  // it.
  return [body](Vec3 point) { return point + Flat(body->VelocityAt(point)) * Time::Step(); };
}

// Works for a rope at rest, which must first agree to fall again, and for one still falling, which
// only needs its floor forgotten. In other states nothing changes.
bool MissedFall::LeaveFloor() {
  if (isLying_) {
    if (!rope_.ResumeMissedFall()) return false;
    isFalling_ = true;
    isLying_ = false;
  } else if (rope_.State() != BolaState::MissedFall) {
    return false;
  }
  ForgetFloor();
  return true;
}

// ---- Out of the play ---------------------------------------------------------------------------------

bool MissedFall::IsOutOfPlay() const {
  if (rope_.HasMissedFallFloor()) return false;  // it will land
  const std::vector<Vec3>& rope = rope_.Rope().cur;
  const Vec3 a = rope.front(), b = rope.back();
  if (ShouldCullFallenBelowFloor(lastKnownFloorY_, a.y, b.y, tuning_.missedFallCullBelowFloor)) return true;

  const Camera* camera = Camera::Main();
  // Without a camera only the rule about the last floor can end the fall.
  if (!camera) return false;
  const float depth = tuning_.missedFallCullDepthBelowCamera;
  if (depth > 0 && std::max(a.y, b.y) < camera->Owner().Position().y - depth) return true;
  return ShouldCullFallingBola(false, camera->WorldToViewport(a), camera->WorldToViewport(b),
                               tuning_.missedFallOffscreenCullMargin);
}

bool MissedFall::ShouldCullFallenBelowFloor(float lastKnownFloorY, float weightAY, float weightBY, float depth) {
  // The higher weight decides: with the floor at 0 and a depth of 2, weights at −1.5 and −5 stay
  // in play.
  return depth > 0 && IsFinite(lastKnownFloorY) && std::max(weightAY, weightBY) < lastKnownFloorY - depth;
}

bool MissedFall::ShouldCullFallingBola(bool hasFloor, Vec3 viewportA, Vec3 viewportB, float margin) {
  return !hasFloor && margin >= 0 && IsFallingPointOffscreen(viewportA, margin) &&
         IsFallingPointOffscreen(viewportB, margin);
}

// One above the picture will still come into it.
bool MissedFall::IsFallingPointOffscreen(Vec3 viewport, float margin) {
  // At a margin of 0.15, x may run from −0.15 to 1.15. A depth of zero or less is behind the
  // camera.
  return viewport.z <= 0 || viewport.y < -margin || viewport.x < -margin || viewport.x > 1 + margin;
}

// ---- At rest -----------------------------------------------------------------------------------------

MissedFall::End MissedFall::TakeEnd() {
  constexpr float tolerance = 1;  // m that a rope at rest may lie above the floor
  if (!isFalling_ || rope_.State() != BolaState::Missed) return End::None;
  // Clears the flag so that the end is reported once; later calls give None.
  isFalling_ = false;
  isLying_ = ShouldBakeMissedFall(rope_.HasMissedFallFloor(), FloorProbe::Below(Middle(rope_.Rope().cur)).y, LowestY(),
                                  tolerance);
  // Floors with a body are ridden by its velocity in TakeRide, so a carrier is looked up only for
  // those without one.
  if (isLying_ && floor_ && !floor_->Body()) carrier_ = MovingFloorCarrier::TryGetAt(Middle(rope_.Rope().cur));
  if (carrier_) carrierPose_ = PoseOf(*carrier_);
  return isLying_ ? End::OnFloor : End::Nowhere;
}

bool MissedFall::ShouldBakeMissedFall(bool hasFloor, float probedFloorY, float ropeLowestY, float tolerance) {
  // With the floor at 2 m and 1 m of tolerance, a lowest point of 2.8 m is at rest and one of 3.5
  // m isn't. Infinity comes from a rope without points and passes.
  return hasFloor && IsFinite(probedFloorY) && (ropeLowestY == Infinity || ropeLowestY <= probedFloorY + tolerance);
}

float MissedFall::LowestY() const {
  float lowest = Infinity;
  for (const Vec3& point : rope_.Rope().cur) lowest = std::min(lowest, point.y);
  return lowest;
}

// ---- The weights shrink --------------------------------------------------------------------------------

std::optional<float> MissedFall::TickWeightScale() {
  if (shrunk_ < 0) return std::nullopt;
  const float duration = tuning_.missedWeightShrinkTime;
  // With 0.15 s and a scale of 0.6, after 0.075 s the share is 0.5 and the weights are at 0.8. A
  // time of zero goes to the end at once.
  const float share = duration > 0 ? std::min(shrunk_ + Time::Delta() / duration, 1.0f) : 1.0f;
  // The call that reaches 1 still returns the final scale; only those after it give none.
  shrunk_ = share < 1 ? share : -1;
  return Lerp(1.0f, tuning_.missedWeightScale, share);
}

}  // namespace Doduva::Bola
