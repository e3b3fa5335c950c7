// Machines and animals that go their own way. One that stands for good before somebody is blocked.
#pragma once

#include <map>

#include "engine/core/Component.h"

class Movers {
 public:
  void Look();  // some times a second
  template <class Action>
  void ForEach(Action&& action) const {  // with whether somebody stops it
    for (const auto& [machine, way] : ways_)
      if (machine) action(*machine, way.stands && way.steps > 3 && IsStoppedBySomebody(*machine));
  }

 private:
  struct Way {
    Engine::Vec3 place{};  // near which it stays
    bool stands = true;
    int steps = 0;  // that it has got on
  };
  static bool IsStoppedBySomebody(const Engine::Component& machine);

  std::map<Engine::Ref<Engine::Component>, Way> ways_;
};
