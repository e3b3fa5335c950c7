// Lets a rope drag the person who holds it: the arm leads, the body follows. It stands on the person, or on a bone
// above the rope's knot. Who is tied up with others takes them along; who is frozen or tied to a pillar lets go.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/IRopeTensionReceiver.h"
#include "game/people/body/RagdollPartId.h"

namespace Engine {
class Rigidbody;
}
namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class RagdollRopeTension : public Component, public IRopeTensionReceiver {
 public:
  static constexpr bool Single = true;

  ActiveRagdoll::RagdollPartId gripPart = ActiveRagdoll::RagdollPartId::LeftLowerArm;  // hands have no bodies
  float localTensionAccel = 10;     // m/s² at most at that part, where the rope holds it; 0: none
  float bodyTensionScale = 1;       // 0..1 of the pull that the whole body follows; less: somebody heavy
  bool receiveBeforeBound = false;  // also while nobody has bound them
  FIELDS(gripPart, localTensionAccel, bodyTensionScale, receiveBeforeBound)

  bool ReceiveBeforeBound() const { return receiveBeforeBound; }
  void SetReceiveBeforeBound(bool receive) { receiveBeforeBound = receive; }
  bool SuppressDownwardPull() const { return suppressDownwardPull_; }
  void SetSuppressDownwardPull(bool suppress) { suppressDownwardPull_ = suppress; }

  // By now, him or somebody who is tied up with him.
  static bool IsDragging(const Bola::RagdollBindable& person);

  void ReceiveRopeTension(Vec3 accel, Vec3 worldPoint) override;
  bool HoldsRope() const override;

  static Vec3 FlattenDownwardPull(Vec3 accel) { return {accel.x, std::max(accel.y, 0.0f), accel.z}; }

  void OnCreate() override;

 private:
  void PullBody(Vec3 accel) const;
  Rigidbody* GripBody();

  Ref<Bola::RagdollBindable> bindable_;
  Ref<ActiveRagdoll::ActiveRagdollController> controller_;
  Ref<Rigidbody> gripBody_;
  float pulledAt_ = -Infinity;  // game time
  bool suppressDownwardPull_ = false;
  bool warned_ = false;
};

}  // namespace Doduva
