// Somebody whom an ice bola has bound stops dead inside a crystal.
#pragma once

#include <optional>

#include "game/Names.h"
#include "game/elements/ElementReaction.h"

namespace Doduva::Bola {

class RagdollIceFreezeReaction : public ElementReaction {
 public:
  void SetClusterCenter(std::optional<Vec3> center) {
    clusterCenter_ = center;
  }  // of a bundle: the crystals lean away from it
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;
  bool IsFrozen() const { return frozen_; }

 private:
  std::optional<Vec3> clusterCenter_;
  bool frozen_ = false;
};

}  // namespace Doduva::Bola
