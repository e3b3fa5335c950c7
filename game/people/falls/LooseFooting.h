// Whoever stands on a loose thing, a crate say, comes down once it is no longer under his feet.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BindableProp;
class RagdollBindable;

class LooseFooting : public Component {
 public:
  static constexpr bool Single = true;

  static void ApplyIfRaised(RagdollBindable& person);

  void OnPhysicsStep() override;

 private:
  bool FindWhatHeStandsOn();
  bool IsGoneFrom(Vec3 feet) const;
  void Fall(SceneObject& twin);

  Ref<BindableProp> thing_;
  bool isLookedFor_ = false, falls_ = false;
  float speed_ = 0;  // m/s
};

}  // namespace Doduva::Bola
