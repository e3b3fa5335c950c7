#include "tests/game/services/HubTest.h"

namespace Pelko::HyperCasual {
namespace {

using Format = IAdvertSdk::Format;

class AdServiceTest : public HubTest {
 protected:
  // Builds the scene parts the service works with, but does not start the hub, so each test can
  // still change the network, the keys or the ready formats.
  AdServiceTest() {
    auto& object = *new SceneObject("Next", &hub->Owner());
    button = &object.Add<Button>();
    hub->adService = &hub->Owner().Add<AdService>();
    hub->adService->emergencyNextButton = button;
    hub->canvas = &(new SceneObject("Canvas"))->Add<Canvas>();
  }
  AdService& Adverts() { return *hub->adService; }
  // Counts the frames until the call is made once more; earlier calls do not matter. The check
  // follows the frame, so the smallest hit is 1, and 0 means it did not happen within the limit.
  int FramesUntil(const std::string& call, int more) {
    const int before = adverts->Count(call);
    for (int frame = 1; frame <= more; ++frame)
      if (Frame(); adverts->Count(call) > before) return frame;
    return 0;
  }

  Button* button = nullptr;
};

TEST_F(AdServiceTest, FailedLoadsWaitEverLonger) {
  Start();
  EXPECT_GT(FramesUntil("load interstitial", 2), 0);
  // The wait doubles with each failure and stops growing at 64 s, hence the repeated last value.
  // At ten frames a second, 2 s are 20 frames, give or take one.
  for (const int seconds : {2, 4, 8, 16, 32, 64, 64}) {
    adverts->interstitial.LoadFailed();
    EXPECT_NEAR(FramesUntil("load interstitial", 1000), seconds * 10, 1);
  }
  adverts->ready = {Format::Interstitial};
  Play(1.1f);
  EXPECT_TRUE(hub->InterstitialReady());
  // A load that came through resets the waiting, so this failure costs 2 s again and not 64.
  adverts->interstitial.LoadFailed();
  EXPECT_NEAR(FramesUntil("load interstitial", 1000), 20, 1);
}

TEST_F(AdServiceTest, WithoutANetworkItTriesEveryTwoSeconds) {
  connected = false;
  Start();
  Play(60);
  EXPECT_EQ(adverts->Count("load interstitial"), 0);
  connected = true;
  // 21 frames are one full wait of 2 s and a frame more, as the connection may return just after a
  // try.
  EXPECT_GT(FramesUntil("load interstitial", 21), 0);
}

TEST_F(AdServiceTest, ARewardedAdvertIsLoadedOnRequestAndFirst) {
  Start();
  FramesUntil("load interstitial", 2);
  Play(10);
  EXPECT_EQ(adverts->Count("load rewarded"), 0);
  hub->LoadRewarded();
  EXPECT_EQ(FramesUntil("load rewarded", 5), 1);
  // On its own this failure would bring a new load after about 20 frames. The pending rewarded
  // request holds it back for all 100.
  adverts->interstitial.LoadFailed();
  EXPECT_EQ(FramesUntil("load interstitial", 100), 0);  // it waits for the rewarded one
  // Failures in a row build up a long wait, so a load in the very next frame shows that the
  // request ended it.
  for (int i = 0; i < 6; ++i) adverts->rewarded.LoadFailed();
  hub->LoadRewarded();  // cuts the wait short
  EXPECT_EQ(FramesUntil("load rewarded", 5), 1);
  hub->LoadRewarded();
  EXPECT_EQ(FramesUntil("load rewarded", 50), 0);  // it is loading
  adverts->ready = {Format::Rewarded};
  Play(1.1f);
  EXPECT_TRUE(hub->RewardedReady());
  EXPECT_GT(FramesUntil("load interstitial", 21), 0);
}

TEST_F(AdServiceTest, ARewardIsGrantedOnce) {
  adverts->ready = {Format::Rewarded};
  Start();
  hub->LoadRewarded();
  Play(2);
  const RoutineHandle show = hub->Start(hub->CoShowRewarded());
  // Starting the routine runs it up to its first wait, so the SDK is called before a frame has
  // passed.
  EXPECT_EQ(adverts->calls.back(), "show rewarded");
  adverts->rewarded.RewardReceived();
  adverts->rewarded.Hidden();
  Frame();
  EXPECT_FALSE(show.IsRunning());
  EXPECT_TRUE(hub->LastRewardedReceived());
  Play(5);
  EXPECT_FALSE(hub->RewardedReady());  // until somebody asks for the next
  hub->Start(hub->CoShowRewarded());
  // The earlier reward must not count for a show that had no advert ready, or one advert would pay
  // twice.
  EXPECT_FALSE(hub->LastRewardedReceived());
  EXPECT_EQ(adverts->Count("show rewarded"), 1);
}

TEST_F(AdServiceTest, AnAdvertThatNeverEndsLeavesAWayOut) {
  adverts->ready = {Format::Interstitial};
  Start();
  Play(2);
  EXPECT_FALSE(hub->canvas->IsEnabled());
  const RoutineHandle show = hub->Start(Adverts().CoShowInterstitial({}));
  // The way out appears after about five seconds: not yet at 4.8, but there at 5.2.
  Play(4.8f);
  EXPECT_FALSE(button->Owner().IsActive());
  Play(0.4f);
  EXPECT_TRUE(button->Owner().IsActive());
  // The button is drawn only while the canvas is enabled, so the service switches it on with the
  // button and off again when the show ends.
  EXPECT_TRUE(hub->canvas->IsEnabled());
  button->Clicked();
  Frame();
  EXPECT_FALSE(show.IsRunning());
  // Leaving by the button still counts as a shown advert.
  EXPECT_TRUE(Adverts().LastAdShown());
  EXPECT_FALSE(hub->canvas->IsEnabled());
}

TEST_F(AdServiceTest, ClicksCountOnceAndOnlyEarningsAreReported) {
  adverts->ready = {Format::Interstitial};
  Start();
  Play(2);
  hub->Start(Adverts().CoShowInterstitial({}));
  adverts->interstitial.Clicked();
  adverts->interstitial.Clicked();
  adverts->banner.Clicked();
  adverts->banner.Clicked();
  // Four clicks, but repeated ones on the same format are dropped: one for the interstitial and
  // one for the banner.
  EXPECT_EQ(analytics->Count("pk_ad_click"), 2);
  adverts->banner.RevenuePaid({0, "net", "unit", "place"});
  EXPECT_EQ(analytics->Count("pk_revenue"), 0);
  adverts->interstitial.RevenuePaid({0.25, "net", "unit", "place"});
  EXPECT_EQ(analytics->Last(), (Texts{"placement=interstitial", "revenue=0.25"}));
  // The same format counts again once revenue has been reported in between.
  adverts->banner.Clicked();
  EXPECT_EQ(analytics->Count("pk_ad_click"), 3);
}

TEST_F(AdServiceTest, TheBannerShowsWhenItFirstLoads) {
  Start();
  adverts->banner.Loaded();
  // Hidden before the first frame after loading. The second load must not bring the banner back,
  // so one show and one hide is the whole record.
  hub->HideBanner();
  Frame();
  adverts->banner.Loaded();
  Frame();
  EXPECT_EQ(adverts->Count("show banner"), 1);
  EXPECT_EQ(adverts->Count("hide banner"), 1);
}

TEST_F(AdServiceTest, WithoutIdentifiersNoFormatIsUsed) {
  // Keys without identifiers replace the usual ones before the start. Ready formats and an
  // explicit request then lead to no SDK call.
  Assets::Put("Pelko/AdKeys", std::make_shared<AdKeys>());
  adverts->ready = {Format::Interstitial, Format::Rewarded};
  Start();
  hub->LoadRewarded();
  Play(5);
  EXPECT_EQ(adverts->calls, Texts{});
  EXPECT_FALSE(hub->Start(Adverts().CoShowInterstitial({})).IsRunning());
  // An advert that is not in use is not reported as one that was not ready.
  EXPECT_EQ(analytics->Count("pk_interstitial_not_ready"), 0);
}

}  // namespace
}  // namespace Pelko::HyperCasual
