// Who stands on a slippery floor, and when each of them falls next. Whoever steps off it and on again begins anew.
#pragma once

#include <functional>
#include <unordered_map>
#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class SlipSchedule {
 public:
  struct Pace {                          // ranges of chance, s
    float firstDelayMin, firstDelayMax;  // from the first step on it
    float intervalMin, intervalMax;      // from getting up to the next fall
    float downSeconds;
    float footKickSpeed;  // m/s
  };
  using People = std::vector<Ref<Bola::RagdollBindable>>;

  // Trips whose time has come and tells how many fell. For a few times a second.
  int Step(const People& people, const std::function<bool(Vec3 foot)>& isSlippery, const Pace& pace);
  void Clear() { nextTripAt_.clear(); }
  int Count() const { return static_cast<int>(nextTripAt_.size()); }

 private:
  std::unordered_map<Ref<Bola::RagdollBindable>, float> nextTripAt_;  // s of game time
};

}  // namespace Doduva
