/*
 * Holds walkers in the owner's name, each until a time of his own, and lets them go when Step
 * finds it past or End is called. Shock tries a collapse first and holds only whom that leaves
 * upright.
 */
#include "game/gimmicks/StunSchedule.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

using ActiveRagdoll::RagdollWalker;

bool StunSchedule::ShouldStun(const RagdollWalker* walker) { return walker && !walker->PreserveIdleMotion(); }

void StunSchedule::Stun(RagdollWalker* walker, float seconds) {
  if (!ShouldStun(walker)) return;
  walker->Hold(owner_);
  // This replaces an earlier end, so a short stun after a long one also shortens the hold.
  until_[walker] = Time::Now() + seconds;
}

bool StunSchedule::CanShock(const Bola::RagdollBindable& person) {
  return person.Owner().IsActiveInScene() && !person.IsBound() && !person.IsCaught();
}

bool StunSchedule::Shock(Bola::RagdollBindable& person, const std::shared_ptr<Bola::BolaElementDefinition>& element,
                         int eventId, float stunSeconds, float collapseSeconds) {
  if (Bola::ElementReactionApplier::EnsureZapCollapse(&person, element, person.GetHitLine().Middle(), eventId,
                                                      collapseSeconds))
    return true;
  // A person without a walker gives null here, which Stun turns away.
  Stun(person.Owner().Get<RagdollWalker>(), stunSeconds);
  return false;
}

void StunSchedule::Step() {
  std::erase_if(until_, [&](const auto& held) {
    // An empty key has nobody left to let go, so its entry is just dropped.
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
