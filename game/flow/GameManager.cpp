/*
 * Runs the game as one endless routine: build a level, start it, wait while it is played, then
 * celebrate, mourn or abandon it, and build the next. Buttons and developer hooks never change the
 * level themselves; they set retry or the stored index, and the cycle acts on it when PlayLevel
 * next looks. Progress lives in playData_, which is saved at each build and as soon as a level is
 * won. The table of levels comes from the player's test arm, and the finger's events are passed on
 * to whoever listens.
 */
#include "game/flow/GameManager.h"

#include <set>

#include <fmt/ranges.h>

#include "engine/app/App.h"
#include "engine/core/Assets.h"
#include "engine/core/JsonFields.h"
#include "engine/core/Log.h"
#include "game/flow/CycleServices.h"
#include "game/flow/GameSettings.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/telemetry/AbTests.h"
#include "game/flow/telemetry/TnEvents.h"
#include "game/levels/EffectControl.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/LevelFx.h"
#include "game/levels/LevelTable.h"
#include "game/services/SystemService.h"
#include "game/services/developers/CpiTestKit.h"
#include "game/ui/TutorialHand.h"
#include "game/ui/UIControl.h"
#include "game/view/camera/CameraControl.h"
#include "game/view/style/VisualStyleManager.h"

namespace Doduva {

COMPONENT(GameManager);

namespace {
constexpr int ReservedEffects = 10;  // of each kind that a clear shows
constexpr int KeptLevels = 8;        // whose people and things lie ready for the next

// Default settings stand in where Main has none, so callers need no null check.
const GameSettings& Settings() {
  static const GameSettings usual;
  const GameSettings* settings = Main::GameSettings();
  return settings ? *settings : usual;
}

std::shared_ptr<LevelTable> FindByName(const GameManager::Tables& tables, std::string_view name) {
  const auto found =
      std::find_if(tables.begin(), tables.end(), [&](const auto& table) { return table && table->name == name; });
  return found == tables.end() ? nullptr : *found;
}

std::shared_ptr<LevelTable> FirstNonNull(const GameManager::Tables& tables) {
  const auto found = std::find_if(tables.begin(), tables.end(), [](const auto& table) { return table != nullptr; });
  return found == tables.end() ? nullptr : *found;
}

// The table of an arm, or what comes nearest.
std::shared_ptr<LevelTable> Resolve(const GameManager& manager, const std::string& name) {
  // Searched from the best match down: the active tables, the legacy ones, then the packaged
  // assets. These three still give the table that was asked for.
  if (auto active = FindByName(manager.abLevelTables, name)) return active;
  if (auto legacy = FindByName(manager.legacyLevelTables, name)) return legacy;
  if (auto packaged = LevelTable::Load(name)) {
    Log::Warning(
        fmt::format("[GameManager] [警告] {} がどちらの配列にも無い → assets/LevelTables から救済。legacyLevelTables "
                    "に登録すること",
                    name));
    return packaged;
  }
  // From here on the player gets a different table than the arm names, hence an error in the log
  // and not a warning.
  if (auto first = FirstNonNull(manager.abLevelTables)) {
    Log::Error(
        fmt::format("[GameManager] [エラー] 割り当て {0} を解決不能 → 先頭 {1}。このユーザーは {0} と計測されたまま "
                    "{1} を遊ぶことになる",
                    name, first->name));
    return first;
  }
  if (const auto& develop = manager.developLevelTable) {
    Log::Error(fmt::format("[GameManager] [エラー] {} を解決不能 → developLevelTable {}", name, develop->name));
    return develop;
  }
  Log::Error(fmt::format("[GameManager] [致命] {} を解決不能。LevelTable が一つも無い。レベルを生成できない", name));
  return nullptr;
}

// The feature keys of a level, and its switches that are on.
std::set<std::string> SwitchedOn(Level& level) {
  // Writes out all visited fields of the level and keeps the names of those that are true, so a
  // new switch is covered without being listed here.
  JsonWriter fields;
  level.Type().visit(level, fields);
  std::set<std::string> on(level.levelFeatureKeys.begin(), level.levelFeatureKeys.end());
  for (const auto& [name, value] : fields.Record().items())
    if (value == true) on.insert(name);
  return on;
}

// Compares the switches before and after the table is applied. If the level has A and B on and the
// table leaves B and C, the warning names A; C, newly on, is not mentioned. The sets are sorted,
// as set_difference requires.
void ApplyTable(const LevelTable& table, Level& level) {
  const std::set<std::string> before = SwitchedOn(level);
  table.ApplyAbParamsTo(level);
  const std::set<std::string> after = SwitchedOn(level);
  std::vector<std::string> lost;
  std::set_difference(before.begin(), before.end(), after.begin(), after.end(), std::back_inserter(lost));
  if (!lost.empty())
    Log::Warning(fmt::format("{} switches off what {} switches on itself: {}", table.name, level.TemplateName(),
                             fmt::join(lost, ", ")));
}
}  // namespace

GameManager::GameManager() = default;
GameManager::~GameManager() = default;

// ---- The cycle -------------------------------------------------------------------------------------

Routine GameManager::StartGame() {
  Initialize();
  // Ends only when no level can be built; the app is then told that its goal is lost.
  while (BuildLevel()) {
    StartLevel();
    co_await PlayLevel();
    if (currentLevel && !currentLevel->IsPlaying()) ShowRetry(false);
    // After a rebuild asked for by the range, or when the level has vanished, none of the endings
    // runs: no screen, no report, no advert. The index is untouched, so the same level comes
    // again.
    const bool isRebuilt = rebuildAfterRange_ || !currentLevel;
    if (!isRebuilt && currentLevel->CurrentState() == Level::State::Completed)
      co_await ClearLevel();
    else if (!isRebuilt && currentLevel->CurrentState() == Level::State::Failed)
      co_await FailLevel();
    else if (!isRebuilt)
      co_await AbandonLevel();

    // Listeners of the finished level must not hear the finger in the next one.
    OnPointerDownAction.Clear();
    OnPointerUpAction.Clear();
    OnDragAction.Clear();
    // Cleared only after the ending has run, so a retry pressed during it is dropped and doesn't
    // end the next level at once.
    retry = false;
    playData_->isLevelCleared = false;
  }
  App::GoalLost();
}

void GameManager::Initialize() {
  playData_ = std::make_unique<Doduva::PlayData>(PlayData::Load());
  Log::Info(fmt::format("[GameManager] PlayData loaded - levelIndex: {}", playData_->levelIndex));
  ChooseLevelTable();
  WireDeveloperHooks();
  // Both events lead to CountClear, whichever comes first; the flag in there makes the second one
  // harmless.
  Level::Won->Add(this, &GameManager::CountClear);
  Level::StateChanged->Add(this, [this](Level& level, Level::State state) {
    if (state == Level::State::Completed) CountClear(level);
  });

  if (retryButton) {
    if (Settings().RecordMode()) retryButton->Owner().GetOrAdd<CanvasGroup>().alpha = 0;  // it still works
    if (Button* button = retryButton->Owner().Get<Button>()) button->Clicked.Add(this, &GameManager::OnRetryButton);
  }
  shootingRange_ = FindFirst<IShootingRange>();
  bolaOffer_ = FindFirst<IElementOffer>();
  if (uiControl) uiControl->Initialize(*this);
  if (cameraControl) cameraControl->Initialize();
  // Only the effects may follow below this return.
  if (!effectControl) return;
  effectControl->Initialize();
  effectControl->Reserve("HitMagicalStars_Rainbow", ReservedEffects);
  effectControl->Reserve("ConfettiEffect", ReservedEffects);
}

bool GameManager::BuildLevel() {
  Log::Info(fmt::format("[Game Loop] Starting new level cycle - PlayData.levelIndex: {}", playData_->levelIndex));
  DestroyLevel();
  // A level set as onlyLevel is played over and over, and the stored index doesn't matter to the
  // choice.
  SceneObject* prefab = onlyLevel ? onlyLevel.get() : LoadTemplate();
  if (!prefab) return false;

  SceneObject& root = Instantiate(*prefab, levelContainer.get());
  // A template without a Level gets one with its default values.
  currentLevel = &root.GetOrAdd<Level>();
  for (const std::string& key : currentLevel->levelFeatureKeys)
    if (!LevelFeatureKeys::IsKnown(key)) Log::Warning(LevelFeatureKeys::WhyNone(key), currentLevel.get());
  // Applied before StartLevel initializes the level, so that Initialize already sees the table's
  // values.
  if (currentLevelTable) {
    ApplyTable(*currentLevelTable, *currentLevel);
    Log::Info(fmt::format("[Runtime] Instantiated level from LevelTable: {} (Index: {})", prefab->Name(),
                          playData_->levelIndex));
  }
  LevelFx::SetLevelRoot(&root);
  currentLevelName = currentLevel->TemplateName();
  // LoadTemplate may have moved the index past levels that failed to load.
  playData_->Save();
  return true;
}

// At once, so that the next level never meets what is left of it.
void GameManager::DestroyLevel() {
  if (!currentLevel) return;
  Log::Info("[Game Loop] Destroying previous level: " + currentLevel->Owner().Name());
  DestroyNow(&currentLevel->Owner());
  LevelFx::SetLevelRoot(nullptr);
  if (effectControl) effectControl->HideAll();
}

// A level that doesn't load is passed over, and the player moves on once another one has loaded.
SceneObject* GameManager::LoadTemplate() {
  if (!currentLevelTable || currentLevelTable->Count() == 0) {
    Log::Error("No levels available in LevelTable and no hierarchy level found!");
    return nullptr;
  }
  // Tries as many indices as the table has levels. If 7 fails and 8 loads, the stored index
  // becomes 8; if all fail, it stays as it was and the game ends.
  for (int passed = 0; passed < currentLevelTable->Count(); ++passed) {
    const int index = playData_->levelIndex + passed;
    Log::Info(fmt::format("[Level Progress] Loading level at index {} (Total levels: {})", index,
                          currentLevelTable->Count()));
    if (SceneObject* prefab = currentLevelTable->LoadPrefab(index)) {
      playData_->levelIndex = index;
      return prefab;
    }
    Log::Error(fmt::format("Failed to load level {} from LevelTable", index));
  }
  return nullptr;
}

void GameManager::StartLevel() {
  // Comes first, so that the styles and the camera receive a level that is already initialized.
  currentLevel->Initialize();
  if (bolaOffer_) bolaOffer_->RestoreArmed();
  if (auto* styles = VisualStyleManager::Instance()) styles->ApplyLevelEnvironment(currentLevel.get());
  if (cameraControl) cameraControl->StartLevel(*currentLevel);
  if (uiControl) {
    uiControl->SetActiveLevelComplete(false);
    uiControl->SetActiveLevelFailed(false);
  }
  if (auto* testKit = Main::CpiTestKit()) testKit->OnLevelStart();
  if (auto* service = Main::SystemService()) service->OnLevelStart(currentLevelName, true, false, false);
  // Left set, this flag would make PlayLevel return at once.
  rebuildAfterRange_ = false;
  ShowRetry(true);
}

// While a level is celebrated or mourned there is nothing to try again.
void GameManager::ShowRetry(bool shown) {
  if (retryButton) retryButton->Owner().SetActive(shown);
}

Routine GameManager::PlayLevel() {
  // A running session at the range keeps the loop going even when the level itself is over or a
  // retry is wanted; those take effect once the session ends.
  const auto isPlaying = [this] { return currentLevel && currentLevel->IsPlaying() && !retry && !rebuildAfterRange_; };
  while (IsRangeSessionRunning() || isPlaying()) {  // developers visit the range, too, and may ask for anything there
    if (shootingRange_ && shootingRange_->EnterRequested()) {
      co_await shootingRange_->CoRunSession(*currentLevel, levelContainer.get());
      // The range is checked again, as it may have gone while its session was awaited.
      rebuildAfterRange_ = shootingRange_ && shootingRange_->ConsumeRebuildRequest();
    }
    co_await NextFrame();
  }
}

// At once: nobody has to play a level again who leaves while it is celebrated.
void GameManager::CountClear(Level& level) {
  // The events are shared by all levels, so others than the current one are ignored.
  if (&level != currentLevel.get()) return;
  ShowRetry(false);
  // The exchange lets only the first call of a cycle save. With onlyLevel the progress is never
  // touched.
  if (onlyLevel || std::exchange(playData_->isLevelCleared, true)) return;
  playData_->Save();
}

Routine GameManager::ClearLevel() {
  const int count = currentLevelTable ? currentLevelTable->Count() : 0;
  Log::Info(fmt::format("[Level Progress] Level completed! Current index: {}", playData_->levelIndex));
  co_await ShowLevelComplete();

  // True after the last level of the table, such as index 19 of 20. It has to be worked out before
  // the index goes up below.
  const bool justLooped = count > 0 && currentLevelTable->WrapIndex(playData_->levelIndex) == count - 1;
  if (auto* testKit = Main::CpiTestKit()) testKit->OnLevelEnd(justLooped);
  if (auto* service = Main::SystemService()) service->OnLevelEnd(currentLevelName, true);
  Assets::ReleaseUnused(KeptLevels);

  if (!onlyLevel) {
    // The index and the flag change before a single save, so the stored data never shows the next
    // level as already cleared.
    const int next = ++playData_->levelIndex;
    playData_->isLevelCleared = false;
    playData_->Save();
    Log::Info(fmt::format("[Level Progress] Level index incremented to: {} (Next level will be index {})", next,
                          count > 0 ? std::to_string(next % count) : "?"));
  }
  if (bolaOffer_) co_await bolaOffer_->CoRunPostClear();
  co_await TryInterstitial();
}

Routine GameManager::ShowLevelComplete() {
  // The win has already been saved by CountClear, so leaving during these waits loses nothing.
  co_await Seconds(Settings().levelCompleteDelay);
  if (uiControl) {
    uiControl->SetActiveLevelComplete(true);
    uiControl->ShowLevelComplete();
  }
  co_await Seconds(Settings().levelCompleteDuration);
}

// The index stays, so the failed level is built again.
Routine GameManager::FailLevel() {
  if (uiControl) {
    uiControl->SetActiveLevelFailed(true);
    uiControl->ShowLevelFailed();
  }
  if (auto* service = Main::SystemService()) service->OnLevelFail(true);
  co_await Seconds(Settings().levelFailedDuration);
  co_await TryInterstitial();
}

// Reached when a level is left unfinished, by a retry or a developer's jump. It is reported as a
// failure, but without the screen and the wait.
Routine GameManager::AbandonLevel() {
  if (auto* service = Main::SystemService()) service->OnLevelFail(true);
  co_await TryInterstitial();
}

Routine GameManager::TryInterstitial() {
  // The cycle waits here until the service is done; without a service it goes straight on.
  if (auto* service = Main::SystemService()) co_await service->CoTryShowInterstitial(InterstitialIntervalSeconds);
}

// ---- The player's table ------------------------------------------------------------------------------

void GameManager::ChooseLevelTable() {
  // A single level needs no table unless it asks for one, and then BuildLevel applies the table's
  // values to it.
  if (onlyLevel && !isTableForOnlyLevel) return;
  const Doduva::AbTests* tests = Main::AbTests();
  const std::string arm = tests ? tests->LevelTableArm() : std::string(AbTests::FallbackArm);
  currentLevelTable = Resolve(*this, fmt::format("{}{}", AbTests::AssetPrefix, arm));
  if (!currentLevelTable)
    Log::Error("[GameManager] LevelTable が null。LevelTable 経由のレベル生成は行われない");
  else
    Log::Info(fmt::format("[GameManager] LevelTable loaded: {}, Count: {}", currentLevelTable->name,
                          currentLevelTable->Count()));
}

// ---- Retry and developers ----------------------------------------------------------------------------

void GameManager::OnRetryButton() {
  // Only marks the wish: PlayLevel returns when it next checks, and the level is rebuilt from
  // there.
  TnEvents::SendRetry(currentLevelName, playData_ ? playData_->levelIndex : 0);
  retry = true;
}

void GameManager::ForceLevelComplete() {
  if (currentLevel) currentLevel->ForceComplete();
}

bool GameManager::IsRangeSessionRunning() const { return shootingRange_ && shootingRange_->SessionRunning(); }

void GameManager::ResetProgressForDebug() {
  PlayData::Delete();
  // Overwritten in place, so the progress in memory starts afresh too. The level on the screen
  // plays on.
  if (playData_) *playData_ = {};
}

void GameManager::JumpToLevel(int levelIndex) {
  // Going back from index 0 gives max(0, -1) = 0, which builds the first level again. There is no
  // upper limit here.
  playData_->levelIndex = std::max(0, levelIndex);
  playData_->Save();
  retry = true;
}

void GameManager::WireDeveloperHooks() {
  auto* service = Main::SystemService();
  if (!service) return;
  service->OnPrevLevelButton = [this] { JumpToLevel(playData_->levelIndex - 1); };
  service->OnNextLevelButton = [this] { JumpToLevel(playData_->levelIndex + 1); };
  service->OnReloadButton = [this] {
    // The arms must be fetched before the table is chosen by them. The new table is used when the
    // retry builds the next level.
    Main::RefetchAbTests();
    ChooseLevelTable();
    retry = true;
  };
  service->DebugLevelInfoProvider = [this] { return BuildDebugLevelInfo(); };
}

// The place in the table is counted from 1, so index 0 of 20 reads 1/20; without levels it is 0.
std::string GameManager::BuildDebugLevelInfo() const {
  const LevelTable* table = currentLevelTable.get();
  const int count = table ? table->Count() : 0, index = playData_->levelIndex;
  const Doduva::AbTests* tests = Main::AbTests();
  return fmt::format("Lv: {}\nidx: {} ({}/{})\ntbl: {}\narm: {} / dcam: {}",
                     currentLevelName.empty() ? "-" : currentLevelName, index,
                     count > 0 ? table->WrapIndex(index) + 1 : 0, count, table ? table->name : "(null)",
                     tests ? tests->LevelTableArm() : "-", tests ? ToText(tests->DrawCameraFxArm()) : "-");
}

// ---- The finger --------------------------------------------------------------------------------------

void GameManager::OnPointerDown(Vec2 screenPoint) {
  // The hand is placed before it is shown, so it doesn't flash up at its last position. Listeners
  // are told in every mode, even when no hand is shown.
  if (hand && Settings().HandDisplay() != HandDisplayMode::Never) {
    MoveHand(screenPoint);
    if (auto* sprites = hand->Get<TutorialHand>()) sprites->ChangeTapSprite2();
    hand->SetActive(true);
  }
  OnPointerDownAction(screenPoint);
}

void GameManager::OnPointerUp(Vec2 screenPoint) {
  // With Always the hand stays and only its picture changes back; with DragOnly it disappears
  // until the next touch.
  if (hand && Settings().HandDisplay() == HandDisplayMode::Always) {
    if (auto* sprites = hand->Get<TutorialHand>()) sprites->ChangeTapSprite1();
  }
  if (hand && Settings().HandDisplay() == HandDisplayMode::DragOnly) hand->SetActive(false);
  OnPointerUpAction(screenPoint);
}

void GameManager::OnDrag(Vec2 screenPoint) {
  if (hand && Settings().HandDisplay() != HandDisplayMode::Never) MoveHand(screenPoint);
  OnDragAction(screenPoint);
}

void GameManager::MoveHand(Vec2 screenPoint) { hand->SetPosition({screenPoint, 0}); }

}  // namespace Doduva
