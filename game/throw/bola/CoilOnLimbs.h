// Ropes that also run round arms and legs: their points are tied to the limbs, on top of what the body's bends do to
// them.
#pragma once

#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

namespace Sim {
class VerticalLoopPath;
class WrapPath;
}  // namespace Sim
class CoilFollower;
class IRopedPerson;

class CoilOnLimbs {
 public:
  using Coil = std::span<const Vec3>;  // as it was baked

  // A loop over head and legs: its tangled ends hold the limbs that they lie on; the rest moves with the body's parts.
  static void Catch(CoilFollower& follower, IRopedPerson& person, Coil coil, const Sim::VerticalLoopPath& loop);
  static void Skin(CoilFollower& follower, IRopedPerson& person, Coil coil);
  // The tangled ends of a slanted coil; the mask says which points lie in them.
  static void TieTangle(CoilFollower& follower, IRopedPerson& person, Coil coil, const Sim::WrapPath& wrap,
                        const std::vector<bool>& isTangle);
};

}  // namespace Doduva::Bola
