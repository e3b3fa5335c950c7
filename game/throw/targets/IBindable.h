// Whatever a bola can wrap and bind: people above all, and some props. The rope tells it how the bind goes on:
// begun, further with every physics step, wrapped up, bound.
#pragma once

#include "engine/base/Maths.h"
#include "engine/core/Event.h"
#include "game/Names.h"
#include "game/rope/coil/CylinderSurface.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

namespace Sim {
struct WrapSurfaceQuery;
}

// Along the middle of a target, from its foot up.
struct HitLine {
  Vec3 base{}, axis = Up;  // unit
  float height = 0;        // m
  Vec3 Middle() const { return base + axis * (height * 0.5f); }
};

class IBindable {
 public:
  virtual ~IBindable() = default;

  virtual Sim::CylinderSurface GetHitSurface() = 0;  // what a flying rope meets, where it is now
  virtual HitLine GetHitLine() {                     // of that surface, cheap enough for a whole crowd in every frame
    const Sim::CylinderSurface surface = GetHitSurface();
    return {surface.basePoint, surface.axis, surface.height};
  }
  virtual Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery& query) = 0;  // what the coils then lie on
  virtual SceneObject* AttachRoot() = 0;  // the bound rope hangs below it; null: it can't stay
  virtual bool IsBound() const = 0;
  virtual Event<IBindable&>& BoundEvent() = 0;  // once, with the first bind
  Event<IBindable&> DroppedOutEvent;            // or this, once: out of play without a rope

  virtual void OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) = 0;  // m/s
  virtual void OnBindProgress(float wrapProgress01) = 0;               // every physics step until it is bound
  virtual void OnBindReactionCue() = 0;                                // wrapped up, soon bound
  virtual void OnBound(Vec3 hitPoint, Vec3 impactVelocity,
                       Vec3 wrapSpinWorld) = 0;  // the weights wound about that axis
};

}  // namespace Doduva::Bola
