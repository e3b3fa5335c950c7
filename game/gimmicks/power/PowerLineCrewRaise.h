// Lifts a power line once to where a crew that works higher can reach it: wire, zones of wind and tops of poles.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class PowerLineCrewRaise : public Component {
 public:
  static constexpr bool Single = true;

  float raise = 2.6f;  // m
  FIELDS(raise)

  void OnEnable() override;

 private:
  bool applied_ = false;
};

}  // namespace Doduva
