#include "game/elements/water/WaterBolaLook.h"

#include "engine/picture/Renderer.h"
#include "game/elements/BolaLookFeature.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/water/WaterToyWeightMesh.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

std::unique_ptr<BolaLook> WaterBolaLook::Make(const BolaLookRequest& request) {
  return request.Make<WaterBolaLook>(LevelFeatureKeys::WaterBolaLook, request.element->waterLookV2);
}

WaterBolaLook::WaterBolaLook(Element element, Profile profile)
    : BolaLook(std::move(element), profile), profile_(std::move(profile)) {}

float WaterBolaLook::RopeWidthScale() const { return std::max(profile_->ropeWidthScale, 0.1f); }

BolaLook::Effect WaterBolaLook::BindEffect() const {
  return BolaLook::BindEffect().Or(profile_->bindFxPrefab, profile_->bindFxScale);
}

void WaterBolaLook::OnThrown(BolaView& bola) {
  RestyleTrails(bola, *profile_);
  if (profile_->orientWeights) TurnWeightsToRope(bola);
  if (!profile_->weightInsidesMaterial) return;
  for (const BolaView::Weight& weight : bola.Weights()) {
    if (!weight.object) continue;
    auto& insides = (new SceneObject("ToyInsides", weight.object.get()))->Add<MeshRenderer>();
    insides.mesh = WaterToyWeightMesh::Shared();
    insides.castShadows = false;
    insides.SetMaterial(profile_->weightInsidesMaterial);
  }
}

}  // namespace Doduva::Bola
