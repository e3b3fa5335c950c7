// Turns a long rope by both its ends, as two people do with their hands. Who of them is bound lets go of his end. The
// rope's damping is near 1, or it only sways.
#pragma once

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class PhysicsRope;

class JumpRopeSpinner : public Component {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;

  Ref<PhysicsRope> rope;
  Ref<SceneObject> handAnchorA, handAnchorB;  // that it is tied to, each in the middle of its circle
  Ref<Person> turnerA, turnerB;               // a HeldItemHandIk on each of them brings his hand there
  float period = 1.1f;                        // s a turn
  float handCircleRadius = 0.25f;             // m
  float startPhase01 = 0;                     // 0: the hands at their lowest
  bool reverseSpin = true;                    // under their feet toward the viewer, who stands at −z
  float groundClearance = 0.2f;               // m between the ground and the rope, which is made as long as that takes
  FIELDS(rope, handAnchorA, handAnchorB, turnerA, turnerB, period, handCircleRadius, startPhase01, reverseSpin,
         groundClearance)

  float Phase01() const;
  bool IsSpinning() const { return !a_.isLoose || !b_.isLoose; }

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnPhysicsStep() override;
  void OnFrame() override { MoveHands(Phase01()); }

 private:
  struct End {
    Vec3 center{};  // in its object's space
    bool isLoose = false;
  };
  void MoveHands(float phase01) const;
  void LetGo(End& end, const Ref<Person>& turner, const Ref<SceneObject>& hand);

  End a_, b_;
  float beganAt_ = 0;  // game time
  bool isTurning_ = false;
};

}  // namespace Doduva
