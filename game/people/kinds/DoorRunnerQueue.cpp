/*
 * Holds back the runners behind the first until he is bound or drops out, then lets them go at
 * fixed intervals. Both events clear first_, which OnFrame takes as the signal to set the clock.
 */
#include "game/people/kinds/DoorRunnerQueue.h"

#include "engine/core/Time.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Levels {

using ActiveRagdoll::RagdollWalker;

COMPONENT(DoorRunnerQueue);

namespace {
Bola::RagdollBindable* PersonOf(const Ref<RagdollWalker>& walker) {
  return walker ? walker->Owner().Get<Bola::RagdollBindable>() : nullptr;
}
}  // namespace

void DoorRunnerQueue::OnStart() {
  // From 1, as released_ also begins there: the first is never held.
  for (std::size_t i = 1; i < runners.size(); ++i)
    if (auto* waiting = PersonOf(runners[i])) waiting->Hold(*this, Bola::BodyHold::Hidden());
  if (runners.empty()) return;
  first_ = PersonOf(runners.front());
  if (!first_) return;
  for (auto* isOut : {&first_->BoundEvent(), &first_->DroppedOutEvent}) isOut->Add(this, [this] { first_ = nullptr; });
}

void DoorRunnerQueue::OnFrame() {
  if (released_ >= runners.size()) return SetEnabled(false);
  // Also taken if the first place has no person, so the others don't wait forever.
  if (nextAt_ < 0 && !first_) nextAt_ = Time::Now() + releaseDelay;
  // Caught at 10 s, they go at 10.2, 10.5 and 10.8 s; a long frame releases several at once.
  for (; nextAt_ >= 0 && released_ < runners.size() && Time::Now() >= nextAt_; nextAt_ += burstInterval) {
    const auto& runner = runners[released_++];
    if (auto* person = PersonOf(runner)) person->LetGo(*this);
    if (runner) runner->SetLocomotion(nullptr, ActiveRagdoll::Gait::Run);
  }
}

}  // namespace Doduva::Levels
