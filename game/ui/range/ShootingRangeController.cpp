/*
 * Lets the player leave the level being played for a practice level and come back. A click only
 * notes a wish: RequestEnter keeps the level it was made in, EnterRequested reports it, and
 * CoVisit does the work once its routine is run. CoVisit puts the host level aside or destroys it,
 * builds the range, waits frame by frame for exitRequested_ and then undoes its steps.
 * sessionRunning_ ties it all together, since it decides what a click means, whether entry can be
 * asked for and what the button says. OnFrame keeps the time of the last finished bola, which
 * Evaluate needs for the quiet period.
 */
#include "game/ui/range/ShootingRangeController.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/flow/GameManager.h"
#include "game/flow/Main.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/levels/LevelTable.h"
#include "game/levels/TableGates.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/sound/AmbientBed.h"
#include "game/sound/SeManager.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/ui/hud/HudWidgets.h"
#include "game/ui/range/ShootingRangeConfig.h"
#include "game/ui/range/ShootingRangeFreeze.h"
#include "game/ui/range/ShootingRangeStage.h"
#include "game/view/camera/CameraControl.h"
#include "game/view/style/VisualStyleManager.h"

namespace Doduva {

COMPONENT(ShootingRangeController);

using Bola::BolaLauncher;

// Either switch is enough to turn the range on, so a false in the config does not overrule the
// level table.
bool ShootingRangeController::ResolveShootingRangeEnabled(bool configValue) {
  return configValue || TableGates::Current->shootingRange;
}

// ---- In and out ----------------------------------------------------------------------------------------

ShootingRangeEntryVeto ShootingRangeController::Evaluate() const {
  auto* launcher = FindFirst<BolaLauncher>();
  const Level* level = launcher ? launcher->Owner().InParents<Level>() : nullptr;
  const auto* game = launcher ? launcher->Owner().Get<Bola::BolaGameController>() : nullptr;
  ShootingRangeGate::Moment now;
  // Only the presence of a range level counts here. The config and table switches are asked in
  // IsButtonWanted, so they hide the button but do not stop a direct RequestEnter.
  now.featureEnabled = HasRangeLevel();
  now.levelPlaying = level && level->IsPlaying();
  now.completing = game && game->IsCompleting();
  now.liveBolaCount = launcher ? launcher->CountLiveBolas() : 0;
  // Before any bola has finished the stored time is minus infinity, which makes the elapsed time
  // infinite and passes every quiet period.
  now.secondsSinceLastBolaFinished = Time::RealNow() - lastBolaFinishedAt_;
  return ShootingRangeGate::Evaluate(now, rangeConfig ? rangeConfig->entryQuietSeconds : 0);
}

bool ShootingRangeController::RequestEnter() {
  if (sessionRunning_ || Evaluate() != ShootingRangeEntryVeto::None) return false;
  // A veto of None means that a launcher was found below a playing level, which is why the lookup
  // is dereferenced without another check.
  enterFrom_ = FindFirst<BolaLauncher>()->Owner().InParents<Level>();
  return true;
}

// Outside a visit this stores false, so an early call cannot end the next visit at once.
void ShootingRangeController::RequestExit() { exitRequested_ = sessionRunning_; }

bool ShootingRangeController::EnterRequested() const {
  // The wish lapses while its level is not playing, for instance when the level ends between the
  // click and the moment somebody asks.
  return enterFrom_ && !sessionRunning_ && enterFrom_->IsPlaying();
}

// ---- A visit -------------------------------------------------------------------------------------------

Routine ShootingRangeController::CoRunSession(Level& hostLevel, SceneObject* levelContainer) {
  return CoVisit(hostLevel, levelContainer, rangeConfig ? rangeConfig->restoreMode : ShootingRangeRestoreMode::Freeze);
}

Routine ShootingRangeController::CoVisit(Level& hostLevel, SceneObject* levelContainer,
                                         ShootingRangeRestoreMode restoreMode) {
  // The flag goes up before the first wait, and the wish is cleared with it, so one click leads to
  // one visit and the button turns into the way back.
  sessionRunning_ = true;
  exitRequested_ = false;
  enterFrom_ = nullptr;
  const auto* launcher = hostLevel.Owner().InChildren<BolaLauncher>();
  // Held as a shared pointer of its own, because Rebuild destroys the host level and its launcher
  // before the range takes over this tuning.
  const std::shared_ptr<Bola::BolaConfig> tuning = launcher ? launcher->config : nullptr;
  CameraControl* camera = CameraControl::Instance();
  const bool canRetry = retryButtonObject && retryButtonObject->IsActive();  // not between two levels
  if (canRetry) retryButtonObject->SetActive(false);

  const bool isRebuilt = restoreMode == ShootingRangeRestoreMode::Rebuild;
  ShootingRangeFreeze freeze;
  if (isRebuilt) {
    // Effects lose their root and loops are stopped before the level is destroyed. Nothing is kept
    // in this mode: the flag stays up until ConsumeRebuildRequest takes it, which it can do once
    // per visit.
    LevelFx::SetLevelRoot(nullptr);
    SeManager::Instance().StopAllLoops();
    DestroyNow(&hostLevel.Owner());
    rebuildRequested_ = true;
  } else {
    freeze.Freeze(&hostLevel, camera);
  }

  BuildRangeLevel(levelContainer, tuning);
  while (!exitRequested_) co_await NextFrame();

  // The range goes before Thaw, which makes the host the root for effects again and starts the
  // camera on it.
  if (rangeLevel_) DestroyNow(&rangeLevel_->Owner());
  if (!isRebuilt) freeze.Thaw(camera);
  if (canRetry && retryButtonObject) retryButtonObject->SetActive(true);
  exitRequested_ = sessionRunning_ = false;
  // Coming back counts like a finished bola, so the quiet period starts anew. With
  // entryQuietSeconds at 2, the way in stays shut for 2 s after the return.
  lastBolaFinishedAt_ = Time::RealNow();
}

// It is thrown with the tuning of the level behind it, so that it knows the same elements.
void ShootingRangeController::BuildRangeLevel(SceneObject* levelContainer,
                                              const std::shared_ptr<Bola::BolaConfig>& tuning) {
  // A template read from the path is kept in rangeLevelPrefab, so later visits find it there.
  if (!rangeLevelPrefab) rangeLevelPrefab = Assets::Template(rangeLevelPath);
  if (!rangeLevelPrefab) return;
  SceneObject& root = Instantiate(*rangeLevelPrefab, levelContainer);
  Level& level = root.GetOrAdd<Level>();
  rangeLevel_ = &level;
  LevelFx::SetLevelRoot(&root);
  BolaLauncher* launcher = root.InChildren<BolaLauncher>();
  // The tuning and the table's parameters are put in before Initialize, so that the level starts
  // up with them. The element for the visual style is also asked for only after this.
  if (launcher && tuning) launcher->config = tuning;
  if (const LevelTable* table = Main::CurrentLevelTable()) table->ApplyAbParamsToRangeLevel(level);
  level.Initialize();
  AmbientBed::EnsureFor(level);
  ApplyRangeVisualStyle(launcher ? launcher->CurrentElement() : nullptr);
  if (auto* camera = CameraControl::Instance()) camera->StartLevel(&level, nullptr);
}

void ShootingRangeController::ApplyRangeVisualStyle(const Element& element) {
  auto* styles = VisualStyleManager::Instance();
  if (!styles || !rangeLevel_) return;
  // The element's own style comes first, then the range level's override, then the style in use.
  auto style = element ? element->rangeVisualStyle : nullptr;
  if (!style) style = rangeLevel_->visualStyleOverride;
  styles->ApplyEnvironmentStyle(style ? style : styles->CurrentStyle(), rangeLevel_.get());
}

void ShootingRangeController::ShowElement(const Element& element) {
  const BolaLauncher* launcher = rangeLevel_ ? rangeLevel_->Owner().InChildren<BolaLauncher>() : nullptr;
  if (!launcher || !launcher->config || !element) return;
  const auto& catalog = launcher->config->bolaElements;
  // Elements are compared by pointer, so an equal copy is not found, and an element outside the
  // catalog changes nothing.
  const auto place = std::find(catalog.begin(), catalog.end(), element);
  if (place == catalog.end()) return;
  // The level counts its elements from 1: the third in the catalog has offset 2 and gives 3.
  rangeLevel_->bolaElementIndex = static_cast<int>(place - catalog.begin()) + 1;
  ApplyRangeVisualStyle(element);
  // The look changes at once, but the stage only notes the request and renews its targets when no
  // bola is flying.
  if (auto* stage = rangeLevel_->Owner().InChildren<ShootingRangeStage>()) stage->RequestReload(element->kind);
}

// ---- The button ----------------------------------------------------------------------------------------

void ShootingRangeController::OnEnable() {
  // The component can be enabled more than once, but the button is built the first time only.
  if (!button_) BuildButton();
}

void ShootingRangeController::BuildButton() {
  constexpr float LabelSize = 34;
  Image& background = UI::HudWidgets::NewImage("ShootingRangeButton", Owner(), Assets::Load<Sprite>("Sprites/Round"),
                                               {0.15f, 0.15f, 0.18f, 0.8f});
  background.fill = Image::Fill::Sliced;
  background.catchesTaps = true;
  background.Area().Place({1, 0}, {1, 0}, {-margin.x, margin.y}, buttonSize);
  label_ = &UI::HudWidgets().NewText("Label", background.Owner(), LabelSize, UI::HudColors::White);
  label_->Area().Stretch();
  button_ = &background.Owner().Add<Button>();
  button_->Clicked.Add(this, &ShootingRangeController::OnClick);
  // Hidden until OnFrame has found out whether it is wanted.
  button_->Owner().SetActive(false);
}

bool ShootingRangeController::IsButtonWanted() const {
  if (!rangeConfig || !HasRangeLevel() || !ResolveShootingRangeEnabled(rangeConfig->shootingRangeEnabled)) return false;
  const auto* launcher = FindFirst<BolaLauncher>();
  // Where bola ammo is enabled the button gives way. Without a launcher or its config there is no
  // shop, and the button may show.
  const bool hasShop =
      launcher && launcher->config && BolaLauncher::ResolveBolaAmmoEnabled(launcher->config->bolaAmmoEnabled);
  return !hasShop;
}

void ShootingRangeController::OnFrame() {
  auto* launcher = FindFirst<BolaLauncher>();
  const bool isBolaLive = launcher && launcher->CountLiveBolas() > 0;
  // The exchange stores this frame's state and returns the last one, so the time is taken on the
  // single frame in which the last live bola goes. This stands before the early return below, so
  // the time is right even after the button was hidden.
  if (std::exchange(wasBolaLive_, isBolaLive) && !isBolaLive) lastBolaFinishedAt_ = Time::RealNow();

  const bool isWanted = IsButtonWanted();
  button_->Owner().SetActive(isWanted);
  if (!isWanted) return;
  label_->text = sessionRunning_ ? "戻る" : "試し撃ち";
  // The entry rules do not apply to the way back, which can be pressed throughout a visit.
  button_->interactable = sessionRunning_ || Evaluate() == ShootingRangeEntryVeto::None;
}

void ShootingRangeController::OnClick() {
  if (sessionRunning_)
    RequestExit();
  else
    RequestEnter();
}

}  // namespace Doduva
