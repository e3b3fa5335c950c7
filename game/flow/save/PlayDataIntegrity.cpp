/*
 * Signs the record by writing chosen fields into one line of text and taking its HMAC-SHA256.
 * Verify builds the same text again from the loaded record, so a changed label, order or number
 * format makes signatures already stored fail.
 */
#include "game/flow/save/PlayDataIntegrity.h"

#include <tuple>

#include "engine/services/Services.h"
#include "game/elements/ammo/BolaAmmoMath.h"
#include "game/flow/save/PlayData.h"

namespace Doduva {

using Bola::BolaAmmoMath;

std::string PlayDataIntegrity::BuildPayload(const PlayData& data) {
  std::vector<BolaAmmoEntry> ammo = data.bolaAmmo;
  // Sorts a copy, so the order of the entries in the record doesn't matter: kind 2 with 5 and kind
  // 1 with 3 give "ammo=1:3,2:5" either way round.
  std::sort(ammo.begin(), ammo.end(),
            [](const auto& a, const auto& b) { return std::tie(a.kind, a.count) < std::tie(b.kind, b.count); });
  std::vector<std::string> shots;
  for (const BolaAmmoEntry& entry : ammo) shots.push_back(fmt::format("{}:{}", entry.kind, entry.count));

  return fmt::format(
      "v={}|lv={}|throw={}|tint={}|bind={}|unl={}|seq={}|sv={}|spent={}|unlk={}|unlm={}|refill={}|ammo={}",
      data.dataVersion, data.levelIndex, data.bolaThrowCount, data.nextRareTintThrow, data.totalBindCount,
      data.bolaAmmoUnlimited ? 1 : 0, data.saveSeq, data.sigVersion, data.spentBindCount,
      BolaAmmoMath::ToKindMask(data.unlockedElementKinds), BolaAmmoMath::ToKindMask(data.unlimitedElementKinds),
      data.bolaAmmoRewardCount, fmt::join(shots, ","));
}

// The text includes saveSeq and sigVersion, so both must have their final values before this is
// called.
std::string PlayDataIntegrity::Sign(const PlayData& data, const std::string& key) {
  return Crypto::HmacSha256(key, BuildPayload(data));
}

PlayDataSigVerdict PlayDataIntegrity::Verify(const PlayData& data, const std::string& key) {
  // Without a key or a signature there is nothing to compare, which is told apart from a signature
  // that is wrong.
  if (key.empty() || data.sigVersion == 0) return PlayDataSigVerdict::Unverifiable;
  return Crypto::SameInFixedTime(data.sig, Sign(data, key)) ? PlayDataSigVerdict::Ok : PlayDataSigVerdict::Mismatch;
}

}  // namespace Doduva
