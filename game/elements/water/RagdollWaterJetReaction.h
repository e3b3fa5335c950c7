// Somebody whom a bola has filled with water spouts it out again; of fire, where FireBreath is on.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/ReactedEvents.h"

namespace Doduva::Bola {

class RagdollWaterJetReaction : public Component, public IElementBindReceiver {
 public:
  static constexpr bool Single = true;

  void SetShotContext(bool single, int shotId) { singleTarget_ = single, currentShotId_ = shotId; }  // of the coming reaction
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;
  bool IsJetting() const { return jetting_; }

 private:
  ReactedEvents reacted_;
  bool singleTarget_ = true;
  int currentShotId_ = 0;
  bool jetting_ = false;
};

}  // namespace Doduva::Bola
