#include "game/gimmicks/StunSchedule.h"

#include "engine/core/Time.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

using ActiveRagdoll::RagdollWalker;

bool StunSchedule::ShouldStun(const RagdollWalker* walker) { return walker && !walker->PreserveIdleMotion(); }

void StunSchedule::Stun(RagdollWalker* walker, float seconds) {
  if (!ShouldStun(walker)) return;
  walker->Hold(owner_);
  until_[walker] = Time::Now() + seconds;
}

void StunSchedule::Step() {
  std::erase_if(until_, [&](const auto& held) {
    if (held.first && Time::Now() < held.second) return false;
    if (held.first) held.first->LetGo(owner_);
    return true;
  });
}

void StunSchedule::End() {
  for (const auto& [walker, until] : until_)
    if (walker) walker->LetGo(owner_);
  until_.clear();
}

}  // namespace Doduva
