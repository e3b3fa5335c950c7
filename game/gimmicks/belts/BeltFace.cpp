/*
 * Scrolls a belt's texture by the distance it has run, and tints it, both through the renderer's
 * property block.
 */
#include "game/gimmicks/belts/BeltFace.h"

namespace Doduva {

void BeltFace::Run(float distance) {
  if (!beltRenderer) return;
  if (!tiling_) {
    const auto material = beltRenderer->FirstMaterial();
    tiling_ = material && material->Has("_MainTex_ST") ? material->GetVector("_MainTex_ST") : Vec4{1, 1, 0, 0};
  }
  // With the defaults 1 m gives -0.522, which wraps to 0.478.
  offset_ = Repeat(offset_ + UvOffsetStep(distance, uvPerMeter, uvSign, 1), 1);
  // Starting from the present block keeps a tint that was set before.
  PropertyBlock look = beltRenderer->Block();
  look.SetVector("_MainTex_ST", {tiling_->x, tiling_->y, tiling_->z, tiling_->w + tiling_->y * offset_});
  beltRenderer->SetBlock(look);
}

void BeltFace::Tint(Color color) {
  if (!beltRenderer) return;
  PropertyBlock look = beltRenderer->Block();
  look.SetColor("_Color", color);
  beltRenderer->SetBlock(look);
}

}  // namespace Doduva
