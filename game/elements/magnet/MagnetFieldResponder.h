// Wherever a magnetic bola binds, lets its coil pull, shows that, and sees to it that the level ends.
#pragma once

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"

namespace Doduva::Bola {

class MagnetAttractor;

class MagnetFieldResponder : public Object, public IElementFieldListener {
 public:
  static MagnetFieldResponder& Install();  // once a run; the same one from then on

  void OnElementBindReaction(BolaView& bola, Vec3 point,
                             const std::shared_ptr<BolaElementDefinition>& element) override;
  void OnElementLanded(BolaView&, Vec3, const std::shared_ptr<BolaElementDefinition>&) override {}

  MagnetAttractor* LastAttractor() const { return lastAttractor_.get(); }

 private:
  static void ArmForceClear(const BolaView& bola, const BolaElementDefinition& element);

  Ref<MagnetAttractor> lastAttractor_;
};

}  // namespace Doduva::Bola
