/*
 * Checks a loaded table, finds level templates by index and copies the table's settings onto an
 * instantiated level. A running index serves two purposes: wrapped, it picks the level; divided by
 * the level count, it tells the pass through the table, which decides whether ammo and shooting
 * range are open. Normal levels take every switch, the keys and the overrides, while the range
 * level takes a smaller set.
 */
#include "game/levels/LevelTable.h"

#include "engine/core/Alike.h"
#include "engine/core/JsonFields.h"
#include "engine/core/Log.h"
#include "game/RoundList.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Doduva {

ASSET(LevelTable);

void LevelTable::OnLoaded() {
  for (const std::string& key : levelFeatureKeys)
    if (!LevelFeatureKeys::IsKnown(key)) TellProblem(LevelFeatureKeys::WhyNone(key));
  std::vector<std::string> levels;
  // Keeps what follows the last slash: "Levels/Level_010_Ranch" becomes "Level_010_Ranch". Without
  // a slash, rfind gives npos, and adding 1 wraps to 0, which keeps the whole path.
  for (const LevelMetaData& one : levelMetaDataList) levels.push_back(one.loadPath.substr(one.loadPath.rfind('/') + 1));
  for (const LevelGrantOverride& one : levelGrantOverrides)
    if (const std::string name = Level::TemplateName(one.levelName); !std::ranges::count(levels, name))
      TellProblem(fmt::format("levelGrantOverrides: there is no level {}{}", name, ButAlike(name, levels)));
}

std::shared_ptr<LevelTable> LevelTable::Load(std::string_view tableName) {
  const std::string path = fmt::format("LevelTables/{}", tableName);
  auto table = Assets::Load<LevelTable>(path);
  if (!table) Log::Warning(path + "が存在しません");
  return table;
}

int LevelTable::WrapIndex(int levelIndex) const {
  const int count = Count();
  // An empty table has no valid index, so callers must check for emptiness themselves, as
  // LoadPrefab does, before using the 0.
  return count == 0 ? 0 : RoundIndex(levelIndex, count);
}

SceneObject* LevelTable::LoadPrefab(int levelIndex) const {
  if (levelMetaDataList.empty()) return nullptr;
  const std::string& path = levelMetaDataList[static_cast<std::size_t>(WrapIndex(levelIndex))].loadPath;
  SceneObject* level = path.empty() ? nullptr : Assets::Template(path);
  if (!level) Log::Warning(path + "が存在しません");
  return level;
}

bool LevelTable::HasFeatureKey(std::string_view key) const { return Level::ContainsFeatureKey(levelFeatureKeys, key); }

int LevelTable::ResolveLoopCountFor(int levelIndex) const {
  // Also keeps an empty table from dividing by zero below. The largest int satisfies any unlock
  // loop.
  if (levelMetaDataList.empty() || levelIndex < 0 || levelIndex == AlwaysUnlockedLoopCount)
    return AlwaysUnlockedLoopCount;
  // With 12 levels, indices 0 to 11 give 0 and index 25 gives 2; a bolaShopUnlockLoop of 2 thus
  // opens from index 24 on.
  return levelIndex / Count();
}

void LevelTable::ApplyAbParamsTo(Level& level, int levelIndex) const {
  const bool isShopUnlocked = ResolveShopUnlocked(ResolveLoopCountFor(levelIndex), bolaShopUnlockLoop);
  level.emotionReactionsEnabled = emotionReactionsEnabled;
  level.elementFxLightingEnabled = elementFxLightingEnabled;
  level.bolaAmmoEnabled = bolaAmmoEnabled && isShopUnlocked;
  level.bolaEquipModeEnabled = bolaEquipModeEnabled;
  level.shootingRangeEnabled = shootingRangeEnabled && isShopUnlocked;
  level.bolaWeightAnchorFix = bolaWeightAnchorFix;
  level.headBindReleaseFix = headBindReleaseFix;
  level.eatManClearOnBind = eatManClearOnBind;
  level.magnetPropsEnabled = magnetPropsEnabled;
  level.envInteractionsEnabled = envInteractionsEnabled;
  level.zapStunV2Enabled = zapStunV2Enabled;
  level.magnetStrandFxEnabled = magnetStrandFxEnabled;
  level.offscreenForfeitEnabled = offscreenForfeitEnabled;
  // The level gets its own copy, so later changes to the table's list don't reach it.
  level.levelFeatureKeys = levelFeatureKeys;

  if (maxLiveBolas >= 0) level.maxLiveBolas = maxLiveBolas;
  if (bolaElementIndex >= 0) level.bolaElementIndex = bolaElementIndex;
  if (bolaGrantPolicyIndex >= 0) level.bolaGrantPolicyIndex = bolaGrantPolicyIndex;
  // Must follow the line above, because the value settled there is the fallback. If the level says
  // 1 and the table 3, the result is 3, unless an override for this level says 0, which then wins.
  level.bolaGrantPolicyIndex =
      ResolveGrantPolicyForLevel(level.Owner().Name(), level.bolaGrantPolicyIndex, levelGrantOverrides);

  level.ApplyAbParams(abParams, abParamsMask);
}

void LevelTable::ApplyAbParamsToRangeLevel(Level& level) const {
  level.emotionReactionsEnabled = emotionReactionsEnabled;
  level.elementFxLightingEnabled = elementFxLightingEnabled;
  level.bolaWeightAnchorFix = bolaWeightAnchorFix;
  level.headBindReleaseFix = headBindReleaseFix;
  level.zapStunV2Enabled = zapStunV2Enabled;
  level.magnetStrandFxEnabled = magnetStrandFxEnabled;
  level.offscreenForfeitEnabled = offscreenForfeitEnabled;

  // A copy, so that clearing the framing fields for the range leaves the shared table's mask
  // untouched for normal levels.
  LevelAbParamsMask mask = abParamsMask;
  mask.testAutoFovFit = mask.autoFovFitMaxFov = mask.autoFovFitMargin = false;
  level.ApplyAbParams(abParams, mask);
}

int LevelTable::ResolveGrantPolicyForLevel(std::string_view levelName, int tableValue,
                                           const std::vector<LevelGrantOverride>& overrides) {
  const std::string name = Level::TemplateName(levelName);
  if (name.empty()) return tableValue;
  // The first override in force for the name wins. A negative one is passed over, so a later entry
  // for the same level can still apply.
  for (const LevelGrantOverride& one : overrides)
    if (one.grantPolicyIndex >= 0 && Level::TemplateName(one.levelName) == name) return one.grantPolicyIndex;
  return tableValue;
}

}  // namespace Doduva
