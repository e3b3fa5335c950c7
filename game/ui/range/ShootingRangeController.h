// The way into the try-out range and back: a practice place where special bolas are thrown at targets that come back,
// while the level behind it waits. It lives in the main scene, on a canvas, where it shows a button unless the HUD of
// special bolas has a better one.
#pragma once

#include "engine/canvas/Canvas.h"
#include "game/Names.h"
#include "game/flow/CycleServices.h"
#include "game/ui/range/ShootingRangeMath.h"

namespace Doduva::Bola {
class BolaConfig;
class BolaElementDefinition;
}  // namespace Doduva::Bola

namespace Doduva {

class ShootingRangeConfig;
enum class ShootingRangeRestoreMode : int;

class ShootingRangeController : public Component, public IShootingRange {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;

  std::shared_ptr<ShootingRangeConfig> rangeConfig;
  Ref<SceneObject> rangeLevelPrefab;
  std::string rangeLevelPath;          // in its place: read only when somebody first goes there
  Ref<SceneObject> retryButtonObject;  // hidden meanwhile
  Vec2 buttonSize{200, 92};            // canvas units
  Vec2 margin{24, 24};                 // from the lower right corner
  FIELDS(rangeConfig, rangeLevelPrefab, rangeLevelPath, retryButtonObject, buttonSize, margin)

  bool HasRangeLevel() const { return rangeLevelPrefab || !rangeLevelPath.empty(); }
  static bool ResolveShootingRangeEnabled(bool configValue);  // that, or the level table's switch

  ShootingRangeEntryVeto Evaluate() const;
  bool RequestEnter();  // false: not now
  void RequestExit();

  // Shows the element that is being tried out: every throw carries it, look and targets follow.
  void ShowElement(const Element& element);

  bool EnterRequested() const override;
  bool SessionRunning() const override { return sessionRunning_; }
  Routine CoRunSession(Level& hostLevel, SceneObject* levelContainer) override;
  Routine CoVisit(Level& hostLevel, SceneObject* levelContainer, ShootingRangeRestoreMode restoreMode);
  bool ConsumeRebuildRequest() override { return std::exchange(rebuildRequested_, false); }

  void OnEnable() override;
  void OnFrame() override;

 private:
  void BuildButton();
  bool IsButtonWanted() const;
  void OnClick();
  void BuildRangeLevel(SceneObject* levelContainer, const std::shared_ptr<Bola::BolaConfig>& tuning);
  void ApplyRangeVisualStyle(const Element& element);

  Ref<Button> button_;
  Ref<Text> label_;
  Ref<Level> enterFrom_;  // the level in which the player wants to go
  Ref<Level> rangeLevel_;
  bool exitRequested_ = false, rebuildRequested_ = false, sessionRunning_ = false;
  float lastBolaFinishedAt_ = -Infinity;  // real seconds
  bool wasBolaLive_ = false;
};

}  // namespace Doduva
