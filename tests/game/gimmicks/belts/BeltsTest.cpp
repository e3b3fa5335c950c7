// Belts that carry cargo and people, who eats at their end, and those that run in a loop.
#include "game/animals/eater/EatManFace.h"
#include "game/elements/ground/ElementGroundField.h"
#include "game/gimmicks/belts/AmbientSway.h"
#include "game/gimmicks/belts/BeltEndEater.h"
#include "game/gimmicks/belts/CarouselLoopFlow.h"
#include "game/gimmicks/belts/ConveyorBelt.h"
#include "game/gimmicks/belts/DecorBeltFlow.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::RagdollBindable;

// Sets belts, loops and decoration going in a small level, lets time run with Pass and then
// measures how far things and people have moved. AddBelt lays a belt along z at whose far end, on
// the positive side, things fall off. AddBox makes loose boxes, and GiveCargo turns such a box
// into the template from which a belt takes its cargo. People are measured at their hips, as a
// limp body has no other steady point here. The pure calculations are tested without a level.
struct BeltsTest : GimmickStage {
  // The belt's upper face lies at Top, and it reaches from z -Half to z Half, so from -2 to 2.
  static constexpr float Top = 0.7f, Half = 2;  // m

  static Vec3 HipsOf(const RagdollBindable& person) { return GimmickRagdoll::BodyPoint(&person); }

  Rigidbody& AddBox(Vec3 at, SceneObject* below = nullptr) {
    auto& box = *new SceneObject("Box", below ? below : &level);
    box.SetPosition(at);
    box.Add<BoxCollider>().SetSize(Vec3(0.3f));
    return box.Add<Rigidbody>();
  }

  // The fields are set while the node is inactive, so that the belt doesn't start before it knows
  // its body, length and height.
  ConveyorBelt& AddBelt() {
    auto& node = AddObject("Line");
    auto& surface = *new SceneObject("Belt", &node);
    surface.SetPosition({0, Top, 0});
    auto& box = surface.Add<BoxCollider>();
    // With its centre 0.1 m down and a height of 0.2 m, the box has its upper face exactly at the
    // object's own height, Top.
    box.SetCenter({0, -0.1f, 0});
    // The edges lie at x -0.75 and 0.75; the tests place people inside or outside these.
    box.SetSize({1.5f, 0.2f, 2 * Half});
    auto& body = surface.Add<Rigidbody>();
    node.SetActive(false);
    auto& belt = node.Add<ConveyorBelt>();
    belt.belt = &body;
    belt.beltLength = 2 * Half;
    belt.topHeight = Top;
    node.SetActive(true);
    return belt;
  }
  // The template stays inactive, so it isn't cargo itself and doesn't ride along.
  void GiveCargo(ConveyorBelt& belt) {
    Rigidbody& box = AddBox({}, &belt.Owner());
    box.Owner().SetName("Template_Box");
    box.Owner().SetActive(false);
    belt.cargoTemplates = {&box.Owner()};
  }
};

TEST_F(BeltsTest, ABeltTakesPuddlesAlongUntilTheyAreGone) {
  AddBelt();
  Pass(1);
  const auto water = Assets::Load<Bola::BolaElementDefinition>("Elements/Water");
  const Ref<Bola::ElementGroundField> puddle(Bola::ElementGroundField::TryPlace(water, {0, Top + 0.5f, -1}));
  ASSERT_TRUE(puddle);
  const float start = puddle->Owner().Position().z;
  Pass(0.5f);
  ASSERT_TRUE(puddle);
  // 0.5 s at 0.9 m/s makes 0.45 m.
  EXPECT_NEAR(puddle->Owner().Position().z - start, 0.45f, 0.1f);
  // After 2 s in all, this pace would bring it from z -1 to about 0.8. The belt ends at 2, so it
  // isn't the end that takes the puddle away.
  Pass(1.5f);
  EXPECT_FALSE(puddle);
}

TEST_F(BeltsTest, ABeltCarriesCargoAndPeopleWithoutLeavingItsPlace) {
  auto& game = level.Add<Bola::BolaGameController>();
  // The rider and the bound one are within the belt's half width of 0.75 m; at x 1.4 the third is
  // outside it and must stay where he is.
  RagdollBindable &rider = AddBystander({0.4f, Top, 0.5f}), &beside = AddBystander({1.4f, Top, 0}),
                  &bound = AddBystander({-0.4f, Top, -0.9f});
  ConveyorBelt& belt = AddBelt();
  // Half the box is 0.15 m, so it starts 0.01 m above the belt.
  Rigidbody& box = AddBox({0.3f, Top + 0.16f, -1.6f});
  bound.MarkBoundExternally();
  GimmickRagdoll::Drop(&bound);
  Pass(1);
  const float from = box.Position().z, lying = HipsOf(bound).z;
  Pass(1);
  EXPECT_NEAR(box.Position().z - from, 0.9f, 0.05f);
  EXPECT_NEAR(HipsOf(bound).z - lying, 0.9f, 0.3f) << "the bound lie on it as cargo does";
  // The belt's body moves what lies on it but must itself be exactly where it was, or the belt
  // would creep away with its load.
  EXPECT_EQ(belt.belt->Position(), Vec3(0, Top, 0));
  // After 2 s at 0.9 m/s the rider, from z 0.5, would be at 2.3 and so past the end, while the
  // bound one, from -0.9, would be at 0.9.
  EXPECT_EQ(belt.DroppedCount(), 1);
  Pass(1.5f);
  EXPECT_GT(HipsOf(rider).z, Half);
  EXPECT_LT(HipsOf(rider).y, 0.5f) << "over its end";
  EXPECT_NEAR(HipsOf(beside).z, 0, 0.1f);
  EXPECT_FALSE(game.IsForfeited(&rider)) << "a rope may still catch him";
}

TEST_F(BeltsTest, IceStopsABeltForGoodAndElectricityHasItRace) {
  std::vector<RagdollBindable*> riders;
  for (int i = 0; i < 6; ++i)
    riders.push_back(&AddBystander({i % 2 ? 0.3f : -0.3f, Top, -1.7f + 0.3f * static_cast<float>(i)}));
  ConveyorBelt& belt = AddBelt();
  Pass(0.1f);
  // This is 1.25 m from the belt's edge at x 0.75, and the next one 2 m past its end. The one at x
  // 1.7 that does speed it up is 0.95 m from the edge.
  Land({2, 0, 0});
  Land({0, 0, Half + 2});
  EXPECT_FALSE(belt.Boosting()) << "too far";
  Land({1.7f, 0, 0});
  // Even at the full 2.34 m/s the foremost rider, from z -0.2, stays short of the end at 2, so all
  // six are still on the belt when the ice comes.
  Pass(0.8f);
  EXPECT_NEAR(belt.CurrentSpeed(), 0.9f * 2.6f, 0.01f);
  Land({0, Top, 0}, Kind::Ice);
  EXPECT_FALSE(belt.Boosting());
  for (const RagdollBindable* rider : riders) {
    const auto* slip = rider->Owner().Get<Bola::RagdollSlipReaction>();
    EXPECT_TRUE(slip && slip->IsDown()) << "nobody is passed over";
  }
  // The same hit that made it race before must not wake a belt that ice has stopped.
  Land({0, Top, 0});
  Pass(1);
  EXPECT_EQ(belt.CurrentSpeed(), 0);
  // 0.9 times 0.5 would be 0.45, but the result stays at 0.9: a factor below 1 doesn't slow the
  // belt.
  EXPECT_EQ(ConveyorBelt::TargetSpeed(0.9f, true, 0.5f, false), 0.9f);
}

TEST_F(BeltsTest, CargoComesInTurnAndNeverIntoSomebody) {
  RagdollBindable& inTheWay = AddBystander({0, Top, -1.5f});
  ConveyorBelt& belt = AddBelt();
  GiveCargo(belt);
  belt.cargoInterval = 0.2f;
  belt.prewarmSpacing = 1.5f;
  belt.maxCargo = 2;
  Pass(0.02f);
  ASSERT_EQ(belt.CargoCount(), 1) << "one place is taken, and one too near the end";
  EXPECT_EQ(belt.Cargo()[0]->Name(), "Cargo_Box");
  // With the 0.02 s before, this is longer than the interval of 0.2 s, so new cargo is due and
  // held back by the man at the start.
  Pass(0.24f);
  EXPECT_EQ(belt.CargoCount(), 1) << "he still stands there";
  Pass(3);
  EXPECT_GT(HipsOf(inTheWay).z, 1);
  // In 3 s there is time for fifteen intervals, yet maxCargo keeps the number at 2.
  EXPECT_EQ(belt.CargoCount(), 2);
}

TEST_F(BeltsTest, HeEatsWhatLeavesTheBeltAndSpitsOutPeople) {
  ConveyorBelt& belt = AddBelt();
  GiveCargo(belt);
  belt.prewarmCargo = 1;
  // No second box can come during the test, so what is eaten is the one laid there at the start.
  belt.cargoInterval = 99;
  auto& giant = AddObject("Giant", {0, 0, Half + 1});
  auto& mouth = *new SceneObject("Mouth", &giant);
  mouth.SetPosition({0, Top, Half + 0.25f});
  giant.SetActive(false);
  auto& face = giant.Add<EatManFace>();
  face.mouthPoint = &mouth;
  auto& eater = giant.Add<BeltEndEater>();
  eater.belt = &belt;
  eater.face = &face;
  // From the mouth at z 2.25 this reaches back to 1.65, over the belt itself. The loop below makes
  // sure that he still waits until the box is past the end.
  eater.catchRadius = 0.6f;
  giant.SetActive(true);
  Pass(0.1f);
  // The Ref becomes empty once the box is destroyed, so the loop may ask for it at each step.
  const Ref<SceneObject> lunch = belt.Cargo()[0];
  while (lunch && lunch->Position().z < Half) {
    EXPECT_EQ(eater.EatenCount(), 0);
    EXPECT_FALSE(eater.Chomping());
    Pass(Step);
  }
  Pass(0.3f);
  EXPECT_FALSE(lunch);
  EXPECT_EQ(eater.EatenCount(), 1);
  EXPECT_TRUE(eater.Chomping());
  eater.OnBolaObstacleHit({}, Forward);
  EXPECT_TRUE(eater.Flinching());
  Pass(0.6f);
  EXPECT_FALSE(eater.Flinching() || eater.Chomping());

  // He starts 0.4 m before the end, is carried into the mouth's reach and must land sideways,
  // beyond the edge at 0.75.
  RagdollBindable& person = AddBystander({0.3f, Top, Half - 0.4f});
  Pass(4);
  EXPECT_GE(eater.SpatOutCount(), 1);
  EXPECT_GT(std::abs(HipsOf(person).x), 0.75f) << "beside the belt";
  EXPECT_LT(HipsOf(person).y, 0.5f);
}

TEST(BeltEndEaterTest, HisMouthSnapsShutChewsAndOpens) {
  // Shutting takes 0.1 s, so at 0.05 the mouth is half open. Two chews of 0.18 s follow, with
  // their peaks of 0.3 at 0.19 and 0.37, up to 0.46. Opening takes 0.2 s, so at 0.56 it is half
  // open again and from 0.66 on fully. Before the start it is open.
  const struct {
    float t, open;
  } cases[] = {{-1, 1}, {0.05f, 0.5f}, {0.1f, 0}, {0.19f, 0.3f}, {0.28f, 0}, {0.37f, 0.3f}, {0.56f, 0.5f}, {0.7f, 1}};
  for (const auto& [t, open] : cases)
    EXPECT_NEAR(BeltEndEater::ChompMouthOpen01(t, 0.1f, 0.18f, 2, 0.3f, 0.2f), open, 0.01f) << t;
}

TEST_F(BeltsTest, LuggageGoesRoundWithTheBoundAndKeepsToItsLane) {
  auto& node = AddObject("Loop");
  auto& deck = *new SceneObject("Deck", &node);
  auto& box = deck.Add<BoxCollider>();
  box.SetCenter({0, 0.2f, 0});
  box.SetSize({3, 0.4f, 9});
  new SceneObject("Seam", &node);
  auto& loop = node.Add<CarouselLoopFlow>();
  // The right lane runs towards positive z and the left one back. The deck's top is at 0.4, so the
  // case starts 0.01 m above it.
  Rigidbody& suitcase = AddBox({0.95f, 0.56f, 0});
  RagdollBindable &standing = AddBystander({-0.95f, 0.4f, 2}), &bound = AddBystander({-0.95f, 0.4f, -1});
  bound.MarkBoundExternally();
  GimmickRagdoll::Drop(&bound);
  Pass(1);
  EXPECT_EQ(loop.SeamCount(), 39);
  EXPECT_GT(suitcase.Position().z, 0.4f);
  float farthest = 0, nearest = 9;
  bool wasAcross = false;
  // The time for one full round; the function is called along the way, so that a short slip out of
  // the lane is seen too.
  Pass(loop.Perimeter() / loop.speed, [&] {
    const float radius = CarouselLoopFlow::DistanceToSpine({suitcase.Position().x, suitcase.Position().z}, 2.85f);
    farthest = std::max(farthest, radius);
    nearest = std::min(nearest, radius);
    // A case that got stuck would also keep its distance from the spine, so it must have been on
    // the other side.
    wasAcross |= suitcase.Position().x < -0.5f;
  });
  EXPECT_TRUE(wasAcross);
  EXPECT_LT(farthest, 1.3f);
  EXPECT_GT(nearest, 0.6f);
  EXPECT_NEAR(HipsOf(standing).z, 2, 0.1f);
  EXPECT_GT(Distance(HipsOf(bound), {-0.95f, 0.6f, -1}), 0.5f);
}

TEST_F(BeltsTest, WhoFreezesOnTheLoopIsLuggageAndWhoFreezesBesideItHoldsUpNone) {
  auto& node = AddObject("Loop");
  // Here the box is on the loop's own node, without a deck or a seam below it.
  auto& box = node.Add<BoxCollider>();
  box.SetCenter({0, 0.2f, 0});
  box.SetSize({3, 0.4f, 9});
  node.Add<CarouselLoopFlow>();
  // The deck ends at x 1.5, so the second man stands on the floor 0.1 m beside it, close to the
  // lane of the suitcase.
  RagdollBindable &onIt = AddBystander({-0.95f, 0.4f, 1}), &beside = AddBystander({1.6f, 0, 1});
  const Rigidbody& suitcase = AddBox({1.2f, 0.56f, -0.5f});
  Pass(0.1f);
  Freeze(onIt);
  Freeze(beside);
  Pass(4);
  EXPECT_LT(HipsOf(onIt).z, 0);
  EXPECT_NEAR(HipsOf(beside).z, 1, 0.1f);
  // It started at z -0.5 and so has got past the frozen man at z 1.
  EXPECT_GT(suitcase.Position().z, 1.5f);
}

TEST(CarouselLoopFlowTest, TheLoopIsClosedAndRunsAlongItsTangent) {
  constexpr float half = 2.85f, radius = 0.95f, step = 0.01f;
  const float length = CarouselLoopFlow::LoopLength(half, radius);
  for (float s = 0; s < length; s += 0.37f) {
    const auto here = CarouselLoopFlow::PointOnLoop(s, half, radius),
               next = CarouselLoopFlow::PointOnLoop(s + step, half, radius);
    // The way between two points 0.01 m apart is compared with the tangent. In the bends, of
    // radius 0.95, such a chord is off by about 0.005, well within 0.02.
    EXPECT_LT(Distance((next.point - here.point) / step, CarouselLoopFlow::TangentAt(here.point, half)), 0.02f) << s;
    const Vec3 ahead = AngleAxis(here.yawDeg, Up) * Forward;
    EXPECT_LT(Distance(Vec2{ahead.x, ahead.z}, CarouselLoopFlow::TangentAt(here.point, half)), 0.02f) << s;
  }
  // 1 / 0.3 is 3.33; with 4 seams the gaps are 0.25 and no wider than asked for.
  EXPECT_EQ(CarouselLoopFlow::SeamCountFor(1, 0.3f), 4);
}

TEST_F(BeltsTest, DecorationWrapsRoundAndFlagsSway) {
  auto& node = AddObject("Hatch");
  auto& flow = node.Add<DecorBeltFlow>();
  for (int i = 0; i < 2; ++i) flow.items.emplace_back(new SceneObject("Bun", &node));
  flow.startZ = -1;
  flow.endZ = 1;
  auto& flag = AddObject("Flag", {1, 0, 0});
  flag.Add<AmbientSway>();
  Pass(0.02f);
  // Two buns share the 2 m from -1 to 1, so they are 1 m apart and start half a gap in, at -0.5
  // and 0.5.
  EXPECT_NEAR(flow.items[0]->LocalPosition().z, -0.5f, 0.03f);
  float smallest = 1;
  // One round of 2 m at 0.7 m/s. The bun shrinks to almost nothing on its way, which hides the
  // jump from the end to the start, and afterwards the first is back where it was.
  Pass(2 / 0.7f, [&] { smallest = std::min(smallest, flow.items[1]->LocalScale().x); });
  EXPECT_LT(smallest, 0.05f);
  EXPECT_NEAR(flow.items[0]->LocalPosition().z, -0.5f, 0.05f);
  EXPECT_GT(Angle(flag.Rotation(), Quat()), 0.1f);
  EXPECT_EQ(AmbientSway::SwayEuler(1, 0, 0, One), Zero);
}

}  // namespace
}  // namespace Doduva
