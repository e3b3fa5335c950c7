#include "game/gimmicks/shows/PoseLineupDirector.h"

#include <numeric>

#include "engine/base/Random.h"
#include "engine/core/Log.h"

namespace Doduva {

COMPONENT(PoseLineupDirector);

std::vector<int> PoseLineupDirector::BuildShuffledIndices(int first, int count, int take, RandomStream& random) {
  std::vector<int> indices(static_cast<std::size_t>(std::max(count, 0)));
  std::iota(indices.begin(), indices.end(), first);
  for (int left = count; left > 1; --left)
    std::swap(indices[static_cast<std::size_t>(left - 1)], indices[static_cast<std::size_t>(random.Below(left))]);
  if (take < count) indices.resize(static_cast<std::size_t>(std::max(take, 0)));
  return indices;
}

void PoseLineupDirector::OnStart() {
  After(applyDelaySeconds, [this] { Pose(); });
}

void PoseLineupDirector::Pose() const {
  RandomStream random(static_cast<std::uint32_t>(Random::Int()));
  const std::vector<int> poses =
      BuildShuffledIndices(poseFirstIndex, poseCount, static_cast<int>(walkers.size()), random);
  for (std::size_t i = 0; i < walkers.size() && !poses.empty(); ++i) {
    const auto& walker = walkers[i];
    const int pose = poses[i % poses.size()];
    if (!walker) continue;
    if (pose < walker->PoseCount())
      walker->Hold(*this, {.lock = false, .pose = pose});
    else
      Log::Warning(
          fmt::format("[PoseLineupDirector] pose {} がプール外 (PoseCount={})。LocomotionSet の再生成漏れの疑い: {}",
                      pose, walker->PoseCount(), walker->Owner().Name()),
          walker.get());
  }
}

}  // namespace Doduva
