// Somebody whom a bola of wind has bound turns into a tornado, alone or with a whole bundle.
#pragma once

#include "game/Names.h"
#include "game/elements/ElementReaction.h"

namespace Doduva::Bola {

class BindCluster;

class RagdollWindReaction : public ElementReaction {
 public:
  Ref<BindCluster> pendingCluster;  // that is being bound; null for somebody alone

  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;

 private:
  void WhirlWithBundle(const std::shared_ptr<BolaElementDefinition>& element);
};

}  // namespace Doduva::Bola
