// What a generator's power does to treadmills: with each of its stages belts and runners are faster, and at the last
// one everybody is thrown off.
#pragma once

#include <vector>

#include "game/gimmicks/gym/TreadmillRunner.h"
#include "game/gimmicks/power/IPowerLoad.h"

namespace Doduva {

class TreadmillPowerLoad : public Component, public IPowerLoad {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<TreadmillBelt>> belts;                   // all of the level unless set
  std::vector<Ref<TreadmillRunner>> runners;               // likewise
  std::vector<float> stageSpeedScale{1.25f, 1.5f, 1.75f};  // from the first stage on
  int launchAllStage = 3;                                  // 0: whoever feeds it throws them off
  float launchAllDelay = 0.35f;                            // s from that stage
  FIELDS(belts, runners, stageSpeedScale, launchAllStage, launchAllDelay)

  int Stage() const override { return stage_; }
  void OnPower(int stage) override;
  int LaunchAllRunners();  // once; who is bound has flown already. Gives how many
  std::vector<Ref<TreadmillRunner>> Runners() const;

 private:
  float SpeedScale() const;

  int stage_ = 0;
  bool launchedAll_ = false;
};

}  // namespace Doduva
