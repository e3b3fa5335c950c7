// The whole game from its boot on, with two small levels and a phone that keeps what it is told.
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"
#include "game/flow/AdPauseGate.h"
#include "game/flow/CycleServices.h"
#include "game/flow/GameManager.h"
#include "game/flow/GameSettings.h"
#include "game/flow/LevelRun.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/telemetry/PlayTelemetry.h"
#include "game/flow/telemetry/PlayTelemetrySession.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"
#include "game/levels/TableGates.h"
#include "game/services/phone/IAnalyticsSdk.h"
#include "game/services/phone/PhoneSdks.h"
#include "tests/engine/services/TempFolder.h"
#include "tests/game/services/HubTest.h"

namespace Doduva {
namespace {

namespace fs = std::filesystem;
using Texts = std::vector<std::string>;
using Pelko::HyperCasual::IAnalyticsSdk;

// Plays the game's loop through clears, failures, adverts and restarts, and checks it by its log,
// the events it sends and the progress it saves. KeepingPhone collects the events, Counting makes
// a level written in a few words playable, and LevelCycleTest builds an assets folder around such
// levels. A test boots with a table, lets frames pass and compares. BeginRun marks a new start of
// the app: the world is built afresh, while saved progress stays. Logged and Told hand over what
// has gathered and empty it, so each comparison covers only what happened since the last.
struct KeepingPhone : IAnalyticsSdk {
  Texts events;  // names, and the outcome of a play
  bool IsPresent() const override { return true; }
  // Answers at once, so nothing has to wait for the phone to get ready.
  void CheckDependencies(std::function<void(Status)> done) override { done(Status::Available); }
  StandardNames Names() const override { return {"open", "level_start", "level_end", "name", "index"}; }
  // An event with an outcome becomes one text: "tn_play" with the outcome "retry" is kept as
  // "tn_play retry". Other parameters are dropped. The outcome has to hold a string, or std::get
  // throws.
  void LogEvent(const std::string& name, const std::vector<Parameter>& parameters) override {
    std::string text = name;
    for (const Parameter& one : parameters)
      if (one.name == "outcome") text += " " + std::get<std::string>(one.value);
    events.push_back(text);
  }
  void SetUserProperty(const std::string&, const std::string&) override {}
};

// What a real level has in its place: counts people, and opens the play.
class Counting : public Component, public IPlayCounts {
 public:
  // Opens the play with itself as the source of the counts, for the level it sits in. Without
  // this, a clear or a retry would have no play to report.
  void OnStart() override { PlayTelemetry::BeginPlay(this, Owner().InParents<Level>()); }
  int BoundCount() const override { return 1; }
  int RequiredCount() const override { return 1; }
  int ForfeitCount() const override { return 0; }
  std::vector<std::string> ForfeitReasonList() const override { return {}; }
};
// Makes the class available under its name, which the level files below use as "Counting".
COMPONENT(Counting);

// A shooting range reduced to its flags: a test sets isWanted, and the game's loop is expected to
// run the session and then build the level again.
class Range : public Component, public IShootingRange {
 public:
  bool isWanted = false, isRunning = false;
  bool EnterRequested() const override { return isWanted; }
  bool SessionRunning() const override { return isRunning; }
  Routine CoRunSession(Level& hostLevel, SceneObject*) override {
    isRunning = true;
    // The host level is gone from here on, so the coroutine must not touch hostLevel after its
    // wait.
    DestroyNow(&hostLevel.Owner());
    co_await Seconds(0.5f);
    // Both are cleared together. If isWanted stayed set, the range would be asked for again as
    // soon as it closed.
    isRunning = isWanted = false;
  }
  bool ConsumeRebuildRequest() override { return true; }
};

// Root folder, phone and log belong to each test alone. The constructor ends with BeginRun, so a
// test finds a fresh world but still has to call Boot, or one of the LevelRun functions, before
// there is a level.
class LevelCycleTest : public testing::Test {
 protected:
  // The packaged resources with levels of the test's own.
  LevelCycleTest() : packaged_(Assets::Root()), root_(folder.path + "/assets") {
    // Levels is a real folder while everything else is linked to the packaged resources, so the
    // levels written here land beside the game's own assets without changing them.
    fs::create_directories(root_ / "Levels");
    for (const auto& entry : fs::directory_iterator(packaged_))
      if (entry.path().filename() != "Levels") fs::create_symlink(entry.path(), root_ / entry.path().filename());
    // Later tests rely on these values: the 2 shows that a level's own limit survives the table,
    // and OfficeV2 is a switch that a table can take away.
    Write("Levels/Yard", R"({ "Level": { "maxLiveBolas": 2, "levelFeatureKeys": ["OfficeV2"] }, "Counting": {} })");
    Write("Levels/Street", R"({ "Level": { "fog": { "enabled": true } }, "Counting": {} })");
    Assets::SetRoot(root_);
    Log::SetQuiet(true);
    BeginRun();
  }
  ~LevelCycleTest() override {
    // The world goes first, while its assets root is still in place. The packaged root is then
    // restored for whichever test comes next in this process.
    World::Reset();
    Assets::SetRoot(packaged_);
  }

  // The stream is a temporary and closes at the end of the statement, so the text is on disk
  // before the next line reads it.
  void Write(const std::string& path, const std::string& text) { std::ofstream(root_ / (path + ".json")) << text; }

  // The order is that of an app starting: the old world goes, the preferences are read again from
  // what was saved, and a new phone and listener are put in. Events not yet fetched are lost with
  // the old phone.
  void BeginRun() {
    World::Reset();
    Preferences::Reload();
    Pelko::HyperCasual::PhoneSdks::Current().analytics = phone = std::make_shared<KeepingPhone>();
    // Keeps the lines of the loop, the progress and the runtime, and errors of whatever origin.
    // The exact comparisons below hold because other lines are left out.
    Log::Listen([this](const Log::Line& line) {
      if (line.text.starts_with("[Game Loop]") || line.text.starts_with("[Level Progress]") ||
          line.text.starts_with("[Runtime]") || line.level >= Log::Level::Error)
        log.push_back(line.text);
    });
  }

  // Names are not checked against the folder, which lets a test put a missing level into its
  // table.
  static std::shared_ptr<LevelTable> Table(std::vector<std::string> levels) {
    auto table = std::make_shared<LevelTable>();
    table->name = "LT_test";
    for (const std::string& level : levels) table->levelMetaDataList.push_back({"Levels/" + level});
    return table;
  }
  void Boot(std::shared_ptr<LevelTable> table) {
    LevelRun::PlayGame();
    // The manager exists once PlayGame has returned but has not chosen a level yet, so the table
    // has to be put in here, before the first frame.
    FindFirst<GameManager>()->abLevelTables = {table};
    Play(0.2f);
  }
  // Frames are 0.05 s long, so 0.2 s are 4 of them. Rounding keeps the count right where the
  // product falls just short of a whole number.
  static void Play(float seconds) {
    for (int i = 0; i < static_cast<int>(std::lround(seconds * 20)); ++i) World::Frame(0.05f);
  }
  // Requires a level to be standing. A clear, a retry or a failure replaces it, so the reference
  // must not be kept across Play.
  static Level& Now() { return *Main::GameManager()->currentLevel; }
  // The frame of length zero lets through what is waiting for a frame, without moving the game's
  // time on.
  Texts Logged() { return World::Frame(0), std::exchange(log, {}); }
  Texts Told() { return World::Frame(0), std::exchange(phone->events, {}); }

  // Has to be declared before root_, which is built from its path.
  Engine::TempFolder folder;
  std::shared_ptr<KeepingPhone> phone;
  Texts log;

 private:
  const std::string packaged_;
  const fs::path root_;
};

TEST_F(LevelCycleTest, ALevelAlonePlaysAsInTheGame) {
  std::string warning;
  Log::Listen([&](const Log::Line& line) {
    if (line.level == Log::Level::Warning) warning += line.text;
  });
  LevelRun::PlayLevel("Yard");
  auto table = Table({"Yard"});
  // Set on the table alone and then read from the level, which shows that a table put in by hand
  // also rules a level played alone.
  table->envInteractionsEnabled = true;
  FindFirst<GameManager>()->abLevelTables = {table};
  Play(0.2f);
  EXPECT_TRUE(Now().envInteractionsEnabled);
  EXPECT_EQ(Main::CurrentLevelTable(), table.get());
  World::Frame(0);
  // Yard asks for OfficeV2 and the table does not list it. The table wins, and the warning names
  // both.
  EXPECT_EQ(warning, "LT_test switches off what Yard switches on itself: OfficeV2");
}

TEST_F(LevelCycleTest, ALevelIsFoundByItsNumberOrName) {
  // The level has a name of its own, "Statue", so the check shows that this file was found and not
  // the Yard it is made from.
  Write("Levels/Level_007_PlazaStatue", R"({ "name": "Statue", "template": "Levels/Yard" })");
  for (const char* called : {"7", "PlazaStatue", "plazastatue", "Level_007_PlazaStatue"}) {
    LevelRun::PlayLevel(called);
    EXPECT_EQ(FindFirst<GameManager>()->onlyLevel->Name(), "Statue") << called;
    World::Reset();
  }
  EXPECT_THROW(LevelRun::PlayLevel("8"), std::runtime_error);
}

// A file of one's own begins with the game's table, and what it says itself holds.
TEST_F(LevelCycleTest, OneLevelOverAndOverKeepsItsOwnSwitches) {
  const std::string file = folder.path + "/trial.json";
  // Lies outside the assets root and is built on a template inside it, so both ways of finding a
  // file are needed.
  std::ofstream(file) << R"({ "template": "Levels/Yard", "Level": { "cameraShakeEnabled": false } })";
  LevelRun::PlayLevel(file);
  Play(0.2f);
  // The second round plays the level that was built again after the clear. It has to have the same
  // switches, from the same two sources.
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(Now().IsFeatureOn("OfficeV2") && Now().IsFeatureOn("AimIntentPassThrough"));  // its own, the table's
    EXPECT_FALSE(Now().cameraShakeEnabled);
    EXPECT_TRUE(Now().offscreenForfeitEnabled);  // as in LT_cpi
    // Although the switches come from LT_cpi, no table counts as the current one, and the clears
    // leave levelIndex at 0.
    EXPECT_EQ(Main::CurrentLevelTable(), nullptr);
    Now().ForceComplete();
    Play(3);
  }
  EXPECT_EQ(Main::PlayData()->levelIndex, 0);
  EXPECT_THROW(LevelRun::PlayLevel("Nowhere"), std::runtime_error);
}

TEST_F(LevelCycleTest, ADamagedLevelStillPlays) {
  Write("Levels/Twin", R"({ "template": "Levels/Mirror", "Level": { "maxLiveBolas": 7 } })");
  // Twin and Mirror name each other as templates, a circle that loading has to break. The 5 in the
  // list is no path at all.
  Write("Levels/Mirror", R"({ "template": ["Levels/Twin", 5] })");
  // The damage in turn: a component that is a number, one that is a list, a template that is a
  // number, and the circle from above.
  for (const char* text : {R"({ "Level": 7 })", R"({ "Level": [{ "maxLiveBolas": 2 }] })",
                           R"({ "Level": {}, "template": 8 })", R"({ "template": "Levels/Mirror" })"}) {
    const std::string file = folder.path + "/damaged.json";
    std::ofstream(file) << text;
    BeginRun();
    EXPECT_NO_THROW(LevelRun::PlayLevel(file)) << text;
    Play(0.2f);
    // Not throwing is not enough: a level has to be standing after the first frames.
    EXPECT_TRUE(Main::GameManager() && Main::GameManager()->currentLevel) << text;
  }
}

TEST_F(LevelCycleTest, ClearsTheTableAndBeginsAgain) {
  Boot(Table({"Yard", "Street"}));
  EXPECT_EQ(Logged(), (Texts{"[Game Loop] Starting new level cycle - PlayData.levelIndex: 0",
                             "[Level Progress] Loading level at index 0 (Total levels: 2)",
                             "[Runtime] Instantiated level from LevelTable: Yard (Index: 0)"}));
  Now().ForceComplete();
  Play(3);
  EXPECT_EQ(Logged(), (Texts{"[Level Progress] Level completed! Current index: 0",
                             "[Level Progress] Level index incremented to: 1 (Next level will be index 1)",
                             "[Game Loop] Starting new level cycle - PlayData.levelIndex: 1",
                             "[Game Loop] Destroying previous level: Yard(Clone)",
                             "[Level Progress] Loading level at index 1 (Total levels: 2)",
                             "[Runtime] Instantiated level from LevelTable: Street (Index: 1)"}));
  Now().ForceComplete();
  Play(3);
  // The saved index keeps counting while the level repeats: 2 with two levels gives 2 % 2 = 0,
  // which is Yard again. That is why the log speaks both of index 2 and of a next level 0.
  EXPECT_EQ(Logged(), (Texts{"[Level Progress] Level completed! Current index: 1",
                             "[Level Progress] Level index incremented to: 2 (Next level will be index 0)",
                             "[Game Loop] Starting new level cycle - PlayData.levelIndex: 2",
                             "[Game Loop] Destroying previous level: Street(Clone)",
                             "[Level Progress] Loading level at index 2 (Total levels: 2)",
                             "[Runtime] Instantiated level from LevelTable: Yard (Index: 2)"}));
  // The levels before it have been destroyed, not just hidden.
  EXPECT_EQ(Main::GameManager()->levelContainer->Children().size(), 1u);

  BeginRun();  // the next day
  // Nothing is loaded until the game boots, so the 2 below can only come from what the last run
  // saved.
  EXPECT_EQ(Main::PlayData(), nullptr);
  Boot(Table({"Yard", "Street"}));
  EXPECT_EQ(Main::PlayData()->levelIndex, 2);
}

TEST_F(LevelCycleTest, WhoLeavesAfterTheLastBindHasClearedTheLevel) {
  // Leaves the app without warning and starts it again, then tells where the player stands. It
  // goes through BeginRun, so references to the level or manager from before the call are no
  // longer valid.
  const auto LevelOfNextRun = [&] {
    BeginRun();
    Boot(Table({"Yard", "Street"}));
    return Main::PlayData()->levelIndex;
  };
  Boot(Table({"Yard", "Street"}));
  (*Level::Won)(Now());
  EXPECT_FALSE(Main::GameManager()->retryButton->Owner().IsActive()) << "it would take the clear back";
  // The win alone has already saved 1, before any panel was shown or the next level built.
  EXPECT_EQ(LevelOfNextRun(), 1);
  Now().ForceComplete();
  Play(1);  // "CLEAR!" shows
  // While "CLEAR!" shows, the index in memory is still 1, but the saved one is ahead: leaving now
  // starts the next run at 2.
  EXPECT_EQ(Main::PlayData()->levelIndex, 1);
  EXPECT_EQ(LevelOfNextRun(), 2);
  (*Level::Won)(Now());
  // Called directly, since the button is hidden after a win. The retry takes the win back: without
  // it the next run would start at 3, with it at 2.
  Main::GameManager()->OnRetryButton();
  Play(0.2f);
  EXPECT_EQ(LevelOfNextRun(), 2);
}

TEST_F(LevelCycleTest, AnAdvertThatNeverEndsHoldsNobodyUp) {
  auto adverts = std::make_shared<Pelko::HyperCasual::FakeAdverts>();
  adverts->ready.insert(Pelko::HyperCasual::IAdvertSdk::Format::Interstitial);
  // Put in before Boot, so the services find the adverts when they start.
  Pelko::HyperCasual::PhoneSdks::Current().adverts = adverts;
  Boot(Table({"Yard", "Street"}));
  Play(31);
  Now().ForceComplete();
  Play(4);
  // The fake never reports the advert as closed, so the game stays paused until somebody steps in.
  EXPECT_TRUE(AdPauseGate::Active());
  EXPECT_EQ(Time::Scale(), 0);
  EXPECT_FALSE(FindObject("EmergencyNext"));
  // The time scale is 0 all the while, so the wait for this button has to be counted in time that
  // runs on during a pause. It is missing 4 s after the clear and there after 9 s.
  Play(5);
  ASSERT_TRUE(FindObject("EmergencyNext"));
  FindObject("EmergencyNext")->Get<Button>()->OnPointerClick({});
  Play(0.5f);
  EXPECT_EQ(Now().TemplateName(), "Street");
  EXPECT_EQ(Time::Scale(), 1);
  EXPECT_FALSE(FindObject("EmergencyNext"));
}

TEST_F(LevelCycleTest, RetryAndFailureBuildTheSameLevelAgain) {
  Boot(Table({"Yard", "Street"}));
  auto* retryButton = Main::GameManager()->retryButton->Owner().Get<Button>();
  // Throws away the events of the boot, so that the next list starts with the click.
  Told();
  retryButton->OnPointerClick({});
  Play(0.1f);
  // The order matters: the old play is closed with its outcome and counted as a fail before the
  // new level starts.
  EXPECT_EQ(Told(), (Texts{"tn_retry", "tn_play retry", "pk_level_fail", "level_start"}));
  EXPECT_EQ(PlayTelemetry::Current().Attempt, 2);

  // A Ref turns false once its object is destroyed, which shows when the lost level goes: not
  // within the first second, but within the second one.
  Ref<Level> lost = &Now();
  lost->ForceFailed();
  Play(1);
  EXPECT_TRUE(lost);  // its panel shows
  Play(1);
  EXPECT_FALSE(lost);
  EXPECT_EQ(Told(), (Texts{"pk_level_fail", "level_start"}));
  EXPECT_EQ(Main::PlayData()->levelIndex, 0);

  Now().ForceComplete();
  Play(1);
  retryButton->OnPointerClick({});  // too late for this one, and not meant for the next
  Play(2);
  EXPECT_EQ(Main::PlayData()->levelIndex, 1);
  // The late click is reported but has no effect: no play ends with "retry", and the level still
  // ends as cleared.
  EXPECT_EQ(Told(), (Texts{"tn_play clear", "tn_retry", "level_end", "level_start"}));
}

TEST_F(LevelCycleTest, TheTableRulesItsLevels) {
  auto table = Table({"Yard", "Street"});
  table->levelFeatureKeys = {"FireBreath"};
  table->bolaAmmoEnabled = true;
  table->bolaShopUnlockLoop = 2;  // the cycle opens everything from the first level on
  table->bolaElementIndex = 3;
  // Both values are set but only wrapFxV2 is marked in the mask, so bolaFloorGrace stays off in
  // the level. The mask tells what the table has an opinion on.
  table->abParams.wrapFxV2 = table->abParams.bolaFloorGrace = true;
  table->abParamsMask.wrapFxV2 = true;
  Boot(table);
  EXPECT_EQ(Now().levelFeatureKeys, table->levelFeatureKeys);
  EXPECT_TRUE(FeatureKeys::IsOnFor("FireBreath", Now().Owner().Get<Counting>()));
  // The table's list of keys replaces the level's and is not added to it, so Yard's own OfficeV2
  // is gone.
  EXPECT_FALSE(FeatureKeys::IsOn("OfficeV2", &Now()));
  EXPECT_EQ(Now().maxLiveBolas, 2);  // its own: the table has none
  EXPECT_EQ(Now().bolaElementIndex, 3);
  EXPECT_TRUE(Now().wrapFxV2);
  EXPECT_FALSE(Now().bolaFloorGrace);
  EXPECT_TRUE(TableGates::Current->bolaAmmo);
  EXPECT_FALSE(TableGates::Current->shootingRange);
}

TEST_F(LevelCycleTest, BrokenLevelsArePassedOver) {
  Boot(Table({"Missing", "Street", "Gone"}));
  EXPECT_EQ(Now().TemplateName(), "Street");
  // The index has moved past the missing level, so the next clear counts on from Street.
  EXPECT_EQ(Main::PlayData()->levelIndex, 1);

  BeginRun();
  Logged();
  Boot(Table({"Missing", "Gone"}));
  // With no level left to load, the search gives up instead of going round for ever. The saved
  // index stays at 1, so the failed attempts cost the player nothing.
  EXPECT_EQ(Main::GameManager()->currentLevel, nullptr);
  EXPECT_EQ(Logged().back(), "Failed to load level 2 from LevelTable");
  EXPECT_EQ(PlayData::Load().levelIndex, 1);  // tomorrow they may be there again

  BeginRun();
  Boot(Table({}));
  // An empty table is reported differently from one whose levels fail to load.
  EXPECT_EQ(Logged().back(), "No levels available in LevelTable and no hierarchy level found!");
}

TEST_F(LevelCycleTest, DevelopersJumpAndBeginAnew) {
  Boot(Table({"Yard", "Street"}));
  const auto& hub = *Main::SystemService();
  hub.OnPrevLevelButton();  // there is none before the first
  Play(0.1f);
  EXPECT_EQ(Now().TemplateName(), "Yard");
  hub.OnNextLevelButton();
  Play(0.1f);
  // The index counts from 0 and the pair in brackets from 1, so the second of two levels reads "1
  // (2/2)".
  EXPECT_EQ(hub.DebugLevelInfoProvider(), "Lv: Street\nidx: 1 (2/2)\ntbl: LT_test\narm: test / dcam: RealtimeTrack");

  Main::PlayData()->totalBindCount = 12;
  // Resets the count in memory as well as the saved index, so neither can bring the old progress
  // back.
  hub.OnSimulateNewInstallButton();
  Play(0.1f);
  EXPECT_EQ(Now().TemplateName(), "Yard");
  EXPECT_EQ(Main::PlayData()->totalBindCount, 0);
  EXPECT_EQ(PlayData::Load().levelIndex, 0);
}

TEST_F(LevelCycleTest, TheRangeHasTheLevelBuiltAgain) {
  auto& range = (new SceneObject("Range"))->Add<Range>();
  Boot(Table({"Yard", "Street"}));
  PlayTelemetry::NotifyThrow();
  Told();
  range.isWanted = true;
  Play(0.2f);
  // This throw falls within the range's session and must not count for the level, so the number
  // stays at the 1 from before.
  PlayTelemetry::NotifyThrow();
  EXPECT_EQ(PlayTelemetry::Current().Throws, 1);
  // Longer than the 0.5 s of the session, so the range has closed and the same level is standing
  // again.
  Play(1);
  EXPECT_EQ(Now().TemplateName(), "Yard");
  EXPECT_EQ(Told(), (Texts{"level_start"}));  // nothing has failed
}

TEST_F(LevelCycleTest, TheCoverGoesWhenTheFirstLevelStands) {
  EXPECT_EQ(Main::GameManager(), nullptr);
  EXPECT_EQ(Main::Analytics(), nullptr);
  EXPECT_FALSE(AdPauseGate::Active());
  LevelRun::PlayGame();
  FindFirst<GameManager>()->abLevelTables = {Table({"Yard"})};
  int frames = 0;
  // frames goes up only while the cover is there, so it ends as the number of frames the cover
  // lasted. The limit of 10 stops the loop if it never goes.
  while (FindObject("BootCover") && ++frames < 10) {
    EXPECT_FALSE(FindFirst<Level>());
    World::Frame(0.02f);
  }
  EXPECT_EQ(frames, 3);
  EXPECT_TRUE(FindFirst<Level>());
  EXPECT_EQ(Graphics::Quality().targetFrameRate, 60);
}

TEST_F(LevelCycleTest, LeavingTheAppSavesAndTellsOnce) {
  Boot(Table({"Yard"}));
  Told();
  Main::PlayData()->totalBindCount = 12;
  World::Pause(true);
  // Leaving the app can show as a pause and as a lost focus; the two together have to give one
  // report.
  World::Focus(false);
  EXPECT_EQ(Told(), Texts{"tn_play pause"});
  EXPECT_EQ(PlayData::Load().totalBindCount, 12);
  World::Focus(true);
  // Once the player is back, leaving counts anew. A pause does not close the play, so the clear is
  // still reported after it.
  World::Pause(true);
  Now().ForceComplete();
  EXPECT_EQ(Told(), (Texts{"tn_play pause", "tn_play clear"}));
}

TEST_F(LevelCycleTest, TheFingerIconFollowsTheFinger) {
  Boot(Table({"Yard"}));
  GameManager& manager = *Main::GameManager();
  SceneObject& hand = *manager.hand;
  std::vector<Vec2> points;
  manager.OnDragAction.Add([&](Vec2 point) { points.push_back(point); });
  GameSettings::OverrideForCapture(HandDisplayMode::DragOnly, {});
  // Input is only queued here and takes effect in the next frame, so a frame follows each Feed.
  Input::Feed(Input::Pointer::Press, {100, 200});
  World::Frame(0.02f);
  EXPECT_TRUE(hand.IsActive());
  Input::Feed(Input::Pointer::Drag, {160, 200});
  World::Frame(0.02f);
  EXPECT_LT(Distance(hand.Position(), Vec3(160, 200, 0)), 0.01f);
  // The press showed the hand but gave no point; just the drag is passed on to the listeners.
  EXPECT_EQ(points, std::vector<Vec2>(1, {160, 200}));
  Input::Feed(Input::Pointer::Release, {160, 200});
  World::Frame(0.02f);
  EXPECT_FALSE(hand.IsActive());
}

}  // namespace
}  // namespace Doduva
