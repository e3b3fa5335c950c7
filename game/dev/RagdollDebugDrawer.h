// Shows both skeletons of a person, the parts that lag behind and the effectors. For trial scenes.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/dev/DebugPicture.h"

namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}

namespace Doduva::ActiveRagdoll::Debugging {

class RagdollDebugDrawer : public Component {
 public:
  static constexpr int Order = 2000;  // of the poses that are about to be seen

  Ref<ActiveRagdollController> controller;
  float errorHighlightDeg = 15;  // parts further from their target are marked red
  FIELDS(controller, errorHighlightDeg)

  void OnLateFrame() override;
  void OnDisable() override;

 private:
  void DrawParts();
  void DrawEffectors();

  DebugPicture picture_;
};

}  // namespace Doduva::ActiveRagdoll::Debugging
