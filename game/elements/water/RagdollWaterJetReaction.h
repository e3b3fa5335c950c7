// Somebody whom a bola has filled with water spouts it out again; of fire, where FireBreath is on.
#pragma once

#include "game/Names.h"
#include "game/elements/ElementReaction.h"

namespace Doduva::Bola {

class RagdollWaterJetReaction : public ElementReaction {
 public:
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;
  bool IsJetting() const { return jetting_; }

 private:
  bool jetting_ = false;
};

}  // namespace Doduva::Bola
