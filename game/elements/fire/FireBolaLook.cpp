/*
 * Draws the fire of one thrown bola as its profile says. OnThrown settles the weights' trails,
 * then each OnLateFrame drives the rope's flame and the arcs behind the weights. Both make their
 * ribbons when first needed and end them for good by a flag that isn't reset, so an object serves
 * a single throw. The arcs end with the flight, while the flame lives on through the hit until it
 * has faded.
 */
#include "game/elements/fire/FireBolaLook.h"

#include "engine/picture/Renderer.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/FireSpinArcMath.h"
#include "game/elements/look/BolaLookFeature.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/stroke/IStrokePreview.h"

namespace Doduva::Bola {

using Sim::BolaState;

namespace {

class Preview : public IStrokePreview {
 public:
  // Copies the width and intensity, so that later strokes don't depend on the profile.
  Preview(FireRibbonRenderer& flame, const BolaFireLookProfile& look)
      : flame_(&flame), width_(look.dragFlameWidth), intensity_(look.dragFlameIntensity) {}

  void Show(Vec3 start, Vec3 end, float /*lineWidth*/) override { flame_->SetSegment(start, end, width_, intensity_); }

 private:
  Ref<FireRibbonRenderer> flame_;
  float width_;  // m
  float intensity_;
};

}  // namespace

std::unique_ptr<BolaLook> FireBolaLook::Make(const BolaLookRequest& request) {
  return request.Make<FireBolaLook>(LevelFeatureKeys::FireBolaLook, request.element->fireLookV2);
}

FireBolaLook::FireBolaLook(Element element, Profile profile)
    : BolaLook(std::move(element), profile), profile_(std::move(profile)) {}

std::unique_ptr<IStrokePreview> FireBolaLook::MakePreview(SceneObject& parent) const {
  // With neither material set, Create returns null and there is no preview.
  const auto& material = profile_->dragFlameMaterial ? profile_->dragFlameMaterial : profile_->flameMaterial;
  auto* flame = FireRibbonRenderer::Create("DrawPreviewFlame", parent, material, true);
  return flame ? std::make_unique<Preview>(*flame, *profile_) : nullptr;
}

Color FireBolaLook::WeightGlow(Color usual) const {
  return profile_->overrideWeightEmission ? profile_->weightEmissionColor : BolaLook::WeightGlow(usual);
}

BolaLook::Effect FireBolaLook::WeightEffect() const {
  return BolaLook::WeightEffect().Or(profile_->weightFlightFxPrefab, profile_->weightFlightFxScale);
}

float FireBolaLook::WeightLightIntensity() const {
  return BolaLook::WeightLightIntensity() * std::max(profile_->weightLightIntensityScale, 0.0f);
}

bool FireBolaLook::HasSpinArcs() const { return profile_->spinArcEnabled && profile_->spinArcMaterial; }

void FireBolaLook::OnThrown(BolaView& bola) {
  // Trails are only switched off where arcs really take their place. If the arcs are on but have
  // no material, the trails stay and are restyled.
  if (!HasSpinArcs() || !profile_->spinArcHidesTrail) return RestyleTrails(bola, *profile_);
  for (const BolaView::Weight& weight : bola.Weights())
    if (weight.trail) weight.trail->emitting = false;
}

void FireBolaLook::OnLateFrame(BolaView& bola) {
  TickFlame(bola);
  TickSpinArcs(bola);
}

// ---- The rope's flame

void FireBolaLook::TickFlame(BolaView& bola) {
  if (isFlameOut_) return;
  const bool hasHit = bola.HasHit();
  // Ticks only after the hit, so that the seconds count from the bind and not from the throw.
  if (hasHit) sinceHit_.Tick();
  const float intensity = FlameIntensity(*profile_, hasHit, sinceHit_.seconds);
  // No intensity ends the flame only after a hit. In flight it may be 0 because flightFlameWidth
  // is 0, and the flame must still be able to flare up at the bind.
  const bool isOver = bola.Sim()->State() == BolaState::MissedFall || (hasHit && intensity <= 0);
  if (!isOver && !flame_) flame_ = FireRibbonRenderer::Create("FireRibbon", bola.Owner(), profile_->flameMaterial);
  // Also reached when Create gave nothing for want of a material; the flag then stops another try
  // in each frame.
  if (isOver || !flame_) {
    isFlameOut_ = true;
    return Finish(flame_);
  }
  flame_->CopyFrom(bola.Rope(), hasHit ? profile_->boundFlameWidth : profile_->flightFlameWidth, intensity);
}

float FireBolaLook::FlameIntensity(const BolaFireLookProfile& look, bool bound, float secondsSinceBound) {
  if (!bound) return look.flightFlameWidth > 0 ? look.flightFlameIntensity : 0;
  // By default the flame is full for 2.2 s and fades over 0.8 s: at 2.6 s faded is 0.5 and the
  // intensity 1.4 * 0.5 = 0.7, at 3 s it is 0. The lower bound of 0.05 s keeps a fade time of 0
  // from dividing by zero.
  const float faded = (secondsSinceBound - look.boundFlameSeconds) / std::max(look.boundFlameFadeSeconds, 0.05f);
  return look.boundFlameIntensity * SmoothStep01(1 - faded);
}

BolaLook::Effect FireBolaLook::BurnEffect(const BolaElementDefinition& element, const Component& person,
                                          bool externalIgnition) {
  const Effect usual{element.burn.burnFxPrefab.get(), element.burn.burnFxScale};
  // The feature is asked for the burning person, as there is no bola here to ask. Without the
  // look, the element's effect goes out unchanged.
  const bool hasLook =
      !externalIgnition && element.fireLookV2 && FeatureKeys::IsOnFor(LevelFeatureKeys::FireBolaLook, &person);
  return hasLook ? usual.Or(element.fireLookV2->burnFxPrefab, element.fireLookV2->burnFxScale) : usual;
}

// ---- Behind the weights

void FireBolaLook::TickSpinArcs(BolaView& bola) {
  if (areSpinArcsOver_ || !HasSpinArcs()) return;
  const auto& [weightA, weightB] = bola.Weights();
  const Sim::BolaSimulation& rope = *bola.Sim();
  // A lost weight ends the arcs just as the end of the flight does, and before its position is
  // read below.
  if (rope.State() != BolaState::Flight || !weightA.object || !weightB.object) return OnFlightOver();
  const BolaFireLookProfile& look = *profile_;
  // Both ribbons are made together, so looking at the first is enough. HasSpinArcs has made sure
  // of the material, without which Create would return null.
  if (!spinArcs_[0])
    spinArcs_ = {FireRibbonRenderer::Create("FireSpinArcA", bola.Owner(), look.spinArcMaterial),
                 FireRibbonRenderer::Create("FireSpinArcB", bola.Owner(), look.spinArcMaterial)};

  const float omega = rope.SpinOmega();
  const float sweep =
      FireSpinArcMath::SweepDegrees(omega, look.spinArcSeconds, look.spinArcMaxDegrees, look.spinArcMinDegrees);
  const Vec3 a = weightA.object->Position(), b = weightB.object->Position();
  // So many segments need one point more: 20 give 21. The clamp keeps at least two points, and the
  // member vector is used again for the second weight and the next frames.
  spinArcPoints_.resize(static_cast<std::size_t>(Clamp(look.spinArcSegments, 1, 64)) + 1);
  for (std::size_t i = 0; i < 2; ++i) {
    // The weights circle the point halfway between them, so both arcs share centre, axis and sweep
    // and differ only in the weight they start from.
    const bool isShown = FireSpinArcMath::BuildTrailingArc((a + b) * 0.5f, i == 0 ? a : b, rope.SpinAxis(), omega,
                                                           sweep, spinArcPoints_);
    if (!isShown)
      spinArcs_[i]->Hide();
    else
      spinArcs_[i]->SetArc(spinArcPoints_, look.spinArcWidth, look.spinArcTipWidth, look.spinArcIntensity,
                           look.spinArcColorRoot, look.spinArcColorTip);
  }
}

void FireBolaLook::OnFlightOver() {
  // Set first of all for TickSpinArcs, which would otherwise make new ribbons in the next frame.
  areSpinArcsOver_ = true;
  for (auto& arc : spinArcs_) Finish(arc);
}

}  // namespace Doduva::Bola
