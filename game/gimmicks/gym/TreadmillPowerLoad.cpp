/*
 * Raises the power scale of the belts as the stage rises, and at a set stage throws the runners
 * off, once. Runners aren't told of the speed here: they listen to their belt's PowerScaleChanged.
 */
#include "game/gimmicks/gym/TreadmillPowerLoad.h"

#include "engine/core/Log.h"
#include "game/gimmicks/power/GeneratorDevice.h"
#include "game/levels/InLevel.h"

namespace Doduva {

COMPONENT(TreadmillPowerLoad);

std::vector<Ref<TreadmillRunner>> TreadmillPowerLoad::Runners() const {
  return runners.empty() ? InLevel::All<TreadmillRunner>(*this) : runners;
}

float TreadmillPowerLoad::SpeedScale() const {
  return stage_ > 0 ? GeneratorDevice::ValueForStage(stageSpeedScale, stage_, 1) : 1;
}

void TreadmillPowerLoad::OnPower(int stage) {
  // Stages only rise; the same or a lower one changes nothing.
  if (stage <= stage_) return;
  stage_ = stage;
  for (const auto& belt : belts.empty() ? InLevel::All<TreadmillBelt>(*this) : belts)
    if (belt) belt->SetPowerScale(SpeedScale());
  if (launchAllStage > 0 && stage >= launchAllStage) After(launchAllDelay, [this] { LaunchAllRunners(); });
}

int TreadmillPowerLoad::LaunchAllRunners() {
  // Spent by the first call even if nobody could be launched, so a second one gives 0.
  if (std::exchange(launchedAll_, true)) return 0;
  int launched = 0;
  const std::vector<Ref<TreadmillRunner>> all = Runners();
  for (const auto& runner : all)
    if (runner && runner->IsActiveAndEnabled()) launched += runner->LaunchNow() ? 1 : 0;
  Log::Info(fmt::format("[TreadmillPowerLoad] {}: 一斉吹っ飛ばし 段={} 係数={:.2f} 飛ばした={}/{}", Owner().Name(),
                        stage_, SpeedScale(), launched, all.size()),
            this);
  return launched;
}

}  // namespace Doduva
