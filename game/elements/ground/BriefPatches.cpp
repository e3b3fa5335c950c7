/*
 * Listens while enabled for patches being placed anywhere and cuts short those below its own
 * level's root, leaving the patches of other levels alone.
 */
#include "game/elements/ground/BriefPatches.h"

#include "game/elements/ground/ElementGroundField.h"
#include "game/levels/InLevel.h"

namespace Doduva::Bola {

COMPONENT(BriefPatches);

void BriefPatches::OnEnable() { ElementGroundField::Placed->Add(this, &BriefPatches::Shorten); }
void BriefPatches::OnDisable() { ElementGroundField::Placed->Remove(this); }

void BriefPatches::Shorten(ElementGroundField& patch) {
  if (patch.Owner().IsBelow(InLevel::RootOf(*this))) patch.EndWithin(seconds);
}

}  // namespace Doduva::Bola
