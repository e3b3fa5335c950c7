// A mask that pops off once its wearer is wrapped up, and shows who it was.
#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"

namespace Engine {
class MeshRenderer;
class Renderer;
}  // namespace Engine

namespace Doduva::Bola {

class RagdollMaskReveal : public Component {
 public:
  static constexpr bool Single = true;
  using Companions = With<RagdollBindable>;

  bool wearMask = true;  // false: bare-faced from the start
  Ref<MeshRenderer> mask;
  std::vector<Ref<Renderer>> faceRenderers;  // hidden below it
  float popUpSpeed = 3;               // m/s
  float popHorizSpeed = 0.6f;         // m/s at most, anywhere
  float spinDeg = 540;                // degrees/s
  float randomTorqueImpulse = 0.15f;  // N·m·s at most
  float debrisLifetime = 3;           // s, in levels that don't keep it
  float debrisMass = 0.2f;            // kg
  std::string debrisLayerName = "Debris";  // bolas pass through that one; empty: as the next switch says
  bool bolaHittable = false;          // later bolas knock it about
  FIELDS(wearMask, mask, faceRenderers, popUpSpeed, popHorizSpeed, spinDeg, randomTorqueImpulse, debrisLifetime, debrisMass,
         debrisLayerName, bolaHittable)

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
