// Frames the levels of some level tables anew, without touching the levels: so two arms of a test can differ in their
// views alone. All sets lie in assets/LevelCameraPoses; the one of a single table is called "CamPose_" and the table.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/view/camera/CameraPose.h"

namespace Doduva {

class LevelTable;

class LevelCameraPoseSet : public Asset {
 public:
  struct Entry {                              // of one level
    std::string levelName;                    // of its template: "Level_009_ElectricPool"
    Vec3 position{};                          // of the rig in the world
    float pitchDeg = 0;                       // down
    float yawDeg = 0;                         // to the right
    float fovDeg = LevelFraming::BaseFovDeg;  // vertical; where the view is fitted to the targets, the least
    FIELDS(levelName, position, pitchDeg, yawDeg, fovDeg)
  };

  std::vector<std::shared_ptr<LevelTable>> tables;  // to which it applies
  bool hasTableDefault = false;                     // all their levels without an entry are seen from one pose
  Vec3 defaultPosition = LevelFraming::CameraPos;
  float defaultPitchDeg = 0;
  float defaultYawDeg = 0;
  float defaultFovDeg = LevelFraming::BaseFovDeg;
  std::vector<Entry> entries;
  FIELDS(tables, hasTableDefault, defaultPosition, defaultPitchDeg, defaultYawDeg, defaultFovDeg, entries)

  using Sets = std::vector<std::shared_ptr<LevelCameraPoseSet>>;

  // An entry of any set beats every table's default; then the first set counts.
  static std::optional<CameraPose> TryResolve(const Sets& sets, const LevelTable* table, std::string_view levelName);
  static std::string NormalizeLevelKey(std::string_view name);  // of a level's template, from that of the level

  bool Covers(const LevelTable* table) const;
  std::optional<CameraPose> TryGetEntry(std::string_view levelKey) const;
  CameraPose TableDefaultPose() const;

  // For authoring tools: a table that shares its set with others can get one of its own.
  bool IsShared() const;
  static std::shared_ptr<LevelCameraPoseSet> FindCovering(const Sets& sets, const LevelTable* table);
  static bool CanSplitOff(const LevelCameraPoseSet* covering, const LevelTable* table);
  static std::shared_ptr<LevelCameraPoseSet> SplitOff(LevelCameraPoseSet* shared,
                                                      const std::shared_ptr<LevelTable>& table);
};

}  // namespace Doduva
