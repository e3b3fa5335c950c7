/*
 * Recolours lights, cones and pools each frame from the game time and their index, without any
 * state of its own.
 */
#include "game/gimmicks/shows/SpotlightColorCycleDirector.h"

#include "engine/core/Time.h"
#include "game/gimmicks/HueCycleTint.h"

namespace Doduva {

COMPONENT(SpotlightColorCycleDirector);

void SpotlightColorCycleDirector::OnFrame() {
  // Runs to the longest list, so the three may differ in length.
  for (std::size_t i = 0; i < std::max({lights.size(), cones.size(), pools.size()}); ++i) {
    const float hue = HueCycleTint::HueAt(Time::Now(), cycleSeconds, phaseStep01 * static_cast<float>(i));
    const Color color = GammaToLinear(HsvToRgb(hue, saturation, value));
    if (i < lights.size() && lights[i]) lights[i]->color = color;
    for (const auto* glows : {&cones, &pools}) {
      Renderer* glow = i < glows->size() ? (*glows)[i].get() : nullptr;
      if (!glow) continue;
      const auto material = glow->FirstMaterial();
      // Starts from the present block to keep its other properties; the alpha comes from the
      // material, so the glow stays as transparent as before.
      PropertyBlock block = glow->Block();
      block.SetColor("_BaseColor", color.WithAlpha(material ? material->GetColor("_BaseColor").a : 1));
      glow->SetBlock(std::move(block));
    }
  }
}

}  // namespace Doduva
