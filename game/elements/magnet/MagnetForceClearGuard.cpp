#include "game/elements/magnet/MagnetForceClearGuard.h"

#include "engine/core/Log.h"
#include "game/levels/Level.h"

namespace Doduva::Bola {

COMPONENT(MagnetForceClearGuard);

void MagnetForceClearGuard::Arm(float seconds) {
  if (seconds > 0 && !std::exchange(armed_, true)) After(seconds, [this, seconds] { Clear(seconds); });
}

void MagnetForceClearGuard::Clear(float seconds) {
  auto* level = Owner().Get<Level>();
  if (!level || !level->IsPlaying()) return;
  forcedClear_ = true;
  Log::Info(fmt::format("[MagnetForceClearGuard] 磁力の発動から{:.0f}秒経過。詰み防止で ForceComplete する", seconds));
  level->ForceComplete();
}

}  // namespace Doduva::Bola
