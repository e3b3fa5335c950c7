/*
 * Collects the people below it once at the start, then compares hips and head at intervals and has
 * KnockDown calm those who lean too far.
 */
#include "game/levels/clear/FallenBoundRelaxer.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(FallenBoundRelaxer);  // waits for a level where who has fallen shall lie still

FallenBoundRelaxer::FallenBoundRelaxer() = default;
FallenBoundRelaxer::~FallenBoundRelaxer() = default;

void FallenBoundRelaxer::OnStart() {
  for (auto* person : Owner().AllInChildren<Bola::RagdollBindable>(Search::IncludeInactive))
    struggling_.push_back(person);
}

void FallenBoundRelaxer::OnPhysicsStep() {
  if (fallenUpDot <= 0 || Time::Now() < nextScan_) return;
  nextScan_ = Time::Now() + scanInterval;
  for (auto& person : struggling_) {
    const Rigidbody *hips = KnockDown::HipsOf(person.get()), *head = KnockDown::HeadOf(person.get());
    // At 0.7 that is a lean of about 46° from upright. Somebody without hips or head is passed
    // over.
    if (!hips || !head || !KnockDown::IsTilted(hips->Position(), head->Position(), fallenUpDot)) continue;
    // Whoever can't be calmed yet stays in the list and is tried again at the next scan.
    if (!KnockDown::CalmBound(person.get())) continue;
    person = nullptr;
    ++relaxedCount_;
  }
}

}  // namespace Doduva
