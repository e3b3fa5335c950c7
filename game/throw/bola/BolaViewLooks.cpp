// How a bola looks and sounds: rope, weights, trails, the glow after the bind, the swish in flight.
#include "engine/base/Random.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/RopeBlinkMath.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/BolaLookProfile.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

namespace {

PerRun<float> lastSharedSpinSeTime{-999};  // real seconds, of all bolas

// Light alone; the first one's alpha stays.
Color Shade(Color color, float factor) { return {color.r * factor, color.g * factor, color.b * factor, color.a}; }

}  // namespace

// ---- Made at the throw -------------------------------------------------------------------------------------

void BolaView::CreateRope(std::shared_ptr<Material> material) {
  LineRenderer& rope = Owner().Add<LineRenderer>();
  rope.width = config_->renderWidth;
  rope.cornerVertices = rope.capVertices = 4;
  rope.texture = LineTexture::Tile;
  rope.castShadows = rope.receiveShadows = false;
  ropeRenderer_ = &rope;
  SetRopeMaterial(std::move(material));
}

BolaView::Weight BolaView::CreateWeight(const char* name) {
  auto* object = new SceneObject(name, &Owner());
  object->SetLocalScale(config_->weightScale);
  auto& renderer = object->Add<MeshRenderer>();
  renderer.mesh = Mesh::Sphere();
  return {object, &renderer, config_->weightTrailEnabled ? AddWeightTrail(*object) : nullptr};
}

Ref<TrailRenderer> BolaView::AddWeightTrail(SceneObject& weight) {
  auto* object = new SceneObject("Trail", &weight);
  object->SetLocalScale(config_->weightScale > 1e-4f ? 1 / config_->weightScale : 1.0f);  // widths are metres
  auto& trail = object->Add<TrailRenderer>();
  trail.seconds = config_->weightTrailTime;
  trail.startWidth = config_->weightTrailStartWidth;
  trail.endWidth = config_->weightTrailEndWidth;
  trail.leastDistance = config_->weightTrailMinVertexDistance;
  trail.gradient = Gradient::Of(config_->weightTrailColorStart, config_->weightTrailColorEnd);
  trail.castShadows = trail.receiveShadows = false;
  trail.SetMaterial(config_->weightTrailMaterial ? config_->weightTrailMaterial : FallbackTrailMaterial());
  return &trail;
}

std::shared_ptr<Material> BolaView::FallbackTrailMaterial() {
  static const auto plain = std::make_shared<Material>("Sprites/Default");
  return plain;
}

void BolaView::ApplyLookTrailTo(const Weight& weight, const TrailLook& look) {
  if (!weight.trail) return;
  weight.trail->seconds = look.time;
  weight.trail->startWidth = look.startWidth;
  weight.trail->endWidth = look.endWidth;
  weight.trail->gradient = Gradient::Of(look.colorStart, look.colorEnd);
  if (look.material) weight.trail->SetMaterial(look.material);
}

void BolaView::SetWeightTrailEmitting(const Weight& weight, bool on) {
  if (weight.trail) weight.trail->emitting = on;
}

// ---- Materials ------------------------------------------------------------------------------------------------

void BolaView::ApplyStyleMaterials(std::shared_ptr<Material> rope, std::shared_ptr<Material> ropeBound, std::shared_ptr<Material> weight) {
  ropeBoundMaterial_ = ropeBound;
  SetRopeMaterial(hitOccurred_ && ropeBound ? ropeBound : rope);
  if (weight) SetWeightMaterial(std::move(weight));
  ApplyElementVisuals();
}

void BolaView::SetRopeMaterial(std::shared_ptr<Material> material) {
  if (!material || !ropeRenderer_) return;
  ropeRenderer_->SetMaterial(std::move(material));
  RefreshRopeTint();
}

std::shared_ptr<Material> BolaView::ResolveElementRope(const BolaElementDefinition* element, const BolaLookProfile* look, bool bound) {
  if (look)
    if (const auto& own = bound ? look->ropeBoundMaterial : look->ropeMaterial) return own;
  return !element ? nullptr : bound ? element->ropeBoundMaterial : element->ropeMaterial;
}

std::shared_ptr<Material> BolaView::ResolveElementWeight(const BolaElementDefinition* element, const BolaLookProfile* look) {
  if (look && look->weightMaterial) return look->weightMaterial;
  return element ? element->weightMaterial : nullptr;
}

std::shared_ptr<Material> BolaView::ResolveWhirlRope(const BolaElementDefinition* element, bool windWhirlVisual, bool bound) {
  if (!element || !windWhirlVisual) return nullptr;
  return bound && element->windWhirlRopeBoundMaterial ? element->windWhirlRopeBoundMaterial : element->windWhirlRopeMaterial;
}

std::shared_ptr<Material> BolaView::ResolveRopeMaterial(bool hitOccurred, const BolaElementDefinition* element, const StyleRopes& style,
                                                        const BolaLookProfile* look, bool windWhirlVisual) {
  if (auto whirl = ResolveWhirlRope(element, windWhirlVisual, hitOccurred)) return whirl;
  if (auto own = ResolveElementRope(element, look, hitOccurred)) return own;
  return hitOccurred && style.bound ? style.bound : style.flying;
}

// ---- Colour of the weights ------------------------------------------------------------------------------------------

Color BolaView::CaptureBaseColor(const Material* material) {
  if (!material) return Color::White;
  for (const char* name : {"_BaseColor", "_Color"})
    if (material->Has(name)) return material->GetColor(name);
  return Color::White;
}

void BolaView::SetWeightMaterial(std::shared_ptr<Material> material) {
  if (!weightA_.renderer || !weightB_.renderer) return;
  if (material) {
    weightA_.renderer->SetMaterial(material);
    weightB_.renderer->SetMaterial(material);
  }
  const std::shared_ptr<Material> present = weightA_.renderer->FirstMaterial();
  weightBaseColor_ = CaptureBaseColor(present.get());
  weightUsesEmission_ = present && present->Has("_EmissionColor") && present->HasKeyword("_EMISSION");
  weightBaseEmission_ = weightUsesEmission_ ? present->GetColor("_EmissionColor") : Color::Black;
  RefreshWeightAppearance();
}

// The pulse lies on the emission of a material that has one, else on its colour.
void BolaView::RefreshWeightAppearance() {
  if (RefreshElementWeightAppearance()) return;
  const Color tinted = weightBaseColor_ * config_->weightTint;
  Color channel = weightUsesEmission_ ? weightBaseEmission_ : tinted;
  const Color rest = EmissionChannelRest(channel);
  if (emissionActive_) channel = ComposeEmissionColor(channel, rest);
  else if (emissionSettled_) channel = rest;
  const bool needsBlock = emissionActive_ || emissionSettled_ || !SameColor(config_->weightTint, Color::White);
  WriteWeightColor(weightA_, tinted, channel, needsBlock);
  WriteWeightColor(weightB_, tinted, channel, needsBlock);
}

void BolaView::WriteWeightColor(const Weight& weight, Color albedo, Color channel, bool needsBlock) {
  if (!weight.renderer) return;
  PropertyBlock block;
  if (needsBlock) {
    block = weight.renderer->Block();
    block.SetColor("_BaseColor", weightUsesEmission_ ? albedo : channel);
    if (weightUsesEmission_) block.SetColor("_EmissionColor", channel);
  }
  weight.renderer->SetBlock(std::move(block));
}

Color BolaView::EmissionChannelRest(Color channelBase) const {
  return config_->weightEmissionEndColorEnabled ? config_->weightEmissionEndColor.WithAlpha(channelBase.a) : channelBase;
}

// ---- The weights glow when the wrap is done ------------------------------------------------------------------------------

// No two bolas glow in time.
void BolaView::DrawEmissionPhase() {
  emissionPhase01_ = Random::Value();
  emissionFreqMul_ = Random::Jittered(1, config_->weightEmissionFrequencyJitter);
}

void BolaView::StartWeightEmission() {
  if (!config_->weightEmissionEnabled) return;
  emissionTime_ = 0;
  emissionActive_ = true;
  emissionSettled_ = false;
  RefreshWeightAppearance();
}

void BolaView::TickWeightEmission() {
  if (!emissionActive_) return;
  emissionTime_ += Time::RealDelta();
  if (config_->weightEmissionDuration > 0 && emissionTime_ >= config_->weightEmissionDuration) {
    emissionActive_ = false;
    emissionSettled_ = config_->weightEmissionEndColorEnabled;
  }
  RefreshWeightAppearance();
}

float BolaView::EvaluateEmissionWave01(float u) const {
  if (config_->weightEmissionCurve.IsSet()) return Clamp01(config_->weightEmissionCurve.At(u));
  if (config_->weightEmissionWave == BolaWeightEmissionWave::Square) return u < 0.5f ? 1.0f : 0.0f;
  return 0.5f + 0.5f * std::sin(2 * Pi * u);
}

Color BolaView::ComposeEmissionColor(Color channelBase, Color rest) const {
  const float turns = emissionPhase01_ + emissionTime_ * config_->weightEmissionFrequency * emissionFreqMul_;
  const float wave = EvaluateEmissionWave01(Repeat(turns, 1));
  const float duration = config_->weightEmissionDuration;
  const float left = duration > 0 ? 1 - SmoothStep01(emissionTime_ / duration) : 1.0f;
  const float intensity = Lerp(config_->weightEmissionMinIntensity, config_->weightEmissionMaxIntensity, wave);
  const Color lit = Shade(Lerp(channelBase, WeightEmissionPeak(), Clamp01(wave * config_->weightEmissionColorBlend)), intensity);
  return Lerp(rest, lit, left).WithAlpha(channelBase.a);
}

// ---- Tint and blinking of the rope ------------------------------------------------------------------------------------------

void BolaView::SetRopeTint(Color tint) {
  ropeTint_ = tint;
  RefreshRopeTint();
}

void BolaView::StartRopeBlink(float seconds) {
  ropeBlinkSeconds_ = seconds;
  ropeBlinkTime_ = 0;
  ropeBlinkActive_ = true;
  RefreshRopeTint();
}

void BolaView::StopRopeBlink() {
  if (!ropeBlinkActive_) return;
  ropeBlinkActive_ = false;
  RefreshRopeTint();
}

void BolaView::TickRopeBlink() {
  if (!ropeBlinkActive_) return;
  ropeBlinkTime_ += Time::RealDelta();
  if (ropeBlinkSeconds_ > 0 && ropeBlinkTime_ >= ropeBlinkSeconds_) ropeBlinkActive_ = false;
  RefreshRopeTint();
}

void BolaView::RefreshRopeTint() {
  if (!ropeRenderer_) return;
  if (!Sim::RopeBlinkMath::NeedsPropertyBlock(ropeTint_.has_value(), ropeBlinkActive_)) return ropeRenderer_->SetBlock({});
  Color color = CaptureBaseColor(ropeRenderer_->FirstMaterial().get()) * ropeTint_.value_or(Color::White);
  if (ropeBlinkActive_) {
    const float wave = Sim::RopeBlinkMath::Wave01(ropeBlinkTime_, config_->ropeBlinkFrequency);
    color = Shade(color, Sim::RopeBlinkMath::Intensity(config_->ropeBlinkMinIntensity, config_->ropeBlinkMaxIntensity, wave));
  }
  PropertyBlock block = ropeRenderer_->Block();
  block.SetColor("_BaseColor", color);
  ropeRenderer_->SetBlock(std::move(block));
}

// ---- The swish of each turn ------------------------------------------------------------------------------------------------

void BolaView::PlaySpinSe() {
  if (!config_->spinSe) return;
  if (config_->spinSeMinInterval > 0 && Time::Now() - lastSpinSeTime_ < config_->spinSeMinInterval) return;
  if (rapidFireFxGuard_ && !PassSharedCooldown(*lastSharedSpinSeTime, config_->rapidFireSpinSeMinInterval)) return;
  lastSpinSeTime_ = Time::Now();

  float pitch = config_->spinSePitchMul;
  if (config_->spinSeAutoPitch && config_->spinSeReferenceRevPerSec > 0.01f)
    pitch *= sim_->SpinRevPerSec() * static_cast<float>(std::max(config_->spinSePulsesPerRev, 1)) / config_->spinSeReferenceRevPerSec;
  pitch = Random::Jittered(pitch, config_->spinSePitchJitter);
  const Vec2 range = config_->spinSePitchClamp;
  SeManager::Instance().PlayOncePerFrame(config_->spinSe, config_->spinSeVolume, Clamp(pitch, range.x, range.y));
}

}  // namespace Doduva::Bola
