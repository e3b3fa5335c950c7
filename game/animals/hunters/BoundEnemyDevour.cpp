/*
 * Shrinks a bound person into a mouth. The first start takes phase_ from Idle to Shrinking,
 * OnFrame then feeds the passing time to morsel_, and the step that finishes sets Done. Whoever
 * gets BeginDevour also starts the others of his bundle and passes new mouth points on to them,
 * while they shrink by their own frames.
 */
#include "game/animals/hunters/BoundEnemyDevour.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

COMPONENT(BoundEnemyDevour);

void BoundEnemyDevour::OnCreate() {
  if (!Owner().Get<Bola::IBindable>())
    Log::Error("[BoundEnemyDevour] " + Owner().Name() + ": IBindable が無く紐を畳めない", this);
  else if (Owner().Get<Bola::RagdollBindable>() && !Owner().Get<ActiveRagdoll::ActiveRagdollController>())
    Log::Error("[BoundEnemyDevour] " + Owner().Name() + ": ActiveRagdollController が無く凍結できない", this);
}

void BoundEnemyDevour::BeginDevour(Vec3 mouthWorldPoint, float seconds) {
  if (IsDevourStarted()) return;
  const auto* bundle = Bola::BindClusterRegistry::TryGetBoundCluster(Owner().Get<Bola::IBindable>());
  if (bundle && bundle->HasPillar())
    Log::Warning("[BoundEnemyDevour] " + Owner().Name() + ": 柱つき束のため単独で畳む", this);
  for (const SceneObject* other : Morsel::LeaveBundle(*this)) {
    auto* eaten = other->Get<BoundEnemyDevour>();
    // Those skipped here don't enter bundle_, so they get no mouth points from him.
    if (!eaten || eaten->IsDevourStarted()) continue;
    eaten->MarkDevouredByDriver(mouthWorldPoint, seconds);
    bundle_.push_back(eaten);
  }
  MarkDevouredByDriver(mouthWorldPoint, seconds);
}

void BoundEnemyDevour::MarkDevouredByDriver(Vec3 mouthWorldPoint, float seconds) {
  if (IsDevourStarted()) return;
  phase_ = Phase::Shrinking;
  morsel_.Begin(*this, mouthWorldPoint, seconds > 0 ? seconds : defaultShrinkSeconds, *this);
  Advance(0);
}

// Goes one level deep: those started through MarkDevouredByDriver have an empty bundle_, as
// BeginDevour returns early for them.
void BoundEnemyDevour::UpdateDevourPoint(Vec3 mouthWorldPoint) {
  morsel_.SetMouth(mouthWorldPoint);
  for (const Ref<BoundEnemyDevour>& other : bundle_)
    if (other) other->UpdateDevourPoint(mouthWorldPoint);
}

void BoundEnemyDevour::OnFrame() {
  if (phase_ == Phase::Shrinking) Advance(Time::Delta());
}

void BoundEnemyDevour::Advance(float dt) {
  if (morsel_.Step(dt)) phase_ = Phase::Done;
}

}  // namespace Doduva
