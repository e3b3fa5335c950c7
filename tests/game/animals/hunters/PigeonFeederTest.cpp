// Fed pigeons go for their feeder when a bola comes too close.
#include "engine/animation/Animator.h"
#include "engine/picture/Camera.h"
#include "game/animals/hunters/BirdFlockCarryAway.h"
#include "game/animals/hunters/PigeonFeederAttack.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::PartId;
using Phase = PigeonFeederAttack::Phase;

// Lets PigeonFeederAttack loose on a feeder and follows both him and the flock. Attack starts it,
// frames carry the birds through their phases, and the feeder ends up knocked over, run off, or
// left to a rope that bound him. The level's feature keys choose between the two kinds of attack.
// The constructor supplies the feeder, the bird prefab and the run set before the first frame.
struct Pigeons : GimmickStage {
  Bola::RagdollBindable& feeder = AddBystander(Zero);
  PigeonFeederAttack& pigeons = AddObject("Pigeons").Add<PigeonFeederAttack>();

  Pigeons() {
    auto& camera = AddObject("Camera", {0, 2, -8}).Add<Camera>();
    camera.Owner().LookAt({0, 1, 0});
    pigeons.feeder = &feeder;
    pigeons.birdPrefab = Assets::Template("Props/FlyingPigeon");
    pigeons.fleeRunSet = Assets::Load<ActiveRagdoll::RagdollLocomotionSet>("People/Locomotion/Panic");
    Pass(0.1f);
  }
  bool AllAreGone() const {
    // An empty flock would pass as gone too, since all_of holds for no birds.
    return std::ranges::all_of(
        pigeons.Flock(), [](const FeederPigeon& bird) { return bird.CurrentPhase() == FeederPigeon::Phase::Gone; });
  }
};

TEST_F(Pigeons, PeckNowAndThenAndHaveRoom) {
  auto& other = AddBystander({0.3f, 0, 0.3f});
  auto& lot = AddObject("Lot");
  // The object sleeps while its component is filled in, so that waking it finds the lists
  // complete.
  lot.SetActive(false);
  auto& flock = lot.Add<PigeonFeederAttack>();
  flock.relocate = {&other.Owner()};
  flock.relocateTo = {Vec3(3, 0, 1)};
  lot.SetActive(true);
  // No frame has run since the object woke, so the move happens on activation itself.
  EXPECT_LT(Distance(Flat(Part(other, PartId::Hips).body->Position()), {3, 0, 1}), 0.1f);

  int pecking = 0, frames = 0;
  // Counts samples, one for each bird on each frame, and so measures the share of time spent
  // pecking. 0.5 / 1.4 is about 0.36, well inside 0.33 ± 0.1.
  Pass(10, [&] {
    for (const auto* bird : pigeons.Owner().AllInChildren<Animator>()) {
      ++frames;
      if (bird->StateName() == pigeons.peckState) ++pecking;
    }
  });
  EXPECT_NEAR(static_cast<float>(pecking) / static_cast<float>(frames), 0.33f, 0.1f) << "0.5 s in 1.4";
  EXPECT_LT(Distance(Flat(Part(other, PartId::Hips).body->Position()), {3, 0, 1}), 0.2f);
}

TEST_F(Pigeons, KnockHimOverAndHaveHimCarriedOff) {
  auto& carriers = AddObject("Carriers").Add<BirdFlockCarryAway>();
  carriers.birdPrefab = pigeons.birdPrefab;
  carriers.prey = {&feeder};
  pigeons.carryAway = &carriers;
  // With the limit at a right angle, leaning alone hardly ends the attack, and the hits can run up
  // to hitsToFall.
  pigeons.fallTiltDeg = 90;
  pigeons.Attack();
  while (!pigeons.IsOut() && pigeons.CurrentPhase() != Phase::Done) World::Frame(Step);
  EXPECT_EQ(pigeons.Hits(), pigeons.hitsToFall);
  // The carriers are still away when he goes out; they come during the seven seconds that follow.
  EXPECT_EQ(carriers.FlockCount(), 0);
  Pass(7);
  EXPECT_TRUE(feeder.StandingSupportSuppressed() && AllAreGone());
  EXPECT_EQ(carriers.FlockCount(), 1);
}

TEST_F(Pigeons, CircleHisHeadUntilHeHasRunAway) {
  // This key replaces the knocking over by a flock that circles his head and drives him away.
  rules.levelFeatureKeys = {std::string(LevelFeatureKeys::PigeonAttackB)};
  pigeons.Attack();
  Pass(0.55f);
  for (const FeederPigeon& bird : pigeons.Flock())
    EXPECT_LT(Distance(bird.Position(), Part(feeder, PartId::Head).body->Position()), 1.1f);
  // After 0.55 s the birds are already round him, but he has not left his place; the run to beyond
  // x = 3 comes later.
  EXPECT_LT(std::abs(Part(feeder, PartId::Hips).body->Position().x), 0.2f) << "cowers first";
  Pass(7);
  EXPECT_TRUE(pigeons.IsOut());
  EXPECT_GT(Part(feeder, PartId::Hips).body->Position().x, 3);
  Pass(6);
  EXPECT_TRUE(AllAreGone());
}

TEST_F(Pigeons, LeaveHimToTheRope) {
  pigeons.Attack();
  Pass(0.3f);
  // The rope comes 0.3 s into the attack, which has to break off: the birds leave, the hits stay
  // short, and he is not counted as out.
  Bind(feeder, 0.9f, 1.2f);
  Pass(6);
  EXPECT_FALSE(pigeons.IsOut());
  EXPECT_TRUE(AllAreGone());
  EXPECT_LT(pigeons.Hits(), pigeons.hitsToFall);
}

TEST_F(Pigeons, StayWhereTheyAreWhenTheRopeWasFaster) {
  Bind(feeder, 0.9f, 1.2f);
  pigeons.Attack();
  // Attack itself checks whether the feeder is bound, so the phase is Done without a frame and the
  // birds have not stirred.
  EXPECT_EQ(pigeons.CurrentPhase(), Phase::Done);
  EXPECT_EQ(pigeons.Flock().front().CurrentPhase(), FeederPigeon::Phase::Resting);
}

}  // namespace
}  // namespace Doduva
