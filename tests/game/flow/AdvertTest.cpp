// Time and sound of the whole game while an advert covers the screen.
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/flow/GameManager.h"
#include "game/flow/Main.h"
#include "game/view/aiming/TimeFxController.h"
#include "game/view/camera/CameraControl.h"
#include "tests/engine/core/NewWorld.h"
#include "tests/game/services/HubTest.h"

namespace Doduva {
namespace {

using Pelko::HyperCasual::FakeAdverts;
using Pelko::HyperCasual::IAdvertSdk;

// Shows an interstitial over the running game and checks that time and sound stop with it and come
// back after it. The keys and the fake adverts have to be in place before the game scene is
// instantiated, and three seconds then pass for loading. adverts is declared below the constructor
// but is initialized before its body runs.
struct AdvertTest : testing::Test, Engine::TempFolder, NewWorld {
  AdvertTest() {
    auto keys = std::make_shared<Pelko::AdKeys>();
    keys->interstitialAdUnitId = "interstitial";
    Assets::Put("Pelko/AdKeys", keys);
    adverts->ready = {IAdvertSdk::Format::Interstitial};
    Pelko::HyperCasual::PhoneSdks::Current().adverts = adverts;
    Instantiate(*Assets::Template("Scenes/Game")).InChildren<GameManager>()->onlyLevel =
        Assets::TemplateFromText(R"({ "Level": {} })", "Yard");
    Pass(3);  // until an advert is loaded
  }
  std::shared_ptr<FakeAdverts> adverts = std::make_shared<FakeAdverts>();
};

TEST_F(AdvertTest, TheGameStandsStillAndIsSilent) {
  EXPECT_TRUE(CameraControl::Instance() && CameraControl::Instance()->CurrentLevel());
  // Slow motion is under way when the advert comes, so two parties want the time scale. Afterwards
  // it has to be 1, neither left at 0 nor still slowed.
  TimeFxController::Instance().TriggerTimedSlow(0.2f, 0.5f, 0.05f, 0.1f);

  auto* hub = Main::SystemService();
  hub->Start(hub->CoTryShowInterstitial(0));
  Pass(2);
  ASSERT_TRUE(Main::AdPlaying());
  EXPECT_EQ(Time::Scale(), 0);
  EXPECT_FLOAT_EQ(Time::Step(), 0.02f);
  EXPECT_EQ(Sound::Volume(), 0);

  // Reports the advert as closed; the sound is checked after 0.3 s, the time scale a second later.
  adverts->interstitial.Hidden();
  Pass(0.3f);
  ASSERT_FALSE(Main::AdPlaying());
  EXPECT_EQ(Sound::Volume(), 1);
  Pass(1);
  EXPECT_EQ(Time::Scale(), 1);
}

}  // namespace
}  // namespace Doduva
