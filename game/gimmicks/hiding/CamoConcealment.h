// While the player draws, targets shine and have an outline. Not so somebody who hides, before a rope has caught him.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class CamoConcealment : public Component {
 public:
  static constexpr bool Single = true;
  void OnEnable() override;
  void OnStart() override { Start(Conceal()); }
  void OnDisable() override;

 private:
  Routine Conceal();
  void Restore();
  bool restored_ = false;
};

}  // namespace Doduva
