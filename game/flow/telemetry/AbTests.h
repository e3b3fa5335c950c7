// The game's A/B tests: which level table the player gets, and three effects of drawing and wrapping.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/Names.h"
#include "game/services/analytics/AbTestsBase.h"
#include "game/view/aiming/DrawCameraFxMode.h"

namespace Doduva {

class LevelTable;

class AbTests : public Pelko::HyperCasual::AbTestsBase {
 public:
  static constexpr std::string_view AssetPrefix = "LT_";
  static constexpr std::string_view FallbackArm = "cpi";
  // Names and places in the stored values.
  enum class TestGroups : int { LT = 0, DrawFxGate = 1, DCAM = 2, WrapFx = 3 };

  using Tables = std::vector<std::shared_ptr<LevelTable>>;
  AbTests(const Tables& activeTables, const Tables& legacyTables, bool isReturningUser);

  const std::string& LevelTableArm() const { return levelTableArm_; }  // "003" plays the table "LT_003"
  DrawCameraFxMode DrawCameraFxArm() const { return drawCameraFxArm_; }
  // Unset, the bola's tuning says it.
  std::optional<int> DrawFxGatePercent() const { return drawFxGatePercent_; }  // of the screen's height
  std::optional<bool> WrapFxV2Arm() const { return wrapFxV2Arm_; }
  bool IsReturningUser() const { return isReturningUser_; }
  const std::vector<std::string>& LevelTableArms() const { return activeArms_; }
  const std::vector<std::string>& LegacyArms() const { return legacyArms_; }

  void FetchAssigned(const Pelko::HyperCasual::AbTestValueList& values) override;
  void OnCreateEntries() override;

  static std::vector<std::string> BuildArms(const Tables& tables, std::string_view fieldName, bool allowEmpty);

 private:
  void FetchLevelTableArm(const Pelko::HyperCasual::AbTestValueList& values);
  void FetchDrawFxGate(const Pelko::HyperCasual::AbTestValueList& values);
  void FetchDrawCameraFxArm(const Pelko::HyperCasual::AbTestValueList& values);
  void FetchWrapFxV2(const Pelko::HyperCasual::AbTestValueList& values);

  std::string levelTableArm_;
  std::optional<int> drawFxGatePercent_;
  DrawCameraFxMode drawCameraFxArm_ = DrawCameraFxMode::Lean;
  std::optional<bool> wrapFxV2Arm_;
  bool isReturningUser_ = false;
  std::vector<std::string> activeArms_, legacyArms_, assignArms_;
};

}  // namespace Doduva
