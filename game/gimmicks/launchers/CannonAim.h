// A cannon with somebody in its barrel. A lever turns it from where it rests to its target, and back.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/vehicles/ILeverTarget.h"
#include "game/people/moves/PoseIndex.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class CannonAim : public Component, public ILeverTarget {
 public:
  Ref<SceneObject> pivot;    // of the barrel, which looks along its +z; barrel and person hang below it
  Ref<SceneObject> yawBase;  // the carriage above it, which turns along about the vertical
  Ref<SceneObject> aimTarget;
  Ref<Bola::RagdollBindable> loaded;                  // out of reach of ropes until the shot
  ActiveRagdoll::PoseIndex loadedPose = "HandsHigh";  // there and on the way: arms that stick up fit through the muzzle
  float turnSeconds = 0.6f;
  FIELDS(pivot, yawBase, aimTarget, loaded, loadedPose, turnSeconds)

  int Direction() const override { return direction_; }  // −1 at rest, 1 at its target
  Event<int>& DirectionChanged() override { return directionChanged_; }
  void Toggle() override;

  float AimErrorDegrees() const;                                // 180 without a target
  static Quat AimRotation(Vec3 pivot, Vec3 target, Quat rest);  // keeps its roll

  void OnStart() override;
  void OnFrame() override;

 private:
  struct Turn {
    Quat barrel, carriage;
  };
  Turn Aimed() const;

  Event<int> directionChanged_;
  Turn rest_, from_, to_;
  float turned_ = 1;  // share of the way between them
  int direction_ = -1;
};

}  // namespace Doduva
