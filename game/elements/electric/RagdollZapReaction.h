// What electricity does to somebody: whoever is bound alone may shoot up into the air, everybody else is stunned on the spot.
#pragma once

#include "game/Names.h"
#include "game/elements/ElementReaction.h"

namespace Doduva::Bola {

class RagdollZapReaction : public ElementReaction {
 public:
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;
};

}  // namespace Doduva::Bola
