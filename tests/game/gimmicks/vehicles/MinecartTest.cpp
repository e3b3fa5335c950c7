/*
 * Runs a cart along a rail between z = -3.3 and 3.3 and checks how it is toggled, meets people,
 * leaves the rail and carries riders. Toggle picks the end to go to, and the cart then gets there
 * over the following physics steps. Landings and bind reactions reach the rail through the
 * elements, while riders are loaded through a separate ride component on the cart.
 */
#include "game/gimmicks/vehicles/MinecartRail.h"

#include "game/elements/electric/RagdollZapLaunchSequence.h"
#include "game/gimmicks/vehicles/MinecartRide.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::PartId;

struct MinecartTest : GimmickStage {
  // Members are initialised before this body runs, so the rail is already there but inactive. Cart
  // and parents are set up first, and the rail is switched on at the very end.
  MinecartTest() {
    rail.Owner().SetParent(&level);
    cart.SetParent(&rail.Owner());
    cart.SetPosition({0, 0.2f, -3.3f});
    cart.Add<BoxCollider>().SetSize({0.9f, 0.6f, 1.4f});
    rail.cart = &cart.Add<Rigidbody>();
    rail.Owner().SetActive(true);
  }
  static MinecartRail& NewRail() {  // it looks for its cart as soon as it is there
    auto& node = *new SceneObject("Rail");
    node.SetActive(false);
    return node.Add<MinecartRail>();
  }
  MinecartRail& rail = NewRail();
  SceneObject& cart = *new SceneObject("Cart");
};

TEST_F(MinecartTest, GoesToTheOtherEndAndStaysThere) {
  EXPECT_EQ(rail.Direction(), -1) << "as it stands";
  Pass(0.5f);
  EXPECT_FLOAT_EQ(rail.Position(), -3.3f);
  rail.Toggle();
  Pass(6);
  EXPECT_EQ(rail.Direction(), 1);
  EXPECT_FALSE(rail.Running());
  EXPECT_NEAR(rail.Position(), 3.3f, 0.05f);

  rail.Toggle();
  Pass(1);
  // This changes the direction at once but not the speed: the cart has to brake before it can
  // return to 3.3.
  rail.Toggle();  // on its way
  Pass(0.1f);
  EXPECT_LT(rail.Speed(), 0) << "it rolls on at first";
  Pass(4);
  EXPECT_NEAR(rail.Position(), 3.3f, 0.05f);
}

TEST_F(MinecartTest, PushesPeopleAsideOrRunsThemOver) {
  const auto& person = AddBystander({0, 0, 0});
  rail.Toggle();
  Pass(1.5f);
  // The count isn't reset between people, so the next one run over makes it 2.
  EXPECT_EQ(rail.ToppledCount(), 1);
  Pass(1.5f);
  EXPECT_GT(std::abs(Part(person, PartId::Hips).body->Position().x), 0.4f);
  rail.runOverKills = true;
  const auto& late = AddBystander({0, 0, 1});
  Pass(2);
  rail.Toggle();
  Pass(3);
  EXPECT_EQ(rail.ToppledCount(), 2);
  EXPECT_LT(HeightOf(late, PartId::Head), 0.8f);
}

TEST_F(MinecartTest, FliesOffAFrozenRailAndOffAnyForAMagnet) {
  Land({0.5f, 0, 2}, Kind::Ice);
  EXPECT_TRUE(rail.Frozen());
  // The cart waits at the minus end, so the boost also has to turn it towards plus. The ice is
  // what lets it shoot past the end at 3.3.
  Land({0, 0, -2}, Kind::Electric);
  EXPECT_TRUE(rail.Boosting());
  EXPECT_EQ(rail.Direction(), 1);
  Pass(3);
  EXPECT_TRUE(rail.Derailed());
  EXPECT_GT(cart.Position().z, 3.8f);

  MinecartRail& second = NewRail();
  second.cart = &(new SceneObject("Cart", &second.Owner()))->Add<Rigidbody>();
  second.Owner().SetActive(true);
  Land(Zero, Kind::Magnet);
  EXPECT_FALSE(second.Derailed()) << "only when it binds somebody";
  Bola::ElementFieldHub::NotifyBindReaction(NewBola(), {20, 0, 0}, ElementOf(Kind::Magnet));
  EXPECT_TRUE(second.Derailed());
}

TEST_F(MinecartTest, SeatsItsRidersAroundTheMiddleAndTakesThemAlong) {
  // The middle is filled first, then the places one step ahead and one behind, then those two
  // steps away: 0, 1, -1, 2, -2.
  for (const auto& [index, steps] : {std::pair{0, 0.0f}, {1, 1.0f}, {2, -1.0f}, {3, 2.0f}, {4, -2.0f}})
    EXPECT_FLOAT_EQ(MinecartRide::RiderSeatOffset(index, Forward).z, steps);
  auto& ride = cart.Add<MinecartRide>();
  auto& person = AddBystander({1.2f, 0, -3.3f});
  Pass(0.1f);
  Wind(person, 0.7f, 1.1f);
  const Pose at = rail.GetCartPose();
  EXPECT_TRUE(ride.Load(person, at, at.ToWorld(ride.seatLocal), 0.4f));
  // Refused because he is already aboard.
  EXPECT_FALSE(ride.Load(person, at, Zero, 0));
  EXPECT_FALSE(person.Owner().Add<Bola::RagdollZapLaunchSequence>().Begin(ElementOf())) << "he is shocked in his seat";
  EndBind(person, 0.7f);
  Pass(0.5f);
  rail.Toggle();
  for (int i = 0; i < 150; ++i) {
    World::Frame(0.013f);  // out of step with the physics
    const Vec3 hips = Part(person, PartId::Hips).physBone->Position() - cart.Position();
    EXPECT_NEAR(hips.z, 0, 0.002f) << "neither trembles nor lags behind";
    EXPECT_NEAR(hips.x, 0, 0.002f);
  }
  // Shows that the hips were compared on a moving cart, which has come more than 2 m from its
  // start.
  EXPECT_GT(rail.Position(), -1);

  rail.Derail(Zero);
  rail.cart->SetRotation(AngleAxis(80, Forward));
  Pass(1.1f);
  EXPECT_EQ(ride.RiderCount(), 0);
  EXPECT_LT(HeightOf(person, PartId::Head), 0.6f) << "tipped out head first";
}

}  // namespace
}  // namespace Doduva
