// The developers' menu: what this build and device are, switches, and buttons for what is hard to reach in play.
// A template may leave out what it doesn't need.
#pragma once

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Engine {
class Button;
class Text;
class Toggle;
}  // namespace Engine

namespace Pelko {

class FullScreenInputHandler;
namespace HyperCasual {
class SystemService;
}

class DebugMenuBase : public Component {
 public:
  Ref<SceneObject> visibleRoot;  // active while the menu is open
  Ref<Text> versionsText, resolutionText, physicsFpsText, testGroupText, errorText, inputText, levelInfoText;
  Ref<Toggle> fpsToggle, lvMoveToggle, adStopToggle, unlimitedAmmoToggle;
  Ref<Button> mediationDebuggerButton, creativeDebuggerButton, resetSaveDataButton, inAppReviewButton, closeButton,
      reloadAbTestButton, simulateNewInstallButton, offerPreviewButton;
  FIELDS(visibleRoot, versionsText, resolutionText, physicsFpsText, testGroupText, errorText, inputText, levelInfoText,
         fpsToggle, lvMoveToggle, adStopToggle, unlimitedAmmoToggle, mediationDebuggerButton, creativeDebuggerButton,
         resetSaveDataButton, inAppReviewButton, closeButton, reloadAbTestButton, simulateNewInstallButton,
         offerPreviewButton)

  void ManualStart(HyperCasual::SystemService& systemService);
  void ManualUpdate();  // in every frame while it is open
  void Show();
  void Hide();
  bool Visible() const;
  void UpdateInputState(FullScreenInputHandler& inputHandler);
  void UpdateAbTestText();
  void UpdateResolutionText();
  void UpdatePhysicsFpsText();
  void UpdateLevelInfoText();

 private:
  void WireToggles();
  void WireButtons();
  void UpdateReadouts();
  void SimulateNewInstall();
  Ref<HyperCasual::SystemService> systemService_;
};

}  // namespace Pelko
