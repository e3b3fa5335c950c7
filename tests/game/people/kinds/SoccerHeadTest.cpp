// Heads that are footballs, and a goalkeeper.
#include "game/levels/clear/BolaGameController.h"
#include "game/people/kinds/KeeperKo.h"
#include "game/people/kinds/RagdollBallHeadLaunch.h"
#include "game/people/kinds/SoccerHeadKickReceiver.h"
#include "game/rope/coil/WrapSurfaceQuery.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva::Bola {
namespace {

// A level with ball-headed players and a keeper. The feature keys are set before anybody is added;
// a test that wants another variant has to replace them before it calls AddKeeper.
struct SoccerHeadTest : GimmickStage {
  SoccerHeadTest() {
    level.SetName("Level_010_SoccerHead");
    rules.levelFeatureKeys = {"SoccerHeadKickB", "KeeperKoB"};
  }
  RagdollBindable& AddPlayer(Vec3 at) {
    SceneObject& player = Instantiate(*Assets::Template("People/BallHead"), at, Quat(), &level);
    player.SetName("Enemy_Soccer_1");
    // Idle, so that he stays where the test has put him.
    player.Get<ActiveRagdoll::RagdollWalker>()->gait = ActiveRagdoll::Gait::Idle;
    return *player.Get<RagdollBindable>();
  }
  KeeperKoTarget& AddKeeper(Vec3 at) {
    auto& keeper = AddBystander(at);
    keeper.Owner().SetName("Enemy_Keeper");
    // The name comes after he has been added, so time has to pass before the part that goes with
    // it can be fetched.
    Pass(0.1f);
    return *keeper.Owner().Get<KeeperKoTarget>();
  }
};

TEST_F(SoccerHeadTest, ABoundPlayerLosesHisHeadAndTheNextBolaKicksItAtTheKeeper) {
  auto& keeper = AddKeeper({0, 0, -4});
  auto& player = AddPlayer({});
  Pass(0.1f);
  EXPECT_LT(player.GetWrapSurface({}).height, 1.6f) << "no coils round a ball that goes";
  Bind(player, 0.8f, 1.2f);
  SceneObject* ball = player.Owner().Get<RagdollBallHeadLaunch>()->LaunchedDebris();
  ASSERT_TRUE(ball);
  auto& body = *ball->Get<Rigidbody>();
  EXPECT_GT(body.Velocity().y, 2);
  Pass(3);
  EXPECT_LT(body.Position().y, 0.5f);

  // At 8 m/s the ball covers 2.4 m in 0.3 s and so reaches the keeper 2 m away. Speed alone
  // doesn't knock him out.
  body.SetPosition({0, 0.9f, -2});
  body.SetVelocity({0, 0, -8});
  Pass(0.3f);
  EXPECT_FALSE(keeper.KnockedOut()) << "nobody has kicked it";

  body.SetPosition({0, 0.6f, -2});
  body.SetVelocity({});
  // The strike stands in for a second bola. It sends the resting ball towards the keeper, and this
  // time the hit counts.
  ball->Get<SoccerHeadKickReceiver>()->OnBolaObstacleHit(IBolaObstacleHitReceiver::Strike{.direction = {0, 0, -1}});
  Pass(0.3f);
  EXPECT_TRUE(keeper.KnockedOut());
  Pass(3);
  EXPECT_TRUE(keeper.ForfeitSettled());
}

TEST_F(SoccerHeadTest, SlowBallsAndRopesLeaveTheKeeperStanding) {
  auto& keeper = AddKeeper({});
  // 3.9 m/s is too slow. The next attempt is fast enough at 9 and fails only because a binding has
  // begun.
  EXPECT_FALSE(keeper.TryKnockout(nullptr, {0, 0, 3.9f}, 0.43f, true));
  keeper.Owner().Get<RagdollBindable>()->OnBindStarted({}, {});
  EXPECT_FALSE(keeper.TryKnockout(nullptr, {0, 0, 9}, 0.43f, true)) << "a rope is winding round him";
}

TEST_F(SoccerHeadTest, AsHardAsTheBallHitsHimHeFliesAndIsOutOnceHeLies) {
  rules.levelFeatureKeys = {"KeeperKoA"};
  auto& keeper = AddKeeper({});
  EXPECT_TRUE(keeper.TryKnockout(nullptr, {0, 0, 9}, 0.43f, true));
  EXPECT_FALSE(keeper.TryKnockout(nullptr, {0, 0, 9}, 0.43f, true)) << "once is enough";
  Pass(0.3f);
  // Being knocked out and being out of the game are two steps: the second waits until he has come
  // down.
  EXPECT_FALSE(keeper.ForfeitSettled());
  Pass(3);
  EXPECT_TRUE(keeper.ForfeitSettled());
  // The ball came along +z, and he has to have been thrown the same way.
  EXPECT_GT(keeper.Owner().Get<RagdollBindable>()->ClusterCenterOfMass().z, 0.5f);
}

TEST_F(SoccerHeadTest, KicksFollowTheBolaLikeBilliardBalls) {
  const auto kick = [](Vec3 contact, Vec3 bola) {
    // Both start at rest at the origin, with masses of 1 for the bola and 0.43 for the ball and a
    // bounce of 0.75. A straight hit at 12 m/s gives (1 + 0.75) * 12 * 1 / (1 + 0.43), about 14.7.
    return SoccerHeadKickReceiver::ComputeKickA(Zero, Zero, contact, bola, 1, 0.43f, 0.75f);
  };
  EXPECT_NEAR(kick({0, 0, -1}, {0, 0, 12}).z, 14.7f, 0.1f);
  EXPECT_EQ(kick({0, 0, 1}, {0, 0, 12}), Zero) << "it flies away from the ball";
  // Straight down leaves no direction along the ground, so the kick falls back to forward: 18
  // ahead and 5 up.
  EXPECT_EQ(SoccerHeadKickReceiver::ComputeKickB({0, -1, 0}, 18, 5), Vec3(0, 5, 18));
  // 90 degrees are about 1.57 in radians, turning round x as a ball rolling forward does.
  EXPECT_GT(SoccerHeadKickReceiver::ComputeForwardSpin(Forward, 90).x, 1.5f);
}

}  // namespace
}  // namespace Doduva::Bola
