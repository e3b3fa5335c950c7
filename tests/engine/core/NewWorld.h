// A world of the test's own: empty at first, quiet, with the same dice for everybody, and gone with all that was
// loaded. Time is stepped by hand.
#pragma once

#include "engine/base/Random.h"
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"

namespace Engine {

struct NewWorld {
  NewWorld() {
    World::Reset();
    Random::Seed(1);
    Log::SetQuiet(true);
  }
  ~NewWorld() {
    World::Reset();
    Assets::Clear();
  }
  NewWorld(const NewWorld&) = delete;

  static void Pass(float seconds, float step = 0.02f) {
    for (int i = 0; i < RoundToInt(seconds / step); ++i) World::Frame(step);
  }
};

}  // namespace Engine
