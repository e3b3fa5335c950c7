/*
 * Joins three things: what is armed or lent for this run, the progress record that callers pass
 * in, and the rules of BolaAmmoMath. Debug mode and previews are mixed in by IsUnlocked and
 * ResolveUnlimited, and the rest asks these two, so a loan never has to be written into the lists
 * of what was bought. A throw is decided by PeekArmedElement, which changes nothing, and paid for
 * by TryConsume.
 */
#include "game/elements/ammo/BolaAmmoRuntime.h"

#include "engine/core/PerRun.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ammo/BolaAmmoMath.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/save/PlayDataMirror.h"
#include "game/throw/BolaConfig.h"

namespace Doduva::Bola {

namespace {
// The state that stays out of the record: nothing here is reached by Save.
struct Session {
  BolaElementKind armed = BolaElementKind::None;
  bool debugUnlimited = false;
  BolaAmmoMath::Kinds previewed;
};
PerRun<Session> session;
}  // namespace

// ---- Of the run --------------------------------------------------------------------------------------

BolaElementKind BolaAmmoRuntime::ArmedKind() { return session->armed; }
void BolaAmmoRuntime::SetArmedKind(BolaElementKind kind) { session->armed = kind; }
void BolaAmmoRuntime::Toggle(BolaElementKind kind) { SetArmedKind(kind == ArmedKind() ? BolaElementKind::None : kind); }
bool BolaAmmoRuntime::DebugUnlimitedAmmo() { return session->debugUnlimited; }
void BolaAmmoRuntime::SetDebugUnlimitedAmmo(bool on) { session->debugUnlimited = on; }
// Previews add up, one kind after another, until ClearPreviewGrant drops them all together.
void BolaAmmoRuntime::SetPreviewGrant(BolaElementKind kind) { BolaAmmoMath::AddKind(session->previewed, kind); }
void BolaAmmoRuntime::ClearPreviewGrant() { session->previewed.clear(); }
bool BolaAmmoRuntime::IsPreviewGranted(BolaElementKind kind) {
  return BolaAmmoMath::ContainsKind(session->previewed, kind);
}

// ---- What there is -----------------------------------------------------------------------------------

int BolaAmmoRuntime::GetCount(const PlayData& data, BolaElementKind kind) {
  return BolaAmmoMath::GetCount(data.bolaAmmo, kind);
}
int BolaAmmoRuntime::GetBalance(const PlayData& data) {
  return BolaAmmoMath::GetBalance(data.totalBindCount, data.spentBindCount);
}

bool BolaAmmoRuntime::IsUnlocked(const PlayData& data, BolaElementKind kind) {
  // Must come first: debug mode would otherwise report None as unlocked.
  if (kind == BolaElementKind::None) return false;
  return session->debugUnlimited || IsPreviewGranted(kind) || BolaAmmoMath::IsUnlocked(data.unlockedElementKinds, kind);
}

bool BolaAmmoRuntime::ResolveUnlimited(const PlayData& data, BolaElementKind kind) {
  // None isn't refused here; PeekArmedElement asks IsUnlocked first, and BolaAmmoMath::TryConsume
  // turns None away itself.
  return session->debugUnlimited || IsPreviewGranted(kind) || data.bolaAmmoUnlimited ||
         BolaAmmoMath::ContainsKind(data.unlimitedElementKinds, kind);
}

std::shared_ptr<BolaElementDefinition> BolaAmmoRuntime::FindDefinition(const Catalog& catalog, BolaElementKind kind) {
  if (kind == BolaElementKind::None) return nullptr;
  // Empty slots in the catalog are skipped, and of several elements of one kind the first is
  // taken.
  const auto found = std::find_if(catalog.begin(), catalog.end(),
                                  [&](const auto& element) { return element && element->kind == kind; });
  return found == catalog.end() ? nullptr : *found;
}

std::shared_ptr<BolaElementDefinition> BolaAmmoRuntime::PeekArmedElement(const BolaConfig& config,
                                                                         const PlayData& data) {
  const BolaElementKind kind = ArmedKind();
  // Both are needed: shots of a locked kind can't be thrown, nor can an unlocked kind with none
  // left. The armed kind isn't changed by that, so it fires again after a refill.
  const bool canFire = IsUnlocked(data, kind) && (ResolveUnlimited(data, kind) || GetCount(data, kind) > 0);
  return canFire ? FindDefinition(config.bolaElements, kind) : nullptr;
}

int BolaAmmoRuntime::ResolveRewardGrant(const BolaConfig& config, const PlayData& data) {
  return BolaAmmoMath::ResolveRewardGrant(config.bolaAmmoRewardGrant, data.bolaAmmoRewardCount);
}

// ---- What changes it ---------------------------------------------------------------------------------

void BolaAmmoRuntime::EnsureReady(const BolaConfig& config, PlayData& data) {
  // Doubles go first, so that the loop meets one entry a kind. It fills in only unlocked kinds
  // that have no entry.
  BolaAmmoMath::Sanitize(data.bolaAmmo, config.bolaAmmoMax);
  for (const auto& element : config.bolaElements)
    if (element && IsUnlocked(data, element->kind))
      BolaAmmoMath::EnsureInitial(data.bolaAmmo, element->kind, config.bolaAmmoInitial, config.bolaAmmoMax);
}

bool BolaAmmoRuntime::TryConsume(PlayData& data) {
  // Whether the kind is unlocked isn't asked here, only whether a shot is left or none is needed.
  return BolaAmmoMath::TryConsume(data.bolaAmmo, ArmedKind(), ResolveUnlimited(data, ArmedKind()));
}

int BolaAmmoRuntime::Grant(const BolaConfig& config, PlayData& data, BolaElementKind kind) {
  if (kind == BolaElementKind::None) return 0;
  // Worked out before the counter rises. With a base of 3 the first refill brings 3, the next 4,
  // then 5; the counter is shared by all kinds and rises even where the cap cuts the refill short.
  const int amount = ResolveRewardGrant(config, data);
  ++data.bolaAmmoRewardCount;
  return BolaAmmoMath::Grant(data.bolaAmmo, kind, amount, config.bolaAmmoMax);
}

bool BolaAmmoRuntime::TryPurchaseUnlock(const BolaConfig& config, PlayData& data,
                                        const BolaElementDefinition& element) {
  const BolaElementKind kind = element.kind;
  // All refusals come before the first change, so false means that the record is untouched.
  // Whatever is unlocked by debug mode or a preview costs nothing here either.
  if (kind == BolaElementKind::None || IsUnlocked(data, kind) ||
      !BolaAmmoMath::CanAfford(GetBalance(data), element.unlockCost))
    return false;
  // Binds are never taken from the total; only the spent count grows. With 500 earned and 120
  // spent, a price of 300 fits the balance of 380 and leaves 80.
  data.spentBindCount = BolaAmmoMath::Spend(data.spentBindCount, element.unlockCost);
  BolaAmmoMath::AddKind(data.unlockedElementKinds, kind);
  // Shots that the kind has from before are kept, within the cap.
  BolaAmmoMath::EnsureInitial(data.bolaAmmo, kind, config.bolaAmmoInitial, config.bolaAmmoMax);
  return true;
}

bool BolaAmmoRuntime::TryPurchaseUnlimited(PlayData& data, const BolaElementDefinition& element) {
  // It has to be unlocked first, and a price of 0 means not for sale, unlike unlockCost, where 0
  // is affordable to everybody.
  const bool isSold =
      element.unlimitedCost > 0 && IsUnlocked(data, element.kind) && !ResolveUnlimited(data, element.kind);
  if (!isSold || !BolaAmmoMath::CanAfford(GetBalance(data), element.unlimitedCost)) return false;
  data.spentBindCount = BolaAmmoMath::Spend(data.spentBindCount, element.unlimitedCost);
  BolaAmmoMath::AddKind(data.unlimitedElementKinds, element.kind);
  return true;
}

void BolaAmmoRuntime::EquipUnlimited(PlayData& data, BolaElementKind kind) {
  // Both lists are needed, as an unlimited kind that is locked can't be thrown. AddKind ignores
  // None and what is there already, so repeating it does no harm.
  BolaAmmoMath::AddKind(data.unlockedElementKinds, kind);
  BolaAmmoMath::AddKind(data.unlimitedElementKinds, kind);
}

void BolaAmmoRuntime::DebugRevokeAndSave(PlayData& data, bool includeUnlock) {
  data.unlimitedElementKinds.clear();
  data.bolaAmmoUnlimited = false;
  // With the entries gone, not merely at 0, the next EnsureReady hands out first shots again to
  // what is still unlocked.
  data.bolaAmmo.clear();
  data.bolaAmmoRewardCount = 0;
  if (includeUnlock) data.unlockedElementKinds.clear();
  PlayDataMirror::ClearPurchaseFlags(includeUnlock);
  data.Save();
  // Otherwise everything would go on counting as unlocked and unlimited. The armed kind is put
  // away only when the unlocks go, too.
  SetDebugUnlimitedAmmo(false);
  if (includeUnlock) Disarm();
}

}  // namespace Doduva::Bola
