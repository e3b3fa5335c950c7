/*
 * Lowers the camouflage as the rope's progress rises, then fades out the rest at the first bind
 * reaction or when standing support is suppressed. revealed_ is set once and stays: from then on
 * progress no longer writes the strength, and Snap has it to itself.
 */
#include "game/gimmicks/hiding/CamoRevealOnBind.h"

#include "engine/core/Time.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

COMPONENT(CamoRevealOnBind);

using Bola::RagdollBindable;

void CamoRevealOnBind::OnEnable() {
  auto* person = Owner().Get<RagdollBindable>();
  if (!person) return;
  person->BindProgressEvent.Add(this, &CamoRevealOnBind::HandleProgress);
  person->BindReactionEvent.Add(this, &CamoRevealOnBind::Reveal);
}

void CamoRevealOnBind::OnDisable() {
  auto* person = Owner().Get<RagdollBindable>();
  if (!person) return;
  person->BindProgressEvent.Remove(this);
  person->BindReactionEvent.Remove(this);
}

void CamoRevealOnBind::OnFrame() {
  const auto* person = Owner().Get<RagdollBindable>();
  if (!revealed_ && person && person->StandingSupportSuppressed()) Reveal();
}

void CamoRevealOnBind::HandleProgress(float progress01) {
  if (!revealed_) Paint().SetCamoStrength(1 - Clamp01(revealByProgress.At(progress01)));
}

void CamoRevealOnBind::Reveal() {
  if (!std::exchange(revealed_, true)) Start(Snap());
}

Routine CamoRevealOnBind::Snap() {
  const float from = Paint().CamoStrength();
  // Starts from what the rope has left: 0.4 is down to 0.2 after half of snapSeconds. A
  // snapSeconds of 0 skips the loop and its division.
  for (float elapsed = 0; elapsed < snapSeconds && from > 0; co_await NextFrame()) {
    elapsed += Time::Delta();
    Paint().SetCamoStrength(from * (1 - elapsed / snapSeconds));
  }
  Paint().SetCamoStrength(0);
}

}  // namespace Doduva
