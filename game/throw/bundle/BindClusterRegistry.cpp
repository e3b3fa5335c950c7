/*
 * Keeps two tables for the run, keyed by target: the set of those claimed, and the bundle in which
 * each bound one is. A bundle clears both records when it releases a member or is destroyed;
 * entries whose target or bundle has vanished are swept out at the next claim.
 */
#include "game/throw/bundle/BindClusterRegistry.h"

#include <unordered_map>
#include <unordered_set>

#include "engine/core/PerRun.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

namespace {

PerRun<std::unordered_set<Ref<IBindable>>> claimed;
PerRun<std::unordered_map<Ref<IBindable>, Ref<BindCluster>>> boundMembership;

// The const is cast away only because the keys are not const; the lookups don't change the target.
Ref<IBindable> KeyOf(const IBindable* target) { return const_cast<IBindable*>(target); }

// Those that went with their level.
void ForgetGone() {
  std::erase_if(*claimed, [](const Ref<IBindable>& target) { return !target; });
  std::erase_if(*boundMembership, [](const auto& entry) { return !entry.first || !entry.second; });
}

}  // namespace

void BindClusterRegistry::Claim(IBindable* target) {
  ForgetGone();
  if (target) claimed->insert(target);
}

bool BindClusterRegistry::IsClaimed(const IBindable* target) { return target && claimed->contains(KeyOf(target)); }

void BindClusterRegistry::Release(IBindable* target) {
  if (target) claimed->erase(target);
}

void BindClusterRegistry::RegisterBoundMember(IBindable* target, BindCluster* cluster) {
  if (target && cluster) boundMembership->insert_or_assign(target, cluster);
}

void BindClusterRegistry::UnregisterBoundMember(IBindable* target) {
  if (target) boundMembership->erase(target);
}

BindCluster* BindClusterRegistry::TryGetBoundCluster(const IBindable* target) {
  const auto entry = target ? boundMembership->find(KeyOf(target)) : boundMembership->end();
  // A bundle that is gone but not yet swept out also gives null here.
  return entry == boundMembership->end() ? nullptr : entry->second.get();
}

void BindClusterRegistry::ResetAll() {
  claimed->clear();
  boundMembership->clear();
}

}  // namespace Doduva::Bola
