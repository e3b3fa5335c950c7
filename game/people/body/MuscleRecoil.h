// What a body's muscles push it by as a whole, to be taken back from it: somebody whom nothing holds up has nothing to
// push off from, and would else creep over the floor and turn like the needle of a compass.
#pragma once

#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::ActiveRagdoll {

struct RagdollPart;

class MuscleRecoil {
 public:
  void Reset() { force_ = torque_ = {}; }
  void Turn(Rigidbody& body, Vec3 acceleration);                // rad/s²
  void PullAt(Rigidbody& body, Vec3 acceleration, Vec3 point);  // m/s²
  void TakeBack(std::span<const RagdollPart> parts) const;      // all parts move as one piece

 private:
  Vec3 force_{};   // N
  Vec3 torque_{};  // Nm about the world's origin
};

}  // namespace Doduva::ActiveRagdoll
