// One of the poses that walkers know. Levels give its name, "Kick", or its number.
#pragma once

#include <string>
#include <vector>

#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class PoseIndex {
 public:
  PoseIndex(int index = 0) : index_{index} {}
  operator int() const { return index_; }

  static std::vector<std::string> Names();  // in the order of People/Locomotion/Normal

 private:
  int index_;
};

}  // namespace Doduva::ActiveRagdoll
