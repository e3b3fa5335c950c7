/*
 * Brings a person who has been bound into the giant's mouth: he waits, flies, shrinks and is
 * swallowed, with phase_ telling how far he is. Waiting and flying run in physics steps, shrinking
 * in frames. Of a bundle, one flying member pushes all, and on arrival everybody in it shrinks
 * together. Ice stops him before or during the flight and makes him inedible. The face is told
 * when he comes, when he no longer does, and when he is swallowed.
 */
#include "game/animals/eater/MouthSucker.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/animals/eater/IEatManReactiveFace.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/head/RagdollHeadFood.h"
#include "game/people/shape/PersonShape.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

COMPONENT(MouthSucker);

using Bola::BindCluster;
using Bola::RagdollBindable;

namespace {
const SceneObject* ObjectOf(const Ref<Bola::IClusterBindMember>& member) {
  // The interface knows nothing of components, so this casts across; the result is null for a
  // member that isn't one.
  const auto* component = dynamic_cast<const Component*>(member.get());
  return component ? &component->Owner() : nullptr;
}

// Beside the face, or above it.
template <class Face>
Face* OfTheSame(const Ref<IEatManFace>& eater) {
  const auto* component = dynamic_cast<const Component*>(eater.get());
  return component ? component->Owner().InParents<Face>() : nullptr;
}
}  // namespace

void MouthSucker::OnCreate() {
  person_ = Owner().Get<RagdollBindable>();
  if (!person_)
    return Log::Error("[MouthSucker] " + Owner().Name() + ": RagdollBindable が無く拘束を検知できない", this);
  if (!Owner().Get<ActiveRagdoll::ActiveRagdollController>())
    Log::Error("[MouthSucker] " + Owner().Name() + ": ActiveRagdollController が無く飛ばせない", this);
  person_->BoundEvent().Add(this, [this](Bola::IBindable&) {
    // From here on there is no way back. In other phases a new binding starts the wait afresh,
    // even in flight or after he has been refused.
    if (phase_ == Phase::Shrinking || phase_ == Phase::Done) return;
    phase_ = Phase::Delaying;
    elapsed_ = 0;
  });
}

void MouthSucker::OnStart() {
  // An eater that has been set goes before the first one found in the level. With neither an eater
  // nor mouthFallback the error is only logged, and Mouth() takes a point 3 m above him.
  if (eatManBehaviour) return;
  const auto eaters = InLevel::All<IEatManFace>(*this);
  if (!eaters.empty())
    eatManBehaviour = eaters.front();
  else if (!mouthFallback)
    Log::Error("[MouthSucker] " + Owner().Name() + ": EatMan も mouthFallback も無く目標が定まらない", this);
}

void MouthSucker::OnDisable() {
  if (eatManBehaviour) eatManBehaviour->CancelIncoming(&Middle());
}

bool MouthSucker::IsGateOpen() const {
  // Somebody refused or already swallowed doesn't hold up the level's end.
  const bool isOnHisWay = phase_ == Phase::Delaying || phase_ == Phase::Flying || phase_ == Phase::Shrinking;
  if (!isOnHisWay || !blockLevelCompleteUntilSwallowed) return true;
  const auto* level = Owner().InParents<Level>(Search::IncludeInactive);
  return level && level->eatManClearOnBind;
}

void MouthSucker::OnElementBindReaction(const std::shared_ptr<Bola::BolaElementDefinition>& element, Vec3) {
  // Kept until BeSwallowed; a later element replaces an earlier one.
  if (element) boundElement_ = element->kind;
}

Vec3 MouthSucker::Mouth() const {
  constexpr float above = 3;  // m
  if (eatManBehaviour) return eatManBehaviour->MouthWorldPoint();
  return mouthFallback ? mouthFallback->Position() : Owner().Position() + Up * above;
}

// The face is told of this object both when he comes and when that is cancelled, so the two calls
// must go on using the same one.
SceneObject& MouthSucker::Middle() const {
  const Rigidbody* hips = GimmickRagdoll::HipsOf(person_.get());
  return hips ? hips->Owner() : Owner();
}

// ---- With whom he is tied up -----------------------------------------------------------------------------

BindCluster* MouthSucker::Bundle() const { return Bola::BindClusterRegistry::TryGetBoundCluster(person_.get()); }

// One person in ice is enough to make the whole bundle frozen.
bool MouthSucker::IsFrozen(const BindCluster* bundle) const {
  const auto isFrozen = [](const SceneObject* person) {
    return person && Bola::RagdollIceFreezeReaction::IsInIce(*person);
  };
  if (!bundle) return isFrozen(&Owner());
  return std::any_of(bundle->Members().begin(), bundle->Members().end(),
                     [&](const auto& member) { return isFrozen(ObjectOf(member)); });
}

// The first flying member in the bundle's order leads, so that the push isn't given several times
// over in one step. If A waits while B and C fly, B leads; once B no longer flies, C does.
bool MouthSucker::Leads(const BindCluster& bundle) const {
  for (const auto& member : bundle.Members()) {
    const SceneObject* person = ObjectOf(member);
    const auto* sucker = person ? person->Get<MouthSucker>() : nullptr;
    if (sucker && sucker->phase_ == Phase::Flying) return sucker == this;
  }
  return true;
}

// ---- Into the mouth --------------------------------------------------------------------------------------

void MouthSucker::OnPhysicsStep() {
  // Set to 0 at binding and again at take-off, so it measures first the wait and then the flight.
  elapsed_ += Time::Delta();
  if (phase_ == Phase::Delaying && elapsed_ >= suckDelay)
    TakeOff();
  else if (phase_ == Phase::Flying)
    Fly();
}

void MouthSucker::TakeOff() {
  const BindCluster* bundle = Bundle();
  const bool isTiedUp = bundle && bundle->HasPillar();
  elapsed_ = 0;
  // Must come before NotifyIncoming, or the mouth would expect somebody who doesn't come. With a
  // pillar, ice makes no difference: he is folded up where he is.
  if (IsFrozen(bundle) && !isTiedUp) return BeRefused();
  if (eatManBehaviour) eatManBehaviour->NotifyIncoming(&Middle());
  if (isTiedUp) {
    Log::Warning("[MouthSucker] " + Owner().Name() + ": 柱つき束のため吸い込めない。その場で畳む", this);
    return EnterMouth();
  }
  phase_ = Phase::Flying;
  Bola::ElementReactionApplier::EndFlights(*person_);
  GimmickRagdoll::Drop(person_.get());
  // Given back in Fly if ice stops him on his way.
  person_->Hold(*this, {.struggles = true, .drifts = false});
}

void MouthSucker::BeRefused() {
  phase_ = Phase::Inedible;
  if (auto* face = OfTheSame<IEatManRefusalFace>(eatManBehaviour)) face->NotifyInedible(&Owner());
}

void MouthSucker::Fly() {
  BindCluster* bundle = Bundle();
  // Asked before who leads, so that each flying member of a frozen bundle gives up by himself and
  // not the leader alone.
  if (IsFrozen(bundle)) {
    if (eatManBehaviour) eatManBehaviour->CancelIncoming(&Middle());
    person_->LetGo(*this);
    GimmickRagdoll::Drop(person_.get());
    return BeRefused();
  }
  if (bundle && !Leads(*bundle)) return;
  Bola::ElementReactionApplier::EndFlights(*person_);  // that a rope has brought which hit him on his way
  const Vec3 center = bundle ? bundle->TryGetBundleCenterOfMass().value_or(Owner().Position()) : Middle().Position();
  const Vec3 way = Mouth() - center;
  if (Length(way) <= mouthHitRadius) return EnterMouth();
  // Too long a flight ends as if he had arrived; otherwise somebody who is stuck could keep the
  // level's end waiting.
  if (elapsed_ >= maxFlightSeconds) {
    Log::Warning(fmt::format("[MouthSucker] {0}: {1:.1f}s 飛んでも口へ届かず保険で畳む（残り {2:.2f}m）",
                             Owner().Name(), maxFlightSeconds, Length(way)),
                 this);
    return EnterMouth();
  }
  const Vec3 velocity = bundle ? bundle->BundleAverageVelocity() : person_->shape.AverageVelocity();
  const float speed = maxSuckSpeed * (bundle ? clusterSpeedScale : 1);
  // A change of velocity for one step: towards the wanted velocity, but by no more than suckAccel
  // allows, and then gravity's share taken off. With a suckAccel of 20 and steps of 0.02 s that is
  // at most 0.4 m/s; a gravity of 9.81 downwards adds 0.196 upwards. It is added after the clamp,
  // so his weight uses up none of the limit.
  const Vec3 push =
      ClampLength(Normalize(way) * speed - velocity, suckAccel * Time::Delta()) - Physics::Gravity() * Time::Delta();
  if (bundle)
    bundle->ApplyBundleRigidStep(push, Zero);
  else
    person_->shape.AddMotion(push, Zero, Zero);
}

void MouthSucker::EnterMouth() {
  // The others come along whatever they were doing, even if still waiting; Shrink passes over
  // those who are already at it.
  for (const SceneObject* other : Morsel::LeaveBundle(*this))
    if (auto* sucker = other->Get<MouthSucker>()) sucker->Shrink();
  Shrink();
}

void MouthSucker::Shrink() {
  if (phase_ == Phase::Shrinking || phase_ == Phase::Done) return;
  phase_ = Phase::Shrinking;
  const float way = Distance(Mouth(), Middle().Position());
  // Whoever is far from the mouth takes longer, so that he isn't faster than maxSuckSpeed on
  // average: 12 m at 8 m/s take 1.5 s, even if shrinkSeconds is 0.3.
  morsel_.Begin(*this, Mouth(), std::max(shrinkSeconds, way / maxSuckSpeed), *this);
}

void MouthSucker::OnFrame() {
  if (phase_ != Phase::Shrinking) return;
  // The head moves meanwhile, so the goal is set anew before each step.
  morsel_.SetMouth(Mouth());
  if (morsel_.Step(Time::Delta())) BeSwallowed();
}

ActiveRagdoll::EatenReactionKind MouthSucker::EatenReaction() const {
  const auto* food = Owner().InChildren<ActiveRagdoll::RagdollHeadFood>(Search::IncludeInactive);
  // A negative index means that no food has been spawned, and must not reach Get.
  if (!food || !food->foodSet || food->SpawnedIndex() < 0) return ActiveRagdoll::EatenReactionKind::None;
  return food->foodSet->Get(food->SpawnedIndex())->eatenReaction;
}

void MouthSucker::BeSwallowed() {
  phase_ = Phase::Done;
  auto* taste = OfTheSame<IEatManReactiveFace>(eatManBehaviour);
  // The element goes first, and what he wore for a head counts only if the element does nothing to
  // the eater. Somebody bound by electricity with hot food for a head therefore gives a zap alone
  // where that reaction is on.
  if (taste && !taste->SwallowBoundElement(boundElement_)) taste->SwallowKind(EatenReaction());
  if (eatManBehaviour) eatManBehaviour->Swallow();
}

}  // namespace Doduva
