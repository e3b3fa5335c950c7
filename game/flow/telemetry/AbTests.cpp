/*
 * Finds out which level table and which effect variants the player gets. The constructor makes
 * lists of arms from the table names and picks the one to draw from, OnCreateEntries registers the
 * tests with their values, and FetchAssigned then copies the drawn values into members. The
 * entries must be registered before anything is fetched: a test whose entry isn't found is logged
 * as an error and falls back on a default.
 */
#include "game/flow/telemetry/AbTests.h"

#include <algorithm>

#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "game/levels/LevelTable.h"
#include "game/services/analytics/AbTestValueList.h"

namespace Doduva {

using Pelko::HyperCasual::AbTestEntry;
using Pelko::HyperCasual::AbTestValueList;

namespace {
constexpr const char* RealtimeTrackArm = "rtrack";  // a player who was never drawn keeps leaning

// Serves the log lines only; a missing value shows as an empty text.
std::string RawValue(const AbTestValueList& values, const AbTestEntry& entry) {
  return values.GetTestGroupRawValue(entry.index).value_or("");
}
}  // namespace

AbTests::AbTests(const Tables& activeTables, const Tables& legacyTables, bool isReturningUser)
    : isReturningUser_(isReturningUser),
      activeArms_(BuildArms(activeTables, "activeTables", false)),
      legacyArms_(BuildArms(legacyTables, "legacyTables", true)) {
  // An update player draws from the legacy arms only if there are some. The active list is never
  // empty, thanks to the fallback in BuildArms, so assignArms_ has a first element in both cases,
  // and FetchLevelTableArm relies on that.
  const bool drawsLegacy = isReturningUser && !legacyArms_.empty();
  assignArms_ = drawsLegacy ? legacyArms_ : activeArms_;
  if (drawsLegacy)
    Log::Info(
        fmt::format("[AbTests] アプデ客と判定。抽選プールを退役側に切り替える [{}]", fmt::join(legacyArms_, ", ")));
  else if (isReturningUser)
    Log::Info("[AbTests] アプデ客と判定したが legacyLevelTables が空。現役プールから抽選する");
}

// An arm is the asset's name without its prefix, so "LT_abc" becomes "abc". A table that is null,
// lacks the prefix, has nothing after it or repeats an arm is logged and left out, and the others
// still count. The order of the tables is kept, which matters because the first arm is the default
// in FetchLevelTableArm.
std::vector<std::string> AbTests::BuildArms(const Tables& tables, std::string_view fieldName, bool allowEmpty) {
  std::vector<std::string> arms;
  for (std::size_t i = 0; i < tables.size(); ++i) {
    if (!tables[i]) {
      Log::Error(fmt::format("[AbTests] {}[{}] が null。候補から除外する", fieldName, i));
      continue;
    }
    const std::string& name = tables[i]->name;
    if (!name.starts_with(AssetPrefix)) {
      Log::Error(
          fmt::format("[AbTests] {} は \"LT_\" で始まらないため候補にできない。アセットをリネームすること", name));
      continue;
    }
    std::string arm = name.substr(AssetPrefix.size());
    if (arm.empty())
      Log::Error(fmt::format("[AbTests] {} は接頭辞のみで名前が空。リネームすること", name));
    else if (std::find(arms.begin(), arms.end(), arm) != arms.end())
      Log::Error(fmt::format("[AbTests] 候補 \"{}\" が重複している（{}[{}]）。除外する", arm, fieldName, i));
    else
      arms.push_back(std::move(arm));
  }
  // An empty legacy list is a valid result and sends update players to the active arms. An empty
  // active list would leave nothing to draw from, so it gets the fallback arm.
  if (!arms.empty() || allowEmpty) return arms;
  Log::Error(
      "[AbTests] 有効な LevelTable が無い。候補を \"cpi\" 一本にフォールバックする。GameManager の abLevelTables を設定すること");
  return {std::string(FallbackArm)};
}

// The names must be the same as those the Fetch methods pass to Entry; a differing one is reported
// there as not registered.
void AbTests::OnCreateEntries() {
  Set<TestGroups>("LT", assignArms_);
  // This test and the two below it have a single value each, so there is nothing to split: whoever
  // is drawn gets that value.
  Set<TestGroups>("DrawFxGate", {"0"});
  Set<TestGroups>("DCAM", {RealtimeTrackArm});
  Set<TestGroups>("WrapFx", {"0"});
}

void AbTests::FetchAssigned(const AbTestValueList& values) {
  FetchLevelTableArm(values);
  FetchDrawFxGate(values);
  FetchDrawCameraFxArm(values);
  FetchWrapFxV2(values);
}

void AbTests::FetchLevelTableArm(const AbTestValueList& values) {
  const AbTestEntry* entry = Entry("LT");
  if (!entry) {
    // Without an entry the first arm of the chosen list is used for everybody who draws from that
    // list.
    levelTableArm_ = assignArms_.front();
    Log::Error(fmt::format("[AbTests] entry \"LT\" が未登録。A/Bテストは無効。振り分け先を先頭の \"{}\" に固定する",
                           levelTableArm_));
    return;
  }
  // A player without a value gets the first arm as well, but this is logged as a normal result,
  // with an empty raw value.
  levelTableArm_ = values.GetTestGroupStringValue(*entry).value_or(assignArms_.front());
  Log::Info(fmt::format("[AbTests] LevelTable arm = {} (raw={}, returningUser={}, active=[{}], legacy=[{}])",
                        levelTableArm_, RawValue(values, *entry), ToText(isReturningUser_),
                        fmt::join(activeArms_, ", "), fmt::join(legacyArms_, ", ")));
}

// For the effects, players from before a test keep what they had.

void AbTests::FetchDrawFxGate(const AbTestValueList& values) {
  // Cleared first, so that both early returns leave it empty, and empty means that the config's
  // ratio decides.
  drawFxGatePercent_.reset();
  const AbTestEntry* entry = Entry("DrawFxGate");
  if (!entry) {
    Log::Error("[AbTests] entry \"DrawFxGate\" が未登録。距離ゲートは BolaConfig.drawFxArmMinDragRatio の値で動く");
    return;
  }
  if (!values.HasTestGroupValue(*entry)) {
    Log::Info(
        "[AbTests] DrawFxGate 未割り当て（A/B導入前からの既存ユーザー）。距離ゲートは BolaConfig.drawFxArmMinDragRatio に従う");
    return;
  }
  // A drawn "0" is a value of its own, 0 percent, and not the same as empty, which would leave the
  // gate to the config.
  drawFxGatePercent_ = values.GetTestGroupIntNullableValue(*entry);
  Log::Info(fmt::format("[AbTests] DrawFxGate = {}% of screen height (raw={})",
                        drawFxGatePercent_ ? std::to_string(*drawFxGatePercent_) : "", RawValue(values, *entry)));
}

void AbTests::FetchDrawCameraFxArm(const AbTestValueList& values) {
  // Set before the checks, so Lean stands for a missing entry, for a player who was never drawn
  // and for a value other than the one compared below.
  drawCameraFxArm_ = DrawCameraFxMode::Lean;
  const AbTestEntry* entry = Entry("DCAM");
  if (!entry) {
    Log::Error("[AbTests] entry \"DCAM\" が未登録。Draw中のカメラ反応は従来の lean で動く");
    return;
  }
  if (!values.HasTestGroupValue(*entry)) {
    Log::Info("[AbTests] DCAM 未割り当て（DCAM 導入前からの客）。インストール時点の lean を維持する");
    return;
  }
  // Compares with the constant that OnCreateEntries registers, so a new name for the arm needs
  // changing in one place only.
  if (values.GetTestGroupStringValue(*entry) == RealtimeTrackArm) drawCameraFxArm_ = DrawCameraFxMode::RealtimeTrack;
  Log::Info(
      fmt::format("[AbTests] DrawCameraFx arm = {} (raw={})", ToText(drawCameraFxArm_), RawValue(values, *entry)));
}

void AbTests::FetchWrapFxV2(const AbTestValueList& values) {
  // Three states: empty leaves the choice to the config, while true and false override it.
  wrapFxV2Arm_.reset();
  const AbTestEntry* entry = Entry("WrapFx");
  if (!entry) {
    Log::Error("[AbTests] entry \"WrapFx\" が未登録。巻きつき改善は BolaConfig.wrapFxV2 の値で動く");
    return;
  }
  if (!values.HasTestGroupValue(*entry)) {
    Log::Info(
        "[AbTests] WrapFx 未割り当て（WrapFx 導入前からの既存ユーザー）。巻きつき改善は BolaConfig.wrapFxV2 に従う");
    return;
  }
  // Only 1 switches the effect on. The registered "0" gives false, and so does a value that yields
  // no number; neither falls back on the config, since the member is now set.
  wrapFxV2Arm_ = values.GetTestGroupIntNullableValue(*entry) == 1;
  Log::Info(fmt::format("[AbTests] WrapFx = {} (raw={})", ToText(*wrapFxV2Arm_), RawValue(values, *entry)));
}

}  // namespace Doduva
