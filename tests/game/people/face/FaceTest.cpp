/*
 * Checks how a person's face answers to binding, damage, emotions and the camera. Most tests call
 * the binding callbacks on the bindable by hand; these reach the expression component, which
 * changes the face, and the tests read the result from mouth shapes, lids, brows and eyeballs. A
 * binding has to be started before progress is reported, and the cue for the bound face follows
 * that. Blending, mirroring and capturing are tried on the face directly.
 */
#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/people/face/Face.h"
#include "game/people/face/FaceExpressionSet.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/face/reactions/BindReactionDefinition.h"
#include "game/people/face/reactions/DamageFace.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Bola::PartId;
using Bola::RagdollBindable;

struct FaceTest : Bola::BindStage {
  RagdollBindable& person = *Instantiate(*Assets::Template("People/Man")).Get<RagdollBindable>();
  // Found on the person made one line above, so the order of these three members matters.
  RagdollFaceExpression& life = *person.Owner().Get<RagdollFaceExpression>();
  Face& face = *person.Owner().InChildren<Face>();

  FaceTest() {
    Log::SetQuiet(true);
    // One frame lets the components start before a test reads or changes the face.
    World::Frame(Step);
  }
  ExpressionType Shown() const { return face.CurrentExpression().type; }
  float MouthShape(int shape) const { return face.Mouth()->BlendWeight(shape); }
  // Degrees between where an eye looks and a point.
  float Off(Vec3 point, int side = 0) const {
    const SceneObject& ball = *face.PartOf(Face::Part::EyeBall, side);
    return Angle(ball.Forward(), point - ball.Position());
  }
};

TEST_F(FaceTest, IsStartledHalfWayAndPullsAFaceOnceItIsBound) {
  life.hitExpression = ExpressionType::Shocked;
  life.boundExpression = ExpressionType::Angry;
  EXPECT_EQ(Shown(), ExpressionType::Normal);
  person.OnBindStarted({}, {});
  // The startle is due at half the progress, so 0.49 must still leave the face alone and 0.5 must
  // not.
  for (const float progress : {0.3f, 0.49f}) person.OnBindProgress(progress);
  EXPECT_EQ(Shown(), ExpressionType::Normal);
  person.OnBindProgress(0.5f);
  EXPECT_EQ(Shown(), ExpressionType::Shocked);
  EXPECT_GT(MouthShape(0), 90);
  person.OnBindReactionCue();
  EXPECT_EQ(Shown(), ExpressionType::Angry);
  // The mouth shape of the startled face has to go back to 0, or it would mix into the angry one.
  EXPECT_EQ(MouthShape(0), 0);

  face.SetExpression(static_cast<ExpressionType>(99));  // keeps its face
  EXPECT_EQ(Shown(), ExpressionType::Angry);
}

TEST_F(FaceTest, TheHeadSwellsOnceAndNotInTheRope) {
  SceneObject& head = *face.Owner().Parent();
  // Runs a binding up to the startle with the rope covering the given heights, and returns the
  // head's scale 0.2 s later, when the swelling is done.
  const auto startle = [&](float low, float high) {
    person.OnBindStarted({}, {});
    person.OnWrapCoverage(Coverage(low, high));
    person.OnBindProgress(0.5f);
    Pass(0.2f);
    return head.LocalScale().x;
  };
  // A rope between 1.2 and 1.6 m lies round the head, which then must keep its size.
  EXPECT_EQ(startle(1.2f, 1.6f), 1);
  person.OnBindStarted({}, {});
  // A loop over the head prevents the swelling too, even with no coverage reported. The next
  // binding starts afresh, since the head swells again below.
  person.OnLoopOverHead();
  person.OnBindProgress(0.5f);
  Pass(0.2f);
  EXPECT_EQ(head.LocalScale().x, 1);
  EXPECT_FLOAT_EQ(startle(0.2f, 0.5f), life.hitFaceScale);
  // The second time the scale must be the same, not hitFaceScale multiplied by itself.
  EXPECT_FLOAT_EQ(startle(0.2f, 0.5f), life.hitFaceScale);
}

TEST_F(FaceTest, EyesFollowTheCameraUntilItIsStartled) {
  SceneObject& eye = *new SceneObject("Camera");
  eye.Add<Camera>();
  eye.SetPosition({1, 1.6f, 3});
  Pass(0.04f);
  for (const int side : {0, 1}) EXPECT_LT(Off(eye.Position(), side), 0.5f);
  eye.SetPosition({5, 1.4f, 1});
  Pass(0.04f);
  // The camera now stands nearly 80 degrees to the side. The eyes turn as far as maxEyeTrackAngle
  // allows, and what remains of the angle is the error expected.
  EXPECT_NEAR(Off(eye.Position()),
              Angle(face.Owner().Forward(), eye.Position() - face.Owner().Position()) - life.maxEyeTrackAngle, 3)
      << "no further than eyes turn";

  // With tracking switched off for bindings, the eyes must not follow the camera to the other side
  // once he is startled.
  life.keepEyeTrackingOnBind = false;
  person.OnBindStarted({}, {});
  person.OnBindProgress(1);
  eye.SetPosition({-1, 1.6f, 3});
  Pass(0.04f);
  EXPECT_GT(Off(eye.Position()), 10);
}

TEST_F(FaceTest, EyesPlayWhileItScreamsThenLookSomewhere) {
  RagdollFaceExpression& other =
      *Instantiate(*Assets::Template("People/Woman"), {-0.6f, 0, 1}, Quat()).Get<RagdollFaceExpression>();
  BindReactionDefinition reaction;
  reaction.gazeAfterReaction = GazeAfterReaction::LookAtNearestEnemy;
  // The gaze is only noted here and waits for the animation: at 0.3 s the eyes still bulge, at 0.6
  // s the half second is over and they look at the woman.
  life.ApplyReaction(reaction, {});
  SceneObject &eye = *face.PartOf(Face::Part::Eye, 0), &iris = *face.Iris(0);
  const Vec3 size = eye.LocalScale(), irisSize = iris.LocalScale();
  FaceReactionAnimation bulge;
  bulge.kind = FaceReactionKind::BulgeBlink;
  bulge.blinkCloseRatio = 1;
  life.PlayReactionAnimation(bulge, 0.5f);
  Pass(0.3f);
  EXPECT_NEAR(eye.LocalScale().x, size.x * 1.4f, 1e-4f);
  EXPECT_LT(iris.LocalScale().x, irisSize.x);  // larger ones come through closed lids
  Pass(0.3f);
  // Compared exactly, because sizes that came back only roughly would drift with each further
  // reaction.
  EXPECT_EQ(eye.LocalScale(), size);
  EXPECT_EQ(iris.LocalScale(), irisSize);
  EXPECT_LT(Off(other.face->Owner().Position()), 1);

  reaction.gazeAfterReaction = GazeAfterReaction::RollUpWhites;
  life.ApplyReaction(reaction, {});
  life.PlayReactionAnimation({}, 0);  // nothing to play: at once
  Pass(0.2f);
  EXPECT_GT(face.PartOf(Face::Part::EyeBall, 0)->Forward().y, 0.8f);
}

TEST_F(FaceTest, EasesIntoTheNextExpression) {
  SceneObject &brow = *face.PartOf(Face::Part::Brow, 0), &lid = *face.PartOf(Face::Part::UpperLid, 1);
  DestroyNow(face.PartOf(Face::Part::LowerLid, 0));  // a face without one of its parts makes faces all the same
  // The two ends of the blend: the brow's height on the present face and the one the set gives for
  // the terrified face.
  const float low = brow.LocalPosition().y,
              high = face.expressionSet->Find(ExpressionType::Terrified)->left.eyeBrowPos.y;
  const Quat open = lid.LocalRotation();
  face.SetExpressionBlended(ExpressionType::Terrified);
  EXPECT_EQ(Shown(), ExpressionType::Terrified);
  face.AdvanceExpressionBlend(0.06f);
  // After 0.06 s the blend has come 0.75 of the way, and brow and mouth share that factor, which
  // makes the mouth shape 105 of 140.
  EXPECT_NEAR(brow.LocalPosition().y, Lerp(low, high, 0.75f), 1e-5f);
  EXPECT_NEAR(MouthShape(4), 0.75f * 140, 0.1f);
  const float half = brow.LocalPosition().y;
  face.SetExpressionBlended(ExpressionType::Normal);  // from where it has got to
  EXPECT_EQ(brow.LocalPosition().y, half);
  // A second is longer than the blend lasts, so it has to stop exactly at its end.
  face.AdvanceExpressionBlend(1);
  EXPECT_FALSE(face.IsBlendingExpression());
  EXPECT_FLOAT_EQ(brow.LocalPosition().y, low);
  EXPECT_LT(Angle(lid.LocalRotation(), open), 0.1f);

  face.SetExpressionBlended(ExpressionType::Terrified);
  // Setting a face outright drops the running blend; otherwise the next advance would pull the
  // mouth back towards terror.
  face.SetExpression(ExpressionType::Normal);
  face.AdvanceExpressionBlend(0.06f);
  EXPECT_EQ(MouthShape(4), 0);
}

TEST_F(FaceTest, AuthorsCaptureWhatTheyHaveArranged) {
  face.SetExpression(ExpressionType::Terrified);
  face.ConfigureBrowPresentation(1.2f, 1, 1.2f);
  SceneObject &brow = *face.PartOf(Face::Part::Brow, 0), &other = *face.PartOf(Face::Part::Brow, 1);
  SceneObject &ball = *face.PartOf(Face::Part::EyeBall, 0), &otherBall = *face.PartOf(Face::Part::EyeBall, 1);
  other.SetLocalPose({0.07f, 0.13f, 0.1f}, Euler(20, 10, 30));
  otherBall.SetLocalRotation(Euler(5, 25, 0));
  // Copies side 1 onto side 0. The brow is mirrored, with x and the y and z turns negated, but the
  // eyeball keeps its rotation so that both eyes look the same way.
  face.MirrorPose(false);
  EXPECT_EQ(brow.LocalPosition(), Vec3(-0.07f, 0.13f, 0.1f));
  EXPECT_LT(Angle(brow.LocalRotation(), Euler(20, -10, -30)), 0.1f);
  EXPECT_LT(Angle(ball.LocalRotation(), Euler(5, 25, 0)), 0.1f);

  FaceExpression arranged = face.CaptureCurrentFaceParam();
  arranged.type = ExpressionType::Smug;
  // The widened brows were in force during the capture. Taking them back first shows that the
  // captured brow comes out in the same place without them.
  face.ConfigureBrowPresentation(1, 1, 1);
  face.SetExpression(ExpressionType::Normal);
  // With no set, the face has to look in its own list, which holds nothing but the captured
  // expression.
  face.expressionSet = nullptr;
  face.expressions = {arranged};
  face.SetExpression(ExpressionType::Smug);
  EXPECT_EQ(brow.LocalPosition(), Vec3(-0.07f, 0.13f, 0.1f));
  EXPECT_LT(Angle(otherBall.LocalRotation(), Euler(5, 25, 0)), 0.1f);
  EXPECT_NEAR(MouthShape(4), 140, 0.1f);
}

TEST_F(FaceTest, WhatOthersPutOnItStays) {
  Bola::DamageFace shock("damage.electric");
  shock.Show(person.Owner(), ExpressionType::Shocked, 0, true);
  // While a damage face is up an emotion is refused, and the return value tells the caller so.
  // After End it is accepted again.
  EXPECT_FALSE(life.SetEmotionExpression(ExpressionType::Smile));
  shock.End();
  EXPECT_TRUE(life.SetEmotionExpression(ExpressionType::Smile));
  life.SetBindEffectExpression(ExpressionType::Dameged);  // knocked out
  EXPECT_FALSE(life.SetEmotionExpression(ExpressionType::Smile));
  EXPECT_EQ(Shown(), ExpressionType::Dameged);

  const SceneObject& lid = *face.PartOf(Face::Part::UpperLid, 0);
  // Captures the present face with the upper lids opened 20 degrees further, and keeps it there.
  life.HoldPose(*Face::CaptureFacePose(&face, Shown(), 20));
  const Quat wide = lid.LocalRotation();
  EXPECT_NEAR(Angle(wide, Euler(346 - 20, 0, -6)), 0, 0.1f);
  person.OnBindStarted({}, {});
  person.OnBindProgress(1);
  Pass(0.1f);
  // Neither the start of a binding nor its full progress may move a held pose, not even slightly.
  EXPECT_EQ(lid.LocalRotation(), wide);
  life.ReleasePose();
  // Only after the release does the next cue reach the lids again.
  person.OnBindReactionCue();
  EXPECT_NE(lid.LocalRotation(), wide);
}

}  // namespace
}  // namespace Doduva
