// What one reaction asks of a walker while it lasts.
#pragma once

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/people/moves/PoseIndex.h"

namespace Doduva::ActiveRagdoll {

struct WalkerHold {
  bool lock = true;           // stand where you are
  bool alert = false;         // show your pose, even without having arrived
  PoseIndex pose = -1;        // −1: whatever it is
  float speed = 1;            // times its own; those of several multiply
  Ref<SceneObject> toward{};  // walked to in place of its target, without ever stopping
  float turnSpeed = 0;        // degrees/s in place of its own; 0: its own
};

}  // namespace Doduva::ActiveRagdoll
