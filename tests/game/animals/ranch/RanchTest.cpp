// Horses of the ranch run riot: one by one or as a herd, from fire or from bolas.
#include "engine/app/TouchScript.h"
#include "game/animals/ranch/RanchBolaSpook.h"
#include "game/animals/ranch/RanchCharge.h"
#include "game/animals/ranch/RanchHerd.h"
#include "game/animals/ranch/RanchStampedeFeature.h"
#include "game/flow/GameManager.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/things/BolaBindableBlockers.h"
#include "game/things/creatures/BindableCurveRegion.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/throw/Yard.h"

namespace Doduva {
namespace {

using Bola::BindableCurveRegion;
using Stage = RanchStampede::Stage;

// Opens a ranch level by name and spooks its horses, to see whether they merely bolt, charge alone
// or come as a herd. Which of these happens depends on the level variant, while OnFireSpook is the
// same call throughout; the stampede components then carry a horse from rearing to Gone and count
// whom and what it hits. Out reads the level's own count of forfeits, against which the horses'
// counts are compared. ShyHorses plays the whole game with a scripted finger, and the last test
// checks the arithmetic.
struct Ranch : testing::Test, NewWorld {
  SceneObject* level = nullptr;
  std::vector<HorseRunner*> horses;

  void Open(const std::string& variant) {
    // A fixed seed gives the same course on each run.
    Random::Seed(1);
    level = &Instantiate(*Assets::Template("Levels/Dev/" + variant));
    horses = level->AllInChildren<HorseRunner>();
    // Gives the level a second to settle before a test touches its horses.
    Pass(1);
  }
  template <class Each>
  void Pass(float seconds, Each each) {
    // The added half rounds to the nearest frame, so a product that falls a hair short of a whole
    // number loses none: 0.4 s are 20 frames.
    for (int i = 0; i < static_cast<int>(seconds * 50 + 0.5f); ++i) {
      World::Frame(0.02f);
      each();
    }
  }
  void Pass(float seconds) {
    Pass(seconds, [] {});
  }
  int Out() const { return level->InChildren<Bola::BolaGameController>()->ForfeitCount(); }
  template <class T>
  std::vector<T*> Wild() const {
    // A horse is switched off when its stampede ends, so the search has to include inactive
    // objects.
    return level->AllInChildren<T>(Search::IncludeInactive);
  }
};

TEST_F(Ranch, HorsesOnlyBoltWithoutAKey) {
  Open("Ranch");
  horses[0]->OnFireSpook(Zero);
  EXPECT_TRUE(horses[0]->IsSpooked());
  // The spook works without the feature, but no stampede component is created and the sign stays
  // up.
  EXPECT_TRUE(Wild<RanchStampede>().empty());
  EXPECT_TRUE(level->Descendant("Env_Sign")->IsActiveInScene());
}

TEST_F(Ranch, OneHorseRunsDownAllHands) {
  Open("RanchCharge");
  EXPECT_FALSE(level->Descendant("Env_Sign")->IsActiveInScene());
  horses[0]->OnFireSpook(Zero);
  // The second spook comes while the first horse is already taken up by its charge, and must not
  // start another.
  horses[1]->OnFireSpook(Zero);
  ASSERT_EQ(Wild<RanchStampede>().size(), 1u);
  EXPECT_TRUE(horses[1]->IsSpooked()) << "it only bolts";
  const RanchStampede& wild = *Wild<RanchStampede>()[0];
  Pass(0.4f);
  EXPECT_EQ(wild.CurrentStage(), Stage::Rear);
  Pass(7.7f);
  EXPECT_EQ(wild.KnockedCount(), 3);
  // The horse counts whom it knocked and the controller who is lost to the player; both have to
  // arrive at 3.
  EXPECT_EQ(Out(), 3);
  EXPECT_GT(wild.FenceWokenCount(), 0);
  EXPECT_EQ(wild.CurrentStage(), Stage::Gone);
  EXPECT_FALSE(wild.Owner().IsActiveInScene());
}

TEST_F(Ranch, TheHerdComesSideBySide) {
  Open("RanchHerd");
  // The legs of one horse are tied before the herd starts, so two of them run.
  for (auto* region : horses[2]->Owner().GetAll<BindableCurveRegion>())
    if (region->Kind() == Bola::BindRegionKind::Legs) region->OnBound(Zero, Zero, Up);
  horses[0]->OnFireSpook(Zero);
  const auto herd = Wild<RanchHerdHorse>();
  ASSERT_EQ(herd.size(), 2u) << "who is bound stays where he is";
  // Two horses share the width evenly, one lane at +1 and the other at -1.
  EXPECT_FLOAT_EQ(std::abs(herd[0]->LaneOffset()), 1);
  EXPECT_FLOAT_EQ(herd[0]->LaneOffset(), -herd[1]->LaneOffset());
  int met = 0, fence = 0;
  Pass(5);
  for (const RanchHerdHorse* horse : herd) {
    met += horse->KnockedCount();
    fence += horse->FenceWokenCount();
    EXPECT_EQ(horse->CurrentStage(), Stage::Gone);
  }
  EXPECT_EQ(met, 3);
  // A section that flies is no longer kinematic. Counted twice by two horses, it would make their
  // sum larger than the number of loose sections.
  EXPECT_EQ(fence, std::ranges::count_if(level->Descendant("Env_Fence")->AllInChildren<Rigidbody>(),
                                         [](const Rigidbody* section) { return !section->IsKinematic(); }))
      << "each section flies once";
  EXPECT_GE(fence, 2);
  EXPECT_EQ(Out(), 3);
}

TEST_F(Ranch, AHorseThatIsBoundInFullGallopFalls) {
  Open("RanchCharge");
  horses[0]->OnFireSpook(Zero);
  // By 0.7 s the rearing is over and the horse is running, so the fall has to use up its speed as
  // well.
  Pass(0.7f);
  for (auto* region : horses[0]->Owner().GetAll<BindableCurveRegion>())
    if (region->Kind() == Bola::BindRegionKind::Legs) region->OnBound(Zero, Zero, Up);
  Pass(2);
  EXPECT_EQ(horses[0]->CurrentPhase(), HorseRunner::Phase::Done);
  EXPECT_GT(Angle(horses[0]->Owner().Up(), Up), 60);
  EXPECT_LT(Length(Flat(horses[0]->Owner().Get<Rigidbody>()->Velocity())), 0.2f);
}

TEST_F(Ranch, NobodyBindsAShyHorse) {
  Open("RanchShy");
  for (const auto* region : horses[0]->Owner().GetAll<BindableCurveRegion>()) EXPECT_FALSE(region->AcceptsWrap());
  EXPECT_EQ(*Bola::BolaBindableBlockers::Count, 0);
  // The first level stays in the world, but horses now holds those of the new one. The shy horses
  // added nothing to the count, so the 3 come from this level.
  Open("RanchBounce");
  EXPECT_EQ(*Bola::BolaBindableBlockers::Count, 3);
  EXPECT_TRUE(Bola::BolaBindableBlockers::Blocks(horses[0]->Owner().Get<Rigidbody>()));
}

struct ShyHorses : testing::Test, Bola::WholeGame {
  // By one throw at that height of the picture.
  static int Frightened(const char* level, const char* height) {
    // The level is chosen before the first frame, while the game manager has not started yet.
    Instantiate(*Assets::Template("Scenes/Game")).InChildren<GameManager>()->onlyLevel = Assets::Template(level);
    Pass(0.1f);
    // The finger swipes from left to right at one height, between 0.8 s and 1 s. The height is put
    // into all three steps, so the swipe is level.
    TouchScript finger(fmt::format("0.8 press 0.2 {0}\n0.9 drag 0.5 {0}\n1 release 0.8 {0}\n", height));
    // 120 frames of 0.02 s are 2.4 s, which leaves the bola 1.4 s of flight after the release.
    for (int i = 0; i < 120; ++i) {
      finger.Feed(static_cast<float>(i) * 0.02f);
      World::Frame(0.02f);
    }
    std::vector<RanchBolaSpook*> horses;
    FindAll(horses);
    int frightened = 0;
    for (const RanchBolaSpook* horse : horses) frightened += horse->TriggerCount();
    return frightened;
  }
};

TEST_F(ShyHorses, BoltFromABolaThatPasses) {
  EXPECT_GE(Frightened("Levels/Dev/RanchShy", "0.45"), 1);
  std::vector<BindableCurveRegion*> regions;
  FindAll(regions);
  // They must have bolted from a bola that passed by, not from one that caught them.
  EXPECT_TRUE(std::ranges::none_of(regions, [](const auto* region) { return region->IsBound(); }));
}

TEST_F(ShyHorses, SeeOneComeThatNobodyStops) { EXPECT_GE(Frightened("Levels/Dev/RanchBounce", "0.5"), 1); }
// Same level and same swipe as in the test before, only lower in the picture: at 0.31 no horse may
// stir.
TEST_F(ShyHorses, LeaveToOthersWhatIsMeantForThem) { EXPECT_EQ(Frightened("Levels/Dev/RanchBounce", "0.31"), 0); }

TEST(RanchMath, KeepsLanesAndSeesBolasComing) {
  // The lanes are 2 apart and follow the order from side to side, while the result keeps the order
  // of the input: -1 is outermost on one side, 4 on the other, 0.5 between them.
  EXPECT_EQ(RanchHerd::LaneOffsets(std::array{-1.0f, 4.0f, 0.5f}, 2), (std::vector{-2.0f, 2.0f, 0.0f}));
  EXPECT_NEAR(RanchHerd::AlignDelay(6.7f, 10, 11, 0.6f), 0.3f, 1e-4f);
  EXPECT_FLOAT_EQ(RanchHerd::AlignDelay(0, 11, 11, 0.6f), 0.6f);

  // 0.1 lies within the band of 0.15 round the middle, where the offset does not decide and the
  // second argument leads to -1. 0.2 lies outside and keeps its own sign.
  EXPECT_FLOAT_EQ(ChargeKnock::SideSignFor(0.1f, 1, 0.15f), -1);
  EXPECT_FLOAT_EQ(ChargeKnock::SideSignFor(0.2f, 1, 0.15f), 1);
  // At the edge, 1.05 out, the full speed of 4 applies; in the middle it is half of that.
  EXPECT_FLOAT_EQ(ChargeKnock::SideSpeedFor(-1.05f, 1.05f, 4), 4);
  EXPECT_FLOAT_EQ(ChargeKnock::SideSpeedFor(0, 1.05f, 4), 2);

  using Spook = RanchBolaSpookFeature;
  struct Case {
    Vec3 from, velocity;
    bool spooks;
  };
  // The horse stands at the origin. A bola 6 away at a speed of 10 arrives in 0.6 s and counts, at
  // 12 it needs 1.2 s and does not. Flying away, it frightens from 2 but not from 6, and a path
  // 2.6 to the side is too wide.
  for (const Case& c :
       {Case{{6, 2, 0}, {-10, 0, 0}, true}, Case{{12, 2, 0}, {-10, 0, 0}, false},  // too far yet
        Case{{6, 2, 0}, {10, 0, 0}, false}, Case{{2, 2, 0}, {10, 0, 0}, true}, Case{{6, 2, 2.6f}, {-10, 0, 0}, false}})
    EXPECT_EQ(Spook::ShouldSpookPredicted(Spook::ClosestApproach(c.from, c.velocity, Zero)), c.spooks) << c.from.x;
}

}  // namespace
}  // namespace Doduva
