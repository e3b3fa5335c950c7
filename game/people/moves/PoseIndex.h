// One of the poses that walkers know. Levels and code give its name, "Kick", or its number.
#pragma once

#include <string>
#include <vector>

#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class PoseIndex {
 public:
  constexpr PoseIndex(int index = 0) : index_(index) {}
  constexpr PoseIndex(const char* name) : name_(name) {}
  operator int() const { return name_ ? LookUp() : index_; }

  static std::vector<std::string> Names();  // in the order of People/Locomotion/Normal

 private:
  int LookUp() const;

  mutable int index_ = 0;
  mutable const char* name_ = nullptr;  // until it is asked for: the poses may not be there yet
};

}  // namespace Doduva::ActiveRagdoll
