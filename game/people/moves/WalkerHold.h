// What one reaction asks of a walker while it lasts.
#pragma once

namespace Doduva::ActiveRagdoll {

struct WalkerHold {
  bool lock = true;    // stand where you are
  bool alert = false;  // show your pose, even without having arrived
  int pose = -1;       // of its set, by index; −1: whatever it is
};

}  // namespace Doduva::ActiveRagdoll
