// A mask that pops off once its wearer is wrapped up, and shows who it was.
#pragma once

#include <string>
#include <vector>

#include "game/people/head/WornReveal.h"

namespace Engine {
class MeshRenderer;
}

namespace Doduva::Bola {

class RagdollMaskReveal : public WornReveal {
 public:
  static constexpr bool Single = true;

  bool wearMask = true;
  Ref<MeshRenderer> mask;
  std::vector<Ref<Renderer>> faceRenderers;  // hidden below it
  std::string debrisLayerName = "Debris";    // bolas pass through that one; empty: as the next switch says
  bool bolaHittable = false;                 // later bolas knock it about
  FIELDS_AFTER(WornReveal, wearMask, mask, faceRenderers, debrisLayerName, bolaHittable)

 private:
  bool IsWorn() const override { return wearMask; }
  Renderer* Worn() const override;
  void ShowHidden(bool shown) override;
  RagdollDebrisLauncher::Params Debris() const override;
};

}  // namespace Doduva::Bola
