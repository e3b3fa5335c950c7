// Nobody whom a rope holds goes on standing, stiff as a ladder against a wall or wedged in between things: he hops, and
// falls over; a bundle does so whole.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollBindable;

class TipsOver : public Component {
 public:
  static constexpr bool Single = true;

  // To a pillar, say, or to a crate: upright with it.
  static bool IsTiedToWhatStands(const RagdollBindable& person);

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  bool StandsAlone() const;
  void Tip();

  Ref<RagdollBindable> person_;
  float sinceLook_ = 0, standsSeconds_ = 0;
  int hops_ = 0;
};

}  // namespace Doduva::Bola
