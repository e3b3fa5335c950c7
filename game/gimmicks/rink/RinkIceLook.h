// Gives the tiles of a rink their ice, whose markings and cracks run on from tile to tile.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"

namespace Doduva {

class RinkIceLook : public Component {
 public:
  static constexpr const char* WorldToRinkProperty = "_RinkIceWorldToRink";

  Ref<SceneObject> tileRoot;              // its children are the tiles
  std::shared_ptr<Material> iceMaterial;  // of the shader Doduva/RinkIce
  Ref<SceneObject> rinkSpace;             // where the markings lie; its parent unless set
  FIELDS(tileRoot, iceMaterial, rinkSpace)

  int Apply();  // how many tiles it has changed
  void Restore();
  bool PushRinkSpace();  // false when the shaders know it already
  SceneObject* RinkSpace() const { return rinkSpace ? rinkSpace.get() : Owner().Parent(); }
  int SwappedCount() const { return static_cast<int>(swapped_.size()); }

  void OnEnable() override;
  void OnLateFrame() override { PushRinkSpace(); }
  void OnDisable() override { Restore(); }

 private:
  struct Swapped {
    Ref<Renderer> renderer;
    std::shared_ptr<Material> original;
  };
  std::vector<Swapped> swapped_;
  std::optional<Mat4> pushedMatrix_;
};

}  // namespace Doduva
