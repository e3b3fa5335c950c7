// What both watchers of a level share: the targets that have to be bound, each with what is known of it.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/ForfeitTuning.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

// Holds the targets that count for the clear, each with a State that the derived watcher advances
// frame by frame. State needs a bool named forfeited, which IsInPlay reads and the derived
// watcher's step has to set, since DropOut only counts and notifies. Begin has to run before the
// controller or the tuning is used.
template <class State>  // says whether somebody is out already
class ForfeitWatcher : public Component {
 public:
  static constexpr bool Single = true;

  int WatchedCount() const { return static_cast<int>(watched_.size()); }
  int ForfeitedCount() const { return forfeitedCount_; }

 protected:
  struct Watched {
    Ref<IBindable> target;
    State state;
  };

  void Begin(BolaGameController& controller, std::shared_ptr<const ForfeitTuning> tuning,
             const std::vector<Ref<IBindable>>& targets) {
    controller_ = &controller;
    // Default values stand in for a missing tuning, so after Begin the pointer isn't null.
    tuning_ = tuning ? std::move(tuning) : std::make_shared<ForfeitTuning>();
    forfeitedCount_ = 0;
    watched_.clear();
    for (const auto& target : targets)
      if (target && BolaGameController::CountsForClear(*target)) watched_.push_back({target, {}});
  }
  void DropOut(const Watched& watched, std::string_view reason) {
    ++forfeitedCount_;
    controller_->NotifyForfeit(watched.target.get(), reason);
  }
  static bool IsInPlay(const Watched& watched) {
    // The target is tested before it is asked, as the reference may be empty by now.
    return !watched.state.forfeited && watched.target && !watched.target->IsBound();
  }
  // The cast throws std::bad_cast for a target that isn't a Component.
  static SceneObject& ObjectOf(const Watched& watched) { return dynamic_cast<Component&>(*watched.target).Owner(); }
  // Includes those who are out already, whose times stand still; 0 for an empty list.
  float Longest(float State::*seconds) const {
    float longest = 0;
    for (const Watched& watched : watched_) longest = std::max(longest, watched.state.*seconds);
    return longest;
  }

  Ref<BolaGameController> controller_;
  std::shared_ptr<const ForfeitTuning> tuning_;
  std::vector<Watched> watched_;

 private:
  int forfeitedCount_ = 0;
};

}  // namespace Doduva::Bola
