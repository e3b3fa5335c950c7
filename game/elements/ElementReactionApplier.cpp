/*
 * Puts reaction components on people and sets them off. The Attach functions only prepare a
 * component with the context of its event; it begins when OnElementBindReaction is called, by
 * Strike for a bola or by the Ensure functions for a strike of the level. Components are reused,
 * so each preparation overwrites what the last one left, while the component itself remembers
 * which events it has had. EndFlights and EndAll take effects away again.
 */
#include "game/elements/ElementReactionApplier.h"

#include "engine/core/PerRun.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/IMouthJetBlocker.h"
#include "game/elements/electric/RagdollZapCollapse.h"
#include "game/elements/electric/RagdollZapLaunchSequence.h"
#include "game/elements/electric/RagdollZapReaction.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/fire/burning/BurnBounceSequence.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/elements/magnet/MagnetAttractor.h"
#include "game/elements/water/jet/RagdollWaterJetReaction.h"
#include "game/elements/wind/RagdollWindReaction.h"
#include "game/elements/wind/WindTornadoSequence.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/HazardPerceptionFeature.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/throw/targets/IRopedPerson.h"

namespace Doduva::Bola {

namespace {

// Counts downwards, so strikes of the level can't be mistaken for throws as long as shot ids
// aren't negative.
PerRun<int> nextFieldEventId{-1};

template <class Reaction>
Reaction* Attach(Component* target, bool single, int eventId) {
  if (!target) return nullptr;
  // An existing component is kept, and with it the record of events it has reacted to; a new one
  // would react to the same event again.
  auto& reaction = target->Owner().GetOrAdd<Reaction>();
  reaction.SetShotContext(single, eventId);
  return &reaction;
}

// Who has reacted to the event already, keeps what goes on from it.
template <class Reaction>
Reaction* AlreadyIn(int eventId, const Component* target) {
  auto* present = target ? target->Owner().Get<Reaction>() : nullptr;
  // Having the component isn't enough: it may be there from an earlier event, or attached and not
  // yet set off.
  return present && present->HasReactedToEvent(eventId) ? present : nullptr;
}

template <class Reaction>
Reaction* React(Reaction& reaction, const ElementReactionApplier::Element& element, Vec3 point, int eventId) {
  reaction.OnElementBindReaction(element, point);
  // The reaction may decline, so harm is reported only once it has recorded the event.
  if (reaction.HasReactedToEvent(eventId)) Emotion::HazardPerceptionFeature::NotifyHarm(&reaction, point);
  return &reaction;
}

// Whom a rope has hit is that rope's; what else strikes him passes by.
bool IsCaught(const Component* target) {
  const auto* person = target ? target->Owner().Get<RagdollBindable>() : nullptr;
  // Things without a RagdollBindable are never caught, so they pass this test.
  return person && person->IsCaught();
}

}  // namespace

int ElementReactionApplier::ClaimFieldEventId() { return (*nextFieldEventId)--; }

// Chooses the components by element and leaves them waiting; whoever calls this directly must
// still tell the receivers. A magnet gets none here unless its element also convulses.
void ElementReactionApplier::AttachAll(Component& person, const BolaElementDefinition& element, const Bind& bind) {
  const BolaElementKind kind = element.kind;
  // Goes by the switch and not by the kind, so an element of another kind can convulse people too.
  if (element.zap.convulsionEnabled) AttachZap(&person, bind.single, bind.shotId);
  if (kind == BolaElementKind::Fire) AttachBurn(&person, bind.single, bind.shotId);
  // Fire prepares a jet as well, so a burning person carries both components.
  if (kind == BolaElementKind::Water || kind == BolaElementKind::Fire)
    AttachWaterJet(&person, bind.single, bind.shotId);
  if (kind == BolaElementKind::Wind) AttachWind(&person, bind.single, bind.shotId, bind.cluster);
  // The centre of the coil matters only with several people in it; somebody bound alone gets none.
  if (kind == BolaElementKind::Ice)
    AttachIce(&person, bind.single, bind.shotId, bind.single ? std::nullopt : bind.coilCenter);
}

// The element must not be null. Attaching comes first, so that the new components are already
// among the receivers told below. A target that is no IRopedPerson gets nothing attached, but its
// own receivers still hear of the strike.
void ElementReactionApplier::Strike(Component& target, const Element& element, Vec3 point, const Bind& bind) {
  if (dynamic_cast<IRopedPerson*>(&target)) AttachAll(target, *element, bind);
  for (IElementBindReceiver* receiver : target.Owner().GetAll<IElementBindReceiver>())
    receiver->OnElementBindReaction(element, point);
}

RagdollZapReaction* ElementReactionApplier::AttachZap(Component* target, bool single, int eventId) {
  return Attach<RagdollZapReaction>(target, single, eventId);
}

RagdollBurnReaction* ElementReactionApplier::AttachBurn(Component* target, bool single, int eventId) {
  auto* burn = Attach<RagdollBurnReaction>(target, single, eventId);
  // Clears what an earlier EnsureBurn may have left on the same component; EnsureBurn sets it
  // again after this.
  if (burn) burn->SetExternalIgnition(false);
  return burn;
}

RagdollWaterJetReaction* ElementReactionApplier::AttachWaterJet(Component* target, bool single, int eventId) {
  const auto* blocker = target ? target->Owner().Get<IMouthJetBlocker>() : nullptr;
  // With a blocked mouth no component is added, and one that is already there keeps its old
  // context.
  return blocker && blocker->BlocksMouthJet() ? nullptr : Attach<RagdollWaterJetReaction>(target, single, eventId);
}

RagdollIceFreezeReaction* ElementReactionApplier::AttachIce(Component* target, bool single, int eventId,
                                                            std::optional<Vec3> clusterCenter) {
  auto* ice = Attach<RagdollIceFreezeReaction>(target, single, eventId);
  // Also set when there is no centre, so that one from an earlier throw doesn't linger.
  if (ice) ice->SetClusterCenter(clusterCenter);
  return ice;
}

RagdollWindReaction* ElementReactionApplier::AttachWind(Component* target, bool single, int eventId,
                                                        BindCluster* pendingCluster) {
  auto* wind = Attach<RagdollWindReaction>(target, single, eventId);
  // Somebody bound alone gets null even if a bundle was passed, which also clears the one from
  // before.
  if (wind) wind->pendingCluster = single ? nullptr : pendingCluster;
  return wind;
}

RagdollZapReaction* ElementReactionApplier::EnsureZap(Component* target, const Element& element, Vec3 point,
                                                      bool single, int eventId) {
  if (!element || !element->zap.convulsionEnabled || IsCaught(target)) return nullptr;
  // Returns before AttachZap, which would overwrite the context of a reaction that is already
  // running.
  if (auto* present = AlreadyIn<RagdollZapReaction>(eventId, target)) return present;
  auto* zap = AttachZap(target, single, eventId);
  return zap ? React(*zap, element, point, eventId) : nullptr;
}

RagdollBurnReaction* ElementReactionApplier::EnsureBurn(Component* target, const Element& element, Vec3 point,
                                                        bool single, int eventId, bool lethalOnExtinguish) {
  if (!element || element->kind != BolaElementKind::Fire || IsCaught(target)) return nullptr;
  if (auto* present = AlreadyIn<RagdollBurnReaction>(eventId, target)) return present;
  auto* burn = AttachBurn(target, single, eventId);
  if (!burn) return nullptr;
  // Both settings have to stand between AttachBurn, which has just reset the first, and React,
  // which sets the fire going.
  burn->SetExternalIgnition(true);
  burn->SetLethalOnExtinguish(lethalOnExtinguish);
  return React(*burn, element, point, eventId);
}

RagdollWindReaction* ElementReactionApplier::EnsureWind(Component* target, const Element& element, Vec3 point,
                                                        bool single, int eventId) {
  if (!element || element->kind != BolaElementKind::Wind || IsCaught(target)) return nullptr;
  auto* wind = AttachWind(target, single, eventId);
  // Calls the reaction directly, without looking for an earlier one and without reporting harm, so
  // a repeated event reaches the component again.
  if (wind) wind->OnElementBindReaction(element, point);
  return wind;
}

bool ElementReactionApplier::EnsureZapCollapse(Component* target, const Element& element, Vec3 point, int eventId,
                                               float downSeconds, bool collapsePreservedGaits, float stunSeconds,
                                               float footKickSpeed, bool relaxMuscles, Vec3 lean) {
  // Leaves before anything is attached, so false for one of these reasons means that the person is
  // unchanged.
  if (!element || !target || IsCaught(target)) return false;
  // The result isn't needed: the collapse is tried even if the element has no convulsion, or if
  // this event has already caused one. The same id goes to both, which ties them to one strike.
  EnsureZap(target, element, point, false, eventId);
  const float stun = RagdollZapCollapse::ResolveStunSeconds(stunSeconds, element->zap.convulsionDuration);
  const float down = RagdollZapCollapse::ResolveDownSeconds(downSeconds, element->zap.zapCollapseDownSeconds);
  return target->Owner().GetOrAdd<RagdollZapCollapse>().Begin(stun, down, eventId, collapsePreservedGaits,
                                                              footKickSpeed, relaxMuscles, lean);
}

// Ends the sequences for everybody in the bundle, since they may sit on the bundle or on any of
// its people and not on the person asked about. Without a bundle only the person is searched.
void ElementReactionApplier::EndFlights(Component& person) {
  std::vector<const SceneObject*> all{&person.Owner()};
  if (const auto* bundle = BindClusterRegistry::TryGetBoundCluster(person.Owner().Get<IBindable>())) {
    all.push_back(&bundle->Owner());
    for (const RagdollBindable* one : bundle->People()) all.push_back(&one->Owner());
  }
  // Everybody is collected before anything is destroyed, so the walk through the bundle's people
  // is over by then.
  for (const SceneObject* one : all) {
    DestroyNow(one->Get<RagdollZapLaunchSequence>());
    DestroyNow(one->Get<BurnBounceSequence>());
    DestroyNow(one->Get<WindTornadoSequence>());
  }
}

// Flights end for the whole bundle, but the reactions only for this person; the others in it go on
// burning or convulsing.
void ElementReactionApplier::EndAll(Component& person) {
  EndFlights(person);
  const SceneObject& them = person.Owner();
  // All four are looked up before the first is destroyed.
  for (Component* effect :
       std::initializer_list<Component*>{them.Get<RagdollZapReaction>(), them.Get<RagdollWaterJetReaction>(),
                                         them.Get<RagdollBurnReaction>(), them.Get<RagdollWindReaction>()})
    DestroyNow(effect);
  auto* target = them.Get<RagdollBindable>();
  if (!target) return;
  // Nothing here records which magnet holds the person, so every one in the level is told to let
  // go.
  for (const auto& magnet : InLevel::All<MagnetAttractor>(person)) magnet->LetGo(*target);
}

}  // namespace Doduva::Bola
