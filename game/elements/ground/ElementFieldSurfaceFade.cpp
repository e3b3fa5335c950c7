/*
 * Collects the materials below a root that know the fade property and sets values on all of them
 * together. Particle renderers are left out.
 */
#include "game/elements/ground/ElementFieldSurfaceFade.h"

#include "engine/particles/ParticleSystem.h"

namespace Doduva::Bola {

namespace {
constexpr std::string_view FadeRadius = "_FadeRadius";
}

ElementFieldSurfaceFade::ElementFieldSurfaceFade(const SceneObject& root) {
  for (Renderer* renderer : root.AllInChildren<Renderer>(Search::IncludeInactive)) {
    if (dynamic_cast<ParticleRenderer*>(renderer)) continue;
    const auto shared = renderer->FirstMaterial();
    // The shared material is asked first, so that only renderers with the property get a material
    // of their own.
    if (shared && shared->Has(FadeRadius)) materials_.push_back(renderer->OwnMaterial());
  }
}

void ElementFieldSurfaceFade::Apply(float radius01) {
  radius01 = Clamp01(radius01);
  // Skips values that are nearly the same as the last. The first call always writes, since
  // applied_ is still empty.
  if (applied_ && Approximately(*applied_, radius01)) return;
  applied_ = radius01;
  Set(FadeRadius, radius01);
}

bool ElementFieldSurfaceFade::Has(std::string_view property) const {
  return std::ranges::any_of(materials_, [&](const auto& material) { return material->Has(property); });
}

float ElementFieldSurfaceFade::Get(std::string_view property) const {
  // The first material with the property answers for all, even if others hold different values.
  const auto found = std::ranges::find_if(materials_, [&](const auto& material) { return material->Has(property); });
  return found == materials_.end() ? 0 : (*found)->GetFloat(property);
}

void ElementFieldSurfaceFade::SetOn(Material& material, std::string_view property, float value) {
  material.SetFloat(property, value);
}
void ElementFieldSurfaceFade::SetOn(Material& material, std::string_view property, Color value) {
  material.SetColor(property, value);
}

}  // namespace Doduva::Bola
