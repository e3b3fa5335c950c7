// How far one kind of advert is on its way: nothing planned, planned, loading, loaded. Failures wait ever longer.
#pragma once

#include <algorithm>

namespace Pelko::HyperCasual {

class AdLoadTimer {
 public:
  bool IsReady() const { return state_ == State::Ready; }
  bool IsLoading() const { return state_ == State::Loading; }
  bool IsQueued() const { return state_ == State::Scheduled || state_ == State::Loading; }

  void Schedule(float seconds) { state_ = State::Scheduled, seconds_ = seconds; }
  void ScheduleAtNextTick() { Schedule(0); }
  void SetIdle() { state_ = State::Idle; }
  void SetLoading() { state_ = State::Loading; }
  void SetReady() { state_ = State::Ready, failures_ = 0; }

  // Counts down; true when it is time to load.
  bool Tick(float deltaTime) {
    if (state_ != State::Scheduled) return false;
    seconds_ -= deltaTime;
    return seconds_ <= 0;
  }

  // Plans the next attempt: 2, 4, 8, 16, 32, then 64 s for every further failure in a row.
  void Fail() { ++failures_, Schedule(static_cast<float>(1 << std::min(failures_, 6))); }
  void ForgetFailures() { failures_ = 0; }
  int Failures() const { return failures_; }
  float SecondsLeft() const { return seconds_; }  // while it is planned

 private:
  enum class State : int { Idle, Scheduled, Loading, Ready } state_ = State::Idle;
  float seconds_ = 0;
  int failures_ = 0;
};

}  // namespace Pelko::HyperCasual
