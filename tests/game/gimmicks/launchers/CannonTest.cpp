/*
 * Loads a person into a cannon and follows him to each way out: into the target, across the place,
 * or popped out by a strike. The fixture puts aim, fuse and shot on one object. Toggling the aim
 * turns the pivot to the target, and fire near the cord, or a direct Ignite, sets the fuse
 * burning. When the fuse reaches its end, the shot sends him off according to how the cannon is
 * aimed.
 */
#include "game/gimmicks/launchers/CannonShot.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/throw/BolaConfig.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::RagdollBindable;
using State = CannonShot::ShotState;

struct CannonTest : GimmickStage {
  CannonTest() {
    rules.levelFeatureKeys = {"DownedForfeit"};
    game.config = std::make_shared<Bola::BolaConfig>();
    auto& cannon = AddObject("Cannon");
    auto& pivot = *new SceneObject("Pivot", &cannon);
    // A yaw of 90° has the barrel look along x while the target stands along z, so an untouched
    // cannon misses by more than 60°.
    pivot.SetLocalPose({0, 1, 0}, Euler(-35, 90, 0));
    ball = &AddBystander({});
    ball->Owner().SetParent(&pivot);
    ball->Owner().SetLocalPose({0, 0, 0}, Euler(-90, 180, 0));
    aim = &cannon.Add<CannonAim>();
    aim->pivot = &pivot;
    aim->aimTarget = &AddObject("Target", {0, 2.5f, 7});
    aim->loaded = ball;
    fuse = &cannon.Add<CannonFuse>();
    // The cord is 3 m long and burns toward x = 0, so fire at x = 1.5 leaves half of it.
    fuse->floorPoints = {{3, 0, 0}, {0, 0, 0}};
    // The object sleeps while the shot is added, so that the shot has its aim and fuse by the time
    // it wakes.
    cannon.SetActive(false);
    shot = &cannon.Add<CannonShot>();
    shot->cannon = aim;
    shot->fuse = fuse;
    cannon.SetActive(true);
    Pass(0.1f);
  }
  Vec3 Hips() const { return GimmickRagdoll::BodyPoint(ball); }

  // Members are initialised before the constructor's body runs, so the game exists when the body
  // gives it its config.
  Bola::BolaGameController& game = level.Add<Bola::BolaGameController>();
  RagdollBindable* ball;
  CannonAim* aim;
  CannonFuse* fuse;
  CannonShot* shot;
};

TEST_F(CannonTest, AimedItShootsHimIntoTheTarget) {
  EXPECT_FALSE(ball->AcceptsWrap());
  EXPECT_GT(aim->AimErrorDegrees(), 60);
  aim->Toggle();
  Pass(5);
  EXPECT_FALSE(game.IsForfeited(ball)) << "he lies there, but hasn't fallen";
  // Ice beside the cord doesn't light it, nor does fire 0.7 m to the side; fire at 0.5 m does,
  // even from a height of 2 m.
  Land({1.5f, 2, 0.5f}, Kind::Ice);
  Land({1.5f, 2, 0.7f}, Kind::Fire);
  EXPECT_FALSE(fuse->Lit());
  Land({1.5f, 2, 0.5f}, Kind::Fire);
  Pass(0.95f);
  EXPECT_EQ(shot->State(), State::Loaded) << "1.5 m of cord burn for a second";
  EXPECT_LT(aim->AimErrorDegrees(), 1);
  Pass(0.2f);
  EXPECT_EQ(shot->State(), State::Flying);
  Pass(2);
  EXPECT_EQ(shot->State(), State::Embedded);
  EXPECT_LT(Distance(Hips(), aim->aimTarget->Position()), 0.5f);
  const auto& foot = *ball->controller->Part(ActiveRagdoll::RagdollPartId::LeftFoot);
  EXPECT_LT(foot.body->Position().y, Hips().y - 0.4f) << "his legs dangle";
  EXPECT_EQ(game.ForfeitReasonList(), std::vector<std::string>{"cannon"});
}

TEST_F(CannonTest, ElseItShootsHimAcrossThePlace) {
  fuse->Ignite(9);  // beyond its end
  Pass(0.1f);
  EXPECT_EQ(shot->State(), State::Launched);
  EXPECT_FALSE(ball->AcceptsWrap());
  Pass(3);
  EXPECT_GT(Hips().x, 4);
  EXPECT_LT(Hips().y, 0.7f);
  EXPECT_TRUE(game.IsForfeited(ball));
}

TEST_F(CannonTest, StruckItHasHimPopOut) {
  // After this strike he can be wrapped again and lands close by, under 4 m away, where a shot
  // carries him farther.
  shot->OnBolaObstacleHit(Zero, Forward);
  EXPECT_EQ(shot->State(), State::Popped);
  EXPECT_TRUE(ball->AcceptsWrap());
  Pass(2);
  EXPECT_GT(Hips().x, 0.5f);
  EXPECT_LT(Hips().x, 4);
  EXPECT_LT(Hips().y, 0.7f);
  // The fuse burns out at once, but with nobody loaded the state must be Empty and not Launched.
  fuse->Ignite(3);
  Pass(0.3f);
  EXPECT_EQ(shot->State(), State::Empty);
}

}  // namespace
}  // namespace Doduva
