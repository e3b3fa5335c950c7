/*
 * Keeps the main numbers of the progress record in the preferences. Write mostly raises counts and
 * adds bits instead of copying, so writing an older record doesn't lower them. Read returns
 * everything at once, and the clearing methods are the way to get a raised value down again.
 */
#include "game/flow/save/PlayDataMirror.h"

#include <initializer_list>
#include <stdexcept>

#include "engine/services/Services.h"
#include "game/elements/ammo/BolaAmmoMath.h"
#include "game/flow/save/PlayData.h"

namespace Doduva {

using Bola::BolaAmmoMath;

namespace {
constexpr const char *KeyHas = "tn_pd_has", *KeyLevelIndex = "tn_pd_level", *KeyTotalBind = "tn_pd_bind",
                     *KeySaveSeq = "tn_pd_seq", *KeyUnlimited = "tn_pd_unl", *KeySpentBind = "tn_pd_spent",
                     *KeyUnlockedMask = "tn_pd_unlk", *KeyUnlimitedMask = "tn_pd_unlm",
                     *KeyRewardCount = "tn_pd_refill";

// With 120 stored, 90 leaves 120 and 130 makes it 130.
void Raise(const char* key, int value) { Preferences::SetInt(key, std::max(Preferences::GetInt(key), value)); }
// Stored bits stay: 0101 with 0011 added becomes 0111.
void AddBits(const char* key, int bits) { Preferences::SetInt(key, Preferences::GetInt(key) | bits); }

void Forget(std::initializer_list<const char*> keys) {
  for (const char* key : keys) Preferences::Delete(key);
  Preferences::Save();
}
}  // namespace

void PlayDataMirror::Write(const PlayData& data) {
  Preferences::SetInt(KeyHas, 1);
  // The level is copied as it is, so unlike the counts it can go back with the record.
  Preferences::SetInt(KeyLevelIndex, data.levelIndex);
  Raise(KeyTotalBind, data.totalBindCount);
  Raise(KeySaveSeq, data.saveSeq);
  // Only a true flag is written; a record without it leaves an earlier 1 standing.
  if (data.bolaAmmoUnlimited) Preferences::SetInt(KeyUnlimited, 1);
  Raise(KeySpentBind, data.spentBindCount);
  AddBits(KeyUnlockedMask, BolaAmmoMath::ToKindMask(data.unlockedElementKinds));
  AddBits(KeyUnlimitedMask, BolaAmmoMath::ToKindMask(data.unlimitedElementKinds));
  Raise(KeyRewardCount, data.bolaAmmoRewardCount);
  // One save covers all the values set above, so a failure shows only here, after they have been
  // changed in the preferences.
  if (!Preferences::Save()) throw std::runtime_error("the mirror of the progress record can't be saved");
}

PlayDataMirrorState PlayDataMirror::Read() {
  using Preferences::GetInt;
  // Filled by position, so the order must follow the fields of PlayDataMirrorState. Most are plain
  // ints, and two of them swapped would still compile.
  return {GetInt(KeyHas) != 0,     GetInt(KeyLevelIndex),     GetInt(KeyTotalBind),
          GetInt(KeySaveSeq),      GetInt(KeyUnlimited) != 0, GetInt(KeySpentBind),
          GetInt(KeyUnlockedMask), GetInt(KeyUnlimitedMask),  GetInt(KeyRewardCount)};
}

void PlayDataMirror::Clear() {
  // A key added to Write belongs in this list too, or its value outlives the record and is raised
  // further by the next one.
  Forget({KeyHas, KeyLevelIndex, KeyTotalBind, KeySaveSeq, KeyUnlimited, KeySpentBind, KeyUnlockedMask,
          KeyUnlimitedMask, KeyRewardCount});
}

void PlayDataMirror::ClearPurchaseFlags(bool includeUnlocked) {
  Forget({KeyUnlimited, KeyUnlimitedMask, KeyRewardCount});
  // The unlocked kinds go only on request; otherwise they stay while the unlimited ones and the
  // refill count are forgotten.
  if (includeUnlocked) Forget({KeyUnlockedMask});
}

void PlayDataMirror::ClearEconomyHighWater() { Forget({KeyTotalBind, KeySpentBind}); }

}  // namespace Doduva
