// The try-out range: who may enter, what waits behind it, and its targets.
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/throw/BolaConfig.h"
#include "game/ui/range/ShootingRangeMath.h"
#include "tests/game/ui/SpecialBolaGame.h"

namespace Doduva {
namespace {

using Veto = ShootingRangeEntryVeto;

struct ShootingRangeTest : SpecialBolaGame {
  ShootingRangeTest() : SpecialBolaGame(R"("bolaAmmoEnabled": true, "shootingRangeEnabled": true)") {}

  static std::vector<Bola::Post*> Targets() {
    std::vector<Bola::Post*> all;
    FindAll(all);
    return all;
  }
  // RequestEnter only notes a wish, and the session begins in one of the next frames. A failed
  // ASSERT leaves just this helper, so the test that called it goes on.
  static void Visit() {
    ASSERT_TRUE(range().RequestEnter());
    Pass(0.1f);
    ASSERT_TRUE(range().SessionRunning());
  }
  static void Leave() {
    range().RequestExit();
    Pass(0.1f);
    ASSERT_FALSE(range().SessionRunning());
  }
};

TEST_F(ShootingRangeTest, NobodyLeavesAThrowBehind) {
  EXPECT_EQ(range().Evaluate(), Veto::None);
  Throw();
  EXPECT_EQ(range().Evaluate(), Veto::BolaInFlight);
  EXPECT_FALSE(range().RequestEnter());
  Pass(0.1f);
  DestroyNow(&FindFirst<Bola::BolaView>()->Owner());
  // Once the bola is gone, a time of quiet has to pass before the range may be entered. After 0.1
  // s it is too early, after another 1.5 s it is long enough.
  Pass(0.1f);
  EXPECT_EQ(range().Evaluate(), Veto::NotQuietYet);
  Pass(1.5f);
  Visit();
  Leave();
  EXPECT_EQ(range().Evaluate(), Veto::NotQuietYet) << "right after a visit, too";
  Pass(1.5f);

  // The wish is accepted, but the level is completed before a frame can carry it out. It must not
  // be kept for the level that follows.
  ASSERT_TRUE(range().RequestEnter());
  level().ForceComplete();
  EXPECT_EQ(range().Evaluate(), Veto::NotPlaying);
  Pass(4);
  EXPECT_EQ(level().CurrentState(), Level::State::Playing);
  EXPECT_FALSE(range().SessionRunning()) << "the wish ended with its level";
  // The range can come from a prefab or from a path, so both are emptied before the request is
  // expected to fail.
  range().rangeLevelPrefab = nullptr;
  range().rangeLevelPath.clear();
  EXPECT_FALSE(range().RequestEnter());
}

TEST_F(ShootingRangeTest, TheLevelBehindItWaits) {
  Bola::Post& post = *Targets().front();
  int done = 0;
  // This timer serves as a clock of the waiting level. More than 3 s pass in the range without
  // moving it, and 0.5 s after the return it fires once.
  post.After(0.5f, [&] { ++done; });
  progress().bolaThrowCount = 7;
  const int earned = progress().totalBindCount;
  // A Ref shows whether the level was destroyed in the meantime, and get() tells whether the very
  // same one came back.
  const Ref<Level> host = &level();
  Visit();
  const SceneObject* place = LevelFx::Root();
  EXPECT_NE(place, &host->Owner());
  // In an ordinary level binding everybody would be the end of it. The range has to go on, and
  // these binds must not add to the total.
  for (Bola::Post* target : Targets()) target->Bind();
  // Whatever is counted during a visit is put back on leaving, so the 9 becomes 7 again.
  progress().bolaThrowCount = 9;
  Pass(3);
  EXPECT_TRUE(range().SessionRunning()) << "it is never cleared";
  EXPECT_EQ(done, 0);
  Leave();

  EXPECT_EQ(&level(), host.get());
  EXPECT_EQ(LevelFx::Root(), &host->Owner());
  EXPECT_EQ(Targets(), std::vector{&post});
  EXPECT_EQ(progress().bolaThrowCount, 7);
  EXPECT_EQ(progress().totalBindCount, earned);
  Pass(0.5f);
  EXPECT_EQ(done, 1);
}

TEST_F(ShootingRangeTest, TheAppMayEndMeanwhile) {
  Visit();
  // There is nothing to compare here: the test passes if the world can be taken down while a
  // session is running and another level waits.
  World::Reset();
}

TEST_F(ShootingRangeTest, ALevelMayBeBuiltAnewInstead) {
  const auto tuning = std::make_shared<ShootingRangeConfig>();
  // In this mode the level is destroyed on entering instead of being put aside, so the Ref is
  // empty during the visit and leaving has to build a new one.
  tuning->restoreMode = ShootingRangeRestoreMode::Rebuild;
  range().rangeConfig = tuning;
  const Ref<Level> host = &level();
  Visit();
  EXPECT_FALSE(host);
  Leave();
  EXPECT_EQ(level().CurrentState(), Level::State::Playing);
  // The request to rebuild was used up when the new level was made. Were it still there, the level
  // would be built a second time.
  EXPECT_FALSE(range().ConsumeRebuildRequest());
}

TEST_F(ShootingRangeTest, TargetsComeBackAndFollowTheElement) {
  Visit();
  auto& stage = *FindFirst<ShootingRangeStage>();
  ASSERT_EQ(stage.TargetCount(), 2);
  // The Ref turns empty when the post is destroyed, so it tells a replaced target from the old one
  // even though both stand in the same place.
  const Ref<Bola::Post> first = Targets().front();
  const Vec3 place = first->Owner().Position();
  EXPECT_EQ(first->Owner().Name(), "TargetPost");
  first->Bind();
  Pass(3);
  EXPECT_TRUE(first);
  // As long as a bola flies, nobody is replaced. The old post goes within 0.1 s after the bola
  // does.
  Bola::BolaView* bola = Throw();
  Pass(0.3f);
  EXPECT_TRUE(first) << "the bola in the air may still mean it";
  DestroyNow(&bola->Owner());
  Pass(0.1f);
  EXPECT_FALSE(first);
  ASSERT_EQ(stage.TargetCount(), 2);
  // The newcomer is known by its place and by being unbound, wherever it appears in the list.
  const auto stands = [&](const Bola::Post* target) {
    return target->Owner().Position() == place && !target->IsBound();
  };
  EXPECT_TRUE(std::ranges::any_of(Targets(), stands));

  const auto element = [](Kind kind) {
    return Bola::BolaAmmoRuntime::FindDefinition(hud().config->bolaElements, kind);
  };
  range().ShowElement(element(Kind::Ice));
  Pass(0.1f);
  EXPECT_EQ(stage.ActiveTargetSet(), Kind::Ice);
  // Ice has a target set of its own with a single post, while Fire has two.
  EXPECT_EQ(stage.TargetCount(), 1);
  const Ref<Bola::Post> only = Targets().front();
  range().ShowElement(element(Kind::Ice));
  Pass(0.1f);
  EXPECT_TRUE(only) << "the same again changes nothing";
  range().ShowElement(element(Kind::Fire));
  Pass(0.1f);
  EXPECT_EQ(stage.TargetCount(), 2);
  const Ref<Bola::Post> common = Targets().front();
  range().ShowElement(element(Kind::Electric));
  Pass(0.1f);
  // The number of targets alone would not show that they were replaced, so one of them is watched.
  EXPECT_FALSE(common) << "everybody is new for another element";
}

TEST_F(ShootingRangeTest, WhoLiesThereForGoodIsReplacedToo) {
  // The people are inactive templates from which the stage makes the living ones. Two places
  // therefore give exactly two RagdollBindables.
  range().rangeLevelPrefab = Assets::TemplateFromText(R"({ "Level": { "consumesBolaAmmo": false }, "children": [
      { "name": "Thrower", "LineDrawer": {}, "BolaLauncher": {}, "ShootingRangeStage": {} }, { "template": "Props/Ground" },
      { "name": "Targets", "children": [
        { "name": "Left", "position": [-2, 0, 4], "children": [ { "name": "TemplateMan", "template": "People/Man", "active": false } ] },
        { "name": "Right", "position": [2, 0, 4], "children": [ { "name": "TemplateWoman", "template": "People/Woman", "active": false } ] } ] } ] })",
                                                      "Range");
  Visit();
  std::vector<Bola::RagdollBindable*> people;
  FindAll(people);
  ASSERT_EQ(people.size(), 2u);
  // One of them is thrown down for good, the other only trips. The first has to be replaced by the
  // stage, while the second must remain the same object and get up alone.
  const Ref<Bola::RagdollBindable> thrown = people[0], slips = people[1];
  GimmickRagdoll::Launch(thrown.get(), Up, 0);
  ASSERT_TRUE(Bola::RagdollSlipReaction::Trip(slips.get(), 4, 2, 0));
  Pass(4.3f);
  EXPECT_TRUE(thrown) << "he has come to rest, and one sees him lie";
  Bola::BolaView* bola = Throw();
  // He is due to be replaced during this flight, but stays until the bola has gone.
  Pass(0.7f);
  EXPECT_TRUE(thrown) << "the bola in the air may still mean him";
  DestroyNow(&bola->Owner());
  Pass(0.1f);
  EXPECT_FALSE(thrown);
  EXPECT_EQ(FindFirst<ShootingRangeStage>()->TargetCount(), 2);
  Pass(4);
  ASSERT_TRUE(slips) << "and has got up by himself";
  // Standing up must also give him back his support, not only bring him to his feet.
  EXPECT_FALSE(slips->StandingSupportSuppressed());
}

TEST_F(ShootingRangeTest, TargetsWithoutASuccessorWaitForTheirElement) {
  // The plain Targets group is empty and only Ice has somebody. Ice comes last in the loop, so the
  // two zeros before it show that its post isn't counted for other elements.
  range().rangeLevelPrefab = Assets::TemplateFromText(R"({ "Level": { "consumesBolaAmmo": false }, "children": [
      { "name": "Thrower", "LineDrawer": {}, "BolaLauncher": {}, "ShootingRangeStage": {} }, { "name": "Targets" },
      { "name": "Targets_Ice", "children": [ { "name": "Only", "children": [ { "name": "Live", "Post": {} } ] } ] } ] })",
                                                      "Range");
  Visit();
  for (const Kind kind : {Kind::Electric, Kind::Fire, Kind::Ice}) {
    range().ShowElement(Bola::BolaAmmoRuntime::FindDefinition(hud().config->bolaElements, kind));
    Pass(0.1f);
    EXPECT_EQ(FindFirst<ShootingRangeStage>()->TargetCount(), kind == Kind::Ice ? 1 : 0);
  }
}

}  // namespace
}  // namespace Doduva
