/*
 * Draws the dim, then the outlines, then the marked layer's transparent things once more, with
 * strengths and colours that its owner has put into the public fields.
 */
#include "game/view/aiming/DrawDimPass.h"

#include "engine/picture/Material.h"
#include "engine/picture/Renderer.h"

namespace Doduva {

DrawDimPass::DrawDimPass()
    : dim_(std::make_shared<Material>("Doduva/DrawDim")),
      outline_(std::make_shared<Material>("Doduva/BindableOutline")) {}

void DrawDimPass::Draw(const Camera&) {
  if (intensity01 > Visible) {
    dim_->SetColor("_DimColor", dimColor.WithAlpha(intensity01));
    Graphics::FillScreen(*dim_, RenderLayer::Undimmed);
  }
  // Tested apart from the dim, since either may be wanted alone; the transparent things are drawn
  // again in both cases.
  if (outlineAlpha01 > Visible) {
    outline_->SetColor("_OutlineColor", outlineColor.WithAlpha(outlineAlpha01));
    outline_->SetFloat("_OutlineWidthPx1080", outlineWidthPx1080);
    outline_->SetFloat("_OutlineDepthBiasMeters", outlineDepthBias);
    Graphics::DrawWith(RenderLayer::Outlined, *outline_, RenderLayer::Undimmed);
  }
  Graphics::DrawTransparentAgain(RenderLayer::Undimmed);
}

}  // namespace Doduva
