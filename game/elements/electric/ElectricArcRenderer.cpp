/*
 * Keeps a fixed pool of line pairs, a core and perhaps a glow, and hands them out anew in each
 * drawing pass. Begin sets the used count back and may change the shared seed, Add fills the next
 * free pair, and End hides the rest. Between two changes of the seed the arcs keep their shape but
 * still follow the ends they are given.
 */
#include "game/elements/electric/ElectricArcRenderer.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/electric/ElectricArcMath.h"
#include "game/elements/fire/FireRibbonRenderer.h"

namespace Doduva::Bola {

COMPONENT(ElectricArcRenderer);

namespace {

LineRenderer& AddLine(SceneObject& parent, const char* kind, int index, std::shared_ptr<Material> material, float width,
                      bool excludeFromDrawDim) {
  auto& line = (new SceneObject(fmt::format("{}_{:02}", kind, index), &parent))->Add<LineRenderer>();
  line.width = std::max(width, 0.001f);
  line.castShadows = line.receiveShadows = false;
  line.SetMaterial(std::move(material));
  if (excludeFromDrawDim) line.renderLayers |= RenderLayer::Undimmed;
  // Hidden until Add has given it points.
  line.SetEnabled(false);
  return line;
}

}  // namespace

ElectricArcRenderer* ElectricArcRenderer::Create(const char* name, SceneObject& parent,
                                                 const BolaElectricLookProfile* look, int maxArcs,
                                                 bool excludeFromDrawDim) {
  if (!look || !look->arcMaterial || maxArcs < 1) return nullptr;
  auto& object = *new SceneObject(name, &parent);
  auto& made = object.Add<ElectricArcRenderer>();
  // One point more than segments: 14 segments need 15 points. The buffer is sized once here and
  // used again by each Add.
  made.points_.resize(static_cast<std::size_t>(ElectricArcMath::ClampSegments(look->arcSegments)) + 1);
  made.waveMix_ = look->arcWaveMix;
  made.refreshHz_ = std::max(look->arcRefreshHz, 1.0f);
  const bool glows = look->arcGlowMaterial && look->arcGlowWidth > 0;
  for (int i = 0; i < maxArcs; ++i) {
    Arc& arc = made.arcs_.emplace_back();
    arc.core = &AddLine(object, "Arc", i, look->arcMaterial, look->arcWidth, excludeFromDrawDim);
    if (glows) arc.glow = &AddLine(object, "ArcGlow", i, look->arcGlowMaterial, look->arcGlowWidth, excludeFromDrawDim);
  }
  return &made;
}

void ElectricArcRenderer::SetCoreTint(Color tint) {
  if (SameColor(tint, coreTint_)) return;
  coreTint_ = tint;
  for (const Arc& arc : arcs_) arc.core->SetColors(tint, tint);
}

void ElectricArcRenderer::SetWidthScale(float scale) {
  for (const Arc& arc : arcs_)
    for (const Ref<LineRenderer>& line : {arc.core, arc.glow})
      if (line) line->width *= scale / widthScale_;
  widthScale_ = scale;
}

// At 60 Hz the seed changes about every 1/60 s. The wait starts afresh instead of being added to
// what is left, so a long frame causes one jump and no backlog.
void ElectricArcRenderer::Begin() {
  used_ = 0;
  untilJump_ -= FireRibbonRenderer::FlameClockAdvance();
  if (untilJump_ > 0) return;
  seed_ = ElectricArcMath::NextSeed(seed_);
  untilJump_ = 1 / refreshHz_;
}

// The multiplier differs from the one in Add, so that a caller's choice of place and the arc's
// shape come from different seeds. The result holds until Begin changes seed_, so ask for it after
// Begin.
std::uint32_t ElectricArcRenderer::SeedFor(int index) const {
  return ElectricArcMath::NextSeed(seed_ + static_cast<std::uint32_t>(index + 1) * 0x85EBCA6Bu);
}

void ElectricArcRenderer::Add(Vec3 a, Vec3 b, float amplitude) {
  if (used_ >= static_cast<int>(arcs_.size())) return;
  const std::uint32_t seed = ElectricArcMath::NextSeed(seed_ + static_cast<std::uint32_t>(used_) * 0x9E3779B9u);
  const Camera* camera = Camera::Main();
  // The arc is spread across the main camera's view; without a camera the fixed Forward takes its
  // place.
  ElectricArcMath::BuildArc(a, b, camera ? camera->Owner().Forward() : Forward, amplitude, seed, waveMix_, points_);
  const Arc& arc = arcs_[static_cast<std::size_t>(used_++)];
  for (const Ref<LineRenderer>& line : {arc.core, arc.glow}) {
    if (!line) continue;
    line->points = points_;
    line->SetEnabled(true);
  }
}

void ElectricArcRenderer::End() {
  // Pairs before used_ were drawn in this pass. The others may still show an arc of an earlier
  // frame.
  for (std::size_t i = static_cast<std::size_t>(used_); i < arcs_.size(); ++i)
    for (const Ref<LineRenderer>& line : {arcs_[i].core, arcs_[i].glow})
      if (line) line->SetEnabled(false);
}

void ElectricArcRenderer::HideAll() {
  // With nothing in use, End switches off the whole pool. The seed and the wait for the next jump
  // stay as they are.
  used_ = 0;
  End();
}

}  // namespace Doduva::Bola
