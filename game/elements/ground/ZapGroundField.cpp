/*
 * Setup makes the fitter that ApplyVisualScale dereferences, so it must come first; Affect hands
 * each person to the zap reaction and returns its answer.
 */
#include "game/elements/ground/ZapGroundField.h"

#include "game/elements/ElementReactionApplier.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(ZapGroundField);

void ZapGroundField::OnSetup(const Element& element) {
  element_ = element;
  fitter_.emplace(Owner(), false, 1);
}

bool ZapGroundField::Affect(RagdollBindable& person, Vec3 point, int eventId) {
  return ElementReactionApplier::EnsureZapCollapse(&person, element_, point, eventId);
}

}  // namespace Doduva::Bola
