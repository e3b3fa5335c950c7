// One arm of the game: its levels in play order, and what it hands to each of them.
#pragma once

#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/levels/LevelAbParams.h"

namespace Doduva {

class Level;

class LevelTable : public Asset {
 public:
  static constexpr int AlwaysUnlockedLoopCount = std::numeric_limits<int>::max();  // opens whatever waits for a loop

  struct LevelMetaData {
    std::string loadPath;  // of the level's template: "Levels/Level_010_Ranch"
    std::string guid;      // the authoring tools' mark
    FIELDS(loadPath, guid)
  };
  struct LevelGrantOverride {
    std::string levelName;      // of the level's template
    int grantPolicyIndex = -1;  // 0: none, n: the n-th policy of the bola's tuning; negative: not in force
    FIELDS(levelName, grantPolicyIndex)
  };

  std::vector<LevelMetaData> levelMetaDataList;
  LevelAbParams abParams;
  LevelAbParamsMask abParamsMask;

  // Copied onto every level; Level tells what they mean.
  bool emotionReactionsEnabled = false;
  bool elementFxLightingEnabled = false;
  bool bolaAmmoEnabled = false;
  bool bolaEquipModeEnabled = false;
  bool shootingRangeEnabled = false;
  bool bolaWeightAnchorFix = false;
  bool headBindReleaseFix = false;
  bool eatManClearOnBind = false;
  bool magnetPropsEnabled = false;
  bool envInteractionsEnabled = false;
  bool zapStunV2Enabled = false;
  bool magnetStrandFxEnabled = false;
  bool offscreenForfeitEnabled = false;
  std::vector<std::string> levelFeatureKeys;

  int maxLiveBolas = -1;  // −1 leaves the level's own value, here and in the next two
  int bolaElementIndex = -1;
  int bolaGrantPolicyIndex = -1;
  std::vector<LevelGrantOverride> levelGrantOverrides;  // of single levels
  int bolaShopUnlockLoop = -1;  // the pass through the table, from 0, that opens shop and range; −1: open at once
  FIELDS(levelMetaDataList, abParams, abParamsMask, emotionReactionsEnabled, elementFxLightingEnabled, bolaAmmoEnabled,
         bolaEquipModeEnabled, shootingRangeEnabled, bolaWeightAnchorFix, headBindReleaseFix, eatManClearOnBind,
         magnetPropsEnabled, envInteractionsEnabled, zapStunV2Enabled, magnetStrandFxEnabled, offscreenForfeitEnabled,
         levelFeatureKeys, maxLiveBolas, bolaElementIndex, bolaGrantPolicyIndex, levelGrantOverrides,
         bolaShopUnlockLoop)

  void OnLoaded() override;
  static std::shared_ptr<LevelTable> Load(std::string_view tableName);  // from "LevelTables/"; null with a warning

  int Count() const { return static_cast<int>(levelMetaDataList.size()); }
  int WrapIndex(int levelIndex) const;  // any index, also a negative one, into 0..Count − 1; 0 in an empty table
  SceneObject* LoadPrefab(int levelIndex) const;  // the template at the wrapped index; null with a warning
  bool HasFeatureKey(std::string_view key) const;

  int ResolveLoopCountFor(int levelIndex) const;  // how often the table has been played through
  static bool ResolveShopUnlocked(int loopCount, int unlockLoop) { return unlockLoop < 0 || loopCount >= unlockLoop; }

  // Right after the level was instantiated.
  void ApplyAbParamsTo(Level& level, int levelIndex = -1) const;  // negative: whatever waits for a loop is open
  void ApplyAbParamsToRangeLevel(Level& level) const;             // the range keeps its own framing, shots and keys

  static int ResolveGrantPolicyForLevel(std::string_view levelName, int tableValue,
                                        const std::vector<LevelGrantOverride>& overrides);
};

}  // namespace Doduva
