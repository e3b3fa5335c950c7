/*
 * Sets up a keeper, a shooter and a ball, then binds one of the two and follows what the other
 * does. Binding the keeper closes the gate until the shooter has scored, while binding the shooter
 * closes it only for a short dance. A shooter who is bound, felled or without a valid kick must
 * not leave the gate closed, or the level could not go on.
 */
#include "game/gimmicks/shows/SoccerDirector.h"

#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

struct SoccerDirectorTest : GimmickStage {
  SoccerDirectorTest() {
    auto& object = AddObject("Match");
    soccer = &object.Add<SoccerDirector>();
    soccer->keeperRoot = &AddBystander({0, 0, 8});
    soccer->shooterRoot = &AddBystander({0, 0, -0.5f});
    soccer->shooterRoot->Owner().Get<ActiveRagdoll::RagdollWalker>()->locomotionSet =
        Assets::Load<ActiveRagdoll::RagdollLocomotionSet>("People/Locomotion/Normal");
    soccer->goalTarget = &AddObject("Corner", {1.5f, 1.6f, 9});
    auto& ball = AddObject("Ball", {0, 0.14f, 0});
    ball.Add<SphereCollider>().SetRadius(0.14f);
    soccer->ballBody = &ball.Add<Rigidbody>();
    // The ball hangs on no physics while it waits, so it stays where the shooter expects it.
    soccer->ballBody->SetKinematic(true);
    Pass(0.1f);
  }
  SoccerDirector* soccer;
};

TEST_F(SoccerDirectorTest, TheShooterScoresOnceTheKeeperIsBound) {
  EXPECT_TRUE(soccer->IsGateOpen());
  soccer->keeperRoot->MarkBoundExternally();
  EXPECT_FALSE(soccer->IsGateOpen());
  // The kick is due at 0.45 + 0.57 = 1.02 s, and the two checks at 0.98 s and 1.08 s enclose it.
  Pass(0.98f);
  EXPECT_FALSE(soccer->HasShot()) << "he kicks 0.57 s after a pause of 0.45 s";
  Pass(0.1f);
  EXPECT_TRUE(soccer->HasShot());
  Pass(0.86f);
  EXPECT_LT(Distance(soccer->ballBody->Position(), soccer->goalTarget->Position()), 0.5f);
  EXPECT_TRUE(soccer->IsGateOpen());
}

TEST_F(SoccerDirectorTest, WhoeverPerformsCanBeBound) {
  soccer->keeperRoot->MarkBoundExternally();
  // After 0.6 s the pause of 0.45 s is over and the kick has begun, but the ball isn't due before
  // 1.02 s.
  Pass(0.6f);
  soccer->shooterRoot->MarkBoundExternally();
  EXPECT_TRUE(soccer->IsGateOpen());
  Pass(1);
  EXPECT_FALSE(soccer->HasShot());
}

TEST_F(SoccerDirectorTest, WhoHasBeenFelledKicksNoBall) {
  soccer->keeperRoot->MarkBoundExternally();
  Pass(0.6f);
  GimmickRagdoll::Launch(soccer->shooterRoot.get(), {3, 2, 0}, 0);
  Pass(1);
  EXPECT_FALSE(soccer->HasShot());
  EXPECT_TRUE(soccer->IsGateOpen());
}

TEST_F(SoccerDirectorTest, WhoKnowsNoSuchKickDancesAtOnce) {
  // An index out of range skips the shot, and the gate opens sooner than a kick would have taken.
  soccer->kickPoseIndex = 999;
  soccer->keeperRoot->MarkBoundExternally();
  Pass(0.5f);
  EXPECT_TRUE(soccer->IsGateOpen());
  Pass(2);
  EXPECT_FALSE(soccer->HasShot());
}

TEST_F(SoccerDirectorTest, TheKeeperDancesOnceTheShooterIsBound) {
  soccer->shooterRoot->MarkBoundExternally();
  EXPECT_FALSE(soccer->IsGateOpen());
  Pass(0.5f);
  EXPECT_TRUE(soccer->IsGateOpen());
  EXPECT_FALSE(soccer->HasShot());
}

}  // namespace
}  // namespace Doduva
