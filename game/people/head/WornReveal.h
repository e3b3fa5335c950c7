// Something worn that pops off once its wearer is wrapped up, and shows what nobody has seen before.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/head/RagdollDebrisLauncher.h"

namespace Engine {
class Renderer;
}

namespace Doduva::Bola {

class WornReveal : public Component {
 public:
  using Companions = With<RagdollBindable>;

  float popUpSpeed = 3;               // m/s
  float popHorizSpeed = 0.6f;         // m/s at most, anywhere
  float spinDeg = 540;                // degrees/s
  float randomTorqueImpulse = 0.15f;  // N·m·s at most
  float debrisLifetime = 3;           // s, in levels that don't keep it
  float debrisMass = 0.2f;            // kg
  FIELDS(popUpSpeed, popHorizSpeed, spinDeg, randomTorqueImpulse, debrisLifetime, debrisMass)

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 protected:
  virtual bool IsWorn() const = 0;  // false: bare from the start
  virtual Renderer* Worn() const = 0;
  virtual void ShowHidden(bool shown) = 0;  // what lies below
  virtual RagdollDebrisLauncher::Params Debris() const;

 private:
  void Show(bool bound);
  void HandleBindReaction();

  Ref<RagdollBindable> bindable_;
  bool revealed_ = false;
};

}  // namespace Doduva::Bola
