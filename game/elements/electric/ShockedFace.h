// The face of somebody under shock, and back.
#pragma once

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}
namespace Doduva {
class RagdollFaceExpression;
}

namespace Doduva::Bola {

class ShockedFace {
 public:
  void Show(SceneObject& person, float seconds, bool isHeard);  // isHeard: it screams already
  void End();
  bool IsShown() const { return shown_; }

 private:
  Ref<RagdollFaceExpression> face_;
  int request_ = 0;  // 0: there is one face for each occasion
  bool shown_ = false;
};

}  // namespace Doduva::Bola
