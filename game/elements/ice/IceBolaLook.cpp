#include "game/elements/ice/IceBolaLook.h"

#include "engine/picture/Renderer.h"
#include "game/elements/BolaLookFeature.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/ice/IceBolaLookFeature.h"
#include "game/elements/ice/IceGemMesh.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/stroke/IStrokePreview.h"

namespace Doduva::Bola {

namespace {

// Each gem tumbles about an axis of its own.
Quat GemTurn(bool isFirst, float degrees) {
  static const Vec3 axisA = Normalize({0.35f, 1, 0.25f}), axisB = Normalize({-0.3f, 1, -0.4f});
  return isFirst ? AngleAxis(degrees, axisA) : AngleAxis(-degrees, axisB);
}

class Preview : public IStrokePreview {
 public:
  explicit Preview(const BolaIceLookProfile& look) : degreesPerSecond_(look.gemTumbleDegPerSec * 0.25f) {}

  void Show(Vec3 /*start*/, Vec3 /*end*/, float /*lineWidth*/) override {
    degrees_ = Repeat(degrees_ + FireRibbonRenderer::FlameClockAdvance() * degreesPerSecond_, 360);
  }
  void DressBall(SceneObject& ball) override { ball.Get<MeshRenderer>()->mesh = IceGemMesh::Shared(); }
  Quat BallRotation(Vec3 /*self*/, Vec3 /*other*/, bool isStart) override { return GemTurn(isStart, degrees_); }

 private:
  float degreesPerSecond_;
  float degrees_ = 0;
};

}  // namespace

std::unique_ptr<BolaLook> IceBolaLook::Make(const BolaLookRequest& request) {
  return request.Make<IceBolaLook>(LevelFeatureKeys::IceBolaLook, request.element->iceLookV2);
}

IceBolaLook::IceBolaLook(Element element, Profile profile)
    : BolaLook(std::move(element), profile), profile_(std::move(profile)) {}

std::unique_ptr<IStrokePreview> IceBolaLook::MakePreview(SceneObject& /*parent*/) const {
  return profile_->gemWeights ? std::make_unique<Preview>(*profile_) : nullptr;
}

std::shared_ptr<Material> IceBolaLook::WeightMaterial(bool bound) const {
  return bound && profile_->weightBoundMaterial ? profile_->weightBoundMaterial : BolaLook::WeightMaterial(bound);
}

float IceBolaLook::RopeWidthScale() const { return std::max(profile_->ropeWidthScale, 0.1f); }
bool IceBolaLook::KeepsWeightColors() const { return profile_->weightMaterial != nullptr; }

BolaLook::Effect IceBolaLook::WeightEffect() const {
  return BolaLook::WeightEffect().Or(profile_->weightFlightFxPrefab, profile_->weightFlightFxScale);
}

void IceBolaLook::OnThrown(BolaView& bola) {
  RestyleTrails(bola, *profile_);
  if (!profile_->gemWeights) return;
  for (const BolaView::Weight& weight : bola.Weights())
    if (weight.renderer) weight.renderer->mesh = IceGemMesh::Shared();
}

void IceBolaLook::OnLateFrame(BolaView& bola) {
  if (bola.IsFlying()) Tumble(bola);
  if (sinceBound_.seconds >= 0 && !isFrostOver_) TickFrost(bola);
}

void IceBolaLook::Tumble(BolaView& bola) {
  if (!profile_->gemWeights || profile_->gemTumbleDegPerSec <= 0) return;
  const float turned = FireRibbonRenderer::FlameClockAdvance() * profile_->gemTumbleDegPerSec;
  tumbleDegrees_ = Repeat(tumbleDegrees_ + turned, 360);
  const auto& [a, b] = bola.Weights();
  if (a.object) a.object->SetLocalRotation(GemTurn(true, tumbleDegrees_));
  if (b.object) b.object->SetLocalRotation(GemTurn(false, tumbleDegrees_));
}

void IceBolaLook::OnBound(BolaView&) { sinceBound_.seconds = 0; }

void IceBolaLook::TickFrost(BolaView& bola) {
  sinceBound_.Tick();
  const float opacity = IceBolaLookFeature::FrostOpacity(*profile_, sinceBound_.seconds);
  const bool isOver = opacity <= 0 && sinceBound_.seconds > profile_->frostGrowSeconds;
  if (!isOver && !frost_) frost_ = FireRibbonRenderer::Create("IceFrost", bola.Owner(), profile_->frostMaterial, true);
  if (isOver || !frost_) {
    isFrostOver_ = true;
    return Finish(frost_);
  }
  frost_->CopyFrom(bola.Rope(), IceBolaLookFeature::FrostWidth(*profile_, sinceBound_.seconds), opacity * 4);
}

}  // namespace Doduva::Bola
