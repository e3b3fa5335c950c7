// Somebody whom a bola of wind has bound turns into a tornado, alone or with a whole bundle.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/ReactedEvents.h"

namespace Doduva::Bola {

class BindCluster;

class RagdollWindReaction : public Component, public IElementBindReceiver {
 public:
  static constexpr bool Single = true;

  Ref<BindCluster> pendingCluster;  // that is being bound; null for somebody alone

  void SetShotContext(bool single, int shotId) { singleTarget_ = single, currentShotId_ = shotId; }  // of the coming reaction
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;

 private:
  ReactedEvents reacted_;
  bool singleTarget_ = true;
  int currentShotId_ = 0;
};

}  // namespace Doduva::Bola
