/*
 * Makes the two weights of a bola with their trails, places and sizes them, and colours them
 * through property blocks laid over a shared material. SetMaterial reads the base colour and
 * emission from the material; RefreshColors mixes these with the tint, the look and the glow and
 * writes the result to both weights. StartGlow begins the pulse after the wrap, and Tick has to be
 * called each frame to move it on and end it. The base values come from SetMaterial, so it belongs
 * before the first refresh, and again after a change of material.
 */
#include "game/throw/bola/BolaWeights.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/picture/MeshThin.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Shapes.h"
#include "game/throw/bola/BolaLook.h"
#include "game/throw/bola/RopePaint.h"
#include "game/throw/bola/WeightTuning.h"

namespace Doduva::Bola {

// ---- Made at the throw -------------------------------------------------------------------------------------

BolaWeights::BolaWeights(SceneObject& bola, const WeightTuning& tuning)
    : tuning_(tuning),
      weights_{Create(bola, "WeightA"), Create(bola, "WeightB")},
      glowPhase01_(Random::Value()),
      glowFrequencyMul_(Random::Jittered(1, tuning.weightEmissionFrequencyJitter)) {}

// Runs while the constructor is still filling its members and reads tuning_, so tuning_ must be
// declared ahead of weights_ in the class.
BolaWeights::Weight BolaWeights::Create(SceneObject& bola, const char* name) const {
  auto* object = new SceneObject(name, &bola);
  object->SetLocalScale(tuning_.weightScale);
  auto& renderer = object->Add<MeshRenderer>();
  renderer.mesh = Mesh::Sphere();
  return {object, &renderer, tuning_.weightTrailEnabled ? AddTrail(*object) : nullptr};
}

Ref<TrailRenderer> BolaWeights::AddTrail(SceneObject& weight) const {
  static const auto plain = std::make_shared<Material>("Sprites/Default");
  auto* object = new SceneObject("Trail", &weight);
  // Undoes the weight's scale: 0.25 on the weight gives 4 on the trail, together 1.
  object->SetLocalScale(tuning_.weightScale > 1e-4f ? 1 / tuning_.weightScale : 1.0f);  // widths are metres
  auto& trail = object->Add<TrailRenderer>();
  trail.seconds = tuning_.weightTrailTime;
  trail.startWidth = tuning_.weightTrailStartWidth;
  trail.endWidth = tuning_.weightTrailEndWidth;
  trail.leastDistance = tuning_.weightTrailMinVertexDistance;
  trail.gradient = Gradient::Of(tuning_.weightTrailColorStart, tuning_.weightTrailColorEnd);
  trail.castShadows = trail.receiveShadows = false;
  trail.SetMaterial(tuning_.weightTrailMaterial ? tuning_.weightTrailMaterial : plain);
  return &trail;
}

void BolaWeights::EndTrails() {
  for (const Weight& weight : weights_)
    if (weight.trail) weight.trail->emitting = false;
}

void BolaWeights::DrawPlainly() {
  // The weak pointer does not keep the mesh alive; the renderers that use it do. Once the last is
  // gone, lock gives null and the next call builds a new one.
  static std::weak_ptr<Mesh> shared;  // goes with the last that lies about
  std::shared_ptr<Mesh> plain = shared.lock();
  if (!plain) {
    shared = plain = std::make_shared<Mesh>(Shapes::Ellipsoid(Vec3(0.5f), 8));
    plain->name = "PlainSphere";
    plain->RecomputeBounds();
    MakePlainer(*plain);
  }
  // Replaces nothing but the standard sphere, so a weight with a mesh of its own keeps it and a
  // second call changes nothing.
  for (const Weight& weight : weights_)
    if (weight.renderer && weight.renderer->mesh == Mesh::Sphere()) weight.renderer->mesh = plain;
}

// ---- Place and size ----------------------------------------------------------------------------------------

void BolaWeights::Place(Vec3 a, Vec3 b) {
  if (weights_[0].object) weights_[0].object->SetPosition(a);
  if (weights_[1].object) weights_[1].object->SetPosition(b);
}

void BolaWeights::SetScale(float scale) {
  scale_ = scale;
  const float diameter = tuning_.weightScale * scale;
  for (const Weight& weight : weights_) {
    if (weight.object) weight.object->SetLocalScale(diameter);
    if (weight.trail) weight.trail->Owner().SetLocalScale(diameter > 1e-4f ? 1 / diameter : 1.0f);  // as wide as before
  }
}

// Half the diameter set by SetScale: 0.2 * 1.5 * 0.5 = 0.15.
float BolaWeights::Radius() const { return tuning_.weightScale * scale_ * 0.5f; }

// ---- Colour ------------------------------------------------------------------------------------------------

void BolaWeights::SetMaterial(std::shared_ptr<Material> material) {
  const auto& [a, b] = weights_;
  if (!a.renderer || !b.renderer) return;
  // Null keeps the present material, yet the base colours below are still read again and redrawn.
  if (material) {
    a.renderer->SetMaterial(material);
    b.renderer->SetMaterial(material);
  }
  const std::shared_ptr<Material> present = a.renderer->FirstMaterial();
  baseColor_ = RopePaint::BaseColorOf(present.get());
  usesEmission_ = present && present->Has("_EmissionColor") && present->HasKeyword("_EMISSION");
  baseEmission_ = usesEmission_ ? present->GetColor("_EmissionColor") : Color::Black;
  RefreshColors();
}

void BolaWeights::RefreshColors() {
  if (look_ && look_->KeepsWeightColors()) return ShineOnly();
  const Color tinted = baseColor_ * tuning_.weightTint;
  Color channel = usesEmission_ ? baseEmission_ : tinted;
  const Color rest = RestingColor(channel);
  // A running glow goes before the settled colour; with neither, the channel stays at its base
  // value.
  if (isGlowing_)
    channel = GlowingColor(channel, rest);
  else if (hasSettled_)
    channel = rest;
  const bool needsBlock = isGlowing_ || hasSettled_ || !SameColor(tuning_.weightTint, Color::White);
  for (const Weight& weight : weights_) WriteColor(weight, tinted, channel, needsBlock);
}

// Weights that keep their colours pulse from black, and only in their emission.
void BolaWeights::ShineOnly() {
  // Left empty when no glow runs, so writing it clears the last pulse from the weights.
  PropertyBlock block;
  if (isGlowing_) block.SetColor("_EmissionColor", GlowingColor(Color::Black, Color::Black));
  for (const Weight& weight : weights_)
    if (weight.renderer) weight.renderer->SetBlock(block);
}

void BolaWeights::WriteColor(const Weight& weight, Color albedo, Color channel, bool needsBlock) const {
  if (!weight.renderer) return;
  PropertyBlock block;
  if (needsBlock) {
    // Keeps other properties that were set on the weight. Without needsBlock the block stays empty
    // and the material shows unaltered.
    block = weight.renderer->Block();
    block.SetColor("_BaseColor", usesEmission_ ? albedo : channel);
    if (usesEmission_) block.SetColor("_EmissionColor", channel);
  }
  weight.renderer->SetBlock(std::move(block));
}

Color BolaWeights::RestingColor(Color channelBase) const {
  // The end colour takes over the alpha of the base, so settling does not change how see-through a
  // weight is.
  return tuning_.weightEmissionEndColorEnabled ? tuning_.weightEmissionEndColor.WithAlpha(channelBase.a) : channelBase;
}

// ---- The glow when the wrap is done ------------------------------------------------------------------------

void BolaWeights::StartGlow() {
  // When the glow is disabled nothing is touched, not even a colour already settled.
  if (!tuning_.weightEmissionEnabled) return;
  glowTime_ = 0;
  isGlowing_ = true;
  hasSettled_ = false;
  RefreshColors();
}

void BolaWeights::Tick() {
  if (!isGlowing_) return;
  glowTime_ += Time::RealDelta();
  // The end is tested after the time is added, so the refresh below already draws the resting
  // colour in that tick.
  if (tuning_.weightEmissionDuration > 0 && glowTime_ >= tuning_.weightEmissionDuration) {
    isGlowing_ = false;
    hasSettled_ = tuning_.weightEmissionEndColorEnabled;
  }
  RefreshColors();
}

float BolaWeights::Wave01(float u) const {
  if (tuning_.weightEmissionCurve.IsSet()) return Clamp01(tuning_.weightEmissionCurve.At(u));
  if (tuning_.weightEmissionWave == BolaWeightEmissionWave::Square) return u < 0.5f ? 1.0f : 0.0f;
  return 0.5f + 0.5f * std::sin(2 * Pi * u);
}

Color BolaWeights::GlowingColor(Color channelBase, Color rest) const {
  // Phase and frequency factor are drawn once in the constructor, so a bola keeps its own rhythm
  // through every glow.
  const float turns = glowPhase01_ + glowTime_ * tuning_.weightEmissionFrequency * glowFrequencyMul_;
  const float wave = Wave01(Repeat(turns, 1));
  const float duration = tuning_.weightEmissionDuration;
  // Falls from 1 to 0 over the duration: after 1 of 4 seconds SmoothStep01(0.25) is about 0.16, so
  // about 0.84 of the glow is left.
  const float left = duration > 0 ? 1 - SmoothStep01(glowTime_ / duration) : 1.0f;
  const float intensity = Lerp(tuning_.weightEmissionMinIntensity, tuning_.weightEmissionMaxIntensity, wave);
  const Color peak = look_ ? look_->WeightGlow(tuning_.weightEmissionColor) : tuning_.weightEmissionColor;
  const Color lit =
      RopePaint::Shade(Lerp(channelBase, peak, Clamp01(wave * tuning_.weightEmissionColorBlend)), intensity);
  // Blends towards rest and not towards black, so the pulse dies away into the colour that stays.
  return Lerp(rest, lit, left).WithAlpha(channelBase.a);
}

}  // namespace Doduva::Bola
