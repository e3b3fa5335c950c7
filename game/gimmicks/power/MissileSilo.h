// Missiles under the floor that a generator feeds. With its first stage they rise through their hatches, each later one
// fires the next of them, and the level goes on until what flies has burst.
#pragma once

#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/gimmicks/power/CableSurge.h"
#include "game/gimmicks/power/IPowerLoad.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/things/explosive/FireworkRocket.h"

namespace Doduva {

class SiloHatch;

class MissileSilo : public Component, public IPowerLoad, public Bola::ILevelCompleteGate {
 public:
  std::vector<Ref<Bola::FireworkRocket>> missiles;  // in the order in which they rise and fly; below their hatches
  float hiddenDepth = 2.2f;                         // m under its place, where each waits
  float riseDuration = 1.2f;                        // s
  float riseStagger = 0.15f;                        // s from one to the next
  Ref<SceneObject> dustFxPrefab;                    // at the foot of one that rises
  float dustFxScale = 1;
  float gateTimeout = 5;  // s that the level waits for one that doesn't burst
  Ref<CableSurge> surge;  // to each of them in turn: they rise and fly when it arrives
  FIELDS(missiles, hiddenDepth, riseDuration, riseStagger, dustFxPrefab, dustFxScale, gateTimeout, surge)

  int Stage() const override { return stage_; }
  void OnPower(int stage) override;
  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return gateTimeout; }

  bool IsLive(int missile) const { return states_[missile] != State::Hidden; }  // has risen
  int LaunchedCount() const;

  void OnCreate() override;
  void OnDestroy() override;

 private:
  enum class State { Hidden, Live, Flying, Gone };

  void SetLive(Bola::FireworkRocket& missile, bool live) const;
  SiloHatch* HatchOf(int missile) const;
  float Reaches(int missile) const;  // s from when power is sent
  Routine Raise(int index, float delay);
  Routine LaunchNext();
  int NextLive() const;  // −1: none
  float LongestWait() const;

  std::vector<State> states_;
  int stage_ = 0;
};

}  // namespace Doduva
