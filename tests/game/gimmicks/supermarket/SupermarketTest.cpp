/*
 * Builds shoppers, carts and shelves from templates and checks what they do when one shopper is
 * bound or something is struck. A cart follows its loop until a hit or a panic makes its pusher
 * let go. Two kinds of panic are tried: in one the others run until they hit something, in the
 * other they also stumble over each other. Both end with the runners fainted and forfeited in the
 * game controller, which the fixture adds to the level. The choice of the next goal and the rule
 * for toppling are checked as plain functions, without a scene.
 */
#include "engine/base/Random.h"
#include "game/gimmicks/supermarket/CartPanicChoreo.h"
#include "game/gimmicks/supermarket/CartPanicRampage.h"
#include "game/gimmicks/supermarket/CartPushLoop.h"
#include "game/gimmicks/supermarket/ToppleOnImpact.h"
#include "game/levels/clear/BolaGameController.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using ActiveRagdoll::Gait;
using ActiveRagdoll::RagdollWalker;
using Bola::PartId;
using Bola::RagdollBindable;
using State = CartPushLoop::State;

struct SupermarketTest : GimmickStage {
  SupermarketTest() { Random::SetClockSeed(1); }  // shoppers who panic run another way each time
  RagdollBindable& Shopper(Vec3 at) {
    RagdollBindable& person = AddBystander(at);
    auto& walker = *person.Owner().Get<RagdollWalker>();
    walker.gait = Gait::Walk;
    walker.stopDistance = 0.2f;
    return person;
  }
  CartPushLoop& CartOf(const RagdollBindable& person) {
    SceneObject& cart = Instantiate(*Assets::Template("Props/Supermarket/Cart"), &level);
    // The cart starts ahead of its shopper, on the side where the first leg of the loop leads when
    // he stands at the first corner.
    cart.SetPosition(person.Owner().Position() + Forward);
    auto& loop = *cart.Get<CartPushLoop>();
    loop.pusher = person.Owner().Get<RagdollWalker>();
    loop.loopLocal = {{-3, 0, -3}, {-3, 0, 3}, {3, 0, 3}, {3, 0, -3}};
    return loop;
  }
  ToppleOnImpact& Shelf(Vec3 at) {
    SceneObject& shelf = Instantiate(*Assets::Template("Props/Supermarket/Shelf"), &level);
    shelf.SetPosition(at);
    return *shelf.Get<ToppleOnImpact>();
  }
  Bola::BolaGameController& game = level.Add<Bola::BolaGameController>();
};

TEST_F(SupermarketTest, ACartGoesRoundBeforeItsShopperUntilItIsStruck) {
  const RagdollBindable& person = Shopper({-3, 0, -3});
  CartPushLoop& cart = CartOf(person);
  Pass(6);
  EXPECT_EQ(cart.Current(), State::Pushing);
  // About 0.8 m/s for 6 s. The first leg is 6 m long at x = -3, so after 4.8 m he is still on it
  // and his x has hardly changed.
  EXPECT_NEAR(cart.TravelledDistance(), 4.8f, 0.5f);
  EXPECT_NEAR(Part(person, PartId::Hips).body->Position().x, -3, 1);

  // Both are copies from before the hit; the distances below are measured against them.
  const Vec3 before = cart.Owner().Position(), hips = Part(person, PartId::Hips).body->Position();
  cart.OnBolaObstacleHit(before, hips - before);  // straight at him
  EXPECT_EQ(cart.Current(), State::Dropped);
  EXPECT_TRUE(cart.Spilled());
  Pass(3);
  EXPECT_GT(Distance(cart.Owner().Position(), hips), Distance(before, hips)) << "but it never runs into him";
  for (const auto& good : cart.contents) EXPECT_LT(good->Position().y, 0.3f) << "on the floor";
  Pass(5);
  EXPECT_GT(Distance(Part(person, PartId::Hips).body->Position(), hips), 2) << "he is in nobody's way";
}

TEST_F(SupermarketTest, AShelfFallsForWhateverIsHeavyOrAliveEnough) {
  const struct {
    float speed, mass;
    bool isPerson, falls;
  } cases[] = {{0.8f, 60, false, false}, {3, 2, false, false}, {1.2f, 1, true, true}, {1.2f, 4, false, true}};
  for (const auto& each : cases)
    EXPECT_EQ(ToppleOnImpact::ShouldTopple(each.speed, each.mass, each.isPerson, 1.2f, 4), each.falls);
  ToppleOnImpact& shelf = Shelf({0, 0, 0});
  shelf.Topple(Right);
  // A shelf topples once. The second push, to the other side, must not change where it falls.
  shelf.Topple(-Right);
  Pass(3);
  EXPECT_GT(shelf.Owner().Up().x, 0.9f);
}

TEST_F(SupermarketTest, OneIsBoundAndTheOthersRunUntilTheyHitSomething) {
  SceneObject& shop = AddObject("Panic");
  auto& rampage = shop.Add<CartPanicRampage>();
  auto& choreography = shop.Add<CartPanicChoreo>();
  auto &bound = Shopper({0, 0, 0}), &left = Shopper({-1.5f, 0, 1}), &right = Shopper({1.5f, 0, -1});
  // Only one of the runners has a cart, which shows that the panic also takes a pusher away from
  // his loop.
  const CartPushLoop& cart = CartOf(left);
  for (const float x : {-2.4f, 2.4f}) {
    ToppleOnImpact& shelf = Shelf({x, 0, 0});
    shelf.minImpactSpeed = Infinity;  // or it falls on somebody who hasn't hit anything yet
    // Six times as deep, so that the shelves become walls on both sides and a runner can't slip
    // past their ends.
    shelf.Owner().SetLocalScale({1, 1, 6});
  }
  Pass(0.3f);
  Bind(bound, 0.7f, 1.1f);
  // Both panics sit on the same object and see the same binding, but only the rampage takes the
  // runners.
  EXPECT_EQ(rampage.RunnerCount(), 2);
  EXPECT_EQ(choreography.RunnerCount(), 0) << "one panic is enough";
  EXPECT_NE(cart.Current(), State::Pushing);
  Pass(6.5f);
  EXPECT_EQ(rampage.FaintCount(), 2) << rampage.FaintLog();
  EXPECT_TRUE(game.IsForfeited(&left) && game.IsForfeited(&right));
  Pass(1);
  EXPECT_LT(HeightOf(left, PartId::Head), 0.9f);
}

TEST_F(SupermarketTest, OrTheyStumbleOverEachOtherAndIntoTheShelves) {
  // Without a rampage beside it the choreography takes the runners itself.
  auto& choreography = AddObject("Panic").Add<CartPanicChoreo>();
  auto& bound = Shopper({0, 0, 0});
  const std::vector<const RagdollBindable*> others{&Shopper({-1, 0, 1.5f}), &Shopper({0.8f, 0, -2}),
                                                   &Shopper({0, 0, 4})};
  const ToppleOnImpact& shelf = Shelf({2.4f, 0, -1});
  Pass(0.3f);
  Bind(bound, 0.7f, 1.1f);
  Pass(3.2f);
  EXPECT_EQ(choreography.FaintCount(), 3) << choreography.FaintLog();
  Pass(2);
  EXPECT_EQ(choreography.ToppledCount(), 1);
  // The shelf stands at x = 2.4, so the aisle is on its negative x side.
  EXPECT_LT(shelf.Owner().Up().x, -0.5f) << "toward the aisle";
  for (const auto* person : others) EXPECT_TRUE(game.IsForfeited(person));
}

TEST(ShopperTest, RunsToTheOtherSideAndStaysInTheShop) {
  const Vec2 min{-2.7f, -4.3f}, max{2.7f, 4.6f};
  const struct {
    Vec2 from;
    float heading;
    int side;
    CartPanicRampage::Dice dice;
    // With the first two dice at 0 he goes to 0.85 of the wall's x, 2.7 * 0.85 = 2.295, and 1 m
    // along; with both at 1 he goes up to the wall and 2.5 m along. From y = 4 that would be 6.5,
    // beyond the limit of 4.6, so he goes back to 1.5 instead.
    Vec2 goal;
  } cases[] = {{{0, 0}, 1, -1, {0, 0, 1}, {-2.295f, 1}},
               {{0, 0}, 1, 1, {1, 1, 0.2f}, {2.7f, -2.5f}},  // turns back
               {{0, 4}, 1, 1, {1, 1, 1}, {2.7f, 1.5f}}};     // off the wall
  for (const auto& each : cases) {
    const Vec2 goal = CartPanicRampage::NextGoal(each.from, each.heading, each.side, min, max, each.dice);
    EXPECT_NEAR(goal.x, each.goal.x, 1e-3f);
    EXPECT_NEAR(goal.y, each.goal.y, 1e-3f);
  }
}

}  // namespace
}  // namespace Doduva
