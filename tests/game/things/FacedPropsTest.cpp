// Milk cartons and traffic cones with faces.
#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/people/face/Face.h"
#include "game/people/head/HeadFaceLayout.h"
#include "game/things/faces/BoneScaleOverride.h"
#include "game/things/faces/PropBindReaction.h"
#include "game/things/faces/PropFacePresenter.h"
#include "game/things/faces/PropFaceRig.h"
#include "game/things/faces/PropFaceSet.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

using ActiveRagdoll::HeadFaceLayout;

constexpr Vec3 Flight{0, 0, 12}, Hit{0, 0.3f, 0.3f};

// The members are set up in the order written: the carton must come first, as the others are found
// in it.
struct FacedPropsTest : testing::Test, NewWorld {
  SceneObject& carton = Instantiate(*Assets::Template("Props/MilkCarton"), Zero, Quat());
  BindableProp& prop = *carton.Get<BindableProp>();
  Face& face = *carton.InChildren<Face>();
  SceneObject& head = *carton.Child("Head");
  SceneObject& viewer = *new SceneObject("Viewer");
  FacedPropsTest() {
    carton.Get<Rigidbody>()->SetUseGravity(false);
    viewer.Add<Camera>();
  }

  // Moves the viewer and runs a frame, so a call changes the scene even if its result isn't used.
  float GazeOff(Vec3 from) const {  // degrees that its left eye looks past somebody there, once it has seen them
    viewer.SetPosition(from);
    World::Frame(0.02f);
    const SceneObject& eye = *face.PartOf(Face::Part::EyeBall, 0);
    return Angle(eye.Forward(), from - eye.Position());
  }
  ExpressionType Shown() const { return face.CurrentExpression().type; }
};

TEST_F(FacedPropsTest, ItsFaceSitsOnItsFront) {
  const SceneObject& left = *face.PartOf(Face::Part::EyeBall, 0);
  const Vec3 place = carton.PointToLocal(left.Position());
  EXPECT_GT(place.z, 0.15f);
  EXPECT_LT(place.z, 0.35f);
  EXPECT_GT(place.y, head.LocalPosition().y);

  auto set = std::make_shared<PropFaceSet>();
  EXPECT_FALSE(set->Get(0));
  set->entries.resize(3);
  // Numbers outside the set wrap round: with three faces, 5 and -1 both give the last, where
  // clamping would turn -1 into 0. An empty set gives none.
  EXPECT_EQ(set->Get(5), &set->entries[2]);
  EXPECT_EQ(set->Get(-1), &set->entries[2]);
  // The new entries have no prefab either, but an empty one is not taken for a match.
  EXPECT_EQ(set->IndexOfPrefab(nullptr), -1);
}

TEST_F(FacedPropsTest, AFaceThatWouldFlyOffStaysWhereItIs) {
  const auto facePlacedFrom = [](Vec3 base) {
    auto& thing = *new SceneObject("Thing");
    // Switched off while its fields are filled in, so that the rig wakes with its settings
    // complete. It must be switched on before the face's place is read.
    thing.SetActive(false);
    auto& rig = thing.Add<PropFaceRig>();
    for (Ref<SceneObject>* part : {&rig.modelRoot, &rig.faceRoot}) {
      *part = new SceneObject("Part", &thing);
      (*part)->Add<MeshRenderer>().mesh = Mesh::Cube();
    }
    rig.set = std::make_shared<PropFaceSet>();
    rig.faceBaseBaked = true;
    rig.bakedFaceBaseLocalPos = base;
    rig.bakedItemMaxDimension = 2 * HeadFaceLayout::ReferenceHeadSize;  // the face keeps its size
    thing.SetActive(true);
    return rig.faceRoot->Position();
  };
  // A base at z = -0.3 is corrected to a spot near the middle, while one at -0.7 is left exactly
  // where it was.
  EXPECT_LT(Distance(facePlacedFrom({0, 0.2f, -0.3f}), {0, 0, 0.012f}), 1e-4f);
  EXPECT_LT(Distance(facePlacedFrom({0, 0.2f, -0.7f}), {0, 0.2f, -0.7f}), 1e-4f);
}

TEST_F(FacedPropsTest, ItsEyesFollowThePlayerAsFarAsEyesCan) {
  const Vec3 eyes = head.Position();
  EXPECT_LT(GazeOff(eyes + Vec3(1, 0.5f, 4)), 1);
  // The viewer is 90 degrees to the side and the eyes still miss by 30, so they turn by no more
  // than about 60.
  EXPECT_NEAR(GazeOff(eyes + Vec3(40, 0, 0)), 30, 2);
  const Quat aside = face.PartOf(Face::Part::EyeBall, 0)->Rotation();
  // Called for its effect: the viewer goes behind the carton, and the eyes should keep the
  // direction they had.
  GazeOff(eyes + Vec3(0, 0, -10));
  EXPECT_LT(Angle(face.PartOf(Face::Part::EyeBall, 0)->Rotation(), aside), 0.1f)
      << "it doesn't look for what is behind";
}

TEST_F(FacedPropsTest, IsNormalThenShockedThenSad) {
  auto& presenter = *carton.Get<PropFacePresenter>();
  GazeOff({0, 1, 5});
  EXPECT_EQ(Shown(), ExpressionType::Normal);
  // Moods may change the face until the first hit; from then on the binding decides and they are
  // refused.
  EXPECT_TRUE(presenter.SetEmotionExpression(ExpressionType::Smile));
  prop.OnBindStarted(Hit, Flight);
  EXPECT_EQ(Shown(), ExpressionType::Shocked);
  EXPECT_FALSE(presenter.SetEmotionExpression(ExpressionType::Smile));
  prop.OnBindReactionCue();
  EXPECT_EQ(Shown(), ExpressionType::Shocked);
  prop.OnBound(Hit, Flight, Zero);
  EXPECT_EQ(Shown(), ExpressionType::Sad);
}

TEST_F(FacedPropsTest, ReddensSwellsAndTurnsItsHeadToThePlayer) {
  const auto& reaction = *carton.Get<PropBindReaction>();
  ASSERT_GE(reaction.Targets().size(), 5u) << "the head's skin and four lids";
  const PropBindReaction::Target& skin = reaction.Targets().front();
  // Green is watched because it falls as the skin reddens, starting from 1.
  const auto red = [&] { return skin.renderer->Block(skin.slot).GetColor("_BaseColor"); };
  EXPECT_EQ(skin.slot, 0) << "its print keeps its colour";
  EXPECT_NEAR(red().g, 1, 1e-3f);

  viewer.SetPosition({3, 2, 2});
  prop.OnBindStarted(Hit, Flight);
  // Just short of half way the head must not swell yet, however long one waits.
  prop.OnBindProgress(0.49f);
  Pass(0.3f);
  EXPECT_NEAR(head.LocalScale().x, 1, 1e-4f);
  prop.OnBindProgress(0.5f);
  // The colour follows the progress evenly: at 0.5 it lies half way between 1 and the bound
  // colour.
  EXPECT_NEAR(red().g, (1 + reaction.skinBoundColor.g) / 2, 0.01f);
  Pass(0.3f);
  EXPECT_NEAR(head.LocalScale().x, reaction.hitHeadScale, 1e-4f);

  prop.OnBindReactionCue();
  // The cue completes the colour at once, and the lower progress reported after it can't take it
  // back.
  EXPECT_NEAR(red().g, reaction.skinBoundColor.g, 1e-3f);
  prop.OnBindProgress(0.2f);
  EXPECT_NEAR(red().g, reaction.skinBoundColor.g, 1e-3f) << "it stays red";
  const Quat body = carton.Rotation();
  Pass(0.5f);
  const Vec3 eyes =
      (face.PartOf(Face::Part::EyeBall, 0)->Position() + face.PartOf(Face::Part::EyeBall, 1)->Position()) * 0.5f;
  // Measured from between the eyes, since that point, not the head's origin, should face the
  // viewer. The carton's body may turn a little with it, but by less than 15 degrees.
  EXPECT_LT(Angle(head.Forward(), viewer.Position() - eyes), 10);
  EXPECT_LT(std::abs(head.Right().y), 0.05f) << "upright";
  EXPECT_LT(Angle(carton.Rotation(), body), 15);
  // The collider has to follow the swollen, turned head, or touches would land beside what is
  // drawn.
  const Bounds seen = head.Child("Model")->Get<MeshRenderer>()->WorldBounds(),
               felt = head.Get<Collider>()->WorldBounds();
  EXPECT_LT(Distance(seen.center, felt.center), 0.1f) << "it is touched where it is seen";
  EXPECT_GT(felt.Size().y, 0.6f);
}

TEST_F(FacedPropsTest, LimbsThatDontSuitItVanish) {
  auto& arm = *new SceneObject("Arm", &carton);
  carton.Add<BoneScaleOverride>().SetBones({&arm}, 0);
  World::Frame(0.02f);
  // A scale of 0 comes out as 0.0001, since a bone of no size at all couldn't be inverted.
  EXPECT_FLOAT_EQ(arm.LocalScale().y, 1e-4f);
}

}  // namespace
}  // namespace Doduva::Bola
