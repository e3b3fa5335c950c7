// Darkens the finished scene but for marked renderers, which get a line round them.
#pragma once

#include <memory>

#include "engine/picture/Graphics.h"
#include "game/Names.h"

namespace Doduva {

class DrawDimPass : public Graphics::Pass {
 public:
  float intensity01 = 0;  // of the dim
  Color dimColor{0, 0, 0};
  float outlineAlpha01 = 0;
  Color outlineColor;
  float outlineWidthPx1080 = 3;  // pixels on a screen 1080 high
  float outlineDepthBias = 0;    // m away from the viewer

  DrawDimPass();
  bool IsWanted() const { return intensity01 > Visible || outlineAlpha01 > Visible; }
  bool IsWanted(const Camera&) override { return IsWanted(); }
  void Draw(const Camera& camera) override;

 private:
  static constexpr float Visible = 0.001f;
  std::shared_ptr<Material> dim_, outline_;
};

}  // namespace Doduva
