/*
 * Pulses the emission of a thing's materials and puts it back afterwards. Begin records each glow
 * and darkens it, Advance drives the colour from a running phase, and End restores what was
 * recorded. The recorded list is also the on switch, so a second Begin changes nothing.
 */
#include "game/things/explosive/FuseBlink.h"

#include "engine/core/SceneObject.h"
#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

namespace {
constexpr std::string_view Emission = "_EmissionColor", EmissionMap = "_EmissionMap";
}

float FuseBlink::Pulse(float phase, float sharpness) {
  // At a quarter turn the cosine is 0: sharpness 1 gives 0.5, sharpness 3 only 0.125.
  return std::pow((std::cos(phase) + 1) / 2, std::max(sharpness, 1.0f));
}

bool FuseBlink::Begin(const SceneObject& thing) {
  if (IsOn()) return true;
  phase_ = 0;
  for (Renderer* renderer : thing.AllInChildren<Renderer>(Search::IncludeInactive)) {
    const std::shared_ptr<Material> shared = renderer->FirstMaterial();
    if (!shared || !shared->Has(Emission)) continue;
    const std::shared_ptr<Material> own = renderer->OwnMaterial();
    glows_.push_back({own, own->GetColor(Emission), own->GetTexture(EmissionMap)});
    own->SetColor(Emission, Color::Black);
    if (own->Has(EmissionMap))
      own->SetTexture(EmissionMap, Texture::White());  // all of it flashes, not its lamps alone
  }
  return IsOn();
}

void FuseBlink::Advance(const Look& look, float progress01, float seconds) {
  // The phase is summed up step by step, so a rising rate never makes the flash jump.
  phase_ += seconds * Lerp(look.startHz, look.endHz, progress01) * 2 * Pi;
  const float intensity = Pulse(phase_, look.sharpness) * Lerp(look.startIntensity, look.endIntensity, progress01);
  for (const Glow& glow : glows_) glow.material->SetColor(Emission, look.color * intensity);
}

void FuseBlink::End() {
  for (const Glow& glow : glows_) {
    glow.material->SetColor(Emission, glow.rest);
    if (glow.restMap) glow.material->SetTexture(EmissionMap, glow.restMap);
  }
  glows_.clear();
}

}  // namespace Doduva::Bola
