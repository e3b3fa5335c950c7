// Sharks leap out of broken aquariums and the sea, and hold whom they have bitten.
#include "engine/core/Assets.h"
#include "game/animals/hunters/SharkLungeBite.h"
#include "game/animals/hunters/SharkLungeMath.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/gimmicks/water/RagdollSurfaceFloat.h"
#include "game/gimmicks/water/tanks/BystanderGazeDirector.h"
#include "game/gimmicks/water/tanks/ShatterGlassPane.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/shape/PersonShape.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::PartId;

// Sets the sharks of a SharkTank on bystanders and follows them from the broken glass through the
// leap and the bite to the thrashing. Two hits on the glass, or a first bind if triggerOnBind is
// set, let them loose; each then flies at its own target and hangs on to him. The hunt closes the
// level's gate meanwhile. Further tests cover floating in the sea, bystanders who look on, and the
// choice of targets.
struct Sharks : GimmickStage {
  SharkLungeBite& hunt =
      *Instantiate(*Assets::Template("Props/SharkTank"), {0, 0, 2}, Quat(), &level).Get<SharkLungeBite>();

  float FromMouth(int shark, const Bola::RagdollBindable& person) const {
    return Distance(hunt.Sharks()[static_cast<std::size_t>(shark)].Mouth(),
                    Part(person, PartId::Torso).body->Position());
  }
};

TEST_F(Sharks, LeapThroughBrokenGlassAtThoseWhoAreFree) {
  // The bound one stands nearest to the tank at z = 2, so choosing by distance alone would send a
  // shark to him.
  auto &bound = AddBystander({0, 0, 0.5f}), &left = AddBystander({1.4f, 0, -1.5f}),
       &right = AddBystander({-1.4f, 0, -1.5f});
  Bind(bound, 0.9f, 1.2f);
  Pass(1);
  // Without triggerOnBind a bind leaves the glass whole, and the gate stays open until it breaks.
  EXPECT_TRUE(hunt.IsGateOpen() && !hunt.HasBroken());
  for (int i = 0; i < 2; ++i) hunt.glass->OnBolaObstacleHit({{0, 1.5f, 2}, Forward});
  EXPECT_FALSE(hunt.IsGateOpen());
  Pass(2.5f);
  for (const LeapingShark& shark : hunt.Sharks()) {
    EXPECT_EQ(shark.Phase(), SharkPhase::Thrashing);
    // Which shark takes which of the two is left open.
    EXPECT_TRUE(shark.Target() == &left || shark.Target() == &right);
    EXPECT_LT(Distance(shark.Mouth(), Part(*shark.Target(), PartId::Torso).body->Position()), 0.5f) << "hangs there";
  }
  EXPECT_TRUE(left.StandingSupportSuppressed() && right.StandingSupportSuppressed());
  EXPECT_FALSE(left.AcceptsWrap()) << "out of play";
  Pass(1);
  EXPECT_TRUE(hunt.IsGateOpen());
}

TEST_F(Sharks, BiteAtOnceWhenTheirTargetIsGone) {
  auto& person = AddBystander({0, 0, -8});
  hunt.triggerOnBind = true;
  // The one who is bound stands far off to the side, so the shark goes for the other, who is free.
  Bind(AddBystander({9, 0, 9}), 0.9f, 1.2f);
  for (int i = 0; i < 50 && hunt.Sharks()[0].Phase() != SharkPhase::Flying; ++i) World::Frame(Step);
  ASSERT_EQ(hunt.Sharks()[0].Target(), &person) << "the first bind lets them loose";
  // He vanishes while the shark is in the air, so it has to notice the lost target in flight and
  // drop.
  DestroyNow(&person.Owner());
  Pass(0.1f);
  EXPECT_EQ(hunt.Sharks()[0].Phase(), SharkPhase::Falling);
  // Nothing is expected of this last second; it runs the frames in which the shark lands without a
  // target.
  Pass(1);
}

TEST_F(Sharks, FallNoFasterThanAnythingWithWhomTheyGotHighUp) {
  // Five units up, so that there is a long way down once the shark has hold of him.
  AddBystander({0, 5, -1});
  for (int i = 0; i < 2; ++i) hunt.glass->OnBolaObstacleHit({{0, 1.5f, 2}, Forward});
  const LeapingShark& shark = hunt.Sharks()[0];
  float fastest = 0;
  for (int i = 0; i < 200 && shark.Phase() != SharkPhase::Thrashing; ++i) {
    // The speed is the drop of the mouth over a single frame, divided by the length of that frame.
    // The highest value counts.
    const float before = shark.Mouth().y;
    Pass(Step);
    fastest = std::max(fastest, (before - shark.Mouth().y) / Step);
  }
  EXPECT_GT(fastest, 5);
  EXPECT_LT(fastest, 13);
}

TEST_F(Sharks, TakeWhomARopeIsWindingRoundAsSoonAsHeIsBound) {
  auto& person = AddBystander({0, 0, -1});
  for (int i = 0; i < 2; ++i) hunt.glass->OnBolaObstacleHit({{0, 1.5f, 2}, Forward});
  while (hunt.Sharks()[0].Phase() < SharkPhase::Flying) Pass(Step);
  // The rope starts to wind only when the shark is flying. The wait before it compares phases with
  // <, so it relies on the order in which they are declared.
  person.OnBindStarted({0, 0.9f, 0.2f}, {0, 0, -6});
  while (!hunt.Sharks()[0].HasBitten()) Pass(Step);
  Pass(0.2f);
  // The bite has landed, but as long as the rope is winding he keeps his footing. The shark drags
  // him off only after EndBind.
  EXPECT_FALSE(person.StandingSupportSuppressed());
  EndBind(person, 0.9f);
  Pass(1);
  EXPECT_LT(FromMouth(0, person), 0.5f);
}

TEST_F(Sharks, CannotHoldWhoIsFrozen) {
  auto& frozen = AddBystander({0, 0, -1});
  const Element ice = ElementOf(Kind::Ice);
  // Ice needs its switches and a crystal prefab with a renderer, or there would be nothing to
  // freeze him into.
  ice->ice.iceFreezeEnabled = ice->ice.iceKnockbackEnabled = true;
  ice->ice.iceCrystalPrefab = &AddObject("Crystal");
  ice->ice.iceCrystalPrefab->Add<MeshRenderer>();
  Bind(frozen, 0.9f, 1.2f);
  Bola::ElementReactionApplier::AttachIce(&frozen, true, 1)->OnElementBindReaction(ice, {0, 1, -1});
  // The ice gets a second to take hold before the glass breaks, so the sharks meet somebody
  // already frozen.
  Pass(1);
  for (int i = 0; i < 2; ++i) hunt.glass->OnBolaObstacleHit({{0, 1.5f, 2}, Forward});
  Pass(2.5f);
  EXPECT_EQ(hunt.Sharks()[0].Phase(), SharkPhase::Thrashing);
  EXPECT_GT(FromMouth(0, frozen), 0.6f);
  // He stands at z = -1 and the tank at 2, so a larger z means that the mouth stayed on the near
  // side.
  EXPECT_GT(hunt.Sharks()[0].Mouth().z, -1) << "it drops before the crystal";
}

TEST_F(Sharks, WhoIsBoundAshoreFloatsOnceHeIsInTheSea) {
  auto& sea = AddObject("Sea").Add<WaterBody>();
  // The box reaches from z = -25 to -5, and the shore line below, 5 along -Forward, lies on its
  // near edge. He is bound at z = -3, which is still on land.
  sea.boxCenter = {0, 0.5f, -15};
  sea.boxSize = {20, 1, 20};
  sea.waterSurfaceY = 1;
  hunt.floatBoundInWater = true;
  hunt.shoreNormal = -Forward;
  hunt.shoreDistance = 5;
  auto& person = AddBystander({0, 0, -3});
  Bind(person, 0.9f, 1.2f);
  Pass(0.2f);
  EXPECT_FALSE(person.Owner().Get<RagdollSurfaceFloat>());
  // His footing has to go first, or his legs would hold him back when the push carries him towards
  // the water.
  person.SuppressStandingSupport();
  person.shape.AddMotion({0, 3, -7}, Zero, Zero);
  Pass(3);
  ASSERT_TRUE(person.Owner().Get<RagdollSurfaceFloat>());
  EXPECT_GT(HeightOf(person, PartId::Torso), 0.7f);
}

TEST_F(Sharks, AreWatchedAndSoIsWhoeverWasBound) {
  auto &bound = AddBystander({5, 0, -5}), &watcher = AddBystander({7, 0, -5});
  const auto &feelings = watcher.Owner().Add<Emotion::EnemyEmotionController>(),
             &own = bound.Owner().Add<Emotion::EnemyEmotionController>();
  auto& gaze = AddObject("Gaze").Add<BystanderGazeDirector>();
  // The bound one is among the watchers as well, to show that he does not glance at his own
  // binding.
  gaze.watchers = {&bound, &watcher};
  gaze.shark = &hunt;
  Pass(0.5f);
  EXPECT_FALSE(feelings.IsGlancing()) << "they still swim";
  Bind(bound, 0.9f, 1.2f);
  Pass(0.1f);
  EXPECT_FALSE(feelings.IsGlancing()) << "takes him a moment";
  // The glance comes between 0.1 s and 0.3 s after the bind.
  Pass(0.2f);
  EXPECT_TRUE(feelings.IsGlancing());
  EXPECT_FALSE(own.IsGlancing());
}

TEST(SharkLungeMath, EachTakesSomebodyElseTheFreeOnesFirst) {
  const std::vector<SharkLungeMath::Prey> prey{
      {{0, 0, 1}, true}, {{0, 0, 3}}, {{0, 0, 2}}, {{0, 0, 0.5f}, false, false}, {{0, 0, 3}}};
  // The nearest free one, 2, goes first; 1 and 4 are equally far, and the lower index wins. Then
  // comes 0, whose first flag is set. Number 3 is nearest but has its second flag cleared and is
  // not taken, so the fifth shark gets -1.
  EXPECT_EQ(SharkLungeMath::AssignTargets({Zero, Zero, Zero, Zero, Zero}, prey), (std::vector{2, 1, 4, 0, -1}));
}

TEST(SharkLungeMath, CalmsDownAfterAWildWhile) {
  // At 2 s, within the wild 2.8 s, the shaking is still at its full 25; by 9 s it has settled at
  // 6.
  EXPECT_FLOAT_EQ(SharkLungeMath::ShakeAmplitude(2, 25, 2.8f, 6), 25);
  EXPECT_FLOAT_EQ(SharkLungeMath::ShakeAmplitude(9, 25, 2.8f, 6), 6);
}

}  // namespace
}  // namespace Doduva
