// Tells the player that the game can't reach the network.
#pragma once

#include "engine/core/Routine.h"
#include "game/sdk/IHubView.h"
#include "game/sdk/Names.h"

namespace Pelko::HyperCasual {

class INoConnectionWindow : public IHubView {
 public:
  virtual void ManualStart(int torrelanceSeconds) = 0;  // for how long the phone may be offline
  virtual Routine CoTryShow() = 0;                      // ends when the window has closed, at once when it isn't needed
};

}  // namespace Pelko::HyperCasual
