/*
 * Dresses a bola's weights as clear shells with a toy inside, both in the preview and after the
 * throw. Make hands the element's profile to the look, which shares it with each Preview;
 * FillWithToy does the dressing for both, so that the aimed ball and the thrown weight match.
 */
#include "game/elements/water/WaterBolaLook.h"

#include "engine/picture/Renderer.h"
#include "game/elements/look/BolaLookFeature.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/water/WaterToyWeightMesh.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/stroke/IStrokePreview.h"

namespace Doduva::Bola {

namespace {

// Each call adds another child, so a shell is to be filled only once. It needs a MeshRenderer of
// its own, whose render layers the toy takes over to be drawn wherever the shell is.
void FillWithToy(SceneObject& shell, const BolaWaterLookProfile& look) {
  if (!look.weightInsidesMaterial) return;
  auto& insides = (new SceneObject("ToyInsides", &shell))->Add<MeshRenderer>();
  insides.mesh = WaterToyWeightMesh::Shared();
  insides.castShadows = false;
  insides.SetMaterial(look.weightInsidesMaterial);
  insides.renderLayers = shell.Get<MeshRenderer>()->renderLayers;
}

class Preview : public IStrokePreview {
 public:
  explicit Preview(WaterBolaLook::Profile look) : look_(std::move(look)) {}

  void Show(Vec3 /*start*/, Vec3 /*end*/, float /*lineWidth*/) override {}
  void DressBall(SceneObject& ball) override { FillWithToy(ball, *look_); }
  Quat BallRotation(Vec3 self, Vec3 other, bool /*isStart*/) override {
    // Turns the ball's top towards the other ball: with that one straight along +x, up becomes +x.
    // Closer than 0.1 mm there is no direction to go by, so the default rotation stays.
    return look_->orientWeights && Distance(self, other) >= 1e-4f ? FromToRotation(Up, other - self) : Quat();
  }

 private:
  WaterBolaLook::Profile look_;
};

}  // namespace

std::unique_ptr<BolaLook> WaterBolaLook::Make(const BolaLookRequest& request) {
  return request.Make<WaterBolaLook>(LevelFeatureKeys::WaterBolaLook, request.element->waterLookV2);
}

// The base gets its copy of the pointer before the profile is moved into profile_.
WaterBolaLook::WaterBolaLook(Element element, Profile profile)
    : BolaLook(std::move(element), profile), profile_(std::move(profile)) {}

std::unique_ptr<IStrokePreview> WaterBolaLook::MakePreview(SceneObject& /*parent*/) const {
  return std::make_unique<Preview>(profile_);
}

// A width of 0 in the profile still gives 0.1, so the rope can't vanish.
float WaterBolaLook::RopeWidthScale() const { return std::max(profile_->ropeWidthScale, 0.1f); }

BolaLook::Effect WaterBolaLook::BindEffect() const {
  return BolaLook::BindEffect().Or(profile_->bindFxPrefab, profile_->bindFxScale);
}

void WaterBolaLook::OnThrown(BolaView& bola) {
  RestyleTrails(bola, *profile_);
  if (profile_->orientWeights) TurnWeightsToRope(bola);
  for (const BolaView::Weight& weight : bola.Weights())
    if (weight.object) FillWithToy(*weight.object, *profile_);
}

}  // namespace Doduva::Bola
