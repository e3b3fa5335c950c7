/*
 * Looks up the camera pose for a level of a given table among several pose sets. TryResolve
 * normalizes the level's name once, then asks each covering set for an entry and falls back to a
 * table default. The authoring functions find the set that covers a table and split a table off
 * from a shared set into one of its own.
 */
#include "game/view/camera/LevelCameraPoseSet.h"

#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"
#include "game/view/camera/LevelCameraOverride.h"

namespace Doduva {

ASSET(LevelCameraPoseSet);

std::string LevelCameraPoseSet::NormalizeLevelKey(std::string_view name) { return Level::TemplateName(name); }

bool LevelCameraPoseSet::Covers(const LevelTable* table) const {
  return table && std::any_of(tables.begin(), tables.end(), [&](const auto& one) { return one.get() == table; });
}

std::optional<CameraPose> LevelCameraPoseSet::TryGetEntry(std::string_view levelKey) const {
  if (levelKey.empty()) return std::nullopt;
  for (const Entry& entry : entries) {
    const CameraPose pose{entry.position, entry.pitchDeg, entry.yawDeg, entry.fovDeg};
    // The caller passes a key that is already normalized; the entry's name is normalized here. An
    // entry with a number that isn't finite is passed over rather than repaired, so a later entry
    // for the same level can still apply.
    if (NormalizeLevelKey(entry.levelName) == levelKey && LevelCameraOverride::IsPoseValid(pose))
      return LevelCameraOverride::ClampPose(pose);
  }
  return std::nullopt;
}

CameraPose LevelCameraPoseSet::TableDefaultPose() const {
  return LevelCameraOverride::ClampPose({defaultPosition, defaultPitchDeg, defaultYawDeg, defaultFovDeg});
}

std::optional<CameraPose> LevelCameraPoseSet::TryResolve(const Sets& sets, const LevelTable* table,
                                                         std::string_view levelName) {
  const std::string key = NormalizeLevelKey(levelName);
  std::optional<CameraPose> tableDefault;
  for (const auto& set : sets) {
    if (!set || !set->Covers(table)) continue;
    if (const auto entry = set->TryGetEntry(key)) return entry;
    // Kept, not returned yet: if the first set has only a default and the second an entry for this
    // level, the entry wins. Later defaults don't replace the first.
    if (!tableDefault && set->hasTableDefault) tableDefault = set->TableDefaultPose();
  }
  return tableDefault;
}

// ---- Authoring -----------------------------------------------------------------------------------

bool LevelCameraPoseSet::IsShared() const {
  return std::count_if(tables.begin(), tables.end(), [](const auto& table) { return table != nullptr; }) > 1;
}

std::shared_ptr<LevelCameraPoseSet> LevelCameraPoseSet::FindCovering(const Sets& sets, const LevelTable* table) {
  const auto found = std::find_if(sets.begin(), sets.end(), [&](const auto& set) { return set && set->Covers(table); });
  return found == sets.end() ? nullptr : *found;
}

bool LevelCameraPoseSet::CanSplitOff(const LevelCameraPoseSet* covering, const LevelTable* table) {
  // A table without any set may get one too; SplitOff then starts from the default values.
  return table && (!covering || covering->IsShared());
}

std::shared_ptr<LevelCameraPoseSet> LevelCameraPoseSet::SplitOff(LevelCameraPoseSet* shared,
                                                                 const std::shared_ptr<LevelTable>& table) {
  if (!table) return nullptr;
  auto own = std::make_shared<LevelCameraPoseSet>();
  if (shared) {
    *own = *shared;
    // The copy took over the shared set's path and must not keep it.
    own->path.clear();
    // The shared set changes as well: it no longer covers this table. Adding the new set to the
    // others is left to the caller.
    std::erase(shared->tables, table);
  }
  own->name = "CamPose_" + table->name;
  own->tables = {table};
  return own;
}

}  // namespace Doduva
