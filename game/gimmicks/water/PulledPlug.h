// Beside a WaterCurrent: somebody holds its plug by the chain. Once he is bound it is out for good, and the water runs
// as it likes.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/water/WaterCurrent.h"

namespace Doduva {

class PulledPlug : public Component {
 public:
  using Companions = With<WaterCurrent>;
  static constexpr bool Single = true;

  Ref<Bola::RagdollBindable> holder;
  float strength = 3, size = 1;  // of the current, as factors
  FIELDS(holder, strength, size)

  void OnStart() override;
  void OnDisable() override;
};

}  // namespace Doduva
