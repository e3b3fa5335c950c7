// The rope rubs the colours off somebody who hides: the further it winds, the more one sees of him. They go at once
// when something else fells him.
#pragma once

#include "engine/base/Curve.h"
#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/hiding/CamoSurfaceDriver.h"

namespace Doduva {

class CamoRevealOnBind : public Component {
 public:
  using Companions = With<CamoSurfaceDriver>;
  static constexpr bool Single = true;

  Curve revealByProgress = Curve::EaseInOut(0, 0, 1, 1);  // of the wrap to what comes off, 0..1
  float snapSeconds = 0.3f;                               // for the rest, once he is wrapped up
  FIELDS(revealByProgress, snapSeconds)

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void HandleProgress(float progress01);
  void Reveal();
  Routine Snap();
  CamoSurfaceDriver& Paint() const { return *Owner().Get<CamoSurfaceDriver>(); }
  bool revealed_ = false;
};

}  // namespace Doduva
