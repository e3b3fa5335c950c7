/*
 * Forces a level to complete after a countdown that waits while somebody can still be bound. Arm
 * starts ClearAfter once; each frame near the end it asks IsAnybodyLeft, which goes through the
 * targets and leaves the question of reach to IsWithinReach. The level's state is looked at again
 * after each wait, since it may have ended by then.
 */
#include "game/elements/magnet/MagnetForceClearGuard.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/OffscreenForfeitMath.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/targets/WrapTargetGate.h"

namespace Doduva::Bola {

COMPONENT(MagnetForceClearGuard);

namespace {
// Whoever is drawn to the magnet, or lies where it has dropped him, isn't.
bool IsWithinReach(IBindable& target) {
  const auto* person = dynamic_cast<const RagdollBindable*>(&target);
  // Asked before the gate, so somebody hidden counts even where the gate would refuse him.
  if (person && person->IsWrapHidden()) return true;
  if (!WrapTargetGate::Accepts(target) || (person && (person->IsCaught() || !person->May().stands))) return false;
  const Camera* camera = Camera::Main();
  return !camera || OffscreenForfeitMath::IsOnScreen(camera->WorldToViewport(target.GetHitLine().Middle()), 0);
}
}  // namespace

void MagnetForceClearGuard::Arm(float seconds) {
  // The time is tested first, so a call with 0 leaves armed_ false and a later one can still start
  // the countdown.
  if (seconds > 0 && !std::exchange(armed_, true)) Start(ClearAfter(seconds));
}

bool MagnetForceClearGuard::IsAnybodyLeft(const Targets& targets) const {
  const auto* game = Owner().InChildren<BolaGameController>();
  return std::ranges::any_of(targets, [&](const Ref<IBindable>& target) {
    if (!target || target->IsBound() || !dynamic_cast<Component&>(*target).Owner().IsActiveInScene()) return false;
    return BolaGameController::CountsForClear(*target) && !(game && game->IsForfeited(target.get())) &&
           IsWithinReach(*target);
  });
}

Routine MagnetForceClearGuard::ClearAfter(float seconds) {
  constexpr float atLeast = 2;  // s that whoever was left has to get there
  // Gathered once, so whoever joins the level later doesn't hold up the countdown.
  const Targets targets = InLevel::All<IBindable>(*this);
  for (float left = seconds; left > 0; left -= Time::Delta()) {
    // While somebody is left, the countdown is set back to 2 s whenever it falls below that. Once
    // nobody is, about 2 s remain before the clear.
    if (left < atLeast && IsAnybodyLeft(targets)) left = atLeast;
    co_await NextFrame();
  }
  auto* level = Owner().Get<Level>();
  if (!level || !level->IsPlaying()) co_return;
  co_await BolaGameController::WaitForCompleteGates(*this);
  const auto* controller = Owner().InChildren<BolaGameController>();
  // The level may have been won during the wait for the gates.
  if (!level->IsPlaying() || (controller && controller->IsCompleting())) co_return;  // won, and ends by itself
  forcedClear_ = true;
  Log::Info(fmt::format("[MagnetForceClearGuard] 磁力の発動から{:.0f}秒経過。詰み防止で ForceComplete する", seconds));
  level->ForceComplete();
}

}  // namespace Doduva::Bola
