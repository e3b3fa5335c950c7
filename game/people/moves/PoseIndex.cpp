/*
 * Turns a pose's name into its position in the normal locomotion set when the number is first
 * asked for. The names come from the clips' paths, and the number is then kept in place of the
 * name, so later conversions skip the search.
 */
#include "game/people/moves/PoseIndex.h"

#include "engine/animation/Clip.h"
#include "engine/core/Log.h"
#include "game/people/moves/RagdollLocomotionSet.h"

namespace Doduva::ActiveRagdoll {

std::vector<std::string> PoseIndex::Names() {
  std::vector<std::string> names;
  const auto set = Assets::Load<RagdollLocomotionSet>("People/Locomotion/Normal");
  for (std::size_t i = 0; set && i < set->poses.size(); ++i) {
    // An empty slot still adds an empty name, so the numbers after it stay in step with the set.
    const std::string path = set->poses[i] ? set->poses[i]->path : "";  // "Clips/Poses/Kick"
    names.push_back(path.substr(path.rfind('/') + 1));
  }
  return names;
}

int PoseIndex::LookUp() const {
  static const std::vector<std::string> names = Names();
  const auto found = std::ranges::find(names, name_);
  if (found == names.end())
    Log::Error(fmt::format("[PoseIndex] there is no pose {}", name_));
  else
    index_ = static_cast<int>(found - names.begin());
  name_ = nullptr;
  return index_;
}

}  // namespace Doduva::ActiveRagdoll
