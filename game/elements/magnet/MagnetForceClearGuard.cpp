#include "game/elements/magnet/MagnetForceClearGuard.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(MagnetForceClearGuard);

void MagnetForceClearGuard::Arm(float seconds) {
  if (seconds > 0 && !std::exchange(armed_, true)) Start(ClearAfter(seconds));
}

bool MagnetForceClearGuard::DoesAnybodyHide() const {
  std::vector<RagdollBindable*> people;
  FindAll(people);
  return std::ranges::any_of(people, [this](const RagdollBindable* person) {
    if (!person->IsWrapHidden() || person->IsBound() || !person->Owner().IsBelow(Owner())) return false;
    const auto* game = Owner().InChildren<BolaGameController>();
    return BolaGameController::CountsForClear(*person) && !(game && game->IsForfeited(person));
  });
}

Routine MagnetForceClearGuard::ClearAfter(float seconds) {
  for (float left = seconds; left > 0; left = DoesAnybodyHide() ? seconds : left - Time::Delta()) co_await NextFrame();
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
