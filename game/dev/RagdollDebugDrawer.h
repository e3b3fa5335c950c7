// Shows both skeletons of a person, the parts that lag behind and the effectors. For trial scenes.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Mesh;
}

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
  void Line(Vec3 from, Vec3 to, Color color);
  void Ball(Vec3 centre, float radius, Color color);
  void Add(const Mesh& shape, const Mat4& pose, Color color);

  Ref<SceneObject> picture_;  // stands at the scene's origin
  std::shared_ptr<Mesh> mesh_;
};

}  // namespace Doduva::ActiveRagdoll::Debugging
