#include "game/gimmicks/gym/TreadmillPowerLoad.h"

#include "game/gimmicks/power/GeneratorDevice.h"
#include "game/levels/InLevel.h"

namespace Doduva {

COMPONENT(TreadmillPowerLoad);

std::vector<Ref<TreadmillRunner>> TreadmillPowerLoad::Runners() const {
  return runners.empty() ? InLevel::All<TreadmillRunner>(*this) : runners;
}

void TreadmillPowerLoad::OnPower(int stage) {
  if (stage <= stage_) return;
  stage_ = stage;
  const float speed = GeneratorDevice::ValueForStage(stageSpeedScale, stage, 1);
  for (const auto& belt : belts.empty() ? InLevel::All<TreadmillBelt>(*this) : belts)
    if (belt) belt->SetPowerScale(speed);
  if (launchAllStage > 0 && stage >= launchAllStage) After(launchAllDelay, [this] { LaunchAllRunners(); });
}

int TreadmillPowerLoad::LaunchAllRunners() {
  if (std::exchange(launchedAll_, true)) return 0;
  int launched = 0;
  for (const auto& runner : Runners())
    if (runner && runner->IsActiveAndEnabled()) launched += runner->LaunchNow() ? 1 : 0;
  return launched;
}

}  // namespace Doduva
