// What the hub does for developers: their menu, the frame rate, and what the game lets them do.
#include "engine/core/Assets.h"
#include "game/services/SystemService.h"
#include "game/services/developers/DebugMenuBase.h"
#include "game/services/developers/FpsView.h"
#include "game/services/developers/HiddenCommand.h"

namespace Pelko::HyperCasual {

// Makes the developers' views on first use, keeps them for later calls, and passes requests on to
// callbacks that the game sets in the hub's public fields. Each callback is tested before its
// call, since a game may leave it unset: the getters then give an empty text or false, the ammo
// switch does nothing, and the two simulated actions log an error.
void SystemService::OverrideOnHiddenCommandEnter(std::function<void()> action) {
  if (hiddenCommand) hiddenCommand->onMatch = std::move(action);
}

void SystemService::ShowDebugMenu() {
  // ManualStart has to come before the first Show, and runs once for the menu that is kept.
  if (!debugMenu_ && debugMenuPrefab) {
    debugMenu_ = Instantiate(*debugMenuPrefab, canvasTransform.get()).Get<DebugMenuBase>();
    if (debugMenu_) debugMenu_->ManualStart(*this);
  }
  if (debugMenu_) debugMenu_->Show();
}

void SystemService::UpdateInputStateOnDebugMenu(FullScreenInputHandler& inputHandler) {
  // A menu that is hidden or not made yet leaves the input handler untouched.
  if (debugMenu_ && debugMenu_->Visible()) debugMenu_->UpdateInputState(inputHandler);
}

void SystemService::SetEnableFpsView(bool enabled) {
  // Switching off never makes a view, and keeps an existing one for the next time.
  if (!enabled) {
    if (fpsView_) fpsView_->Hide();
    return;
  }
  if (!fpsView_)
    if (const SceneObject* view = Assets::Template("Pelko/Prefabs/FpsView"))
      fpsView_ = Instantiate(*view, canvasTransform.get()).Get<FpsView>();
  if (fpsView_) fpsView_->Show(*this);
}

void SystemService::SetEnableLevelMoveDebug(bool enabled) {
  if (levelButtonsRoot) levelButtonsRoot->SetActive(enabled);
}

std::string SystemService::GetDebugLevelInfo() const {
  return DebugLevelInfoProvider ? DebugLevelInfoProvider() : std::string();
}

bool SystemService::GetDebugUnlimitedAmmo() const { return DebugUnlimitedAmmoGetter && DebugUnlimitedAmmoGetter(); }
void SystemService::SetDebugUnlimitedAmmo(bool on) {
  if (OnToggleUnlimitedAmmo) OnToggleUnlimitedAmmo(on);
}

void SystemService::SimulateNewInstallForDebug() {
  if (!OnSimulateNewInstallButton)
    return Log::Error("OnSimulateNewInstallButton not set. SimulateNewInstallForDebug() is ignored.");
  OnSimulateNewInstallButton();
}

void SystemService::ShowOfferPreviewForDebug() {
  if (!OnOfferPreviewButton) return Log::Error("OnOfferPreviewButton not set. ShowOfferPreviewForDebug() is ignored.");
  OnOfferPreviewButton();
}

}  // namespace Pelko::HyperCasual
