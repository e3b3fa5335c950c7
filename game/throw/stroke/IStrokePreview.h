// What an element shows along the drag line: arcs, flames, a whirl.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class IStrokePreview {
 public:
  virtual ~IStrokePreview() = default;
  virtual void Show(Vec3 start, Vec3 end, float lineWidth) = 0;  // every frame of a stroke
  virtual void Hide() = 0;

  // The balls at the line's ends: plain spheres, unless the element does something with them.
  virtual void DressBall(SceneObject& /*ball*/) {}  // at the press
  virtual Quat BallRotation(Vec3 /*self*/, Vec3 /*other*/, bool /*isStart*/) { return Quat(); }
};

}  // namespace Doduva::Bola
