// The moment in which a rope begins to wind round somebody passes slowly.
#include "engine/core/PerRun.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/view/aiming/TimeFxController.h"

namespace Doduva::Bola {

namespace {

PerRun<float> lastTime{-999};  // real seconds

// Many bolas at once would keep the game in slow motion.
void SlowDown(BolaView& bola) {
  const BolaConfig& config = *bola.Config();
  if (!config.wrapSlowEnabled) return;
  if (bola.IsRapidFire() && !BolaView::PassSharedCooldown(*lastTime, config.rapidFireWrapSlowMinInterval)) return;
  TimeFxController::Instance().TriggerTimedSlow(config.wrapSlowScale, config.wrapSlowDuration,
                                                config.wrapSlowRampInTime, config.wrapSlowRampOutTime);
}

const AfterFirstScene install([] { BolaView::Hit->Add(&SlowDown); });

}  // namespace

}  // namespace Doduva::Bola
