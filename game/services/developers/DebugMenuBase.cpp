/*
 * Joins the menu's widgets to SystemService: switches and buttons call it, and texts show what it
 * reports. ManualStart has to run first, because it stores the service that Show and the readouts
 * use unchecked; it also wires the widgets and leaves the menu hidden. While the menu is open,
 * ManualUpdate refreshes the readouts now and then, whereas the test groups are rewritten only at
 * the start and after actions that can change them. Widgets that the template leaves out are
 * skipped, in Write for texts and in the wiring for the rest.
 */
#include "game/services/developers/DebugMenuBase.h"

#include "engine/canvas/Canvas.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Graphics.h"
#include "engine/services/Services.h"
#include "game/services/SystemService.h"
#include "game/services/screen/FullScreenInputHandler.h"

namespace Pelko {

COMPONENT(DebugMenuBase);

using HyperCasual::SystemService;

namespace {
// About one second at 60 frames a second.
constexpr int FramesBetweenReadouts = 64;
constexpr int ShownTestGroups = 6;

void Write(const Ref<Text>& to, std::string text) {
  if (to) to->SetText(std::move(text));
}
}  // namespace

void DebugMenuBase::ManualStart(SystemService& systemService) {
  systemService_ = &systemService;
  WireToggles();
  WireButtons();
  UpdateAbTestText();
  Hide();
}

void DebugMenuBase::WireToggles() {
  // Taking the setter as a member pointer lets one lambda serve all four switches.
  const auto wire = [this](const Ref<Toggle>& toggle, bool isOn, void (SystemService::*change)(bool)) {
    if (!toggle) return;
    // Set quietly, so showing the starting state doesn't count as a change made by the developer.
    toggle->SetQuietly(isOn);
    toggle->Changed.Add(this, [this, change](bool on) { (systemService_.get()->*change)(on); });
  };
  wire(fpsToggle, false, &SystemService::SetEnableFpsView);
  wire(lvMoveToggle, false, &SystemService::SetEnableLevelMoveDebug);
  wire(adStopToggle, systemService_->InterstitialTimerPaused(), &SystemService::SetInterstitialTimerPaused);
  wire(unlimitedAmmoToggle, systemService_->GetDebugUnlimitedAmmo(), &SystemService::SetDebugUnlimitedAmmo);
}

void DebugMenuBase::WireButtons() {
  const auto wire = [this](const Ref<Button>& button, auto action) {
    if (button) button->Clicked.Add(this, action);
  };
  wire(mediationDebuggerButton, [this] {
    systemService_->ShowMediationDebugger();
    Log::Info("Show MediationDebugger");
  });
  wire(creativeDebuggerButton, [this] {
    systemService_->ShowCreativeDebugger();
    Log::Info("Show CreativeDebugger");
  });
  wire(resetSaveDataButton, [this] {
    systemService_->ResetSaveData();
    UpdateAbTestText();
    if (Text* label = resetSaveDataButton->Owner().InChildren<Text>()) label->SetText("Now start again");
  });
  wire(inAppReviewButton, [this] { systemService_->RequestInAppReviewForDebug(); });
  wire(closeButton, [this] { Hide(); });
  wire(reloadAbTestButton, [this] {
    systemService_->ReassignAbTestsAndReload();
    UpdateAbTestText();
    UpdateLevelInfoText();
  });
  wire(simulateNewInstallButton, [this] { SimulateNewInstall(); });
  wire(offerPreviewButton, [this] {
    // Closed first, so that the menu isn't open over the preview.
    Hide();
    systemService_->ShowOfferPreviewForDebug();
  });
}

void DebugMenuBase::SimulateNewInstall() {
  systemService_->SimulateNewInstallForDebug();
  systemService_->SetDebugUnlimitedAmmo(false);
  // The service was told in the line before, so the switch only has to follow, without calling it
  // again.
  if (unlimitedAmmoToggle) unlimitedAmmoToggle->SetQuietly(false);
  UpdateAbTestText();
  UpdateLevelInfoText();
}

void DebugMenuBase::Show() {
  if (visibleRoot) visibleRoot->SetActive(true);
  Write(versionsText, fmt::format("app: {}\nbuild: {}\ndevice: {}", Device::Version(), systemService_->BuildVersion(),
                                  Device::Model()));
  // ManualUpdate goes by the global frame number, not by the time of opening; without this call
  // old values could stand until the next multiple of 64.
  UpdateReadouts();
}

void DebugMenuBase::Hide() {
  if (visibleRoot) visibleRoot->SetActive(false);
}

// Without a root the menu counts as closed, even after Show.
bool DebugMenuBase::Visible() const { return visibleRoot && visibleRoot->IsActive(); }

void DebugMenuBase::ManualUpdate() {
  if (Time::Frame() % FramesBetweenReadouts == 0) UpdateReadouts();
}

void DebugMenuBase::UpdateReadouts() {
  UpdateResolutionText();
  UpdatePhysicsFpsText();
  UpdateLevelInfoText();
  Write(errorText, systemService_->LastError());
}

void DebugMenuBase::UpdateAbTestText() {
  const HyperCasual::AbTestValueList values = systemService_->GetAbTestValueList();
  std::string text;
  // A group without a value still gets its line, such as "2: ", so the numbering has no gaps.
  for (int i = 0; i < ShownTestGroups; ++i)
    text += fmt::format("{}: {}\n", i, values.GetTestGroupRawValue(i).value_or(""));
  Write(testGroupText, std::move(text));
}

void DebugMenuBase::UpdateResolutionText() {
  const Vec2 screen = Graphics::ScreenSize();
  Write(resolutionText, fmt::format("{:.0f} x {:.0f} {}dpi", screen.x, screen.y, systemService_->ScreenDpi()));
}

void DebugMenuBase::UpdatePhysicsFpsText() {
  // The rate of the fixed step, not a measured one: 0.02 s shows as 50.0.
  Write(physicsFpsText, fmt::format("PhysicsFps: {:.1f}", 1 / Time::Step()));
}

void DebugMenuBase::UpdateLevelInfoText() { Write(levelInfoText, systemService_->GetDebugLevelInfo()); }

// Not among the readouts, since it needs the handler from its caller. Each pointer gets a line,
// such as "0:D 0.50 0.25" for one held down.
void DebugMenuBase::UpdateInputState(FullScreenInputHandler& inputHandler) {
  std::string text;
  for (const IPointer* pointer : inputHandler.GetPointers()) {
    const Vec2 at = pointer->NormalizedScreenPosition();
    text += fmt::format("{}:{} {:.2f} {:.2f}\n", pointer->Id(), pointer->Down() ? "D" : "U", at.x, at.y);
  }
  Write(inputText, std::move(text));
}

}  // namespace Pelko
