// Whether a level's clear waits for somebody who still spouts. JetClearNoWaitA: it doesn't. JetClearNoWaitB: nor that,
// and the jet runs dry with the clear.
#pragma once

#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Doduva::Bola {

class JetClearNoWait : public ExclusiveKeys<LevelFeatureKeys::JetClearNoWaitA, LevelFeatureKeys::JetClearNoWaitB> {
 public:
  static constexpr float FoldTailSeconds = 0.4f;  // that it takes to run dry

  static bool GateOpen(bool jetting, FeatureArm arm) { return !jetting || arm != FeatureArm::None; }
  static bool ShouldFold(FeatureArm arm, bool jetting, bool levelCompleted) {
    return arm == FeatureArm::B && jetting && levelCompleted;
  }
};

}  // namespace Doduva::Bola
