// Keeps phones cool: the few settings that cost most are cut at the boot, as RenderBudgetConfig says.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Doduva {

class RenderBudgetConfig;

class RenderBudget {
 public:
  static std::shared_ptr<RenderBudgetConfig> Config();  // null when there is none

  static void ApplyBootSwitches();  // may be repeated
  static void RestoreAll();         // as it was before the first time, but for the camera's HDR

  // What a style wishes, unless the budget forces it on or off.
  static bool ResolveSsao(bool fromStyle);
  static bool ResolveHdr(bool fromStyle);
};

}  // namespace Doduva
