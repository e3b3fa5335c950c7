// The endless cycle: builds a level of the player's table, lets it be played, clears it away and builds the next.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/flow/UserInput.h"

namespace Doduva {

class CameraControl;
class EffectControl;
class Level;
class LevelTable;
class PlayData;
class UIControl;
struct IElementOffer;
struct IShootingRange;

class GameManager : public Component, public UserInput::IReceiver {
 public:
  static constexpr float InterstitialIntervalSeconds = 30;
  using Tables = std::vector<std::shared_ptr<LevelTable>>;

  Ref<SceneObject> levelContainer;  // levels are built below it
  Ref<SceneObject> hand;            // the finger icon
  Ref<Image> retryButton;
  Ref<CameraControl> cameraControl;
  Ref<EffectControl> effectControl;
  Ref<UIControl> uiControl;
  // Tables are called "LT_" and their arm, for ever. New players are drawn into the active ones, the first of which is
  // the control group's. Retired ones move to the second list, so that their players keep them.
  Tables abLevelTables;
  Tables legacyLevelTables;
  std::shared_ptr<LevelTable> developLevelTable;  // when no arm has a table
  FIELDS(levelContainer, hand, retryButton, cameraControl, effectControl, uiControl, abLevelTables, legacyLevelTables,
         developLevelTable)

  std::shared_ptr<LevelTable> currentLevelTable;  // null until one is resolved
  Ref<Level> currentLevel;
  std::string currentLevelName;     // of its template
  bool retry = false;               // give this attempt up and build the level again
  Ref<SceneObject> onlyLevel;       // a template that is played over and over; for developers
  bool isTableForOnlyLevel = true;  // false: it is played as it stands, without a table

  // The level's drag line listens; they are emptied before a level is built again. Pixels from the lower left corner.
  Event<Vec2> OnPointerDownAction, OnPointerUpAction, OnDragAction;

  GameManager();
  ~GameManager() override;

  Routine StartGame();  // the cycle; Main starts it once

  Doduva::PlayData* PlayData() const { return playData_.get(); }  // null before the cycle's first step
  void ResetProgressForDebug();

  void OnRetryButton();
  void ForceLevelComplete();
  bool IsRangeSessionRunning() const;

  void OnPointerDown(Vec2 screenPoint) override;
  void OnPointerUp(Vec2 screenPoint) override;
  void OnDrag(Vec2 screenPoint) override;

 private:
  void Initialize();
  void WireDeveloperHooks();
  void ChooseLevelTable();  // of the player's arm
  std::string BuildDebugLevelInfo() const;

  bool BuildLevel();  // false when there is none to play
  SceneObject* LoadTemplate();
  void DestroyLevel();
  void StartLevel();
  void ShowRetry(bool shown);
  void CountClear(Level& level);
  Routine PlayLevel();  // until it has ended, or shall be built again
  Routine ClearLevel();
  Routine FailLevel();
  Routine AbandonLevel();
  Routine ShowLevelComplete();
  Routine TryInterstitial();
  void JumpToLevel(int levelIndex);
  void MoveHand(Vec2 screenPoint);

  std::unique_ptr<Doduva::PlayData> playData_;
  Ref<IShootingRange> shootingRange_;
  Ref<IElementOffer> bolaOffer_;
  bool rebuildAfterRange_ = false;
};

}  // namespace Doduva
