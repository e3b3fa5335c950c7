/*
 * Keeps the count of binds that the player has earned, in the play data. A bind raises the total
 * when play data exists, the level counts toward progress and no Scope lives. The developer calls
 * change the same total and save at once, whereas NotifyBind doesn't save.
 */
#include "game/elements/ammo/BolaProgress.h"

#include <algorithm>
#include <cstdint>

#include "engine/core/PerRun.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/save/PlayDataMirror.h"
#include "game/levels/Level.h"

namespace Doduva::Bola {

namespace {
PerRun<int> suspended;  // scopes that live
}

BolaProgress::Scope::Scope() { ++*suspended; }
// Scopes may nest, so they are counted. The floor of zero keeps a surplus end from cancelling out
// a scope that starts later.
BolaProgress::Scope::~Scope() { *suspended = std::max(*suspended - 1, 0); }
bool BolaProgress::IsSuspended() { return *suspended > 0; }

void BolaProgress::NotifyBind(const Level* level) {
  PlayData* data = Main::PlayData();
  if (data && level && level->countsTowardProgress && !IsSuspended()) ++data->totalBindCount;
}

// ---- For developers ------------------------------------------------------------------------------------

int BolaProgress::AddClamped(int current, int amount) {
  // Added in 64 bits, since two large ints could overflow. A total already beyond the cap isn't
  // cut down to it: 1,500,000,000 plus 5 stays as it was, while 3 minus 5 gives 0.
  const std::int64_t sum = std::int64_t{current} + amount;
  if (sum > MaxDebugCurrency) return std::max(current, MaxDebugCurrency);
  return static_cast<int>(std::max<std::int64_t>(sum, 0));
}

int BolaProgress::GrantDebugCurrency(int amount) {
  PlayData* data = Main::PlayData();
  if (!data) return 0;
  data->totalBindCount = AddClamped(data->totalBindCount, amount);
  data->Save();
  return BolaAmmoRuntime::GetBalance(*data);
}

void BolaProgress::ResetEconomy(PlayData& data) {
  data.spentBindCount = data.totalBindCount = 0;
  PlayDataMirror::ClearEconomyHighWater();
  data.Save();
}

}  // namespace Doduva::Bola
