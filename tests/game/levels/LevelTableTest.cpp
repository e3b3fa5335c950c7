// Which level comes next, what a table hands to it, and which table a player gets.
#include <gtest/gtest.h>

#include "engine/physics/Rigidbody.h"
#include "game/flow/telemetry/AbTests.h"
#include "game/gimmicks/HueCycleTint.h"
#include "game/levels/EffectControl.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/LevelTable.h"
#include "game/levels/LevelVersionTags.h"
#include "game/services/analytics/AbTestValueList.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

using Texts = std::vector<std::string>;

class LevelTableTest : public testing::Test, protected NewWorld {
 protected:
  // Error lines are counted as they are logged, which lets a test check that bad data is reported
  // without comparing any text.
  LevelTableTest() {
    Log::Listen([this](const Log::Line& line) { errors += line.level == Log::Level::Error; });
  }
  // The name ends as that of an instantiated prefab does, so looking a level up by name has to
  // cope with the suffix.
  static Level& MakeLevel() { return (new SceneObject("Level_001_Yard(Clone)"))->Add<Level>(); }
  static std::shared_ptr<LevelTable> Named(std::string name) {
    auto table = std::make_shared<LevelTable>();
    table->name = std::move(name);
    return table;
  }
  // A frame of no length runs first, so that errors logged in it are included. The count is then
  // reset, and each call tells only what was added since the one before.
  int Errors() { return World::Frame(0), std::exchange(errors, 0); }
  int errors = 0;
};

TEST_F(LevelTableTest, WrapsAnyIndexAndCountsLoops) {
  LevelTable table;
  // A table without levels must not divide by its size: the index becomes 0, there is no prefab,
  // and the loop count is the one that unlocks everything.
  EXPECT_EQ(table.WrapIndex(7), 0);
  EXPECT_EQ(table.LoadPrefab(7), nullptr);
  EXPECT_EQ(table.ResolveLoopCountFor(7), LevelTable::AlwaysUnlockedLoopCount);
  table.levelMetaDataList.resize(29);
  // With 29 levels, -1 wraps round to the last one, and 59 = 2 * 29 + 1 is the second level of the
  // third round.
  EXPECT_EQ(table.WrapIndex(-1), 28);
  EXPECT_EQ(table.WrapIndex(59), 1);

  table.bolaShopUnlockLoop = 2;
  table.bolaAmmoEnabled = table.shootingRangeEnabled = table.bolaEquipModeEnabled = true;
  Level& level = MakeLevel();
  // Loop 2 begins at index 2 * 29 = 58, so 57 is the last one still locked. An index of -1 counts
  // as unlocked. The equip mode doesn't wait for any loop.
  for (const auto& [index, isOpen] : {std::pair{57, false}, {58, true}, {-1, true}}) {
    table.ApplyAbParamsTo(level, index);
    EXPECT_EQ(level.bolaAmmoEnabled, isOpen) << index;
    EXPECT_EQ(level.shootingRangeEnabled, isOpen) << index;
    EXPECT_TRUE(level.bolaEquipModeEnabled);
  }
}

TEST_F(LevelTableTest, LevelsMayHaveTheirOwnGrantPolicy) {
  LevelTable table;
  Level& level = MakeLevel();
  level.bolaGrantPolicyIndex = 4;
  // A policy of -1 means that the entry sets nothing, so the level keeps its own 4. The other
  // entry names a different level.
  table.levelGrantOverrides = {{"Level_001_Yard", -1}, {"Level_002", 1}};
  table.ApplyAbParamsTo(level);
  EXPECT_EQ(level.bolaGrantPolicyIndex, 4);
  // Spaces around a name and the clone suffix are ignored when names are compared. The earlier
  // entry with -1 doesn't end the search, and the level's own entry wins over the 5 that holds for
  // the whole table.
  table.levelGrantOverrides.push_back({" Level_001_Yard(Clone)", 2});
  table.bolaGrantPolicyIndex = 5;
  table.ApplyAbParamsTo(level);
  EXPECT_EQ(level.bolaGrantPolicyIndex, 2);
}

TEST_F(LevelTableTest, TellsWhichLevelItLacks) {
  LevelTable table;
  table.levelMetaDataList = {{"Levels/Level_001_Yard", ""}, {"Levels/Level_002_Attic", ""}};
  // Entries name a level without its folder, and the clone suffix is accepted here as well, so
  // both are found and nothing is reported.
  table.levelGrantOverrides = {{"Level_001_Yard", 1}, {"Level_002_Attic(Clone)", 2}};
  table.OnLoaded();
  EXPECT_EQ(Errors(), 0);
  // Two letters are swapped, so no level of the table matches. The entry would have no effect in
  // play, which is why loading reports it.
  table.levelGrantOverrides.push_back({"Level_001_Yrad", 1});
  table.OnLoaded();
  EXPECT_EQ(Errors(), 1);
}

TEST_F(LevelTableTest, TheRangeKeepsItsFramingAndShots) {
  LevelTable table;
  // The full mask lets all the table's parameters through, so whatever is absent from the level
  // below was held back for the range and not by the mask.
  table.abParamsMask = {true, true, true, true, true, true, true, true, true};
  table.abParams.testAutoFovFit = table.abParams.bolaMissPhysics = true;
  table.zapStunV2Enabled = table.bolaAmmoEnabled = true;
  table.levelFeatureKeys = {"FireBreath"};
  table.maxLiveBolas = 1;
  Level& level = MakeLevel();
  table.ApplyAbParamsToRangeLevel(level);
  EXPECT_TRUE(level.zapStunV2Enabled && level.bolaMissPhysics);
  EXPECT_FALSE(level.testAutoFovFit || level.bolaAmmoEnabled || level.IsFeatureOn("FireBreath"));
  // The table's limit of 1 isn't handed over: the level still has -1.
  EXPECT_EQ(level.maxLiveBolas, -1);
}

TEST_F(LevelTableTest, StatesAreToldOnce) {
  Level& level = MakeLevel();
  std::vector<Level::State> told;
  Level::StateChanged->Add([&](Level&, Level::State state) { told.push_back(state); });
  // The second call changes nothing and so isn't told. A completed level refuses TryFailed, but
  // ForceFailed overrides that and is told as a new state.
  level.ForceComplete();
  level.ForceComplete();
  EXPECT_FALSE(level.TryFailed());
  level.ForceFailed();
  EXPECT_EQ(told, (std::vector{Level::State::Completed, Level::State::Failed}));
}

TEST_F(LevelTableTest, KeysSwitchVariantsOfALevel) {
  // The switcher names its targets by their path below the level. The crate's tint is off and not
  // listed, to show that a switch leaves alone what it doesn't name.
  SceneObject* level = Assets::TemplateFromText(R"({ "Level": {}, "children": [
      { "name": "Old" }, { "name": "New", "active": false }, { "name": "Crate", "Rigidbody": { "kinematic": true }, "EffectControl": { "enabled": false }, "HueCycleTint": { "enabled": false } },
      { "name": "Switch", "LevelFeatureSwitcher": { "featureKey": "OfficeV2", "activateOnGate": ["New"], "deactivateOnGate": ["Old"],
                                                    "enableOnGate": ["Crate/EffectControl"], "wakeOnGate": ["Crate"] } } ] })",
                                                "Office");
  for (const bool isOn : {true, false}) {
    SceneObject& made = Instantiate(*level);
    // Keys are compared with their case, so the second spelling counts as off and leaves the level
    // as it was made. The switcher acts in the frame after this, which is why a key set after
    // creation is still in time.
    made.Get<Level>()->levelFeatureKeys = {isOn ? "OfficeV2" : "officeV2"};  // after its creation, as a table does it
    World::Frame(0.02f);
    EXPECT_EQ(made.Child("New")->IsActive(), isOn);
    EXPECT_EQ(made.Child("Old")->IsActive(), !isOn);
    EXPECT_EQ(made.Child("Crate")->Get<EffectControl>()->IsEnabled(), isOn);
    EXPECT_FALSE(made.Child("Crate")->Get<HueCycleTint>()->IsEnabled());  // that of another variant
    EXPECT_EQ(made.Child("Crate")->Get<Rigidbody>()->IsKinematic(), !isOn);
  }
  EXPECT_EQ(Errors(), 0);
}

TEST_F(LevelTableTest, NamesTellTheVersion) {
  using Tags = LevelVersionTags;
  EXPECT_EQ(Tags::TableName(7), "LT_007");
  const struct {
    const char* name;
    std::optional<int> number, version;
  } cases[] = {{"LT_015", 15, 15},  {"LT_015_Legacy", {}, 15}, {"LT_", {}, {}},  {"LT_01a", {}, {}},
               {"LT_015_", {}, {}}, {"015", {}, {}},           {"LT_-5", {}, {}}};
  for (const auto& one : cases) {
    EXPECT_EQ(Tags::ParseTableNumber(one.name), one.number) << one.name;
    EXPECT_EQ(Tags::ParseTableVersion(one.name), one.version) << one.name;
  }
  EXPECT_TRUE(Tags::IsDevelopmentTable("LT_012") && !Tags::IsDevelopmentTable("LT_011"));
  EXPECT_EQ(LevelFeatureKeys::TargetTableOf("FireDetonate"), "LT_015");
  EXPECT_TRUE(LevelFeatureKeys::IsKnown("OfficeV2") && !LevelFeatureKeys::IsKnown("officeV2"));
  EXPECT_EQ(LevelFeatureKeys::FindSiblingArm("LT_015_Legacy")->with[0], "VerticalStrokeClampWrap");
}

TEST_F(LevelTableTest, ArmsComeFromTheTablesNames) {
  // Of the five tables two give an arm, in the order of the list. The empty slot, the repeated
  // table and the name without a number are left out, with one error for each.
  const AbTests::Tables active{Named("LT_003"), nullptr, Named("LT_005"), Named("LT_003"), Named("Other")};
  EXPECT_EQ(AbTests::BuildArms(active, "activeTables", false), (Texts{"003", "005"}));
  EXPECT_EQ(Errors(), 3);
  // Without any table there is still one arm to choose, so the list is not empty.
  EXPECT_EQ(AbTests::BuildArms({}, "activeTables", false), Texts{"cpi"});

  const AbTests::Tables legacy{Named("LT_001"), Named("LT_002")};
  // The older tables are used when they are asked for and there are some. The last case asks for
  // them, but the list is empty, so the active tables are used.
  EXPECT_EQ(AbTests(active, legacy, true).CreateEntries()[0]->values, (Texts{"001", "002"}));
  EXPECT_EQ(AbTests(active, legacy, false).CreateEntries()[0]->values, (Texts{"003", "005"}));
  EXPECT_EQ(AbTests(active, {}, true).CreateEntries()[0]->values, (Texts{"003", "005"}));
}

TEST_F(LevelTableTest, PlayersFromBeforeATestKeepWhatTheyHad) {
  AbTests tests({Named("LT_003")}, {}, false);
  tests.CreateEntries();
  const auto fetch = [&](Texts stored) {
    tests.FetchAssigned(Pelko::HyperCasual::AbTestValueList(std::make_shared<const Texts>(std::move(stored))));
  };
  // This arm isn't among the active tables, yet a stored one is kept. Tests for which nothing is
  // stored yield no value, or the default for the camera.
  fetch({"LT_001"});
  EXPECT_EQ(tests.LevelTableArm(), "001");
  EXPECT_EQ(tests.DrawFxGatePercent(), std::nullopt);
  EXPECT_EQ(tests.DrawCameraFxArm(), DrawCameraFxMode::Lean);
  EXPECT_EQ(tests.WrapFxV2Arm(), std::nullopt);
  // An empty stored arm is replaced by that of the active table. The other values carry their
  // test's prefix, and what follows it is read.
  fetch({"", "DrawFxGate_12", "DCAM_rtrack", "WrapFx_1"});
  EXPECT_EQ(tests.LevelTableArm(), "003");
  EXPECT_EQ(tests.DrawFxGatePercent(), 12);
  EXPECT_EQ(tests.DrawCameraFxArm(), DrawCameraFxMode::RealtimeTrack);
  EXPECT_EQ(tests.WrapFxV2Arm(), true);
  // Values that can't be read fall back to no percentage and the default camera. The last test
  // tells a value other than 1, which is false, from a missing one, which is no value at all.
  fetch({"LT_003", "DrawFxGate_null", "DCAM_track", "WrapFx_x"});
  EXPECT_EQ(tests.DrawFxGatePercent(), std::nullopt);
  EXPECT_EQ(tests.DrawCameraFxArm(), DrawCameraFxMode::Lean);
  EXPECT_EQ(tests.WrapFxV2Arm(), false);
}

TEST_F(LevelTableTest, EffectsAreUsedAgain) {
  auto& effects = (new SceneObject("Effects"))->Add<EffectControl>();
  effects.prefabs = {new SceneObject("Splash"), new SceneObject("Confetti")};
  effects.Initialize();
  // Two copies are made in advance and are both used before the pool grows, so its size is still 2
  // after two effects. Reserving an unknown name does nothing.
  effects.Reserve("Confetti", 2);
  effects.Reserve("Unknown", 2);
  SceneObject* first = effects.SetWorld("Confetti", {1, 2, 3});
  SceneObject* second = effects.SetWorld("Confetti", {});
  EXPECT_EQ(first->Position(), Vec3(1, 2, 3));
  EXPECT_EQ(first->Name(), "Confetti");
  EXPECT_NE(first, second);
  EXPECT_EQ(effects.GetPool("Confetti")->size(), 2u);
  // Both copies are still active, so a third has to be made.
  effects.SetWorld("Confetti", {});
  EXPECT_EQ(effects.GetPool("Confetti")->size(), 3u);
  // Being inactive is what marks a copy as free, so the next request gets this same object again.
  first->SetActive(false);
  EXPECT_EQ(effects.SetWorld("Confetti", {}), first);
  EXPECT_EQ(effects.SetWorld("Unknown", {}), nullptr);
  effects.HideAll();
  EXPECT_FALSE(first->IsActive() || second->IsActive());
}

}  // namespace
}  // namespace Doduva
