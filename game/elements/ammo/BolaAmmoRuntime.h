// The player's special bolas: which kind is armed, how many shots are left, and what may be bought. The shots and
// everything bought stand in the progress record; whoever changes it here saves it.
#pragma once

#include <memory>
#include <vector>

#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva {
class PlayData;
}

namespace Doduva::Bola {

class BolaConfig;
class BolaElementDefinition;

class BolaAmmoRuntime {
 public:
  using Catalog = std::vector<std::shared_ptr<BolaElementDefinition>>;

  // ---- Of the run, never saved
  static BolaElementKind ArmedKind();  // for the next throws; it stays so when its shots run out
  static void SetArmedKind(BolaElementKind kind);
  static void Toggle(BolaElementKind kind);  // puts it away when it is armed already
  static void Disarm() { SetArmedKind(BolaElementKind::None); }
  static bool DebugUnlimitedAmmo();  // for developers: everything is unlocked and unlimited
  static void SetDebugUnlimitedAmmo(bool on);
  static void SetPreviewGrant(BolaElementKind kind);  // the same for one kind, while its offer is only looked at
  static void ClearPreviewGrant();
  static bool IsPreviewGranted(BolaElementKind kind);

  // ---- What there is
  static int GetCount(const PlayData& data, BolaElementKind kind);
  static int GetBalance(const PlayData& data);  // of the currency that binds earn
  static bool IsUnlocked(const PlayData& data, BolaElementKind kind);
  static bool ResolveUnlimited(const PlayData& data, BolaElementKind kind);
  static std::shared_ptr<BolaElementDefinition> FindDefinition(const Catalog& catalog, BolaElementKind kind);
  static std::shared_ptr<BolaElementDefinition> PeekArmedElement(const BolaConfig& config,
                                                                 const PlayData& data);  // null: a plain throw
  static int ResolveRewardGrant(const BolaConfig& config, const PlayData& data);         // shots of the next refill

  // ---- What changes it
  static void EnsureReady(const BolaConfig& config,
                          PlayData& data);  // first shots for what is new; repairs what was tampered with
  static bool TryConsume(PlayData& data);   // a shot of the armed kind; false: none left
  static int Grant(const BolaConfig& config, PlayData& data,
                   BolaElementKind kind);  // a refill; the shots that there are then
  static bool TryPurchaseUnlock(const BolaConfig& config, PlayData& data, const BolaElementDefinition& element);
  static bool TryPurchaseUnlimited(PlayData& data, const BolaElementDefinition& element);
  static void EquipUnlimited(PlayData& data, BolaElementKind kind);  // for good, as a present

  // For developers: takes back what was bought, also from the mirror of the record. What it cost stays spent.
  static void DebugRevokeAndSave(PlayData& data, bool includeUnlock);
};

}  // namespace Doduva::Bola
