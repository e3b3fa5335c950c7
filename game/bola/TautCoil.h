// Draws in what stands off a bound body. Ropes are laid on a person as it was at the bind and follow its trunk; but knees
// stretch, legs kick, and what lay round them would hang in the air.
#pragma once

#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Collider;
}

namespace Doduva::Bola {

struct BodyShape {  // a part of a body
  const Collider* collider = nullptr;
  Pose drawn, simulated;  // between two physics steps it is drawn where it hasn't come to yet
  Vec3 ClosestTo(Vec3 point) const;
};

class TautCoil {
 public:
  std::vector<BodyShape> body;  // as it is in this frame

  // farthest: metres that it may stand off; share: 0..1 of the rest that goes.
  void Draw(std::span<Vec3> coil, float farthest, float share);

 private:
  Vec3 WayToBody(Vec3 point) const;
  std::vector<Vec3> shifts_;
};

}  // namespace Doduva::Bola
