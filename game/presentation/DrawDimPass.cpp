#include "game/presentation/DrawDimPass.h"

#include "engine/picture/Material.h"
#include "engine/picture/Renderer.h"

namespace Doduva {

namespace {
constexpr float PersonDepth = 0.5f;  // m: nothing of oneself lies so far behind
}

DrawDimPass::DrawDimPass()
    : dim_(std::make_shared<Material>("Doduva/DrawDim")), outline_(std::make_shared<Material>("Doduva/BindableOutline")) {}

void DrawDimPass::Draw(const Camera&) {
  if (intensity01 > Visible) {
    dim_->SetColor("_DimColor", dimColor.WithAlpha(intensity01));
    Graphics::FillScreen(*dim_);
  }
  if (outlineAlpha01 > Visible) DrawOutlines(outlineDepthBias);
  Graphics::DrawAgain(RenderLayer::Undimmed);
  // That has covered the lines of those who stand before others.
  if (outlineAlpha01 > Visible) DrawOutlines(outlineDepthBias + PersonDepth);
}

void DrawDimPass::DrawOutlines(float depthBias) {
  outline_->SetColor("_OutlineColor", outlineColor.WithAlpha(outlineAlpha01));
  outline_->SetFloat("_OutlineWidthPx1080", outlineWidthPx1080);
  outline_->SetFloat("_OutlineDepthBiasMeters", depthBias);
  Graphics::DrawWith(RenderLayer::Outlined, *outline_);
}

}  // namespace Doduva
