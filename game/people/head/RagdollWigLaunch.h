// A wig, or a hat, that the bola knocks off its owner's head.
#pragma once

#include <string>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"

namespace Engine {
class Renderer;
}

namespace Doduva::Bola {

class RagdollWigLaunch : public Component {
 public:
  static constexpr bool Single = true;
  using Companions = With<RagdollBindable>;
  enum class Trigger : int { OnBindStarted = 0, OnBindReaction = 1 };  // at the hit, or once the rope has wound

  Ref<Renderer> hair;
  Trigger trigger = Trigger::OnBindStarted;
  float popUpSpeed = 3.2f;                 // m/s: half a metre above the head
  float popForwardSpeed = 1.5f;            // m/s with the bola
  float popHorizSpeed = 0.8f;              // m/s at most, anywhere
  float spinDeg = 720;                     // degrees/s
  float randomTorqueImpulse = 0.15f;       // N·m·s at most
  float debrisMass = 0.15f;                // kg
  float debrisLifetime = 4;                // s, in levels that don't keep it
  bool scaleSpeedByBodyScale = true;       // a giant's rises as high for its size
  std::string debrisLayerName = "Debris";  // bolas pass through that one; empty: as the level has it
  FIELDS(hair, trigger, popUpSpeed, popForwardSpeed, popHorizSpeed, spinDeg, randomTorqueImpulse, debrisMass,
         debrisLifetime, scaleSpeedByBodyScale, debrisLayerName)

  SceneObject* LaunchedDebris() const {
    return launchedDebris_.get();
  }  // null before it flies and once it has vanished

  static void KnockHatOff(RagdollBindable& person);  // a rope over the head would go through it

  void OnCreate() override { bindable_ = Owner().Get<RagdollBindable>(); }
  void OnEnable() override;
  void OnDisable() override;

 private:
  void HandleBindStarted(Vec3 hitPoint, Vec3 impactVelocity);
  void Fire(Vec3 forwardHint);

  Ref<RagdollBindable> bindable_;
  bool fired_ = false;
  Ref<SceneObject> launchedDebris_;
};

}  // namespace Doduva::Bola
