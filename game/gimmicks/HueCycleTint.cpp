/*
 * Gives its renderers one common colour that changes with time, written into their property blocks
 * each frame. OnStart fills an empty target list from the renderers below it.
 */
#include "game/gimmicks/HueCycleTint.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/gimmicks/shows/DanceFloorMath.h"

namespace Doduva {

COMPONENT(HueCycleTint);

// At 10 s with a cycle of 8 and no phase, 1.25 wraps to 0.25.
float HueCycleTint::HueAt(float time, float cycleSeconds, float phase01) {
  return Repeat((cycleSeconds > 0 ? time / cycleSeconds : 0) + phase01, 1);
}

void HueCycleTint::OnStart() {
  if (!targets.empty()) return;
  for (Renderer* renderer : Owner().AllInChildren<Renderer>(Search::IncludeInactive)) targets.push_back(renderer);
}

void HueCycleTint::OnFrame() {
  const float hue = HueAt(Time::Now(), cycleSeconds, phase01);
  const Color color = GammaToLinear(DanceFloorMath::HueToColor(hue, saturation, value));
  for (const Ref<Renderer>& target : targets) {
    if (!target) continue;
    // Starts from the block already there, so its other properties survive.
    PropertyBlock block = target->Block();
    if (tintBaseColor) block.SetColor("_BaseColor", color);
    if (emissionStrength > 0) block.SetColor("_EmissionColor", (color * emissionStrength).WithAlpha(1));
    target->SetBlock(std::move(block));
  }
}

}  // namespace Doduva
