// A dustbin bursts when fire reaches it, too, or rubbish burns beside it, and a flame stands in its mouth for a while.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/fire/ignition/IExternallyIgnitable.h"
#include "game/things/TrashCanBurst.h"

namespace Doduva {

class TrashCanIgnition : public Component, public Bola::IExternallyIgnitable {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  Ref<Bola::TrashCanBurst> can;
  float burningPropRadius = 1.2f;  // m to the edge of what burns; 0: it must be lit
  float scanInterval = 0.25f;      // s of real time
  float flameSeconds = 2.5f;       // 0: no flame
  float flameScale = 0.6f;         // of the element's
  Element fallbackElement;         // of a fire that isn't a bola's
  FIELDS(can, burningPropRadius, scanInterval, flameSeconds, flameScale, fallbackElement)

  bool CanIgnite() const override { return can && can->IsActiveAndEnabled() && !can->HasBurst(); }
  Vec3 IgnitePoint() const override;
  bool TryIgniteExternally(const Element& element) override;

  void OnFrame() override;
  void OnDisable() override { StopFlame(); }

 private:
  void Flame(const Bola::BolaElementDefinition& element);
  void StopFlame();

  float nextScan_ = 0;  // s of real time
  Ref<SceneObject> flame_;
};

}  // namespace Doduva
