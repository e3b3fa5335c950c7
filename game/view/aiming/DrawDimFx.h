// While the player draws, everything but the targets darkens, and the targets get an outline.
#pragma once

#include <memory>

#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/view/aiming/Fade.h"

namespace Doduva {

class DrawDimPass;

class DrawDimFx : public Component {
 public:
  static constexpr unsigned BindableRenderingLayer = RenderLayer::Undimmed;
  static constexpr unsigned OutlineRenderingLayer = RenderLayer::Outlined;

  static DrawDimFx& Instance();  // made when there is none
  static void SafeClear();       // softly back; never makes one

  // Ramps are s of real time. Turning it off keeps the rest, so that it fades out as it was.
  void SetDrawDim(bool on, float amount, Color color, float rampIn, float rampOut);
  void SetOutlineParams(bool enabled, float alpha, Color color, float widthPx1080, float depthBias);

  // At and below its object, for good. Null is fine.
  static void MarkBindableRenderers(const Component* root);
  static void MarkOutlineRenderers(const Component* root);  // meshes alone, without faces

  const DrawDimPass& Shown() const { return *pass_; }
  static bool WouldEnqueue();  // something of it is seen

  DrawDimFx();
  ~DrawDimFx() override;
  void OnCreate() override;
  void OnEnable() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  std::shared_ptr<DrawDimPass> pass_;
  Fade fade_;
  float amount_ = 0;
  float outlineAlpha_ = 0;
};

}  // namespace Doduva
