// A bola that missed: it falls as a rope, finds its floor, lies there or vanishes.
//
// The rope doesn't know the level. It bounces off a height that is measured below it every few steps.
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/rope/BolaSimulation.h"
#include "game/levels/floor/FloorProbe.h"

namespace Doduva::Bola {

using Sim::BolaState;

// ---- The floor ---------------------------------------------------------------------------------------

BolaView::Floor BolaView::MeasureTailFloorY(Vec3 from, float distance) {
  constexpr float above = 0.3f;  // m: nobody falls up onto the wall beside him
  const auto floor = FloorProbe::TryMeasureFloor(from + Up * above, distance);
  return floor ? Floor{floor->y, floor->collider} : Floor{};
}

// A rope may drift off the edge of its floor with one weight still above it. Then the last height counts on, or the
// rope would fall through the ground.
void BolaView::RefreshMissedFallFloor() {
  constexpr float LeastStepDown = 0.1f;  // m; less is no edge
  // Forgetting also sets the age to 0, so a lost floor is measured anew in this very call.
  if (HasLostFloor()) ForgetMissedFallFloor();
  // Counts down the calls between measurements: an interval of 3 skips three calls and measures on
  // the fourth.
  if (missedFallFloorAge_-- > 0) return;
  missedFallFloorAge_ = EnvFloorRemeasureInterval;

  const std::vector<Vec3>& rope = sim_->Rope().cur;
  // The middle is asked first, and the ends only if there is no floor below it.
  const std::array points{RopeCenter(), rope.front(), rope.back()};
  Floor floor;
  for (const Vec3& point : points) {
    floor = MeasureTailFloorY(point, std::max(config_->missedFallFloorProbeDistance, 1.0f));
    if (floor.collider) break;
  }
  if (floor.collider) {
    missedFallStickyFloorBounds_ = floor.collider->WorldBounds();
    missedFallFloorCollider_ = floor.collider;
  }

  // One of the three points within the margin is enough. With no floor remembered yet there is no
  // edge to be beyond.
  const bool isAbove = !missedFallStickyFloorBounds_ || std::any_of(points.begin(), points.end(), [this](Vec3 point) {
    return IsInsideStickyFloorFootprint(point, *missedFallStickyFloorBounds_, StickyFloorFootprintMargin);
  });
  missedFallStickyFloorY_ =
      ResolveMissedFallFloorY(floor.y, missedFallStickyFloorY_, config_->missedFallFloorProbeSticky, isAbove);
  // Kept apart because ForgetMissedFallFloor doesn't clear it: the check for a rope far below its
  // last floor needs it after that floor is gone.
  if (IsFinite(missedFallStickyFloorY_)) missedFallLastKnownFloorY_ = missedFallStickyFloorY_;

  // Past its edge the ends hang down, to a lower floor if there is one.
  bool hasEdge = false;
  float besideY = -Infinity;
  for (const Vec3& point : points) {
    // No margin here, unlike above: a point just past the edge still holds the remembered height
    // but may already hang down.
    if (!missedFallStickyFloorBounds_ || IsInsideStickyFloorFootprint(point, *missedFallStickyFloorBounds_, 0))
      continue;
    const float y = MeasureTailFloorY(point).y;
    // With the floor at 2.0 a height of 1.95 beside it is taken for the same floor, one of 1.5 for
    // a drop.
    if (y > missedFallStickyFloorY_ - LeastStepDown) continue;
    hasEdge = true;
    // Of several lower floors the highest counts, so that no end sinks into it.
    besideY = std::max(besideY, y);
  }
  sim_->SetMissedFallEnvironment(missedFallStickyFloorY_, config_->weightScale * weightScaleMul_ * 0.5f,
                                 hasEdge ? missedFallStickyFloorBounds_ : std::nullopt, besideY);
}

bool BolaView::IsInsideStickyFloorFootprint(Vec3 point, const Bounds& floor, float margin) {
  // Height is left out on purpose, as the rope may be well above. Extents are half sizes: 2 with a
  // margin of 0.1 reaches 2.1 to either side of the centre.
  return std::abs(point.x - floor.center.x) <= floor.extents.x + margin &&
         std::abs(point.z - floor.center.z) <= floor.extents.z + margin;
}

float BolaView::ResolveMissedFallFloorY(float probed, float remembered, bool sticky, bool insideFootprint) {
  // A fresh measurement wins. Otherwise the remembered height holds while sticky and over the
  // floor, and -Infinity lets the rope fall on.
  if (IsFinite(probed)) return probed;
  return sticky && insideFootprint ? remembered : -Infinity;
}

void BolaView::ForgetMissedFallFloor() {
  missedFallStickyFloorBounds_.reset();
  missedFallFloorCollider_ = nullptr;
  missedFallFloorAge_ = 0;
  missedFallStickyFloorY_ = -Infinity;
}

void BolaView::NotifyMissedFallFloorContact() {
  if (sim_->MissedFallContactThisStep())
    MissedFallFloorContact(*this, sim_->MissedFallContactPoint(), sim_->MissedFallContactSpeed());
}

// ---- Out of the play ---------------------------------------------------------------------------------

bool BolaView::ShouldCullFallingBola() const {
  if (sim_->HasMissedFallFloor()) return false;  // it will land
  const std::vector<Vec3>& rope = sim_->Rope().cur;
  const Vec3 a = rope.front(), b = rope.back();
  // Works without a camera, so it comes before the tests that need one.
  if (ShouldCullFallenBelowFloor(missedFallLastKnownFloorY_, a.y, b.y, config_->missedFallCullBelowFloor)) return true;

  const Camera* camera = Camera::Main();
  if (!camera) return false;
  const float depth = config_->missedFallCullDepthBelowCamera;
  if (depth > 0 && std::max(a.y, b.y) < camera->Owner().Position().y - depth) return true;
  return ShouldCullFallingBola(false, camera->WorldToViewport(a), camera->WorldToViewport(b),
                               config_->missedFallOffscreenCullMargin);
}

bool BolaView::ShouldCullFallenBelowFloor(float lastKnownFloorY, float weightAY, float weightBY, float depth) {
  // The higher weight decides. With the floor at 0 and a depth of 5, weights at -4 and -6 stay, as
  // -4 isn't below -5. A depth of 0 or less turns the test off.
  return depth > 0 && IsFinite(lastKnownFloorY) && std::max(weightAY, weightBY) < lastKnownFloorY - depth;
}

bool BolaView::ShouldCullFallingBola(bool hasFloor, Vec3 viewportA, Vec3 viewportB, float margin) {
  // Both weights must be out of the picture; a negative margin turns the test off.
  return !hasFloor && margin >= 0 && IsFallingPointOffscreen(viewportA, margin) &&
         IsFallingPointOffscreen(viewportB, margin);
}

// One above the picture will still come into it.
bool BolaView::IsFallingPointOffscreen(Vec3 viewport, float margin) {
  // The picture spans 0 to 1, so with a margin of 0.2 a point is out to the right beyond 1.2. A z
  // of 0 or less lies behind the camera, where x and y mean nothing.
  return viewport.z <= 0 || viewport.y < -margin || viewport.x < -margin || viewport.x > 1 + margin;
}

// ---- At rest -----------------------------------------------------------------------------------------

void BolaView::TryFinishMissedFall() {
  if (!missedFallActive_ || sim_->State() != BolaState::Missed) return;
  // Cleared first, so the choice between lying there and vanishing is made once for each fall.
  missedFallActive_ = false;
  const Floor floor = MeasureTailFloorY(RopeCenter(), MissedFallBakeProbeDistance);
  if (!ShouldBakeMissedFall(sim_->HasMissedFallFloor(), floor.y, LowestRopeY(), MissedFallBakeTolerance))
    return VanishAfterMiss();
  // Draws the rope where it came to rest before baked_ declares it settled.
  RefreshRender();
  EndWeightTrails();
  baked_ = true;
}

bool BolaView::ShouldBakeMissedFall(bool hasFloor, float probedFloorY, float ropeLowestY, float tolerance) {
  // An infinite lowest height means a rope without points and passes. With a floor at 0 and a
  // tolerance of 0.05, a rope whose lowest point is at 0.2 hangs on something else and isn't kept.
  return hasFloor && IsFinite(probedFloorY) && (ropeLowestY == Infinity || ropeLowestY <= probedFloorY + tolerance);
}

float BolaView::LowestRopeY() const {
  float lowest = Infinity;
  for (const Vec3& point : sim_->Rope().cur) lowest = std::min(lowest, point.y);
  return lowest;
}

int BolaView::ReleaseMissedBolasOnFloor(Collider* floor) {
  if (!floor) return 0;
  std::vector<BolaView*> bolas;
  FindAll(bolas);
  int released = 0;
  // The comparison comes first, so only bolas on this floor are released; each that was adds 1.
  for (BolaView* bola : bolas) released += bola->missedFallFloorCollider_ == floor && bola->ReleaseFromLostFloor();
  return released;
}

bool BolaView::ReleaseFromLostFloor() {
  if (!sim_) return false;
  const MissedFloorLossAction action = ResolveFloorLoss(sim_->State(), baked_, true);
  if (action == MissedFloorLossAction::None) return false;
  if (action == MissedFloorLossAction::Resume) {
    // If the simulation won't resume, nothing has been changed yet and the bola stays lying.
    if (!sim_->ResumeMissedFall()) return false;
    // Both flags go back to those of a falling rope, so that TryFinishMissedFall can settle it a
    // second time.
    missedFallActive_ = true;
    baked_ = false;
  }
  ForgetMissedFallFloor();
  return true;
}

// Also when nobody said so: it was destroyed, or taken out of the play.
bool BolaView::HasLostFloor() const {
  // The bounds are a copy and outlast the collider. Bounds without a usable collider therefore
  // mean a lost floor; no bounds mean that there was none.
  return missedFallStickyFloorBounds_ && !(missedFallFloorCollider_ && missedFallFloorCollider_->IsActiveAndEnabled());
}

BolaView::MissedFloorLossAction BolaView::ResolveFloorLoss(BolaState state, bool baked, bool restingOnLostFloor) {
  if (!restingOnLostFloor) return MissedFloorLossAction::None;
  // Still falling, so forgetting the floor is enough. One that lies baked has to be set in motion
  // again first.
  if (state == BolaState::MissedFall) return MissedFloorLossAction::Remeasure;
  return state == BolaState::Missed && baked ? MissedFloorLossAction::Resume : MissedFloorLossAction::None;
}

// ---- The weights shrink --------------------------------------------------------------------------------

void BolaView::TickMissedWeightShrink() {
  if (missedShrinkT_ < 0) return;
  const float duration = config_->missedWeightShrinkTime;
  // With 0.5 s and steps of 0.1 s the share grows by 0.2 and is full after five. A duration of 0
  // gets there at once.
  missedShrinkT_ = duration > 0 ? std::min(missedShrinkT_ + Time::Delta() / duration, 1.0f) : 1.0f;
  ApplyWeightScale(Lerp(1.0f, config_->missedWeightScale, missedShrinkT_));
  // A negative value means not running, so the scale is left alone after the final step.
  if (missedShrinkT_ >= 1) missedShrinkT_ = -1;
}

void BolaView::ApplyWeightScale(float multiplier) {
  weightScaleMul_ = multiplier;
  const float scale = config_->weightScale * multiplier;
  for (const Weight& weight : weights_) {
    if (weight.object) weight.object->SetLocalScale(scale);
    // The inverse cancels the weight's scale: at 0.5 the trail gets 2. Near zero the inverse would
    // grow without bound, so it stays 1.
    if (weight.trail) weight.trail->Owner().SetLocalScale(scale > 1e-4f ? 1 / scale : 1.0f);  // as wide as before
  }
}

}  // namespace Doduva::Bola
