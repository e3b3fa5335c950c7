// A piece of litter that sticks to whomever it hits while it flies.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class TrashCling : public Component {
 public:
  static constexpr bool Single = true;

  float minStickSpeed = 1.2f;       // m/s: not what somebody kicks while walking
  float stickWindowSeconds = 6;     // after its launch; 0: for ever
  float stickGraceSeconds = 0.08f;  // of its launch, when all the pieces still lie in each other
  float surfaceOffset = 0.02f;      // m out of the skin
  FIELDS(minStickSpeed, stickWindowSeconds, stickGraceSeconds, surfaceOffset)

  bool IsStuck() const { return stuck_; }
  static bool ShouldStick(bool hasLiveBody, float age, float grace, float window, float relativeSpeed, float minSpeed);

  void OnPhysicsStep() override;
  void OnContactBegin(const Contact& contact) override;

 private:
  static SceneObject* BoneToStickTo(const Contact& contact);  // null: not somebody
  void StickTo(SceneObject& bone, Vec3 outward);

  bool stuck_ = false;
  float launchTime_ = -1;  // s; −1: it still lies in the can
};

}  // namespace Doduva::Bola
