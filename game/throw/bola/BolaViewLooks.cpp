// How a bola looks and sounds: rope, weights, trails, the glow after the bind, the swish in flight.
#include "engine/base/Random.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaLookFeature.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/RopeBlinkMath.h"
#include "game/sound/SeManager.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaLook.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

namespace {

// Starts far in the past, so that the first swish of a run is not held back by the shared
// interval.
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
  // Must be stored before the next line, because SetRopeMaterial does nothing while there is no
  // rope renderer.
  ropeRenderer_ = &rope;
  SetRopeMaterial(std::move(material));
}

// The trail is null when trails are switched off, so whoever uses a weight's trail has to test it
// first.
BolaView::Weight BolaView::CreateWeight(const char* name) {
  auto* object = new SceneObject(name, &Owner());
  object->SetLocalScale(config_->weightScale);
  auto& renderer = object->Add<MeshRenderer>();
  renderer.mesh = Mesh::Sphere();
  return {object, &renderer, config_->weightTrailEnabled ? AddWeightTrail(*object) : nullptr};
}

Ref<TrailRenderer> BolaView::AddWeightTrail(SceneObject& weight) {
  auto* object = new SceneObject("Trail", &weight);
  // The child undoes its parent's scale: a weight at 0.2 gives the trail 5, and 0.2 * 5 = 1. A
  // scale of almost nothing would divide by zero, so it leaves the trail at 1.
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

// Made at the first need and then shared by the trails of all bolas that have no material of their
// own; changing its properties would change them all.
std::shared_ptr<Material> BolaView::FallbackTrailMaterial() {
  static const auto plain = std::make_shared<Material>("Sprites/Default");
  return plain;
}

void BolaView::EndWeightTrails() {
  for (const Weight& weight : weights_)
    if (weight.trail) weight.trail->emitting = false;
}

// The multiplier replaces the last one and does not add to it. With a weightScale of 0.2 and a
// multiplier of 1.5 the weight becomes 0.3 and its trail about 3.33, which multiply to 1 again.
void BolaView::ApplyWeightScale(float multiplier) {
  weightScaleMul_ = multiplier;
  const float scale = config_->weightScale * multiplier;
  for (const Weight& weight : weights_) {
    if (weight.object) weight.object->SetLocalScale(scale);
    if (weight.trail) weight.trail->Owner().SetLocalScale(scale > 1e-4f ? 1 / scale : 1.0f);  // as wide as before
  }
}

// ---- Materials ------------------------------------------------------------------------------------------------

void BolaView::ApplyStyleMaterials(std::shared_ptr<Material> rope, std::shared_ptr<Material> ropeBound,
                                   std::shared_ptr<Material> weight) {
  // Kept even before the hit, when the plain rope material is the one shown. After the hit a
  // missing bound material falls back to the plain one.
  ropeBoundMaterial_ = ropeBound;
  SetRopeMaterial(hitOccurred_ && ropeBound ? ropeBound : rope);
  if (weight) SetWeightMaterial(std::move(weight));
  // Comes last so that the materials of a special bola win over those of the style just set.
  DressForElement();
}

// A null material leaves the rope as it is. The tint is worked out from the material's own colour,
// so it has to be refreshed after each change of material.
void BolaView::SetRopeMaterial(std::shared_ptr<Material> material) {
  if (!material || !ropeRenderer_) return;
  ropeRenderer_->SetMaterial(std::move(material));
  RefreshRopeTint();
}

// ---- Special bolas --------------------------------------------------------------------------------------------------

void BolaView::SetElement(std::shared_ptr<BolaElementDefinition> element) {
  // Without an element, or when no look is made for it, the materials stay as they are. Otherwise
  // the bola is dressed first, and the look then gets its call for the throw and the one for the
  // weights' effects.
  element_ = std::move(element);
  look_ = element_ ? BolaLookFeature::MakeFor(*this, element_) : nullptr;
  if (!look_) return;
  DressForElement();
  look_->OnThrown(*this);
  look_->AddWeightEffects(*this);
}

void BolaView::DressForElement() {
  if (!look_) return;
  SetRopeMaterial(look_->RopeMaterial(hitOccurred_));
  // Worked out from the configured width and not from the present one, so dressing again does not
  // widen the rope further: 0.04 at a scale of 1.5 is 0.06 each time. The rope must have been made
  // by now.
  ropeRenderer_->width = config_->renderWidth * look_->RopeWidthScale();
  if (std::shared_ptr<Material> weight = look_->WeightMaterial(hitOccurred_)) SetWeightMaterial(std::move(weight));
  look_->OnDressed(*this);
}

// ---- Colour of the weights ------------------------------------------------------------------------------------------

Color BolaView::CaptureBaseColor(const Material* material) {
  // White is the neutral answer, since the callers multiply it with a tint. A material that has
  // both names is read by _BaseColor.
  if (!material) return Color::White;
  for (const char* name : {"_BaseColor", "_Color"})
    if (material->Has(name)) return material->GetColor(name);
  return Color::White;
}

// A null material changes nothing on the weights but still reads their base colours anew. Both
// weights share one material, so reading the first is enough.
void BolaView::SetWeightMaterial(std::shared_ptr<Material> material) {
  const auto& [a, b] = weights_;
  if (!a.renderer || !b.renderer) return;
  if (material) {
    a.renderer->SetMaterial(material);
    b.renderer->SetMaterial(material);
  }
  const std::shared_ptr<Material> present = a.renderer->FirstMaterial();
  weightBaseColor_ = CaptureBaseColor(present.get());
  // The property alone does not count: without the keyword switched on the pulse would be written
  // where it does not show, so the base colour carries it instead.
  weightUsesEmission_ = present && present->Has("_EmissionColor") && present->HasKeyword("_EMISSION");
  weightBaseEmission_ = weightUsesEmission_ ? present->GetColor("_EmissionColor") : Color::Black;
  RefreshWeightAppearance();
}

// The pulse lies on the emission of a material that has one, else on its colour.
void BolaView::RefreshWeightAppearance() {
  // Such weights get no tint and no end colour; their blocks hold at most the emission.
  if (look_ && look_->KeepsWeightColors()) return ShineOnly();
  const Color tinted = weightBaseColor_ * config_->weightTint;
  Color channel = weightUsesEmission_ ? weightBaseEmission_ : tinted;
  const Color rest = EmissionChannelRest(channel);
  if (emissionActive_) channel = ComposeEmissionColor(channel, rest);
  else if (emissionSettled_) channel = rest;
  // When nothing differs from the material, an empty block is written, which takes away what an
  // earlier glow or tint had left.
  const bool needsBlock = emissionActive_ || emissionSettled_ || !SameColor(config_->weightTint, Color::White);
  for (const Weight& weight : weights_) WriteWeightColor(weight, tinted, channel, needsBlock);
}

// Weights that keep their colours pulse from black, and only in their emission.
void BolaView::ShineOnly() {
  PropertyBlock block;
  if (emissionActive_) block.SetColor("_EmissionColor", ComposeEmissionColor(Color::Black, Color::Black));
  for (const Weight& weight : weights_)
    if (weight.renderer) weight.renderer->SetBlock(block);
}

void BolaView::WriteWeightColor(const Weight& weight, Color albedo, Color channel, bool needsBlock) {
  if (!weight.renderer) return;
  PropertyBlock block;
  if (needsBlock) {
    // Starts from the block already there, so other properties set on the weight survive; just the
    // colours below are replaced.
    block = weight.renderer->Block();
    // Without emission the channel is the tinted base colour itself, pulse included, so it goes
    // here. With emission the base keeps its plain tint and the pulse goes to the next line.
    block.SetColor("_BaseColor", weightUsesEmission_ ? albedo : channel);
    if (weightUsesEmission_) block.SetColor("_EmissionColor", channel);
  }
  weight.renderer->SetBlock(std::move(block));
}

Color BolaView::EmissionChannelRest(Color channelBase) const {
  return config_->weightEmissionEndColorEnabled ? config_->weightEmissionEndColor.WithAlpha(channelBase.a)
                                                : channelBase;
}

// ---- The weights glow when the wrap is done
// ------------------------------------------------------------------------------

// No two bolas glow in time.
void BolaView::DrawEmissionPhase() {
  // The phase is counted in turns: 0.25 starts the sine a quarter turn in, at its peak.
  emissionPhase01_ = Random::Value();
  emissionFreqMul_ = Random::Jittered(1, config_->weightEmissionFrequencyJitter);
}

// May be called again during a glow or after it: the clock restarts and the settled colour is
// dropped. The refresh shows the glow at once, without waiting for a tick.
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
  // A duration of 0 or less glows on without end. Otherwise the weights settle on the end colour
  // if that is enabled, and go back to their base if not.
  if (config_->weightEmissionDuration > 0 && emissionTime_ >= config_->weightEmissionDuration) {
    emissionActive_ = false;
    emissionSettled_ = config_->weightEmissionEndColorEnabled;
  }
  RefreshWeightAppearance();
}

// A curve that is set wins over the wave kind, and is clamped to 0 to 1. The sine gives 0.5 at u =
// 0, 1 at 0.25 and 0 at 0.75; the square is 1 in the first half of a turn and 0 in the second.
float BolaView::EvaluateEmissionWave01(float u) const {
  if (config_->weightEmissionCurve.IsSet()) return Clamp01(config_->weightEmissionCurve.At(u));
  if (config_->weightEmissionWave == BolaWeightEmissionWave::Square) return u < 0.5f ? 1.0f : 0.0f;
  return 0.5f + 0.5f * std::sin(2 * Pi * u);
}

Color BolaView::ComposeEmissionColor(Color channelBase, Color rest) const {
  // Repeat keeps the part within one turn: phase 0.3 after 1.5 seconds at frequency 2 gives 3.3
  // turns, so the wave is read at 0.3.
  const float turns = emissionPhase01_ + emissionTime_ * config_->weightEmissionFrequency * emissionFreqMul_;
  const float wave = EvaluateEmissionWave01(Repeat(turns, 1));
  const float duration = config_->weightEmissionDuration;
  // The glow's share of the colour, falling smoothly from 1 to 0: with a duration of 2 it is 0.5
  // after 1 second. Without a duration it stays 1.
  const float left = duration > 0 ? 1 - SmoothStep01(emissionTime_ / duration) : 1.0f;
  const float intensity = Lerp(config_->weightEmissionMinIntensity, config_->weightEmissionMaxIntensity, wave);
  const Color peak = look_ ? look_->WeightGlow(config_->weightEmissionColor) : config_->weightEmissionColor;
  const Color lit = Shade(Lerp(channelBase, peak, Clamp01(wave * config_->weightEmissionColorBlend)), intensity);
  // As the share reaches 0 the colour has arrived at rest, so TickWeightEmission can switch the
  // glow off without a jump. The alpha stays that of the base.
  return Lerp(rest, lit, left).WithAlpha(channelBase.a);
}

// ---- Tint and blinking of the rope
// ------------------------------------------------------------------------------------------

void BolaView::SetRopeTint(Color tint) {
  ropeTint_ = tint;
  RefreshRopeTint();
}

// With 0 seconds or less the rope blinks until StopRopeBlink is called.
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
  // Also needed on the tick that ends the blinking, else the last brightness would stay on the
  // rope.
  RefreshRopeTint();
}

void BolaView::RefreshRopeTint() {
  if (!ropeRenderer_) return;
  if (!Sim::RopeBlinkMath::NeedsPropertyBlock(ropeTint_.has_value(), ropeBlinkActive_))
    return ropeRenderer_->SetBlock({});
  // Taken from the material and not from the block written last time, so tint and blink do not
  // pile up from frame to frame.
  Color color = CaptureBaseColor(ropeRenderer_->FirstMaterial().get()) * ropeTint_.value_or(Color::White);
  if (ropeBlinkActive_) {
    const float wave = Sim::RopeBlinkMath::Wave01(ropeBlinkTime_, config_->ropeBlinkFrequency);
    color = Shade(color,
                  Sim::RopeBlinkMath::Intensity(config_->ropeBlinkMinIntensity, config_->ropeBlinkMaxIntensity, wave));
  }
  PropertyBlock block = ropeRenderer_->Block();
  block.SetColor("_BaseColor", color);
  ropeRenderer_->SetBlock(std::move(block));
}

// ---- The swish of each turn
// ------------------------------------------------------------------------------------------------

void BolaView::PlaySpinSe() {
  if (!config_->spinSe) return;
  if (config_->spinSeMinInterval > 0 && Time::Now() - lastSpinSeTime_ < config_->spinSeMinInterval) return;
  // Asked after the bola's own interval, so a swish that its own interval holds back does not
  // reach the shared one.
  if (rapidFireFxGuard_ && !PassSharedCooldown(*lastSharedSpinSeTime, config_->rapidFireSpinSeMinInterval)) return;
  lastSpinSeTime_ = Time::Now();

  // The pitch follows the spin: 3 turns a second with 2 pulses each, against a reference of 4,
  // multiplies it by 1.5. A reference of 0.01 or less leaves the spin out and avoids the division.
  float pitch = config_->spinSePitchMul;
  if (config_->spinSeAutoPitch && config_->spinSeReferenceRevPerSec > 0.01f)
    pitch *= sim_->SpinRevPerSec() * static_cast<float>(std::max(config_->spinSePulsesPerRev, 1)) /
             config_->spinSeReferenceRevPerSec;
  // The jitter comes before the clamp, so it cannot carry the pitch out of the configured range.
  pitch = Random::Jittered(pitch, config_->spinSePitchJitter);
  const Vec2 range = config_->spinSePitchClamp;
  SeManager::Instance().PlayOncePerFrame(config_->spinSe, config_->spinSeVolume, Clamp(pitch, range.x, range.y));
}

}  // namespace Doduva::Bola
