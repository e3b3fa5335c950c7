// What the picture may cost on this build's devices, "RenderBudgetConfig". Unset switches leave everything as it is.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva {

enum class RenderSwitch : int { Auto = 0, ForceOn = 1, ForceOff = 2 };
enum class FrameCapMode : int { Auto = 0, Cap60NoVSync = 1 };

class RenderBudgetConfig : public Asset {
 public:
  RenderSwitch ssao = RenderSwitch::Auto;  // Auto, here and for hdr: as the level's style wants it
  RenderSwitch hdr = RenderSwitch::Auto;
  FrameCapMode frameCap = FrameCapMode::Auto;  // fast displays would show 90 or 120 pictures a second otherwise
  RenderSwitch msaa = RenderSwitch::Auto;
  RenderSwitch mainLightShadows = RenderSwitch::Auto;  // on is the same as Auto
  float shadowDistanceOverride = 0;                    // m; 0: none
  int shadowCascadeCountOverride = 0;                  // 1 to 4; 0: none
  float renderScaleOverride = 0;                       // 0: none
  bool logAppliedSettings = false;
  FIELDS(ssao, hdr, frameCap, msaa, mainLightShadows, shadowDistanceOverride, shadowCascadeCountOverride,
         renderScaleOverride, logAppliedSettings)
};

}  // namespace Doduva
