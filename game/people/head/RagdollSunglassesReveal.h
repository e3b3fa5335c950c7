// Sunglasses that fly off once their wearer is wrapped up, with the eyes that nobody has seen before.
#pragma once

#include <vector>

#include "game/people/head/WornReveal.h"

namespace Doduva::Bola {

class RagdollSunglassesReveal : public WornReveal {
 public:
  bool wearSunglasses = true;
  Ref<Renderer> sunglasses;
  std::vector<Ref<SceneObject>> hiddenUntilBound;  // the eyes behind them
  FIELDS_AFTER(WornReveal, wearSunglasses, sunglasses, hiddenUntilBound)

 private:
  bool IsWorn() const override { return wearSunglasses; }
  Renderer* Worn() const override;
  void ShowHidden(bool shown) override;
};

}  // namespace Doduva::Bola
