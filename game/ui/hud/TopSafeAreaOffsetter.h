// Keeps something at the upper edge below the notch. Others move it by `baseY`, never by itself.
#pragma once

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Doduva::UI {

class TopSafeAreaOffsetter : public Component {
 public:
  static constexpr bool Single = true;
  using Companions = With<UiRect>;

  float baseY = 0;                  // canvas units, its place without a notch
  bool captureBaseYOnAwake = true;  // takes the one where it stands in the scene
  FIELDS(baseY, captureBaseYOnAwake)

  static float ResolveY(float baseY, float topInset) { return topInset > 0 ? baseY - topInset : baseY; }
  void Apply();

  void OnCreate() override;
  void OnEnable() override { Apply(); }
  void OnLateFrame() override { Apply(); }
};

}  // namespace Doduva::UI
