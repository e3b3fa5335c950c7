/*
 * Boots the game in steps and answers the static accessors through one registered instance. On
 * start the object registers itself and runs the boot routine, which waits two frames, starts the
 * services, then the level cycle, and takes the cover away last. Each frame mutes the sound during
 * an ad and, once the services are up, passes the elapsed time on to them. The A/B tests are built
 * from the game manager's tables, and built anew when a developer simulates a new install.
 */
#include "game/flow/Main.h"

#include "engine/app/App.h"
#include "engine/app/Gui.h"
#include "engine/canvas/Canvas.h"
#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"
#include "engine/sound/Sound.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/flow/GameManager.h"
#include "game/flow/GameSettings.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/telemetry/AbTests.h"
#include "game/services/SystemService.h"
#include "game/services/analytics/Analytics.h"
#include "game/services/developers/CpiTestKit.h"
#include "game/ui/range/BolaOfferController.h"
#include "game/view/style/RenderBudget.h"

namespace Doduva {

COMPONENT(Main);

namespace {
constexpr int CoverOrder = 32767;  // over every other canvas
constexpr int FramesPerSecond = 60;

// Set in OnStart, so the accessors answer null or false until then.
PerRun<Ref<Main>> instance;
}  // namespace

// ---- The way to everything -----------------------------------------------------------------------------

Doduva::GameManager* Main::GameManager() { return *instance ? (*instance)->gameManager.get() : nullptr; }
Doduva::GameSettings* Main::GameSettings() { return *instance ? (*instance)->gameSettings.get() : nullptr; }
Doduva::AbTests* Main::AbTests() { return *instance ? (*instance)->abTests_.get() : nullptr; }
Pelko::HyperCasual::SystemService* Main::SystemService() {
  return *instance ? (*instance)->systemService.get() : nullptr;
}
Pelko::HyperCasual::CpiTestKit* Main::CpiTestKit() { return *instance ? (*instance)->cpiTestKit.get() : nullptr; }

Doduva::PlayData* Main::PlayData() {
  const auto* manager = GameManager();
  return manager ? manager->PlayData() : nullptr;
}
LevelTable* Main::CurrentLevelTable() {
  const auto* manager = GameManager();
  return manager ? manager->currentLevelTable.get() : nullptr;
}
Pelko::HyperCasual::Analytics* Main::Analytics() {
  const auto* service = SystemService();
  return service ? service->Analytics() : nullptr;
}
bool Main::AdPlaying() {
  const auto* service = SystemService();
  return service && service->AdPlaying();
}

// ---- Boot ----------------------------------------------------------------------------------------------

Main::Main() = default;
// Defined here, where AbTests is a complete type: the header only declares it, and the unique_ptr
// needs it whole to delete it.
Main::~Main() = default;

// The cover stands on a canvas and in the GUI, so that neither a late canvas nor a developers' view shows through.
void Main::OnCreate() {
  const Color black(0, 0, 0, 1);
  // A single black pixel that OnGui stretches over the screen. The pointer is also the switch:
  // once it is reset, OnGui draws nothing.
  bootCoverTexture_ = std::make_shared<Texture>(1, 1);
  bootCoverTexture_->Set(0, 0, black);
  bootCoverTexture_->Changed();

  bootCover_ = new SceneObject("BootCover");
  bootCover_->Add<Canvas>().sortingOrder = CoverOrder;
  bootCover_->Add<Image>().SetColor(black);
}

void Main::OnGui() {
  if (bootCoverTexture_) Gui::DrawTexture({{}, Graphics::ScreenSize()}, *bootCoverTexture_);
}

void Main::OnStart() {
  *instance = this;
  Start(BootSequence());
}

Routine Main::BootSequence() {
  // Without a manager the routine ends here, and the cover stays up.
  if (!gameManager) {
    Log::Error("Main.gameManager isn't set: there is nothing to play", this);
    App::GoalLost();
    co_return;
  }
  // Whoever made the scene can still set up the manager during these frames, as LevelRun does with
  // its single level, because the cycle starts only after them.
  co_await NextFrame();
  co_await NextFrame();

  World::Guarded(this, [this] { StartServices(); });  // the game plays without them, too
  Graphics::Quality().targetFrameRate = FramesPerSecond;
  RenderBudget::ApplyBootSwitches();
  Input::SetMultiTouch(false);
  Log::Info(fmt::format("Main.BootSequence: init done at {:.2f}s (splashFinished=True)", Time::RealNow()));

  Start(gameManager->StartGame());  // builds the first level before the cover goes
  RemoveCover();
}

void Main::StartServices() {
  if (!systemService) return Log::Error("Main.systemService isn't set: the game plays without services", this);
  // Files alone decide this: a save that can't be read, or one put aside, still makes a returning
  // user.
  const bool isReturningUser = PlayData::Exists();
  abTests_ =
      std::make_unique<Doduva::AbTests>(gameManager->abLevelTables, gameManager->legacyLevelTables, isReturningUser);
  // The hub has to get the entries before RefetchAbTests, below, can read the values drawn for
  // them.
  systemService->ManualStart(abTests_->CreateEntries(), {}, cpiTestKit.get());
  // Analytics are looked up at each report, and a reason that comes while there are none is
  // dropped. One that PlayData has been holding back is delivered during this call.
  PlayData::SetIntegrityReporter([](const std::string& reason) {
    if (auto* analytics = Analytics()) analytics->AddEvent("tn_save_integrity", {{"reason", reason}});
  });
  RefetchAbTests();
  WireDeveloperMenu();
  // Set last: when there is no service, or a step above throws, OnFrame never calls ManualUpdate.
  booted_ = true;
}

void Main::RemoveCover() {
  // Ends the GUI half of the cover; the canvas half is hidden before it is destroyed, so that it
  // doesn't matter when Destroy takes effect.
  bootCoverTexture_.reset();
  bootCover_->SetActive(false);
  Destroy(bootCover_.get());
}

void Main::OnFrame() {
  Sound::SetVolume(AdPlaying() ? 0 : 1);  // sounds go on unheard
  if (booted_) systemService->ManualUpdate(Time::Delta());
}

void Main::OnDestroy() { RenderBudget::RestoreAll(); }

void Main::RefetchAbTests() {
  // StartServices makes the tests only after it has found the service, so checking the tests is
  // enough here.
  if (auto* tests = AbTests()) tests->FetchAssigned(SystemService()->GetAbTestValueList());
}

// ---- Developers ------------------------------------------------------------------------------------------

void Main::WireDeveloperMenu() {
  systemService->OnSimulateNewInstallButton = [this] { SimulateNewInstall(); };
  systemService->DebugUnlimitedAmmoGetter = &Bola::BolaAmmoRuntime::DebugUnlimitedAmmo;
  systemService->OnToggleUnlimitedAmmo = &Bola::BolaAmmoRuntime::SetDebugUnlimitedAmmo;
  // Searched for at each press, inactive objects included, since the offer may be hidden at that
  // moment.
  systemService->OnOfferPreviewButton = [] {
    if (auto* offer = FindFirst<UI::BolaOfferController>(Search::IncludeInactive))
      offer->StartPreview();
    else
      Log::Warning("[DebugMenu] 取得画面プレビュー: BolaOfferController がシーンに居ない");
  };
}

void Main::SimulateNewInstall() {
  gameManager->ResetProgressForDebug();
  // False stands for isReturningUser: the arms are drawn as for a new player. The tests must be
  // replaced before their entries go to the service.
  abTests_ = std::make_unique<Doduva::AbTests>(gameManager->abLevelTables, gameManager->legacyLevelTables, false);
  systemService->ReassignAbTestsAndReload(abTests_->CreateEntries());
}

}  // namespace Doduva
