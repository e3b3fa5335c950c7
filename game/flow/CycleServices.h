// What the level cycle asks of game/ui. The scene's objects that answer are found there; whatever is absent is simply
// not asked.
#pragma once

#include "engine/core/Routine.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva {

class Level;

struct IShootingRange {  // where special bolas are tried out
  virtual ~IShootingRange() = default;
  virtual bool EnterRequested() const = 0;  // the player wants to go there
  virtual bool SessionRunning() const = 0;
  virtual Routine CoRunSession(Level& hostLevel, SceneObject* levelContainer) = 0;  // ends when the player leaves
  virtual bool ConsumeRebuildRequest() = 0;  // the host level has to be built again
};

struct IElementOffer {  // the new element after a clear
  virtual ~IElementOffer() = default;
  virtual void RestoreArmed() = 0;       // what the player had chosen, unless the level lends one
  virtual Routine CoRunPostClear() = 0;  // ends at once when none is due
};

}  // namespace Doduva
