#include "game/elements/magnet/MagnetForceClearGuard.h"

#include "engine/core/Log.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"

namespace Doduva::Bola {

COMPONENT(MagnetForceClearGuard);

void MagnetForceClearGuard::Arm(float seconds) {
  if (seconds > 0 && !std::exchange(armed_, true)) Start(ClearAfter(seconds));
}

Routine MagnetForceClearGuard::ClearAfter(float seconds) {
  co_await Seconds(seconds);
  auto* level = Owner().Get<Level>();
  if (!level || !level->IsPlaying()) co_return;
  co_await BolaGameController::WaitForCompleteGates(*this);
  const auto* controller = Owner().InChildren<BolaGameController>();
  if (!level->IsPlaying() || (controller && controller->IsCompleting())) co_return;  // won, and ends by itself
  forcedClear_ = true;
  Log::Info(fmt::format("[MagnetForceClearGuard] 磁力の発動から{:.0f}秒経過。詰み防止で ForceComplete する", seconds));
  level->ForceComplete();
}

}  // namespace Doduva::Bola
