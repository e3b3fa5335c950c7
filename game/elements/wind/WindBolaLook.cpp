/*
 * Dresses a bola, its rope, weights and drag line in a whirl. Materials and effects come from the
 * element or its profile, and where both lack one the usual BolaLook answers. Make decides whether
 * the look applies at all; OnThrown then builds the orbs that OnLateFrame moves.
 */
#include "game/elements/wind/WindBolaLook.h"

#include "engine/picture/Renderer.h"
#include "game/elements/fire/FireRibbonRenderer.h"
#include "game/elements/look/BolaLookFeature.h"
#include "game/elements/wind/BolaWindLookProfile.h"
#include "game/elements/wind/WindDragPreview.h"
#include "game/elements/wind/WindTuning.h"
#include "game/elements/wind/WindWeightOrbView.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

// An element of another kind gets this look too if it brings a whirl profile. Null means that the
// look doesn't apply.
std::unique_ptr<BolaLook> WindBolaLook::Make(const BolaLookRequest& request) {
  const BolaElementDefinition& element = *request.element;
  const bool isWind = element.kind == BolaElementKind::Wind || element.wind.windWhirlLookV2;
  if (!isWind || !request.IsOn(LevelFeatureKeys::WindWhirlVisual)) return nullptr;
  return std::make_unique<WindBolaLook>(request.element, element.wind.windWhirlLookV2);
}

WindBolaLook::WindBolaLook(Element element, Profile profile)
    : BolaLook(std::move(element), profile), profile_(std::move(profile)) {}
WindBolaLook::~WindBolaLook() = default;

StrokeLine WindBolaLook::Line() const {
  StrokeLine line = BolaLook::Line();
  const bool hasOwn = profile_ && profile_->previewLineMaterial;
  // The profile's own line material wins, then the element's, then whatever the base class chose.
  if (!hasOwn && element_->wind.windWhirlPreviewLineMaterial)
    line.material = element_->wind.windWhirlPreviewLineMaterial;
  return line;
}

std::unique_ptr<IStrokePreview> WindBolaLook::MakePreview(SceneObject& parent) const {
  return profile_ && profile_->dragFxMaterial ? std::make_unique<WindDragPreview>(parent, profile_) : nullptr;
}

std::shared_ptr<Material> WindBolaLook::RopeMaterial(bool bound) const {
  // A bound rope without a material of its own falls back to the one for flight, and only then to
  // the usual one.
  if (bound && element_->wind.windWhirlRopeBoundMaterial) return element_->wind.windWhirlRopeBoundMaterial;
  return element_->wind.windWhirlRopeMaterial ? element_->wind.windWhirlRopeMaterial : BolaLook::RopeMaterial(bound);
}

bool WindBolaLook::KeepsWeightColors() const { return profile_ && profile_->weightMaterial; }

BolaLook::Effect WindBolaLook::WeightEffect() const {
  const Effect usual = BolaLook::WeightEffect();
  const auto& whirl = element_->wind.windWhirlWeightFxPrefab;
  return whirl ? usual.Or(whirl, element_->wind.windWhirlWeightFxScale) : usual;
}

void WindBolaLook::OnThrown(BolaView& bola) {
  if (!profile_) return;
  RestyleTrails(bola, *profile_);
  // Without dragFxMaterial there are no orbs, as with the preview above.
  if (profile_->dragFxMaterial && (profile_->weightOrbs || profile_->ropeHelix))
    orbs_ = std::make_unique<WindWeightOrbView>(bola.Owner(), profile_);
}

void WindBolaLook::OnLateFrame(BolaView& bola) {
  if (!orbs_) return;
  const auto& [a, b] = bola.Weights();
  // The rope is handed over only in flight; afterwards the orbs get null for it.
  orbs_->Tick(a.renderer.get(), b.renderer.get(), FireRibbonRenderer::FlameClockAdvance(),
              bola.IsFlying() ? bola.Rope() : nullptr);
}

}  // namespace Doduva::Bola
