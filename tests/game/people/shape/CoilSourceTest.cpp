/*
 * Checks what a rope hangs on and which curve through the body its coils follow. The sources fill
 * a buffer of the caller with nodes from the legs up to the head, with the hips at index 2. A
 * source for coils with the arms reads the costume, and one for a loop keeps the legs as they were
 * when it was made.
 */
#include "game/people/bound/CoilAnchor.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "tests/game/people/bound/BodyStage.h"

namespace Doduva::Bola {
namespace {

using NodeBuffer = std::array<Vec3, ICoilFollowSource::MaxNodes>;

struct CoilSourceTest : BodyStage {};

TEST_F(CoilSourceTest, RopesHangOnTheHipsAndKeepTheirSize) {
  // Uneven and mirrored sizes too: for -2 the anchor needs a local scale of -0.5.
  for (const Vec3 size : {Vec3(1), Vec3(0.5f), Vec3(-2, 1, 3)}) {
    SceneObject& part = *new SceneObject("Part");
    part.SetLocalScale(size);
    const SceneObject& anchor = CoilAnchor::Make(part);
    EXPECT_LT(Distance(anchor.Scale(), Vec3(1)), 1e-5f) << ToText(size);
    EXPECT_LT(Distance(anchor.LocalScale() * size, Vec3(1)), 1e-5f) << ToText(size);
  }
  RagdollBindable& person = AddPosed();
  SceneObject* root = person.AttachRoot();
  // Asking again gives the same anchor, and once that is destroyed a new one is made.
  EXPECT_EQ(root, person.AttachRoot());
  EXPECT_EQ(root->Parent(), Part(person, PartId::Hips).physBone.get());
  DestroyNow(root);
  ASSERT_TRUE(person.AttachRoot());
  EXPECT_EQ(person.AttachRoot()->Name(), "CoilAnchor");
}

TEST_F(CoilSourceTest, CoilsWithTheArmsFollowTheCostume) {
  RagdollBindable& person = AddPosed({}, Quat(), "People/Man");
  // Without fine measuring there is no source of its own, and the caller falls back on the person.
  EXPECT_FALSE(person.ResolveCoilFollowSource(false));  // the person itself
  MeasureFinely(true);
  const auto costume = person.ResolveCoilFollowSource(false);
  ASSERT_TRUE(costume);
  const auto& suit = *person.Owner().Get<ActiveRagdoll::SuitVisualRetarget>();
  SceneObject& hips = *Part(person, PartId::Hips).physBone;
  hips.SetPosition(hips.Position() + Vec3(1, 0, 0));  // after the costume has taken over this frame's pose
  NodeBuffer nodes;
  EXPECT_EQ(costume->GetBodyCurveNodes(nodes).count, 5);
  EXPECT_NEAR(nodes[2].x, hips.Position().x, 0.01f);
  EXPECT_EQ(nodes[4], suit.FindSuitBoneFor(Part(person, PartId::Head).physBone.get())->Position());

  DestroyNow(&person.Owner());  // the rope may live longer
  // With the person gone the source reports no nodes instead of reading bones that no longer
  // exist.
  EXPECT_EQ(costume->GetBodyCurveNodes(nodes).count, 0);
  EXPECT_FALSE(costume->CoilFollowEnabled());
}

TEST_F(CoilSourceTest, OfALoopTheLegsKeepTheirPoseToTheHips) {
  RagdollBindable& person = AddPosed();
  // The source remembers the legs relative to the hips at this moment, so it has to be made before
  // the kicks below.
  const auto loop = person.ResolveCoilFollowSource(true);
  NodeBuffer bound, live, held;
  loop->GetBodyCurveNodes(bound);
  person.GetBodyCurveNodes(live);
  EXPECT_EQ(bound, live);

  const auto turn = [&](PartId part, float degrees) {
    SceneObject& bone = *Part(person, part).physBone;
    bone.SetLocalRotation(bone.LocalRotation() * AngleAxis(degrees, Forward));
  };
  turn(PartId::LeftUpperLeg, 90);  // kicks
  turn(PartId::RightUpperLeg, 90);
  turn(PartId::Torso, 30);
  person.GetBodyCurveNodes(live);
  EXPECT_EQ(loop->GetBodyCurveNodes(held).rollAnchor, 2);
  for (int i = 0; i < 2; ++i) EXPECT_LT(Distance(held[i], bound[i]), 1e-4f);
  // Proves that the kick did move the real legs, so that the held ones stay for a reason.
  EXPECT_GT(Distance(live[0], bound[0]), 0.5f);
  // Above the hips the loop still follows the live body, here the bent torso.
  EXPECT_EQ(held[4], live[4]);

  // Now the whole person moves, and the remembered legs have to move and turn with the hips.
  person.Owner().SetPose({3, 0, 0}, AngleAxis(90, Forward));
  loop->GetBodyCurveNodes(held);
  for (int i = 0; i < 2; ++i) EXPECT_LT(Distance(held[i], Vec3(3, 0, 0) + AngleAxis(90, Forward) * bound[i]), 1e-4f);
  EXPECT_EQ(loop->CoilRecenterWeight(), 0);
}

}  // namespace
}  // namespace Doduva::Bola
