/*
 * Answers what a bola looks like: line, rope and weights ask the optional profile first and then
 * the element, while glow, light and effects come from the element alone. AddWeightEffects hangs
 * an effect and a light on each of the two weights and remembers them; EndFlight takes them away
 * again, so it has to come after. The element is used unchecked throughout and must not be null.
 */
#include "game/throw/bola/BolaLook.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/elements/look/BolaTrailedLookProfile.h"
#include "game/elements/look/ElementFxLighting.h"
#include "game/levels/LevelFx.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaMagnetWeightOrienter.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/stroke/IStrokePreview.h"

namespace Doduva::Bola {

BolaLook::BolaLook(Element element, std::shared_ptr<const BolaLookProfile> profile)
    : element_(std::move(element)), profile_(std::move(profile)) {}
BolaLook::~BolaLook() = default;

// Works on a copy, so filling in the element's material leaves the profile untouched.
StrokeLine BolaLook::Line() const {
  StrokeLine line = profile_ ? profile_->Line() : StrokeLine();
  if (!line.material) line.material = element_->previewLineMaterial;
  return line;
}

std::unique_ptr<IStrokePreview> BolaLook::MakePreview(SceneObject& /*parent*/) const { return nullptr; }

// A bound rope tries the profile's bound material, then the element's, then starts again as
// unbound. That last step is a virtual call, so an heir's own rope material counts there too.
std::shared_ptr<Material> BolaLook::RopeMaterial(bool bound) const {
  if (profile_)
    if (const auto& own = bound ? profile_->ropeBoundMaterial : profile_->ropeMaterial) return own;
  if (bound) return element_->ropeBoundMaterial ? element_->ropeBoundMaterial : RopeMaterial(false);
  return element_->ropeMaterial;
}

std::shared_ptr<Material> BolaLook::WeightMaterial(bool /*bound*/) const {
  return profile_ && profile_->weightMaterial ? profile_->weightMaterial : element_->weightMaterial;
}

Color BolaLook::WeightGlow(Color usual) const {
  return element_->overrideWeightEmission ? element_->weightEmissionColor : usual;
}
BolaLook::Effect BolaLook::WeightEffect() const {
  return {element_->weightFlightFxPrefab.get(), element_->weightFlightFxScale};
}
float BolaLook::WeightLightIntensity() const { return element_->weightLightIntensity; }
BolaLook::Effect BolaLook::BindEffect() const { return {element_->bindFxPrefab.get(), element_->bindFxScale}; }

// Does nothing unless the look overrides trails. Weights without a trail are skipped, and without
// a new material the old one stays.
void BolaLook::RestyleTrails(BolaView& bola, const BolaTrailedLookProfile& look) {
  if (!look.overrideTrail) return;
  for (const BolaView::Weight& weight : bola.Weights()) {
    if (!weight.trail) continue;
    weight.trail->seconds = look.trailTime;
    weight.trail->startWidth = look.trailStartWidth;
    weight.trail->endWidth = look.trailEndWidth;
    weight.trail->gradient = Gradient::Of(look.trailColorStart, look.trailColorEnd);
    if (look.trailMaterial) weight.trail->SetMaterial(look.trailMaterial);
  }
}

void BolaLook::TurnWeightsToRope(BolaView& bola) {
  const auto& [a, b] = bola.Weights();
  bola.Owner().Add<BolaMagnetWeightOrienter>().Init(bola.Rope(), a.object.get(), b.object.get(),
                                                    bola.Config()->weightScale * 0.5f);
}

// ---- What flies with each weight ------------------------------------------------------------------

void BolaLook::AddWeightEffects(BolaView& bola) {
  // Effect and intensity are asked through virtual methods, so an heir can change them without
  // touching this loop. An intensity of 0 means no light.
  const Effect effect = WeightEffect();
  for (std::size_t i = 0; i < 2; ++i) {
    SceneObject* weight = bola.Weights()[i].object.get();
    if (!weight) continue;
    if (effect.prefab) weightEffects_[i] = &SpawnWeightEffect(*weight, effect);
    if (WeightLightIntensity() > 0) weightLights_[i] = &CreateWeightLight(*weight);
  }
}

SceneObject& BolaLook::SpawnWeightEffect(SceneObject& weight, const Effect& effect) const {
  SceneObject& spawned = *LevelFx::Spawn(effect.prefab, weight.Position());
  BolaElementFx::Fit(spawned, effect.scale);
  spawned.SetParent(&weight);
  return spawned;
}

Light& BolaLook::CreateWeightLight(SceneObject& weight) const {
  auto& light = (new SceneObject("ElementLight", &weight))->Add<Light>();
  light.color = element_->weightLightColor;
  light.intensity = WeightLightIntensity();
  // An element with a range of 0 or less still gets a small positive one.
  light.range = std::max(element_->weightLightRange, 0.01f);
  ElementFxLighting::Apply(&light.Owner());
  return light;
}

// The lights go out at once; smoke and sparks still have their time.
void BolaLook::EndFlight() {
  // Heirs are told first, while lights and effects are still in place.
  OnFlightOver();
  for (auto& light : weightLights_) Finish(light);
  // The slot is emptied before the effect is handed over, so a second call finds nothing left to
  // let die down.
  for (auto& kept : weightEffects_)
    if (SceneObject* effect = std::exchange(kept, nullptr).get())
      LevelFx::LetDieDown(effect, element_->smokeLingerSeconds);
}

}  // namespace Doduva::Bola
