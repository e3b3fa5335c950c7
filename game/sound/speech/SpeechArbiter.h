// Lets one voice at a time be heard in a level: it refuses lines, lets them wait for each other, and cuts off lesser
// ones. All times are s of one clock, that of the caller.
#pragma once

#include <limits>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include "game/Names.h"
#include "game/people/face/choice/FaceUsageContext.h"

namespace Doduva {

struct SpeechRequest {
  int speakerId = 0;
  FaceUsageContext context = FaceUsageContext::None;
  std::string lineId;
  std::string detail;         // of the situation
  float durationSeconds = 0;  // as far as is known
  float cooldownSeconds = 0;
  float startDelaySeconds = 0;

  int Priority() const;  // 0 to 4 by the gravest part of its context; −1: none
};

enum class SpeechDecision : int { Reject = 0, Accept = 1, Interrupt = 2, Queue = 3 };

class SpeechArbiter {
 public:
  static constexpr float GlobalCooldownSeconds = 0.25f;   // between the beginnings of two lines
  static constexpr float DefaultQueueWaitSeconds = 0.6f;  // that a line waits for one of equal weight
  static constexpr float EndGraceSeconds = 1;             // after which a line that nobody ended is over

  explicit SpeechArbiter(float queueWaitSeconds = DefaultQueueWaitSeconds);

  SpeechDecision Decide(const SpeechRequest& request, float now);
  std::optional<SpeechRequest> TryPopDue(
      float now);               // the line that begins now; ask after every decision and in every frame
  void NotifyEnded(float now);  // the line that was heard
  bool CancelSpeaker(int speakerId, float now);  // true when its line had begun
  void Clear();

  bool IsBusy() const { return current_.has_value(); }

 private:
  struct Slot {
    SpeechRequest request;
    float startAt = 0, endAt = 0;
    bool started = false;
  };
  using Key = std::pair<int, FaceUsageContext>;

  void EndOverdue(float now);
  void Reserve(SpeechRequest request, float now);
  void CoolDown(const SpeechRequest& request, float from);
  void PromoteQueued(float now);

  float queueWaitSeconds_;
  std::optional<Slot> current_;
  std::optional<SpeechRequest> queued_;
  float queuedExpiresAt_ = 0;
  float globalUntil_ = -std::numeric_limits<float>::infinity();  // no line begins earlier
  std::map<Key, float> cooldownUntil_;                           // of a speaker in a situation
};

}  // namespace Doduva
