// Water that takes a new shape every frame, as a grid of so many rows and columns. Its material, of the shader Water
// with the keyword STREAM, is told how far it has flown, and how much of it still shows.
#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class Material;
class Mesh;
}  // namespace Engine

namespace Doduva {

class FlowingMesh {
 public:
  struct Corner {
    Vec3 position{}, normal = Up;  // in the world
    float across = 0, along = 0;   // 0..1; m
    float width = 1;               // m, of its row
    float foam = 0, opacity = 1;   // 0..1
  };

  // In the renderer of that object. Seen from above where rows go away from the viewer and columns to the left.
  void Begin(SceneObject& owner, int rows, int columns);
  void Set(int row, int column, const Corner& corner);
  void Show(float flown);    // m since the last time
  void SetFade(float fade);  // 0..1

 private:
  Ref<SceneObject> owner_;
  std::shared_ptr<Mesh> mesh_;
  std::shared_ptr<Material> material_;
  int columns_ = 0;
  float flown_ = 0;
};

}  // namespace Doduva
