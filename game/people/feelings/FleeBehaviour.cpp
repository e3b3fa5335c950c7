/*
 * Makes a frightened person run to a point it picks once, on entering. CanEnter turns down whoever
 * can't walk, stands above the floor or has a bola almost upon it. Enter places a scene object at
 * the goal and hands it to the walker, which does the moving; Tick merely watches for arrival.
 * Exit takes the object away and gives the walker back its usual speed. The goal depends on the
 * spawn position, so OnStart must have run before Enter.
 */
#include "game/people/feelings/FleeBehaviour.h"

#include "engine/base/Random.h"
#include "engine/picture/Camera.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Emotion {

COMPONENT(FleeBehaviour);

namespace {
std::optional<float> FloorBelow(Vec3 point) {
  constexpr float up = 3, length = 6;
  return FloorProbe::TryMeasureFloorY(point + Up * up, length);
}

// Level, from its side of the picture to the middle.
Vec3 InwardDir(Vec3 from) {
  const Camera* camera = Camera::Main();
  if (!camera) return Zero;
  const Vec3 right = Normalize(Flat(camera->Owner().Right()));
  // Whoever is right of the camera goes left, and the other way round.
  return Dot(right, from - camera->Owner().Position()) >= 0 ? -right : right;
}
}  // namespace

const SceneObject& FleeBehaviour::Root() const {
  const auto* body = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  return body && body->TargetRoot() ? *body->TargetRoot() : Owner();
}

bool FleeBehaviour::CanEnter(const EmotionSnapshot& snapshot) const {
  const bool afraid =
      snapshot.kind == EmotionKind::Panic || (snapshot.kind == EmotionKind::Scared && snapshot.hasThreat);
  // Panic needs no cause, but being scared calls for a threat to run from.
  if (!afraid || retreatSpent_ || IsTooLate()) return false;
  const auto* walker = Owner().Get<ActiveRagdoll::RagdollWalker>();
  return walker && !walker->PreserveIdleMotion() && walker->CurrentGait() != ActiveRagdoll::Gait::Idle &&
         StandsOnFloor();
}

// Whoever stands on a barrel would walk on through the air.
bool FleeBehaviour::StandsOnFloor() const {
  const Vec3 feet = Root().Position();
  const auto floor = FloorBelow(feet);
  // Finding no floor counts as standing on it here, whereas IsGrounded refuses such a point as a
  // goal.
  return !floor || feet.y - *floor <= maxGroundStepM;
}

// The rope would catch somebody who has just left its pose, and wind round one who is straightening up.
bool FleeBehaviour::IsTooLate() const {
  constexpr float near = 3;  // m, a quarter of a second of its flight
  const auto* feelings = Owner().Get<EnemyEmotionController>();
  const auto bola = feelings ? feelings->TryGetApproachingAttentionBola() : std::nullopt;
  // A bola that flies away isn't returned at all, so it doesn't hold anybody back however near it
  // is.
  return bola && Distance(*bola, feelings->BodyCenter()) < near;
}

void FleeBehaviour::Enter(EnemyEmotionController& owner) {
  owner_ = &owner;
  arrived_ = false;
  walker_ = Owner().Get<ActiveRagdoll::RagdollWalker>();
  fleePoint_ = new SceneObject(Owner().Name() + "_FleePoint", LevelFx::Root());
  fleePoint_->SetPosition(SolveGroundedRetreatGoal(owner.BodyCenter()));
  walker_->SetEmotionTarget(fleePoint_.get());
  walker_->SetEmotionSpeedMultiplier(speedMultiplier);
  walker_->SetEmotionTurnSpeed(retreatTurnSpeedDeg);
}

void FleeBehaviour::Tick(const EmotionSnapshot& /*snapshot*/) {
  // Arrival is kept, so being pushed out of the circle again doesn't restart the run.
  arrived_ =
      arrived_ || (fleePoint_ && owner_ && FlatDistance(fleePoint_->Position(), owner_->BodyCenter()) <= arriveWithin);
}

bool FleeBehaviour::IsDone() const { return arrived_ || !owner_ || owner_->CurrentVA().y < calmArousal; }

void FleeBehaviour::Exit(End /*end*/) {
  // A run that ends before arrival, by calming down for instance, isn't counted, and it may run
  // again.
  retreatSpent_ = retreatSpent_ || arrived_;
  // Comes before the check of the walker, so that the point goes even when the walker is gone.
  Destroy(fleePoint_.get());
  if (!walker_) return;
  walker_->ClearEmotionTarget();
  walker_->SetEmotionSpeedMultiplier(1);
  walker_->SetEmotionTurnSpeed(faceBackTurnSpeedDeg, faceBackHoldSeconds);
}

// ---- Where to ----------------------------------------------------------------------------------

bool FleeBehaviour::IsGrounded(Vec3 point, std::optional<float> ownFloor) const {
  const auto floor = FloorBelow(point);
  return floor && (!ownFloor || std::abs(*floor - *ownFloor) <= maxGroundStepM);
}

// As far as it would like, else nearer, else straighter back. Who finds no floor stays.
Vec3 FleeBehaviour::SolveGroundedRetreatGoal(Vec3 self) const {
  const Vec3 back = -Root().Forward(), inward = InwardDir(self);
  const Vec3 way = EmotionMath::SolveRetreatDirection(self, spawnPosition_, back);
  // Drawn once for all attempts, so they narrow and shorten the same choice instead of jumping
  // about.
  const float drawn = Random::Value();
  const auto ownFloor = FloorBelow(self);
  for (const float jitter : {1.0f, 0.5f, 0.0f}) {
    const float yaw =
        EmotionMath::PickInwardBiasedYaw(way, inward, inwardJitterDeg * jitter, outwardJitterDeg * jitter, drawn);
    for (const float share : {1.0f, 0.6f, 0.3f}) {
      // Up to nine goals. At a share of 0.6 a return ratio of 0.5 becomes 0.3 and the least
      // distance of 1 m becomes 0.6 m; the greatest stays.
      const Vec3 goal = EmotionMath::SolveRetreatGoal(self, spawnPosition_, back, yaw,
                                                      {returnRatio * share, minRetreatDistance * share, fleeDistance});
      // The midpoint is checked as well, because a gap or step may lie between two good floors.
      if (IsGrounded((self + goal) / 2.0f, ownFloor) && IsGrounded(goal, ownFloor)) return goal;
    }
  }
  // With itself as the goal it arrives at the first Tick, which also uses up its one retreat.
  return self;
}

}  // namespace Doduva::Emotion
