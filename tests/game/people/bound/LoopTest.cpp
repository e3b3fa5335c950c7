/*
 * Checks a rope that loops vertically round a posed person, over the head and between the legs.
 * LoopOn turns the person's hit surface and section into a path, and a live skin built on the
 * person's bones then carries that path along as the body moves. Further tests cover who offers no
 * section, which limbs are handed out as catch capsules and skin bones, and the calls from the
 * start of a binding to a later horizontal rope. The last test needs no body, since the tug is
 * computed from time and seed alone.
 */
#include "game/people/bound/BoundMotion.h"
#include "game/rope/coil/WrapPathGenerator.h"
#include "game/rope/loop/IVerticalLoopBoneSource.h"
#include "game/rope/loop/VerticalLoopCatch.h"
#include "game/rope/loop/VerticalLoopSkin.h"
#include "tests/game/people/bound/BodyStage.h"

namespace Doduva::Bola {
namespace {

struct LoopTest : BodyStage {
  // A rope of 4 m that hit the chest and spins about the person's left and right.
  static Sim::WrapPath LoopOn(RagdollBindable& person) {
    // The hit is at the middle of the rope, 2 m of 4, so the weights begin 2 m above and below it,
    // at y 3 and -1. Their opposite velocities along z make one spin about the x axis.
    const Sim::WrapRequest request{.hitPoint = {0, 1, 0.15f},
                                   .sHit = 2,
                                   .cordLength = 4,
                                   .ropeRadius = 0.015f,
                                   .weightAPos = {0, 3, 0.2f},
                                   .weightBPos = {0, -1, 0.2f},
                                   .weightAVel = {0, 0, -5},
                                   .weightBVel = {0, 0, 5},
                                   .flightDir = {0, 0, -1},
                                   .spinAxis = Right};
    return Sim::WrapPathGenerator::GenerateVerticalLoop(
        person.GetHitSurface(), person.TryBuildVerticalLoopSection(Right, 0.015f, std::nullopt), request);
  }
};

TEST_F(LoopTest, RunsOverHeadAndBetweenLegsAndFollowsTheBody) {
  RagdollBindable& person = AddPosed();
  const Sim::WrapPath path = LoopOn(person);
  ASSERT_TRUE(path.IsLoop());
  float lowest = Infinity, highest = -Infinity;
  // Both halves are sampled every 5 cm, each up to its own end, because the lowest and the highest
  // point may lie on different halves.
  for (const int side : {0, 1})
    for (float s = 0; s < path.sMax[side]; s += 0.05f) {
      lowest = std::min(lowest, path.Eval(side, s).y);
      highest = std::max(highest, path.Eval(side, s).y);
    }
  // That is 0.685 m give or take 5 cm, so a rope that ran under the feet instead of between the
  // legs would fail.
  EXPECT_NEAR(lowest, 0.745f - 0.06f, 0.05f);  // under the hip joints
  EXPECT_GT(highest, 1.4f);

  const auto bones = person.LoopBones();
  // The skin has to be built while the body still stands where the path was made, since it ties
  // rope points to the bones as they are at that moment.
  const auto skin = Sim::VerticalLoopLiveSkin::Build(path, bones);
  ASSERT_TRUE(skin);
  const Pose fall{{2, 1, 0}, AngleAxis(70, Forward)};
  person.Owner().SetPose(fall.position, fall.rotation);
  // Takes in the new bone poses. The whole body moved rigidly, so each sampled rope point must lie
  // within 5 mm of the old point carried through the same pose.
  skin->Refresh();
  for (const int side : {0, 1})
    for (float s = 0; s < path.sMax[side]; s += 0.2f)
      EXPECT_LT(Distance(*skin->TryEval(side, s), fall.ToWorld(path.Eval(side, s))), 0.005f);

  // Skin and bone source outlive the person, and from then on they must answer with nothing rather
  // than read the destroyed body.
  DestroyNow(&person.Owner());  // the throw goes on
  skin->Refresh();
  EXPECT_FALSE(skin->TryEval(0, 0.5f));
  std::array<VerticalLoopSkinBone, 12> limbs;
  EXPECT_EQ(bones->CollectLiveSkinBones(limbs), 0);
}

TEST_F(LoopTest, CurledPeopleAndPeopleWithoutABodyHaveNoLoop) {
  EXPECT_FALSE(AddPosed(Curled).TryBuildVerticalLoopSection(Right, 0.015f, std::nullopt));
  // Nothing but a bindable is added, so there are no parts to measure, and the queries have to
  // come back empty.
  SceneObject& object = *new SceneObject("Dummy");
  object.SetActive(false);
  auto& dummy = object.Add<RagdollBindable>();
  EXPECT_FALSE(dummy.TryBuildTiltBlendFrame(Right, Forward, 0.015f));
  EXPECT_FALSE(dummy.TryGetPartPose(0));
  std::array<VerticalLoopCatchCapsule, 3> capsules;
  EXPECT_EQ(dummy.CollectVerticalLoopCatchCapsules(0, true, capsules), 0);
}

TEST_F(LoopTest, LimbsThatCatchAndCarryTheRope) {
  RagdollBindable& person = AddPosed();
  std::array<VerticalLoopCatchCapsule, 3> capsules;
  // Lists the bones of the capsules found. A pick of -1 takes no arm, 2 adds bone 3 and 3 adds
  // bone 5, while the thighs are 7 and 9. The capsules stay in the outer array, so the shape of
  // the last call can be looked at afterwards.
  const auto caught = [&](int armPick, bool thighs) {
    std::vector<int> bones;
    for (int i = 0, count = person.CollectVerticalLoopCatchCapsules(armPick, thighs, capsules); i < count; ++i)
      bones.push_back(capsules[i].bone);
    return bones;
  };
  EXPECT_EQ(caught(-1, true), (std::vector{7, 9}));
  EXPECT_EQ(caught(2, true), (std::vector{3, 7, 9}));
  EXPECT_EQ(caught(3, false), (std::vector{5}));
  // The array still holds the result of the last call, the arm with bone 5, which hangs down at
  // least 0.2 m from its upper end.
  EXPECT_GT(capsules[0].a.x, 0.1f);  // the right shoulder
  EXPECT_LT(capsules[0].b.y, capsules[0].a.y - 0.2f);

  std::array<VerticalLoopSkinBone, 12> limbs;
  EXPECT_EQ(person.CollectVerticalLoopSkinBones(false, false, limbs), 7);
  EXPECT_NEAR(limbs[0].b.y, 1.28f + 0.13f, 0.01f);  // the middle of the head
  // Both flags together add four bones to the seven, and those come after them, which puts the
  // left forearm at index 8.
  EXPECT_EQ(person.CollectVerticalLoopSkinBones(true, true, limbs), 11);
  EXPECT_NEAR(limbs[8].b.y, Part(person, PartId::LeftLowerArm).physBone->Child("Left_Hand")->Position().y,
              0.08f);  // to the hand
  // A span with room for 10 of the 11 bones is filled and no more, so the count returned never
  // exceeds the room given.
  EXPECT_EQ(person.CollectVerticalLoopSkinBones(true, true, std::span(limbs).first(10)), 10);
  EXPECT_FALSE(person.TryGetPartPose(13));
}

TEST_F(LoopTest, WhoIsBoundByALoopFlailsUntilARopeGoesRoundIt) {
  RagdollBindable& person = AddPosed();
  EXPECT_FALSE(person.OnHorizontalRewrap());
  person.SetVerticalLoopCaught(true, false, true);
  EXPECT_TRUE(person.IsVerticalLoopCaught(3) && person.IsVerticalLoopCaught(9));
  EXPECT_FALSE(person.IsVerticalLoopCaught(5) || person.IsVerticalLoopCaught(0));

  person.OnBindStarted({}, {});
  // Belongs between the start of the binding and OnBound. By then the limbs caught earlier are
  // forgotten, as the next line checks.
  person.PrepareVerticalLoopBound(true, false);
  EXPECT_FALSE(person.IsVerticalLoopCaught(3));
  person.OnBound({}, {}, Right);
  Pass(1);
  EXPECT_LT(HeightOf(person, PartId::Hips), 0.7f);  // the trunk hangs limp
  EXPECT_NE(Part(person, PartId::LeftUpperLeg).worldTargetPreRot, Quat());
  person.SuppressBoundBodyMotion(true, false);  // whoever carries it off needs its legs still
  // No time passes in between, so suppressing must put the leg's target back at once and not at
  // the next step.
  EXPECT_EQ(Part(person, PartId::LeftUpperLeg).worldTargetPreRot, Quat());
  person.SuppressBoundBodyMotion(false, false);
  // The first horizontal rope ends the loop's flailing and says so; a second one finds nothing
  // left to end.
  EXPECT_TRUE(person.OnHorizontalRewrap());
  EXPECT_FALSE(person.OnHorizontalRewrap());
  person.PrepareVerticalLoopBound(true, true);  // too late: it is bound
  person.OnBound({}, {}, Right);
  EXPECT_FALSE(person.OnHorizontalRewrap());
}

TEST(LoopTug, PullsAndLetsGoInCycles) {
  for (const float seed : {0.0f, 1.7f, 4.2f}) {
    EXPECT_EQ(BoundMotion::VerticalLoopTug(0, seed), 0);
    for (int cycle = 0; cycle < 5; ++cycle) {
      float strongest = 0, last = 0;
      for (float t = 0; t < 0.85f; t += 0.005f) {
        // A cycle lasts 0.85 s and is sampled every 5 ms. The last sample falls just before the
        // next cycle begins, where the pull must have faded below 0.05.
        last = BoundMotion::VerticalLoopTug(0.85f * static_cast<float>(cycle) + t, seed);
        strongest = std::max(strongest, last);
        EXPECT_LE(last, 1);
      }
      EXPECT_GT(strongest, 0.6f);
      EXPECT_LT(last, 0.05f);
    }
  }
}

}  // namespace
}  // namespace Doduva::Bola
