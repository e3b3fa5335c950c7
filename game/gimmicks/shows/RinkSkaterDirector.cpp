/*
 * Moves posed skaters about by turning and shifting the root of their target body. OnStart gives
 * them a Way with their own position as destination, and Pose, after a delay, deals poses through
 * PoseLineupDirector. OnFrame leaves out whoever is caught or locked in his moves and lets the
 * others Glide, which asks NextPlace for a new destination on arrival. Skaters and ways_ share
 * their indices, so the list must keep its length after OnStart.
 */
#include "game/gimmicks/shows/RinkSkaterDirector.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/gimmicks/shows/PoseLineupDirector.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/view/camera/LevelFraming.h"

namespace Doduva {

COMPONENT(RinkSkaterDirector);

// ---- Lanes ---------------------------------------------------------------------------------------

float RinkSkaterDirector::MaxAbsSkateX(float depth) {
  constexpr float armReach = 0.45f;  // m
  // Less the reach of an arm, so that the hands stay in view too; close to the camera that could
  // fall below 0, and the lane shrinks to its middle.
  return std::max(0.0f, LevelFraming::VisibleHalfWidth(depth, LevelFraming::NarrowHalfWidthPerDepth) *
                                LevelFraming::EnemySafeFraction -
                            armReach);
}

Vec3 RinkSkaterDirector::ClampToLane(Vec3 world, float depthMin, float depthMax) {
  // The depth comes first, as the width depends on it.
  const float depth = Clamp(LevelFraming::Depth(world), depthMin, depthMax), widest = MaxAbsSkateX(depth);
  return {Clamp(world.x, -widest, widest), world.y, LevelFraming::CameraPos.z + depth};
}

Vec3 RinkSkaterDirector::NextPlace(const Skater& skater, Vec3 from) const {
  constexpr int tries = 6;
  Vec3 farthest = from;
  for (int i = 0; i < tries; ++i) {
    const float depth = Random::Range(skater.depthMin, skater.depthMax), widest = MaxAbsSkateX(depth);
    const Vec3 place(Random::Range(-widest, widest), from.y, LevelFraming::CameraPos.z + depth);
    // The first try counts in any case, so the result lies in the lane even if no try is far
    // enough; then the farthest one wins.
    if (i == 0 || Distance(from, place) > Distance(from, farthest)) farthest = place;
    if (Distance(from, farthest) >= minHopDistance) break;
  }
  return farthest;
}

// ---- Skaters -------------------------------------------------------------------------------------

void RinkSkaterDirector::OnStart() {
  ways_.resize(skaters.size());
  for (std::size_t i = 0; i < skaters.size(); ++i) {
    if (skaters[i].walker)
      ways_[i].destination = skaters[i].walker->Owner().Position();
    else
      Log::Error(fmt::format("[RinkSkaterDirector] {}: skaters[{}].walker が未配線。", Owner().Name(), i), this);
  }
  After(applyDelaySeconds, [this] { Pose(); });
}

void RinkSkaterDirector::Pose() {
  std::vector<PoseLineupDirector::Walker> walkers;
  // Empty walkers stay in the list, or the poses would go to the wrong ways_.
  for (const Skater& skater : skaters) walkers.push_back(skater.walker);
  const std::vector<int> poses = PoseLineupDirector::Deal(*this, walkers, poseFirstIndex, poseCount);
  for (std::size_t i = 0; i < walkers.size(); ++i) {
    ways_[i].pose = poses[i];
    if (walkers[i]) walkers[i]->Hold(*this, {.lock = false, .alert = true, .pose = poses[i]});
  }
}

void RinkSkaterDirector::OnFrame() {
  for (std::size_t i = 0; i < skaters.size(); ++i) {
    const auto& walker = skaters[i].walker;
    if (!walker || walker->IsMoveLocked()) continue;
    const auto* person = walker->Owner().Get<Bola::RagdollBindable>();
    if (!person || !person->IsCaught()) Glide(skaters[i], ways_[i]);
  }
}

// Along his facing, in curves, never to the side.
void RinkSkaterDirector::Glide(const Skater& skater, Way& way) const {
  const auto* body = skater.walker->Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  SceneObject* root = body ? body->TargetRoot() : nullptr;
  if (!root) return;
  const Vec3 at = root->Position();
  if (FlatDistance(at, way.destination) <= arriveRadius) way.destination = NextPlace(skater, at);
  // Right above his destination there is no direction, and he keeps his own.
  const Vec3 toward = DirectionOr(Flat(way.destination - at), root->Forward());
  // At 0.85 m/s and 140 degrees/s his curve has a radius of about 0.35 m, less than the
  // arriveRadius of 0.45 m.
  root->SetRotation(RotateTowards(root->Rotation(), LookRotation(toward), turnSpeedDeg * Time::Delta()));
  const Vec3 step = DirectionOr(Flat(root->Forward()), Zero) * (skateSpeed * Time::Delta());
  // At the edge of the lane this takes away the part of the step that leads out, and he slides
  // along it.
  root->SetPosition(ClampToLane(at + step, skater.depthMin, skater.depthMax));
}

}  // namespace Doduva
