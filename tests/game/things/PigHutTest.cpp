// The three little pigs' huts, each with its weakness.
#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/PigHut.h"
#include "game/throw/bola/BolaView.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// Builds the huts on a floor and lets elements land or bolas strike to see which hut gives way.
// Land reports through ElementFieldHub to the whole world and not to one hut, so each hut decides
// by its kind and the distance whether to react. Straw and wood lose their parts or burn, brick
// loses its door, and a pig inside can be wrapped only once its hut is open. Hits by a bola matter
// only where knocks is set.
struct PigHutTest : testing::Test, NewWorld {
  PigHutTest() {
    auto& floor = *new SceneObject("Floor");
    floor.SetPosition({0, -0.5f, 0});
    floor.Add<BoxCollider>().SetSize({60, 1, 60});
  }
  BolaView& bola = (new SceneObject("Bola"))->Add<BolaView>();

  static PigHut& Build(const char* kind, Vec3 at = Zero) {
    return *Instantiate(*Assets::Template("Props/" + std::string(kind) + "Hut"), at, Quat()).Get<PigHut>();
  }
  void Land(BolaElementKind kind, Vec3 at) {
    auto element = std::make_shared<BolaElementDefinition>();
    element->kind = kind;
    ElementFieldHub::NotifyLanded(bola, at, element);
  }
};

TEST_F(PigHutTest, EachHutMindsItsOwnElement) {
  using enum BolaElementKind;
  // Water is there as the element that none of them minds.
  const struct {
    BolaElementKind element;
    bool straw, wood, brick;
  } rules[] = {{Wind, true, false, false},
               {Fire, true, true, false},
               {Magnet, false, false, true},
               {Water, false, false, false}};
  for (const auto& rule : rules) {
    EXPECT_EQ(PigHut::Responds(PigHutKind::Straw, rule.element), rule.straw);
    EXPECT_EQ(PigHut::Responds(PigHutKind::Wood, rule.element), rule.wood);
    EXPECT_EQ(PigHut::Responds(PigHutKind::Brick, rule.element), rule.brick);
  }
}

TEST_F(PigHutTest, WindBlowsStrawAwayFromTwoAndAHalfMeters) {
  auto& pig = (new SceneObject("Pig"))->Add<RagdollBindable>();
  auto& hut = Build("Straw");
  // The parts vanish a second after they fly. At 0.4 seconds they can still be measured, at 1.6
  // they are gone.
  hut.partSeconds = 1;
  // Being a child of the hut is what shelters the pig.
  pig.Owner().SetParent(&hut.Owner());
  Pass(0.1f);
  EXPECT_FALSE(pig.AcceptsWrap()) << "through the wall";
  // Distances count from the wall, not from the middle of the hut: 3 from it is too far, 2 is near
  // enough.
  const float wall = hut.boxSize.x / 2;
  Land(BolaElementKind::Wind, {wall + 3, 1, 0});
  EXPECT_FALSE(hut.PartsLaunched());
  Land(BolaElementKind::Wind, {wall + 2, 1, 0});
  EXPECT_TRUE(hut.PartsLaunched());
  Pass(0.4f);
  EXPECT_TRUE(pig.AcceptsWrap());
  EXPECT_GT(hut.Owner().Descendant("Roof")->Position().y, 2.5f);
  // The wind lands on the +x side, yet this panel flies to +x: parts go away from the hut, not
  // from the wind.
  EXPECT_GT(hut.Owner().Descendant("Panel2")->Position().x, 0.8f) << "outward";
  Pass(1.2f);
  EXPECT_FALSE(hut.Owner().Descendant("Roof")) << "gone with the wind";
}

TEST_F(PigHutTest, FireNeedsToLandAtTheWallAndLeavesNoWood) {
  auto& hut = Build("Wood");
  auto& brick = Build("Brick", {20, 0, 0});
  const auto& burnable = *hut.Owner().Get<GrassBurnable>();
  Land(BolaElementKind::Fire, {hut.boxSize.x / 2 + 0.7f, 0.1f, 0});
  EXPECT_FALSE(burnable.IsBurning());
  Land(BolaElementKind::Fire, {hut.boxSize.x / 2 + 0.4f, 0.1f, 0});
  EXPECT_TRUE(burnable.IsBurning());
  Land(BolaElementKind::Fire, {20, 0.1f, 0});
  // Even fire in the middle of the brick hut leaves the last reaction at its initial value.
  EXPECT_EQ(brick.LastReactedKind(), BolaElementKind{});
  Pass(5);
  // The burnt front is still in the scene, shrunk to almost nothing.
  EXPECT_LT(hut.Owner().Descendant("Front")->Scale().y, 0.01f);
}

TEST_F(PigHutTest, AMagnetAnywhereTakesTheIronDoorOnce) {
  auto& hut = Build("Brick");
  const SceneObject& door = *hut.Owner().Child("Door");
  // Gives the door time to hang still, so that the later distance is due to the magnet alone.
  Pass(1);
  const Vec3 shut = door.Position();
  EXPECT_LT(Distance(shut, {-0.47f, 0.03f, 0.6f}), 0.02f) << "it hangs";
  Land(BolaElementKind::Magnet, {-30, 0, 1});
  EXPECT_TRUE(hut.DoorReleased());
  Pass(3);
  EXPECT_GT(Distance(door.Position(), shut), 0.15f);
  // An up axis this low means that the door has tipped by more than 70 degrees.
  EXPECT_LT(door.Up().y, 0.3f) << "it lies";
  EXPECT_GE(door.Position().y, -0.05f);
}

TEST_F(PigHutTest, ThrowsAtAHutOpenItWhereKnocksCount) {
  auto& left = Build("Wood", {20, 0, 0});
  auto& hut = Build("Wood");
  hut.knocks = 2;
  const SceneObject &roof = *hut.Owner().Descendant("Roof"), &front = *hut.Owner().Descendant("Front");
  // One part for each of the two knocks, taken in this order: the roof goes first, the front with
  // the second.
  hut.parts = {roof.Get<Rigidbody>(), front.Get<Rigidbody>()};
  auto& pig = (new SceneObject("Pig"))->Add<RagdollBindable>();
  pig.Owner().SetParent(&hut.Owner());
  Pass(0.1f);

  // Both huts are struck twice in the same instant, as by the two weights of one bola. The left
  // one keeps its own setting for knocks, for comparison.
  for (PigHut* each : {&left, &hut}) {
    IBolaObstacleHitReceiver& struck = *each;
    struck.OnBolaObstacleHit({.point = {0, 1, 0.6f}, .direction = {0, 0, -1}});
    struck.OnBolaObstacleHit({.point = {0, 1, 0.6f}, .direction = {0, 0, -1}});
  }
  Pass(0.3f);
  EXPECT_GT(roof.Position().y, 2);
  EXPECT_TRUE(front.Get<Rigidbody>()->IsKinematic()) << "both weights are one throw";
  EXPECT_FALSE(pig.AcceptsWrap());

  Pass(1);
  // Wood does not mind wind as an element, so what opens the hut here is the count of knocks. A
  // second has passed, which makes this a new throw.
  Land(BolaElementKind::Wind, {1, 0, 0});
  Pass(0.1f);
  EXPECT_FALSE(front.Get<Rigidbody>()->IsKinematic()) << "a gust is a knock, too";
  // The pig stays sheltered after the first knock and is free only after the last.
  EXPECT_TRUE(pig.AcceptsWrap());
  EXPECT_FALSE(left.PartsLaunched()) << "unless asked for they don't count";

  // For brick the last knock releases the door, where the wooden hut sheds parts.
  auto& brick = Build("Brick", {-20, 0, 0});
  brick.knocks = 1;
  static_cast<IBolaObstacleHitReceiver&>(brick).OnBolaObstacleHit({});
  EXPECT_TRUE(brick.DoorReleased());
}

}  // namespace
}  // namespace Doduva::Bola
