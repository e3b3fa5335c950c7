// Lines and balls that developers see through everything else, drawn anew each frame.
#pragma once

#include <memory>
#include <string>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Mesh;
class SceneObject;
}  // namespace Engine

namespace Doduva {

class DebugPicture {
 public:
  void Begin(const std::string& name);                                   // empty again
  void Line(Vec3 from, Vec3 to, Color color, float thickness = 0.008f);  // m
  void Ball(Vec3 center, float radius, Color color);
  void Box(const Bounds& box, Color color);
  void Remove();

 private:
  void Add(const Mesh& shape, const Mat4& pose, Color color);

  Ref<SceneObject> object_;  // stands at the scene's origin
  std::shared_ptr<Mesh> mesh_;
};

}  // namespace Doduva
