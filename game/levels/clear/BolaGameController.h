// Counts the level's targets as they are bound or drop out of play, and clears the level when enough are.
//
// Gimmicks that put somebody out of reach for good report it with NotifyForfeit.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/flow/telemetry/PlayTelemetry.h"
#include "game/levels/clear/ForfeitReasonLog.h"

namespace Doduva {
class Level;
}

namespace Doduva::Bola {

class BolaConfig;
class BolaLauncher;
class IBindable;

class BolaGameController : public Component, public IPlayCounts {
 public:
  std::shared_ptr<BolaConfig> config;
  Ref<BolaLauncher> launcher;  // the one beside it unless set
  FIELDS(config, launcher)

  // False for pillars that only hold a rope, and for targets that say that they aren't needed.
  static bool CountsForClear(const IBindable& target);

  // A target that can't be bound any more counts as done. Ignored when it is null, bound, not needed or out already.
  void NotifyForfeit(IBindable* target, std::string_view reason);  // one of ForfeitReasons
  bool IsForfeited(const IBindable* target) const;

  int BoundCount() const override { return boundCount_; }
  int RequiredCount() const override { return static_cast<int>(needed_.size()); }
  int ForfeitCount() const override { return forfeitCount_; }
  std::vector<std::string> ForfeitReasonList() const override { return forfeitReasons_.Reasons(); }
  bool IsCompleting() const { return completing_; }
  // Sequences that are still playing out may hold the level of whoever asks, those that began during play, too.
  static Routine WaitForCompleteGates(const Component& asking);

  BolaGameController();
  ~BolaGameController() override;
  void OnStart() override;

 private:
  void GatherTargets();
  void WatchForDropOuts();
  void HandleTargetBound(IBindable& target);
  void TryComplete();
  Routine CompleteAfterDelay();

  Ref<Level> level_;
  std::vector<Ref<IBindable>> targets_;
  std::unordered_set<Ref<IBindable>> needed_;  // those that count among the targets
  int boundCount_ = 0;
  int forfeitCount_ = 0;  // out and not bound
  bool completing_ = false;
  std::unordered_set<Ref<IBindable>> forfeited_;
  ForfeitReasonLog forfeitReasons_;
};

}  // namespace Doduva::Bola
