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

class IBindable {
 public:
  virtual ~IBindable() = default;

  virtual Sim::CylinderSurface GetHitSurface() = 0;  // what a flying rope meets, where it is now
  virtual Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery& query) = 0;  // what the coils then lie on
  virtual SceneObject* AttachRoot() = 0;             // the bound rope hangs below it; null: it can't stay
  virtual bool IsBound() const = 0;
  virtual Event<IBindable&>& BoundEvent() = 0;       // once, with the first bind

  virtual void OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) = 0;  // m/s
  virtual void OnBindProgress(float wrapProgress01) = 0;               // every physics step until it is bound
  virtual void OnBindReactionCue() = 0;                                // wrapped up, soon bound
  virtual void OnBound(Vec3 hitPoint, Vec3 impactVelocity,
                       Vec3 wrapSpinWorld) = 0;  // the weights wound about that axis
};

}  // namespace Doduva::Bola
