// Somebody whom an ice bola has bound stops dead inside a crystal.
#pragma once

#include <optional>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/ReactedEvents.h"

namespace Doduva::Bola {

class RagdollIceFreezeReaction : public Component, public IElementBindReceiver {
 public:
  static constexpr bool Single = true;

  void SetShotContext(bool single, int shotId) {  // of the coming reaction
    singleTarget_ = single, currentShotId_ = shotId;
    clusterCenter_.reset();
  }
  void SetClusterCenter(Vec3 center) { clusterCenter_ = center; }  // of the bundle: the crystals lean away from it
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;
  bool IsFrozen() const { return frozen_; }

 private:
  ReactedEvents reacted_;
  bool singleTarget_ = true;
  int currentShotId_ = 0;
  std::optional<Vec3> clusterCenter_;
  bool frozen_ = false;
};

}  // namespace Doduva::Bola
