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
    if (shared && shared->Has(FadeRadius)) materials_.push_back(renderer->OwnMaterial());
  }
}

void ElementFieldSurfaceFade::Apply(float radius01) {
  radius01 = Clamp01(radius01);
  if (applied_ && Approximately(*applied_, radius01)) return;
  applied_ = radius01;
  for (const auto& material : materials_) material->SetFloat(FadeRadius, radius01);
}

}  // namespace Doduva::Bola
