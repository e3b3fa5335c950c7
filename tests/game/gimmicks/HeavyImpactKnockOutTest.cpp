/*
 * Sends a box of 300 kg rolling or falling at standing people and checks who is knocked out, how
 * little the box is slowed and what the game records as the reason. The fixture builds a level
 * with its game controller, Somebody puts people under that level, and Cart makes the box and
 * leaves its Rigidbody in body. Tests therefore call Cart before they read body. The last test
 * asks the static rules directly and needs no stage.
 */
#include "game/gimmicks/HeavyImpactKnockOut.h"

#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Bola::PartId;
using Bola::RagdollBindable;
using Impact = HeavyImpactKnockOut;

struct HeavyImpactKnockOutTest : Bola::BindStage {
  HeavyImpactKnockOutTest() {
    level->Add<Level>();
    game = &level->Add<Bola::BolaGameController>();
  }
  RagdollBindable& Somebody(Vec3 position) {
    RagdollBindable& person = AddTarget(position);
    person.Owner().SetParent(level);
    return person;
  }
  // The position is the centre of the box: with a height of 1.2, y = 0.65 leaves 0.05 between its
  // underside and a floor at 0.
  Impact& Cart(Vec3 position, Vec3 velocity) {
    auto& cart = *new SceneObject("Cart", level);
    cart.SetPosition(position);
    cart.Add<BoxCollider>().SetSize({1, 1.2f, 1});
    body = &cart.Add<Rigidbody>();
    body->SetMass(300);
    auto& impact = cart.Add<Impact>();
    body->SetVelocity(velocity);
    return impact;
  }
  SceneObject* level = new SceneObject("Level");
  Bola::BolaGameController* game;
  Rigidbody* body = nullptr;
};

TEST_F(HeavyImpactKnockOutTest, ClearsARowAndRollsOn) {
  std::vector<RagdollBindable*> row;
  for (int i = 0; i < 4; ++i) row.push_back(&Somebody({0, 0, static_cast<float>(i)}));
  Pass(0.1f);
  Impact& cart = Cart({0, 0.65f, -2}, {0, 0, 7});
  body->SetUseGravity(false);
  Pass(1.2f);
  EXPECT_EQ(cart.KnockOutCount(), 4);
  EXPECT_NEAR(cart.LastKnockSpeed(), 7, 0.1f);
  // From z = -2 at 7 m/s, 1.2 s carry it 8.4 m, to 6.4.
  EXPECT_NEAR(body->Position().z, 6.4f, 0.3f) << "as if nobody had been there";
  // Four people went down, yet the reason is listed once.
  EXPECT_EQ(game->ForfeitReasonList(), std::vector<std::string>{"heavy"});
  Pass(2);
  for (const RagdollBindable* person : row) {
    EXPECT_TRUE(game->IsForfeited(person));
    EXPECT_LT(HeightOf(*person, PartId::Head), 0.6f);
  }
}

TEST_F(HeavyImpactKnockOutTest, FellsWhoeverItFallsOn) {
  const RagdollBindable& person = Somebody({0.3f, 0, 0});
  Pass(0.1f);
  const Impact& crate = Cart({0, 3.5f, 0}, Zero);
  Pass(3);
  EXPECT_EQ(crate.KnockOutCount(), 1);
  // Lying flat, the box has its centre at 0.6, half its height.
  EXPECT_LT(body->Position().y, 0.7f) << "it lies on the floor, not on a head";
  EXPECT_LT(HeightOf(person, PartId::Head), 0.8f);
}

TEST_F(HeavyImpactKnockOutTest, LeavesWhomARopeHas) {
  RagdollBindable &wound = Somebody({0, 0, 0}), &bound = Somebody({0, 0, 3});
  Wind(wound, 0.7f, 1.1f);
  bound.MarkBoundExternally();
  const Impact& cart = Cart({0, 0.65f, -1.2f}, {0, 0, 6});
  body->SetUseGravity(false);
  // After 0.3 s the cart has gone 1.8 m, from -1.2 to 0.6, past the wound one at 0. The next 0.5 s
  // take it to 3.6, past the bound one at 3.
  Pass(0.3f);
  EXPECT_NEAR(body->Velocity().z, 6, 0.2f) << "through the one who is being wound";
  Pass(0.5f);
  EXPECT_EQ(cart.KnockOutCount(), 0);
  EXPECT_TRUE(game->ForfeitReasonList().empty());
}

TEST(HeavyImpactRulesTest, HowFastAndWhither) {
  // The limit is 2 m/s. Exactly 2 towards the person counts and 1.9 doesn't; 9 m/s doesn't count
  // when the person is beside and slightly behind, nor when they are out already.
  const struct {
    Vec3 velocity, toPerson;
    bool already, isOut;
  } cases[] = {{{0, -2, 0}, {0, -0.5f, 0}, false, true},
               {{0, -1.9f, 0}, {0, -0.5f, 0}, false, false},
               {{0, 0, 9}, {1, 0, -0.1f}, false, false},
               {{0, 0, 9}, {0, 0, 1}, true, false}};
  for (const auto& one : cases)
    EXPECT_EQ(Impact::ShouldKnockOut(one.velocity, one.toPerson, 2, one.already), one.isOut);
  EXPECT_EQ(Impact::LaunchVelocity({0, -5, 0}, 5, 1.2f, 0.4f, 3), Vec3(0, 3, 0));
  // The sideways part is 1.2 + 0.4 * 5 = 3.2 along the flat direction of travel, with 3 upwards; a
  // straight fall has no such direction, so it gives the 3 alone.
  EXPECT_LT(Distance(Impact::LaunchVelocity({5, 0, 0}, 5, 1.2f, 0.4f, 3), {3.2f, 3, 0}), 1e-5f);
  EXPECT_EQ(Impact::CapsuleHalfExtents(1, 0.3f, 2), Vec3(0.3f, 1, 0.3f));
}

}  // namespace
}  // namespace Doduva
