// Sunglasses that fly off once their wearer is wrapped up, with the eyes that nobody has seen before.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"

namespace Engine {
class Renderer;
}

namespace Doduva::Bola {

class RagdollSunglassesReveal : public Component {
 public:
  using Companions = With<RagdollBindable>;

  bool wearSunglasses = true;  // false: without them from the start
  Ref<Renderer> sunglasses;
  std::vector<Ref<SceneObject>> hiddenUntilBound;  // the eyes behind them
  float popUpSpeed = 3;               // m/s
  float popHorizSpeed = 0.6f;         // m/s at most, anywhere
  float spinDeg = 540;                // degrees/s
  float randomTorqueImpulse = 0.15f;  // N·m·s at most
  float debrisLifetime = 3;           // s, in levels that don't keep them
  float debrisMass = 0.2f;            // kg
  FIELDS(wearSunglasses, sunglasses, hiddenUntilBound, popUpSpeed, popHorizSpeed, spinDeg, randomTorqueImpulse, debrisLifetime,
         debrisMass)

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  void ApplyVisibility(bool bound);
  void HandleBindReaction();

  Ref<RagdollBindable> bindable_;
  bool revealed_ = false;
};

}  // namespace Doduva::Bola
