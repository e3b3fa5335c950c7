/*
 * Picks a share of the idle cycle, either given or derived from the component's id, and restarts
 * the animator there once at the start. The animator of the animated twin goes before one found
 * below the owner itself.
 */
#include "game/people/moves/RagdollIdlePhaseOffset.h"

#include "engine/animation/Animator.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(RagdollIdlePhaseOffset);

float RagdollIdlePhaseOffset::PhaseForIndex(int index, int count) {
  // Index 1 of 4 gives 0.25. The range check also keeps a count of 0 from dividing.
  return index >= 0 && index < count ? static_cast<float>(index) / static_cast<float>(count) : 0;
}

void RagdollIdlePhaseOffset::OnStart() {
  constexpr unsigned Apart = 40503;  // neighbours' ids lie close together; the golden section spreads them
  // Only the low 16 bits count: id 1 gives 40503 / 65536 = 0.618, id 2 gives 15470 / 65536 =
  // 0.236.
  const float phase = phase01.value_or(static_cast<float>(Id() * Apart & 0xFFFF) / 65536);
  if (phase > 0) {
    const auto* controller = Owner().Get<ActiveRagdollController>();
    const SceneObject* twin = controller ? controller->TargetRoot() : nullptr;
    Animator* animator = twin ? twin->InChildren<Animator>(Search::IncludeInactive) : nullptr;
    if (!animator) animator = Owner().InChildren<Animator>(Search::IncludeInactive);
    // With nothing to shift, applied_ stays false.
    if (!animator || !animator->Controller()) return;
    animator->Restart(phase);
    animator->Evaluate();
  }
  applied_ = true;
}

}  // namespace Doduva::ActiveRagdoll
