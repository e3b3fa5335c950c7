/*
 * Gives a head on the gimmick stage something to eat and checks the two ways that a level's
 * feature key picks to keep the mouth in view: pushed out by a bounded amount, or left to a depth
 * offset on its material. The last test needs no scene and hands one triangle straight to the
 * depth measurement.
 */
#include "game/people/face/lips/MouthFit.h"

#include "engine/picture/Renderer.h"
#include "game/people/face/Face.h"
#include "game/people/head/RagdollHeadFood.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

struct MouthFitTest : GimmickStage {
  SceneObject& AddHead(const char* item) {
    SceneObject& person = Instantiate(*Assets::Template("People/FoodHead"), {}, Quat(), &level);
    person.Get<ActiveRagdoll::RagdollHeadFood>()->SelectFood(item);
    return person;
  }
};

TEST_F(MouthFitTest, AMouthComesOutOfAnAppleAndStaysThere) {
  rules.levelFeatureKeys = {"MouthFitA"};
  SceneObject& person = AddHead("apple");
  Pass(0.2f);
  const float push = person.Get<MouthFit>()->CurrentPush();
  EXPECT_GT(push, 0.003f);
  EXPECT_LE(push, 0.08f);
  const Vec3 at = person.InChildren<Face>()->Mouth()->Owner().LocalPosition();
  Pass(1);
  EXPECT_LT(Distance(person.InChildren<Face>()->Mouth()->Owner().LocalPosition(), at), 0.001f) << "it doesn't wander";
}

TEST_F(MouthFitTest, OrItIsDrawnNearer) {
  rules.levelFeatureKeys = {"MouthFitB"};
  SceneObject& person = AddHead("apple");
  Pass(0.1f);
  Face& face = *person.InChildren<Face>();
  const float nearer = face.Mouth()->materials[0]->depthOffset;
  EXPECT_NEAR(nearer, 0.04f, 0.01f);
  // The offset has to grow with the face: twice the scale makes about 0.04 into 0.08.
  face.Owner().SetLocalScale(face.Owner().LocalScale() * 2.0f);
  Pass(0.1f);
  EXPECT_NEAR(face.Mouth()->materials[0]->depthOffset, 2 * nearer, 1e-4f) << "on a swollen head";
}

TEST_F(MouthFitTest, OnlyWhatLiesBeforeAPointWithinReachHidesIt) {
  // The skin is one triangle at z = 0.1, so a point at 0.095 lies 0.005 behind it. From -0.2 the
  // way is 0.3, beyond the reach of 0.15. At y = 0.9 the triangle is only 0.05 wide to each side,
  // so x = 0.9 misses it.
  const std::vector<MouthFit::Triangle> skin{{{-1, -1, 0.1f}, {1, -1, 0.1f}, {0, 1, 0.1f}}};
  EXPECT_NEAR(MouthFit::DepthOf({0, 0, 0.095f}, skin, 0.15f), 0.005f, 1e-5f);
  EXPECT_EQ(MouthFit::DepthOf({0, 0, 0.2f}, skin, 0.15f), 0) << "in the open";
  EXPECT_EQ(MouthFit::DepthOf({0, 0, -0.2f}, skin, 0.15f), 0) << "too far";
  EXPECT_EQ(MouthFit::DepthOf({0.9f, 0.9f, 0}, skin, 0.15f), 0) << "beside it";
}

}  // namespace
}  // namespace Doduva
