// What electricity does to somebody: whoever is bound alone may shoot up into the air, everybody else is stunned on the spot.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/ReactedEvents.h"

namespace Doduva::Bola {

class RagdollZapReaction : public Component, public IElementBindReceiver {
 public:
  static constexpr bool Single = true;

  void SetShotContext(bool single, int shotId) { singleTarget_ = single, currentShotId_ = shotId; }  // of the coming reaction
  bool HasReactedToEvent(int eventId) const { return reacted_.Has(eventId); }
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;

 private:
  ReactedEvents reacted_;
  bool singleTarget_ = true;
  int currentShotId_ = 0;
};

}  // namespace Doduva::Bola
