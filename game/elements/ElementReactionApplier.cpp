#include "game/elements/ElementReactionApplier.h"

#include "engine/core/PerRun.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/IMouthJetBlocker.h"
#include "game/elements/electric/RagdollZapCollapse.h"
#include "game/elements/electric/RagdollZapReaction.h"
#include "game/elements/fire/RagdollBurnReaction.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/elements/water/RagdollWaterJetReaction.h"
#include "game/elements/wind/RagdollWindReaction.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

namespace {

PerRun<int> nextFieldEventId{-1};

template <class Reaction>
Reaction* Attach(Component* target, bool single, int eventId) {
  if (!target) return nullptr;
  auto& reaction = target->Owner().GetOrAdd<Reaction>();
  reaction.SetShotContext(single, eventId);
  return &reaction;
}

}  // namespace

int ElementReactionApplier::ClaimFieldEventId() { return (*nextFieldEventId)--; }

RagdollZapReaction* ElementReactionApplier::AttachZap(Component* target, bool single, int eventId) {
  return Attach<RagdollZapReaction>(target, single, eventId);
}

RagdollBurnReaction* ElementReactionApplier::AttachBurn(Component* target, bool single, int eventId) {
  auto* burn = Attach<RagdollBurnReaction>(target, single, eventId);
  if (burn) burn->SetExternalIgnition(false);
  return burn;
}

RagdollWaterJetReaction* ElementReactionApplier::AttachWaterJet(Component* target, bool single, int eventId) {
  const auto* blocker = target ? target->Owner().Get<IMouthJetBlocker>() : nullptr;
  return blocker && blocker->BlocksMouthJet() ? nullptr : Attach<RagdollWaterJetReaction>(target, single, eventId);
}

RagdollIceFreezeReaction* ElementReactionApplier::AttachIce(Component* target, bool single, int eventId, std::optional<Vec3> clusterCenter) {
  auto* ice = Attach<RagdollIceFreezeReaction>(target, single, eventId);
  if (ice && clusterCenter) ice->SetClusterCenter(*clusterCenter);
  return ice;
}

RagdollWindReaction* ElementReactionApplier::AttachWind(Component* target, bool single, int eventId, BindCluster* pendingCluster) {
  auto* wind = Attach<RagdollWindReaction>(target, single, eventId);
  if (wind) wind->pendingCluster = single ? nullptr : pendingCluster;
  return wind;
}

RagdollZapReaction* ElementReactionApplier::EnsureZap(Component* target, const Element& element, Vec3 point, bool single, int eventId) {
  if (!element) return nullptr;
  auto* zap = AttachZap(target, single, eventId);
  if (zap) zap->OnElementBindReaction(element, point);
  return zap;
}

RagdollBurnReaction* ElementReactionApplier::EnsureBurn(Component* target, const Element& element, Vec3 point, bool single, int eventId,
                                                        bool lethalOnExtinguish) {
  if (!element) return nullptr;
  auto* burn = AttachBurn(target, single, eventId);
  if (!burn) return nullptr;
  burn->SetExternalIgnition(true);
  burn->SetLethalOnExtinguish(lethalOnExtinguish);
  burn->OnElementBindReaction(element, point);
  return burn;
}

RagdollWindReaction* ElementReactionApplier::EnsureWind(Component* target, const Element& element, Vec3 point, bool single, int eventId) {
  if (!element) return nullptr;
  auto* wind = AttachWind(target, single, eventId);
  if (wind) wind->OnElementBindReaction(element, point);
  return wind;
}

bool ElementReactionApplier::EnsureZapCollapse(Component* target, const Element& element, Vec3 point, int eventId, float downSeconds,
                                               bool collapsePreservedGaits, float stunSeconds, float footKickSpeed, bool relaxMuscles,
                                               Vec3 lean) {
  if (!element || !target) return false;
  EnsureZap(target, element, point, false, eventId);
  const float stun = RagdollZapCollapse::ResolveStunSeconds(stunSeconds, element->convulsionDuration);
  const float down = RagdollZapCollapse::ResolveDownSeconds(downSeconds, element->zapCollapseDownSeconds);
  return target->Owner().GetOrAdd<RagdollZapCollapse>().Begin(stun, down, eventId, collapsePreservedGaits, footKickSpeed, relaxMuscles, lean);
}

}  // namespace Doduva::Bola
