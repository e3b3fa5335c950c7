/*
 * Fades a dim of the scene and an outline of the targets in and out together. Setters store the
 * full strengths; each late frame multiplies them by one shared fade and hands the results to the
 * pass, which is registered with the graphics only while this component is enabled. Targets are
 * marked by render layer when a level starts.
 */
#include "game/view/aiming/DrawDimFx.h"

#include "game/Singleton.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/people/face/Face.h"
#include "game/throw/targets/IBindable.h"
#include "game/view/aiming/DrawDimPass.h"

namespace Doduva {

COMPONENT(DrawDimFx);

namespace {
constexpr int PassOrder = 0;

Singleton<DrawDimFx> instance;

// Both calls are needed: the first marks renderers of all kinds, faces too, while the second adds
// the outline to meshes outside faces.
void MarkTargets(Level& level) {
  for (const auto& target : InLevel::All<Bola::IBindable>(level, Search::Active)) {
    const auto* component = dynamic_cast<const Component*>(target.get());
    DrawDimFx::MarkBindableRenderers(component);
    DrawDimFx::MarkOutlineRenderers(component);
  }
}
const AfterFirstScene install([] { Level::Started->Add(&MarkTargets); });
}  // namespace

DrawDimFx& DrawDimFx::Instance() { return instance.Get(); }

DrawDimFx::DrawDimFx() : pass_(std::make_shared<DrawDimPass>()) {}
DrawDimFx::~DrawDimFx() = default;

void DrawDimFx::SafeClear() {
  if (auto* present = instance.Present()) present->fade_.End();
}

bool DrawDimFx::WouldEnqueue() {
  const auto* present = instance.Present();
  return present && present->pass_->IsWanted();
}

void DrawDimFx::SetDrawDim(bool on, float amount, Color color, float rampIn, float rampOut) {
  // Returning here leaves amount and colour alone. A dim of 0.6 whose fade has fallen to a share
  // of 0.5 still shows as 0.3.
  if (!on) return fade_.End();
  fade_.Begin(rampIn, rampOut);
  amount_ = Clamp01(amount);
  pass_->dimColor = color;
}

void DrawDimFx::SetOutlineParams(bool enabled, float alpha, Color color, float widthPx1080, float depthBias) {
  // This strength is multiplied by the dim's fade, so an outline stays unseen until SetDrawDim has
  // begun one.
  outlineAlpha_ = enabled ? Clamp01(alpha) : 0;
  pass_->outlineColor = color;
  pass_->outlineWidthPx1080 = std::max(widthPx1080, 0.0f);
  pass_->outlineDepthBias = depthBias;
}

void DrawDimFx::MarkBindableRenderers(const Component* root) {
  if (!root) return;
  for (Renderer* renderer : root->Owner().AllInChildren<Renderer>(Search::IncludeInactive))
    renderer->renderLayers |= BindableRenderingLayer;
}

void DrawDimFx::MarkOutlineRenderers(const Component* root) {
  if (!root) return;
  for (MeshRenderer* renderer : root->Owner().AllInChildren<MeshRenderer>(Search::IncludeInactive))
    if (!renderer->Owner().InParents<Face>(Search::IncludeInactive))
      renderer->renderLayers |= BindableRenderingLayer | OutlineRenderingLayer;
}

// ---- Frames ------------------------------------------------------------------------------------

void DrawDimFx::OnCreate() { instance.Take(*this); }
void DrawDimFx::OnEnable() { Graphics::AddPass(PassOrder, pass_); }

void DrawDimFx::OnLateFrame() {
  fade_.Step();
  pass_->intensity01 = amount_ * fade_.Share();
  pass_->outlineAlpha01 = outlineAlpha_ * fade_.Share();
}

void DrawDimFx::OnDisable() {
  Graphics::RemovePass(pass_.get());
  // The pass object outlives its removal, so the strengths are zeroed to make WouldEnqueue answer
  // false.
  pass_->intensity01 = pass_->outlineAlpha01 = 0;
}

}  // namespace Doduva
