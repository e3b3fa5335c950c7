/*
 * Checks the hub's start, its saved record, test groups, play time, analytics events, and the
 * pacing of adverts and the store review. A test sets up the fakes or a stored record, calls Start
 * and steps frames, then looks at what the phone was told or what was saved. To follow a value
 * into a later start it calls BeginRun and Start again, which leaves only the saved record. Events
 * can wait for a frame, so many checks come after a Frame or Play.
 */
#include <cmath>

#include "engine/base/Random.h"
#include "engine/services/Json.h"
#include "tests/game/services/HubTest.h"

namespace Pelko::HyperCasual {
namespace {

constexpr const char* RecordKey = "Pelko.HyperCasual.SystemService.SaveData";

class SystemServiceTest : public HubTest {
 protected:
  static AbTestEntries Tests(std::vector<std::string> arms) { return {AbTestEntry(0, "LT", std::move(arms))}; }
  // Reads the saved text and not the hub's own record, so it shows what a later start would find.
  SystemService::SaveData Stored() {
    SystemService::SaveData record;
    Json::FromText(Preferences::GetString(RecordKey), record);
    return record;
  }
  // Saved at once, because BeginRun reloads the preferences. The usual order is Store, BeginRun,
  // Start.
  void Store(const SystemService::SaveData& record) {
    Preferences::SetString(RecordKey, Json::ToText(record)), Preferences::Save();
  }
};

// ---- Start -----------------------------------------------------------------------------------

TEST_F(SystemServiceTest, FirstStartTellsOfTheInstallAfterTheUserProperties) {
  adverts->initialized = false;
  Start(Tests({"a"}));
  Play(1);
  // As long as the advert platform isn't initialized, nothing is sent. What has waited then leaves
  // in one frame, the user properties first, so that the install event already counts for its
  // group.
  EXPECT_EQ(analytics->told, Texts{});
  adverts->initialized = true;
  Frame();
  EXPECT_EQ(analytics->told, (Texts{"test_group_0=LT_a", "pk_first_open"}));
  EXPECT_TRUE(analytics->Last().at(0).starts_with("install_time="));
}

TEST_F(SystemServiceTest, LaterStartsDrawNothingAndKeepTheRecord) {
  Start(Tests({"a"}));
  hub->SetEnableVibration(false);
  BeginRun();
  Start(Tests({"b"}));
  Frame();
  // The group is still the one drawn in the first run, although only "b" is on offer now, and no
  // second install is told.
  EXPECT_EQ(analytics->told, (Texts{"test_group_0=LT_a"}));
  EXPECT_FALSE(hub->VibrationEnabled());
}

TEST_F(SystemServiceTest, AnUnreadableRecordIsMadeAnew) {
  // A text cut short, a list in place of an object, and a field of the wrong type. In the last one
  // testGroupAssigned is readable, but it must not survive, or no group would be drawn.
  for (const char* text : {"{\"totalPlayTime\": 12", "[]", R"({"testGroupAssigned": true, "msaa": "two"})"}) {
    Preferences::SetString(RecordKey, text);
    Preferences::Save();
    BeginRun();
    Start(Tests({"a"}));
    EXPECT_EQ(analytics->Count("pk_first_open"), 1) << text;
    EXPECT_EQ(Stored().testGroupValues, Texts{"LT_a"}) << text;
  }
}

// Writes a text under the name that Album reads as a number, so the saved record can't be read as
// an Album.
struct OtherAlbum {
  std::string pages = "three";
  FIELDS(pages)
};
struct Album {
  int pages = 1;
  std::vector<std::string> pictures;
  FIELDS(pages, pictures)
};

TEST_F(SystemServiceTest, KeepsARecordOfTheGames) {
  Start();
  EXPECT_EQ(hub->LoadUserData<Album>().pages, 1);
  EXPECT_TRUE(hub->SaveUserData(Album{3, {"れ", "\"b\""}}));
  BeginRun();
  Start();
  EXPECT_EQ(hub->LoadUserData<Album>().pictures, (Texts{"れ", "\"b\""}));
  hub->SaveUserData(OtherAlbum{});
  EXPECT_EQ(hub->LoadUserData<Album>().pages, 1);  // what can't be read is a new one
}

TEST_F(SystemServiceTest, TheInstallTimeIsThatOfTheOldestFolder) {
  // A folder that doesn't exist gives the largest value, so it can't win when the oldest is looked
  // for.
  EXPECT_EQ(SystemService::GetInstallTimestamp({"/nowhere/at/all"}), INT64_MAX);
  const std::int64_t time = SystemService::GetInstallTimestamp({"/nowhere/at/all", folder.path});
  // The time is in microseconds but exact only to the second. The temporary folder has just been
  // made, so it lies within a minute of now.
  EXPECT_EQ(time % 1'000'000, 0);
  EXPECT_LT(std::abs(time / 1'000'000 - static_cast<std::int64_t>(std::time(nullptr))), 60);
}

// ---- A/B groups ------------------------------------------------------------------------------

TEST_F(SystemServiceTest, DrawsAValueForEveryTestThatTheDeviceCanRun) {
  Start({std::nullopt, AbTestEntry(1, "Empty", {}),
         AbTestEntry(2, "Buzz", {"on", "off"}, AbTestEntry::RequiredFeature::Vibrator), AbTestEntry(3, "LT", {"a"})});
  // Each test keeps its place in the list, also when there is none or it has no values, because
  // values are looked up by index. This phone has no vibrator, so "Buzz" gets null in place of an
  // arm.
  EXPECT_EQ(Stored().testGroupValues, (Texts{"", "", "Buzz_null", "LT_a"}));
  Frame();
  EXPECT_TRUE(WasLogged("SystemService.InitializeAbTest(): Entry has no value. index=1 prefix=Empty"));
}

TEST_F(SystemServiceTest, EveryCandidateIsDrawnForSomebody) {
  Engine::Random::Seed(1);
  Start(Tests({"a", "b", "c"}));
  std::set<std::string> drawn;
  // If the draw is fair, 20 tries miss a given one of three values with a chance of (2/3)^20,
  // about 0.0003; the fixed seed makes the outcome the same each time.
  for (int i = 0; i < 20; ++i) {
    hub->ReassignAbTestsAndReload();
    drawn.insert(*hub->GetAbTestValueList().GetTestGroupRawValue(0));
  }
  EXPECT_EQ(drawn, (std::set<std::string>{"LT_a", "LT_b", "LT_c"}));
}

TEST_F(SystemServiceTest, ANewDrawShowsThroughAndReloadsTheLevel) {
  hub->ReassignAbTestsAndReload();
  EXPECT_EQ(hub->GetAbTestValueList().GetTestGroupRawValue(0), std::nullopt);  // not started yet
  Start(Tests({"a"}));
  const AbTestValueList view = hub->GetAbTestValueList();
  int reloads = 0;
  hub->OnReloadButton = [&] { ++reloads; };
  hub->ReassignAbTestsAndReload(Tests({"b"}));
  // The view was taken before the second draw and still shows the new value, so it looks into the
  // hub's values and is no copy of them.
  EXPECT_EQ(view.GetTestGroupRawValue(0), "LT_b");
  EXPECT_EQ(reloads, 1);
}

TEST_F(SystemServiceTest, NothingIsSavedAfterAReset) {
  Store({.totalPlayTime = 500, .testGroupAssigned = true});
  BeginRun();
  Start(Tests({"a"}));
  hub->ResetSaveData();
  Play(1);
  // A level start saves at other times. After the reset it must not write the old 500 s back.
  hub->OnLevelStart("Level", true, false, false);
  EXPECT_EQ(Stored().totalPlayTime, 0);
  EXPECT_EQ(Stored().testGroupValues, Texts{"LT_a"});
}

// ---- Time ------------------------------------------------------------------------------------

TEST_F(SystemServiceTest, AHeartbeatTellsOfPlayWithoutLevelEvents) {
  Start();
  // The level event after 20 s starts the count anew, so 29 s later there is no heartbeat although
  // 49 s were played. It comes once 30 s have gone by without a level event, and again after 30
  // more. The extra 0.2 s leaves room for rounding.
  Play(20);
  hub->OnLevelStart("Level", true, false, false);
  Play(29);
  EXPECT_EQ(analytics->Count("pk_engagement"), 0);
  Play(1.2f);
  EXPECT_EQ(analytics->Count("pk_engagement"), 1);
  Play(30.2f);
  EXPECT_EQ(analytics->Count("pk_engagement"), 2);

  hub->OnLevelStart("Level", true, false, false);  // saves
  BeginRun();
  Start();
  Play(1);
  EXPECT_EQ(analytics->Count("pk_engagement"), 0);  // the time of earlier runs is no pause in this one
}

// ---- Levels and errors -----------------------------------------------------------------------

TEST_F(SystemServiceTest, LevelEventsCarryTheirMetrics) {
  Start();
  hub->OnLevelStart("", true, false, false);
  // An empty level name is left out and not sent as an empty value.
  EXPECT_EQ(analytics->Last(), Texts{"total_play_time=0"});
  hub->OnLevelEnd("Street", true);  // everything ran during an advert
  EXPECT_EQ(analytics->told.back(), "end");
  // No frame has counted yet, so the average must be 0 and not the result of a division by zero.
  EXPECT_EQ(analytics->Last(), (Texts{"level_name=Street", "level_time=0", "avg_frame_time=0", "total_play_time=0",
                                      "frame_spike=0", "success=1"}));
  Play(2);
  hub->OnPause(true);
  Play(1);
  hub->OnLevelFail(true);
  EXPECT_EQ(analytics->told.back(), "pk_level_fail");
  EXPECT_EQ(analytics->Last().size(), 4u);
  EXPECT_EQ(analytics->Last().back(), "frame_spike=-1");
  // The fail has closed the level, so the end that follows sends nothing.
  hub->OnLevelEnd("Street", false);
  EXPECT_EQ(analytics->told.back(), "pk_level_fail");
}

TEST_F(SystemServiceTest, FrameSpikesAreNumbersForEveryExponent) {
  for (const float exponent : {1.0f, 2.5f, 3.0f, 4.0f}) {
    BeginRun();
    // Set between BeginRun and Start, so that the whole run uses it.
    hub->spikePowK = exponent;
    Start();
    hub->OnLevelStart("Level", true, false, false);
    // The short frames give a negative difference, and a negative number to the power of 2.5 is
    // NaN. A NaN would fail both comparisons below.
    for (int i = 0; i < 50; ++i) Frame(i % 2 ? 0.004f : 0.03f);  // shorter and longer than wanted
    EXPECT_GT(hub->CalcFrameSpike(), 0.01f) << exponent;
    EXPECT_LT(hub->CalcFrameSpike(), 0.02f) << exponent;
  }
}

TEST_F(SystemServiceTest, ExceptionsAreReportedWithTheirTrace) {
  Start();
  Log::Warning("only a warning");
  Log::Error("an error");
  Frame();
  // An error is remembered but sends no event; an exception does both.
  EXPECT_EQ(hub->LastError(), "an error");
  EXPECT_EQ(analytics->Count("pk_exception"), 0);
  Log::Exception(std::runtime_error("the rope broke"));
  Frame();
  ASSERT_EQ(analytics->told.back(), "pk_exception");
  EXPECT_EQ(analytics->Last().front(), "message=the rope broke");
  EXPECT_LE(analytics->Last().size(), 9u);
  EXPECT_EQ(hub->LastError(), "the rope broke");
}

TEST_F(SystemServiceTest, AFailingSendDoesNotReportItselfForEver) {
  Start();
  analytics->failsAt = "*";
  Log::Exception(std::runtime_error("the rope broke"));
  hub->OnLevelStart("Level", true, false, false);
  Play(2);
  // Twenty frames later there are still three: a refused event isn't tried again, and the refusal
  // isn't reported as an exception of its own, which would be refused in turn.
  EXPECT_EQ(analytics->attempts, 3);  // the install before, the level, the exception
  analytics->failsAt.clear();
  hub->OnLevelFail(true);
  EXPECT_EQ(analytics->told.back(), "pk_level_fail");
}

TEST_F(SystemServiceTest, LetsGoOfUnusedAssetsWhenMemoryRunsOut) {
  Start();
  // A weak pointer doesn't keep the sprite alive, so it expires as soon as the asset store lets
  // go.
  const std::weak_ptr<Sprite> unused = Assets::Load<Sprite>("Sprites/Round");
  EXPECT_FALSE(unused.expired());
  // The first call gives the handler, the second one runs it.
  Device::LowMemory()();
  EXPECT_TRUE(unused.expired());
}

// ---- Adverts and review ----------------------------------------------------------------------

class PacingTest : public SystemServiceTest {
 protected:
  PacingTest() { adverts->ready = {IAdvertSdk::Format::Interstitial, IAdvertSdk::Format::Rewarded}; }
  // Asks for an advert after 30 s of play. If none is due or ready the routine has ended when this
  // returns; otherwise it runs until the advert is over.
  RoutineHandle Break() { return hub->Start(hub->CoTryShowInterstitial(30)); }
};

TEST_F(PacingTest, AnAdvertIsDueAfterSoMuchPlay) {
  Start();
  Play(29);
  EXPECT_FALSE(Break().IsRunning());
  EXPECT_EQ(adverts->Count("show interstitial"), 0);
  Play(1.2f);
  const RoutineHandle due = Break();
  EXPECT_TRUE(due.IsRunning());
  EXPECT_TRUE(hub->AdPlaying());
  const double played = hub->Record()->totalPlayTime;
  Play(3);
  EXPECT_EQ(hub->Record()->totalPlayTime, played);  // adverts are no play
  adverts->interstitial.Hidden();
  Frame();
  EXPECT_FALSE(due.IsRunning());
  EXPECT_TRUE(hub->LastInterstitialShown());
  EXPECT_LT(hub->InterstitialTimer(), 1);
}

TEST_F(PacingTest, WithoutAnAdvertPlatformNobodyWaits) {
  // Takes the platform that PhoneSdks has by default. It has to happen before Start, and the
  // fixture's own fake is no longer asked.
  PhoneSdks::Current().adverts = PhoneSdks().adverts;
  Start();
  EXPECT_EQ(analytics->Count("pk_first_open"), 1);  // events leave all the same
  Play(31);
  EXPECT_FALSE(Break().IsRunning());
  EXPECT_FALSE(hub->Start(hub->CoShowRewarded()).IsRunning());
  EXPECT_FALSE(hub->AdPlaying() || hub->LastInterstitialShown() || hub->LastRewardedReceived());
}

TEST_F(PacingTest, AnAdvertThatWasNotShownIsTriedAgain) {
  adverts->ready.clear();
  Start();
  Play(31);
  EXPECT_FALSE(Break().IsRunning());
  EXPECT_EQ(analytics->told.back(), "pk_interstitial_not_ready");
  adverts->ready = {IAdvertSdk::Format::Interstitial};
  Play(2);
  Break();
  adverts->interstitial.DisplayFailed();
  Frame();
  EXPECT_FALSE(hub->LastInterstitialShown());
  // A failed display doesn't start the count anew, so the next break may try at once.
  EXPECT_GE(hub->InterstitialTimer(), 30);
  hub->SetInterstitialTimerPaused(true);
  Play(40);
  Break();
  // The count is well over 30, but while it is paused no advert is due. The one show is the failed
  // one from before.
  EXPECT_EQ(adverts->Count("show interstitial"), 1);
}

TEST_F(PacingTest, TheReviewTakesThePlaceOfOneAdvert) {
  Store({.totalPlayTime = 1160, .testGroupAssigned = true});
  BeginRun();
  // BeginRun has made a new fake, so the formats set in the constructor are gone.
  adverts->ready = {IAdvertSdk::Format::Interstitial};
  review->request = std::make_shared<IReviewSdk::Operation>(IReviewSdk::Operation{true, true, "InternalError"});
  Start();
  // 1160 + 39 = 1199 s of play still brings an advert; 32 s later the total is past 1200 and the
  // review comes first.
  Play(39);
  Break();  // 1199 s
  EXPECT_EQ(review->requests, 0);
  EXPECT_EQ(adverts->Count("show interstitial"), 1);
  adverts->interstitial.Hidden();
  Play(32);
  EXPECT_FALSE(Break().IsRunning());
  EXPECT_EQ(review->requests, 1);
  // The request ended with an error, so there is nothing to launch. It still counts as made and is
  // saved, so the next break shows an advert again.
  EXPECT_EQ(review->launches, 0);
  EXPECT_EQ(adverts->Count("show interstitial"), 1);
  EXPECT_EQ(analytics->told.back(), "pk_store_review");
  EXPECT_TRUE(Stored().reviewRequested);
  Break();
  EXPECT_EQ(review->requests, 1);
  EXPECT_EQ(adverts->Count("show interstitial"), 2);
}

TEST_F(PacingTest, TheVolumeFromBeforeTheFirstFadeComesBack) {
  sound->volume = -6;
  Start();
  Play(31);
  Break();
  Play(1);
  EXPECT_EQ(sound->volume, -80);
  adverts->interstitial.Hidden();
  Frame();
  Frame();
  EXPECT_LT(sound->volume, -6);  // on its way back when the next advert comes
  // This fade begins while the volume is still below -6. Taking that as the volume to return to
  // would leave the game quieter after each advert, so the one from before the first fade has to
  // be kept.
  RoutineHandle rewarded = hub->Start(hub->CoShowRewarded());
  Play(1);
  rewarded.Stop();  // also when nobody waits for its end any more
  Play(1);
  EXPECT_FLOAT_EQ(sound->volume, -6);
}

}  // namespace
}  // namespace Pelko::HyperCasual
