/*
 * Takes the two highlight layers off the person's renderers a frame after the start, and marks
 * them again at the first bind reaction. restored_ joins the two: a reaction during that frame
 * makes Conceal give up, and later reactions change nothing.
 */
#include "game/gimmicks/hiding/CamoConcealment.h"

#include "game/people/bound/RagdollBindable.h"
#include "game/view/aiming/DrawDimFx.h"

namespace Doduva {

COMPONENT(CamoConcealment);

using Bola::RagdollBindable;

void CamoConcealment::OnEnable() {
  if (auto* person = Owner().Get<RagdollBindable>()) person->BindReactionEvent.Add(this, &CamoConcealment::Restore);
}

void CamoConcealment::OnDisable() {
  if (auto* person = Owner().Get<RagdollBindable>()) person->BindReactionEvent.Remove(this);
}

Routine CamoConcealment::Conceal() {
  co_await NextFrame();  // the level has marked its targets
  if (restored_) co_return;
  for (Renderer* renderer : Owner().AllInChildren<Renderer>(Search::IncludeInactive))
    renderer->renderLayers &= ~(DrawDimFx::BindableRenderingLayer | DrawDimFx::OutlineRenderingLayer);
}

void CamoConcealment::Restore() {
  if (std::exchange(restored_, true)) return;
  DrawDimFx::MarkBindableRenderers(this);
  DrawDimFx::MarkOutlineRenderers(this);
}

}  // namespace Doduva
