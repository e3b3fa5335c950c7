// What people on their way into the giant eater's mouth, and the level's end, tell his face.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva {

struct IEatManFace {
  virtual ~IEatManFace() = default;
  virtual Vec3 MouthWorldPoint() const = 0;
  virtual void NotifyIncoming(SceneObject* food) = 0;
  virtual void CancelIncoming(SceneObject* food) = 0;
  virtual void Swallow() = 0;  // whatever is nearest to the mouth
  virtual void Celebrate() = 0;
};

struct IEatManRefusalFace {
  virtual ~IEatManRefusalFace() = default;
  virtual void NotifyInedible(SceneObject* target) = 0;
};

}  // namespace Doduva
