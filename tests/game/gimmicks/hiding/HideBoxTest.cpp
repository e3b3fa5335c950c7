// Boxes with feet: what opens them, and where they fly.
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/gimmicks/hiding/CardboardHideBox.h"
#include "game/gimmicks/hiding/CardboardMultiPopFeature.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "tests/game/gimmicks/GimmickStage.h"
#include "tests/game/throw/Yard.h"

namespace Doduva {
namespace {

using Reaction = CardboardHideBox::Reaction;
using State = CardboardHideBox::HideState;

// Boxes are assembled from parts here, not from a template, so a test decides whether anybody is
// inside and reaches the box's fields directly.
struct HideBoxes : GimmickStage {
  CardboardHideBox& AddBox(Vec3 at, bool withSomebody = true) {
    SceneObject& object = AddObject("Box", at);
    auto& collider = object.Add<BoxCollider>();
    // Centre 1 and height 1.8 have the collider span 0.1 to 1.9 above the box's own position,
    // which lies on the floor.
    collider.SetCenter({0, 1, 0});
    collider.SetSize({0.8f, 1.8f, 0.8f});
    object.Add<Rigidbody>().SetKinematic(true);
    (new SceneObject("Cardboard", &object))->SetLocalPosition(Zero);
    auto& box = object.Add<CardboardHideBox>();
    if (withSomebody) box.hider = &AddBystander(at);
    return box;
  }
};

TEST_F(HideBoxes, OpenForEachElementInItsOwnWay) {
  struct Case {
    Kind kind;
    State state;
    float hiddenFor, height;  // s; of the visual at the end
  };
  for (const Case& one : {Case{Kind::None, State::Popped, 0, 1}, Case{Kind::Ice, State::Popped, 0, 1},
                          Case{Kind::Wind, State::Blown, 0, 1}, Case{Kind::Water, State::Soaked, 0, 0.14f},
                          Case{Kind::Fire, State::Burning, 1.8f, 0.08f}}) {
    // Each round puts its box on the same spot, which is why both the hider and the box are
    // destroyed at the end of the loop.
    CardboardHideBox& box = AddBox({0, 0, 0});
    Pass(0.1f);
    EXPECT_FALSE(box.hider->AcceptsWrap());
    box.React(CardboardHideBox::ReactionFor(ElementOf(one.kind).get()), Forward, ElementOf(one.kind));
    EXPECT_EQ(box.State(), one.state);
    // Fire is looked at 1.7 s after the reaction, just short of its 1.8 s, when the hider still
    // can't be wrapped. The other kinds have 0 here and must free him at once, with no time
    // passing.
    if (one.hiddenFor > 0) Pass(one.hiddenFor - 0.1f);
    EXPECT_EQ(box.hider->AcceptsWrap(), one.hiddenFor == 0);
    Pass(1.3f);
    EXPECT_TRUE(box.hider->AcceptsWrap());
    // The height is read 1.3 s later, for fire 3 s after the reaction in all, when soaked or burnt
    // cardboard has sunk to its final scale.
    EXPECT_NEAR(box.visual->LocalScale().y, one.height, 0.01f);
    const auto* burn = box.hider->Owner().Get<Bola::RagdollBurnReaction>();
    EXPECT_EQ(burn != nullptr, one.kind == Kind::Fire);
    // A box that has opened keeps its first state; a later pop must not turn Soaked or Burning
    // into Popped.
    box.React(Reaction::Pop, Forward);
    EXPECT_EQ(box.State(), one.state) << "once";
    // The hider goes first, because he is reached through the box.
    DestroyNow(&box.hider->Owner());
    DestroyNow(&box.Owner());
  }
}

TEST_F(HideBoxes, WalkWithWhoeverIsInThem) {
  CardboardHideBox& box = AddBox({0, 0, 0});
  Pass(0.1f);
  // The target root is moved, not the person's own object, so the box has to follow the pose he is
  // led by. It slides along the floor and must not rise.
  box.hider->controller->TargetRoot()->SetPosition({0, 0, 1});
  Pass(0.1f);
  EXPECT_NEAR(box.Owner().Position().z, 1, 0.05f);
  EXPECT_NEAR(box.Owner().Position().y, 0, 1e-3f);
}

TEST_F(HideBoxes, KeepEverybodyUprightUntilTheyOpen) {
  constexpr int wait = 1, cower = 12;
  auto& person = *Instantiate(*Assets::Template("People/Stickman"), Zero, Quat(), &level).Get<Bola::RagdollBindable>();
  auto& walker = *person.Owner().Get<ActiveRagdoll::RagdollWalker>();
  // With 99 as stop distance the walker counts as arrived where it stands, so pose 12 is what it
  // takes up when no box holds it back.
  walker.stopDistance = 99;
  walker.arrivalPoseIndex = cower;
  walker.SetLocomotion(walker.locomotionSet, walker.gait);
  CardboardHideBox& box = AddBox(Zero, false);
  // The box is off while its hider is set, so that switching it on finds him already there. AddBox
  // has enabled it without anybody.
  box.SetEnabled(false);
  box.hider = &person;
  box.SetEnabled(true);
  Pass(1);
  EXPECT_GT(walker.PoseWeight(wait), 0.9f);
  box.React(Reaction::Pop, Forward);
  Pass(1);
  EXPECT_GT(walker.PoseWeight(cower), 0.9f);
}

TEST_F(HideBoxes, OnlyFireWaterAndWindReachThemFromBesides) {
  struct Case {
    Kind kind;
    float distance;
    bool opens;
  };
  // Fire reaches a box from 1.5 m but not from 1.7 m, while ice leaves it shut even at 0.5 m.
  for (const Case& one : {Case{Kind::Fire, 1.5f, true}, Case{Kind::Fire, 1.7f, false}, Case{Kind::Ice, 0.5f, false}}) {
    CardboardHideBox& box = AddBox({0, 0, 0}, false);
    Pass(0.1f);
    Land({one.distance, 0, 0}, one.kind);
    EXPECT_EQ(box.IsHiding(), !one.opens) << one.distance;
    DestroyNow(&box.Owner());
  }
}

TEST_F(HideBoxes, NeverFlyTowardThePlayer) {
  // The height is dropped, and the part that points against the flight is turned round: z goes
  // from -0.8 to 0.8, while the sideways 0.6 stays.
  EXPECT_LT(Distance(CardboardHideBox::AwayDirection({0.6f, 2, -0.8f}, {0, -0.3f, 1}), {0.6f, 0, 0.8f}), 1e-4f);
  // Straight up leaves nothing once the height is dropped, so the flight direction is the answer.
  EXPECT_EQ(CardboardHideBox::AwayDirection(Up, Forward), Forward);
  using Feature = CardboardMultiPopFeature;
  EXPECT_EQ(Feature::HitAimDirection(Forward, Zero, {0, 1, 1}, 0.4f), Forward);
  // A hit off the middle turns the aim. Here the sideways offset of 0.4 is as large as the last
  // argument, which gives 45°; a central hit, as above, gives none.
  EXPECT_NEAR(YawOf(Feature::HitAimDirection(Forward, {-0.4f, 0, 0}, {0, 1, 1}, 0.4f)), 45, 0.1f);
}

TEST_F(HideBoxes, OneStrikeOpensAllWithinReach) {
  for (const FeatureArm arm : {FeatureArm::A, FeatureArm::B}) {
    std::vector<CardboardHideBox*> boxes;
    // With a reach of 1.8 the box at 1.79 is the last to count and the one at 1.81 stays shut,
    // which makes three.
    for (const float x : {0.0f, 1.2f, 1.79f, 1.81f}) boxes.push_back(&AddBox({x, 0, 0}, false));
    const auto opened = [&] { return std::ranges::count_if(boxes, [](const auto* box) { return !box->IsHiding(); }); };
    Pass(0.1f);
    EXPECT_EQ(boxes[0]->PopAround(arm, Zero, Forward, nullptr, 1.8f), 3);
    // The second call finds nobody new, even with arm B, where two of the three haven't opened
    // yet: a box counts as taken as soon as its opening is due.
    EXPECT_EQ(boxes[0]->PopAround(arm, Zero, Forward, nullptr, 1.8f), 0);
    Pass(0.04f);
    // Arm A opens the three together, arm B one after the other by distance. At 0.1 s for 1.2 m,
    // the box at 1.79 m follows after about 0.15 s, so the looks at 0.04, 0.12 and 0.22 s find 1,
    // 2 and 3 open.
    EXPECT_EQ(opened(), arm == FeatureArm::A ? 3 : 1);
    Pass(0.08f);
    EXPECT_EQ(opened(), arm == FeatureArm::A ? 3 : 2) << "0.1 s for 1.2 m";
    Pass(0.1f);
    EXPECT_EQ(opened(), 3);
    for (CardboardHideBox* box : boxes) DestroyNow(&box->Owner());
  }
  // At 0.9 m, half the reach of 1.8, the push is down to 0.8 of its speed, and it points from the
  // strike to the box, not along the flight.
  const auto push = CardboardMultiPopFeature::PushOf(FeatureArm::A, Forward, Zero, {0.9f, 0, 0}, 1.8f);
  EXPECT_NEAR(push.speedScale, 0.8f, 1e-4f);
  EXPECT_EQ(push.direction, Right);
}

// These tests need a real throw, hence the yard of the throwing tests in place of the gimmick
// stage.
struct FlyingRopes : testing::Test, Bola::Yard {};

TEST_F(FlyingRopes, OpenTheBoxesThroughWhichTheyFly) {
  auto& launcher = (new SceneObject("Thrower"))->Add<Bola::BolaLauncher>();
  launcher.config = std::make_shared<Bola::BolaConfig>();
  const auto addBox = [](float x) -> const CardboardHideBox& {
    return *Instantiate(*Assets::Template("Props/Carton"), {x, 0, 0}, Quat()).Get<CardboardHideBox>();
  };
  const CardboardHideBox &beside = addBox(0.9f), &away = addBox(2.5f);
  // Both points have the same height, so the stroke is level. The rope it throws sweeps over the
  // box 0.9 m to the side but not over the one at 2.5 m.
  launcher.Launch(std::vector<Vec2>{{140, 960}, {940, 960}});
  Pass(0.8f);
  EXPECT_EQ(beside.State(), State::Popped);
  EXPECT_TRUE(away.IsHiding());
}

}  // namespace
}  // namespace Doduva
