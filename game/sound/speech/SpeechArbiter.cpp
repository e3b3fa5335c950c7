/*
 * Weighs each request by cooldown, priority and time. Decide merely reserves current_ or fills the
 * single waiting place; a line begins when TryPopDue hands it out, which happens once per
 * reservation. It ends through NotifyEnded or CancelSpeaker, or by the grace period when nobody
 * reports, and the waiting line may then move up.
 */
#include "game/sound/speech/SpeechArbiter.h"

#include <algorithm>

namespace Doduva {

int SpeechRequest::Priority() const {
  constexpr FaceUsageContext byWeight[] = {FaceUsageContext::Normal, FaceUsageContext::EmotionChanged,
                                           FaceUsageContext::Damage, FaceUsageContext::Binding,
                                           FaceUsageContext::Bound};
  // Goes from the heaviest down: a context with both Damage and Bound gives 4.
  for (int i = 4; i >= 0; --i)
    if (Shares(context, byWeight[i])) return i;
  return -1;
}

SpeechArbiter::SpeechArbiter(float queueWaitSeconds) : queueWaitSeconds_(std::max(queueWaitSeconds, 0.0f)) {}

SpeechDecision SpeechArbiter::Decide(const SpeechRequest& request, float now) {
  EndOverdue(now);
  const auto cooldown = cooldownUntil_.find({request.speakerId, request.context});
  // Comes before the priorities, so even a heavier line is refused while its speaker and context
  // cool down.
  if (cooldown != cooldownUntil_.end() && now < cooldown->second) return SpeechDecision::Reject;
  if (!current_) {
    Reserve(request, now);
    return SpeechDecision::Accept;
  }
  const int weight = request.Priority(), present = current_->request.Priority();
  if (weight > present) {
    queued_.reset();
    Reserve(request, now);
    return SpeechDecision::Interrupt;
  }
  // With a wait of 0.6 s and a line ending at 10.0, one of equal weight may queue from 9.4 on;
  // queued then, it expires at 10.25.
  if (weight < present || queued_ || current_->endAt - now > queueWaitSeconds_) return SpeechDecision::Reject;
  queued_ = request;
  queuedExpiresAt_ = now + queueWaitSeconds_ + GlobalCooldownSeconds;
  // Counts from the queueing, so that repeats are refused meanwhile; Reserve sets it anew from the
  // real start.
  CoolDown(request, now);
  return SpeechDecision::Queue;
}

std::optional<SpeechRequest> SpeechArbiter::TryPopDue(float now) {
  EndOverdue(now);
  PromoteQueued(now);
  if (!current_ || current_->started || now < current_->startAt) return std::nullopt;
  current_->started = true;
  // Taken from the moment the line is handed out, which may be later than startAt.
  globalUntil_ = now + GlobalCooldownSeconds;
  return current_->request;
}

void SpeechArbiter::NotifyEnded(float now) {
  current_.reset();
  PromoteQueued(now);
}

bool SpeechArbiter::CancelSpeaker(int speakerId, float now) {
  const bool isCurrent = current_ && current_->request.speakerId == speakerId,
             hadStarted = isCurrent && current_->started;
  if (isCurrent) current_.reset();
  if (queued_ && queued_->speakerId == speakerId) queued_.reset();
  PromoteQueued(now);
  return hadStarted;
}

// Cooldowns and the gap between beginnings outlast this.
void SpeechArbiter::Clear() {
  current_.reset();
  queued_.reset();
}

void SpeechArbiter::EndOverdue(float now) {
  if (current_ && current_->started && now >= current_->endAt + EndGraceSeconds) current_.reset();
}

void SpeechArbiter::Reserve(SpeechRequest request, float now) {
  const float start = std::max(now + std::max(request.startDelaySeconds, 0.0f), globalUntil_);
  // Must come before request is moved into the slot.
  CoolDown(request, start);
  const float end = start + std::max(request.durationSeconds, 0.0f);
  current_ = Slot{std::move(request), start, end};
}

void SpeechArbiter::CoolDown(const SpeechRequest& request, float from) {
  if (request.cooldownSeconds > 0)
    cooldownUntil_[{request.speakerId, request.context}] = from + request.cooldownSeconds;
}

void SpeechArbiter::PromoteQueued(float now) {
  // Expiry is checked first, so a stale line is dropped even when the place is free.
  if (queued_ && now > queuedExpiresAt_) queued_.reset();
  if (!queued_ || current_) return;
  Reserve(*std::exchange(queued_, std::nullopt), now);
}

}  // namespace Doduva
