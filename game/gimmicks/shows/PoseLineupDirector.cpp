/*
 * Gives people in a line their poses, once, after a short delay. Deal shuffles the range of pose
 * numbers and hands them out by position in the list, and Pose has the walkers hold them. Other
 * directors can call Deal too.
 */
#include "game/gimmicks/shows/PoseLineupDirector.h"

#include <numeric>

#include "engine/base/Random.h"
#include "engine/core/Log.h"

namespace Doduva {

COMPONENT(PoseLineupDirector);

std::vector<int> PoseLineupDirector::BuildShuffledIndices(int first, int count, int take, RandomStream& random) {
  std::vector<int> indices(static_cast<std::size_t>(std::max(count, 0)));
  std::iota(indices.begin(), indices.end(), first);
  // Fills the places from the back, each from those not yet settled, so that no number is lost or
  // doubled.
  for (int left = count; left > 1; --left)
    std::swap(indices[static_cast<std::size_t>(left - 1)], indices[static_cast<std::size_t>(random.Below(left))]);
  // Cut after the shuffle, so that the whole range has a chance.
  if (take < count) indices.resize(static_cast<std::size_t>(std::max(take, 0)));
  return indices;
}

std::vector<int> PoseLineupDirector::Deal(const Component& director, const std::vector<Walker>& walkers, int first,
                                          int count) {
  RandomStream random(static_cast<std::uint32_t>(Random::Int()));
  const std::vector<int> poses = BuildShuffledIndices(first, count, static_cast<int>(walkers.size()), random);
  std::vector<int> dealt(walkers.size(), -1);
  for (std::size_t i = 0; i < walkers.size() && !poses.empty(); ++i) {
    const auto& walker = walkers[i];
    // With more people than poses they start over: of 9 people and 7 poses, the eighth gets the
    // first one's.
    const int pose = poses[i % poses.size()];
    if (!walker) continue;
    if (pose < walker->PoseCount())
      dealt[i] = pose;
    else
      Log::Warning(fmt::format("[{}] pose {} がプール外 (PoseCount={})。LocomotionSet の再生成漏れの疑い: {}",
                               director.Type().name, pose, walker->PoseCount(), walker->Owner().Name()),
                   walker.get());
  }
  return dealt;
}

void PoseLineupDirector::OnStart() {
  After(applyDelaySeconds, [this] { Pose(); });
}

void PoseLineupDirector::Pose() const {
  const std::vector<int> poses = Deal(*this, walkers, poseFirstIndex, poseCount);
  // Deal leaves −1 for an empty walker too, so this test also covers those.
  for (std::size_t i = 0; i < walkers.size(); ++i)
    if (poses[i] >= 0) walkers[i]->Hold(*this, {.lock = false, .pose = poses[i]});
}

}  // namespace Doduva
