// What an element shows along the drag line, for one stroke: arcs, flames, a whirl. Its parts stand below an object of
// their own, which goes with the stroke.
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
  virtual void Show(Vec3 start, Vec3 end, float lineWidth) = 0;  // every frame

  // The balls at the line's ends: plain spheres, unless the element does something with them.
  virtual void DressBall(SceneObject& /*ball*/) {}  // once
  virtual Quat BallRotation(Vec3 /*self*/, Vec3 /*other*/, bool /*isStart*/) { return Quat(); }
};

}  // namespace Doduva::Bola
