/*
 * Checks what can be asked of a dynamic person: reaching, posing, looking, freezing parts,
 * weakening muscles, and moving between animation and physics. The fixture hands over a person
 * that already stands on its own muscles, so each test starts from there. Many requests take
 * effect over the following frames, so a test asks, steps the world and then measures the physical
 * bones; a few read the target set on a part straight away.
 */
#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

using PartId = RagdollPartId;
using EffectorId = RagdollEffectorId;

// One dynamic person that looks along +z.
struct ControlTest : testing::Test, Stage {
  ActiveRagdollController& person = AddPerson();
  // The person is built as a member before this runs. It spends 0.2 s on its animation, then goes
  // dynamic and gets a second to settle.
  ControlTest() {
    Pass(0.2f);
    person.EnsureDynamicMode();
    Pass(1);
  }
  const Rigidbody& Body(PartId id) const { return *person.Part(id)->body; }
  float HipsOffset() const {
    return Distance(Body(PartId::Hips).Position(), person.Part(PartId::Hips)->animBone->Position());
  }
  Vec3 PlaceOf(const char* bone) const { return person.PhysicsRoot()->Descendant(bone)->Position(); }
};

TEST_F(ControlTest, HandsReachForPlacesAndThings) {
  const Vec3 place{0.35f, 1.3f, 0.3f};
  person.SetEffectorTargetWorld(EffectorId::RightHand, place, 1);
  const Ref<SceneObject> thing = new SceneObject("Thing");
  thing->SetPosition({-0.3f, 1, 0.35f});
  person.SetEffectorTargetTransform(EffectorId::LeftHand, thing.get(), 1);
  Pass(1.5f);
  EXPECT_LT(Distance(PlaceOf("Right_Hand"), place), 0.06f);
  EXPECT_LT(Distance(PlaceOf("Left_Hand"), thing->Position()), 0.06f);
  EXPECT_NEAR(person.GetEffector(EffectorId::RightHand)->lastErrorMeters, Distance(PlaceOf("Right_Hand"), place),
              0.01f);

  DestroyNow(thing.get());  // the hand is pulled nowhere, only slowed
  Pass(0.1f);
  EXPECT_NEAR(person.GetEffector(EffectorId::LeftHand)->lastErrorMeters, 0, 1e-4f);

  person.ClearAllEffectors();
  Pass(0.12f);
  EXPECT_FALSE(person.GetEffector(EffectorId::RightHand)->IsActive());
  EXPECT_EQ(person.GetEffector(EffectorId::RightHand)->mode, EffectorTargetMode::None);
  // 5 is not an effector: asking for it gives null, and setting a target for it has to get through
  // as well.
  EXPECT_EQ(person.GetEffector(static_cast<EffectorId>(5)), nullptr);
  person.SetEffectorTargetWorld(static_cast<EffectorId>(5), place, 1);
}

TEST_F(ControlTest, StandsToAttention) {
  // A reference to the live material, so both friction checks below read what the pose has made of
  // it: 0.1 while at attention, 0.9 afterwards.
  const PhysicsMaterial& soles = *person.Part(PartId::RightFoot)->physBone->Get<Collider>()->Material();
  const float apart = Distance(PlaceOf("Left_Hand"), PlaceOf("Right_Hand"));
  for (int i = 0; i < 100; ++i) {
    person.AttentionPose(1);
    World::Frame(Step);
  }
  EXPECT_LT(Distance(PlaceOf("Left_Hand"), PlaceOf("Right_Hand")), apart - 0.05f);
  EXPECT_NEAR(PlaceOf("Right_Hand").x, 0.18f, 0.05f);
  EXPECT_NEAR(person.WorldToCharacterFrame(PlaceOf("Left_Foot")).x, -0.08f, 0.04f);
  EXPECT_NEAR(person.WorldToCharacterFrame(PlaceOf("Left_Foot")).z, 0, 0.04f);
  EXPECT_FLOAT_EQ(soles.friction, 0.1f);

  person.ClearAttentionPose();
  Pass(2);
  EXPECT_FLOAT_EQ(soles.friction, 0.9f);
  EXPECT_LT(person.AverageJointErrorDeg(), 8);
  EXPECT_NEAR(Distance(PlaceOf("Left_Hand"), PlaceOf("Right_Hand")), apart, 0.05f);

  person.AttentionPosePartial(1, 0, 1, 1, 0.5f, 0);
  EXPECT_FLOAT_EQ(person.GetEffector(EffectorId::LeftHand)->weightTarget, 0.5f);
  EXPECT_EQ(person.GetEffector(EffectorId::RightHand)->weightTarget, 0);
  EXPECT_EQ(person.GetEffector(EffectorId::LeftFoot)->weightTarget, 0);
  // worldTargetPreRot is a turn added to the part's target. Applied to a leg that points straight
  // down, 10° gives x = sin 10°, about 0.174.
  const Vec3 leg = person.Part(PartId::LeftUpperLeg)->worldTargetPreRot * -Up;
  EXPECT_NEAR(leg.x, std::sin(10 * DegToRad), 1e-3f);  // toward the other one
}

TEST_F(ControlTest, NobodyPushesOffFromNothing) {
  // Without gravity, balance help and hips muscles, and nudged off the floor, the body has nothing
  // outside to push against. Its muscles must not carry or spin it as a whole, however hard two
  // impossible targets pull.
  person.SetBalanceAssist(0);
  person.SetGroupWeight(RagdollGroup::Hips, 0);
  Physics::SetGravity(Zero);
  person.Nudge(Up);
  Pass(0.5f);
  // The sum of two positions, not their mean: the limit of 0.5 below lets the midpoint drift by
  // 0.25 m. Flat drops the height, which the nudge changes.
  const auto way = [&] { return Body(PartId::Hips).Position() + Body(PartId::Torso).Position(); };
  const Vec3 start = Flat(way());
  const Quat turned = Body(PartId::Hips).Rotation();
  person.SetEffectorTargetWorld(EffectorId::RightHand, {50, 1, 0}, 1);  // out of reach
  for (int i = 0; i < 150; ++i) {
    person.TurnPartTarget(PartId::LeftUpperLeg,
                          AngleAxis(-90, Body(PartId::Hips).Rotation() * Forward));  // further than it bends
    World::Frame(Step);
  }
  // Put back before the checks, since gravity is set for the whole of Physics and not for this
  // person.
  Physics::SetGravity({0, -9.81f, 0});
  EXPECT_LT(Distance(Flat(way()), start), 0.5f);
  EXPECT_LT(Angle(Body(PartId::Hips).Rotation(), turned), 60);
}

TEST_F(ControlTest, ThrownItLetsGoOfItsStringAndNudgedItDoesNot) {
  person.Nudge(Right);
  EXPECT_EQ(person.BalanceAssist(), 1);
  EXPECT_NEAR(Body(PartId::Head).Velocity().x, 1, 0.05f);
  // Both calls add to the speed: 1 from the nudge and 3 from the throw make the 4 checked below.
  person.LaunchBody(Right * 3.0f);
  EXPECT_EQ(person.BalanceAssist(), 0);
  EXPECT_NEAR(Body(PartId::LeftFoot).Velocity().x, 4, 0.1f);
}

TEST_F(ControlTest, GoesBackOntoItsAnimationOnce) {
  person.Relax();
  Pass(2);
  // The first call moves the body onto the animation at once, before a frame passes; the second
  // finds it there and returns false.
  EXPECT_TRUE(person.TryEnterAnimDrivenMode());
  EXPECT_FALSE(person.TryEnterAnimDrivenMode());
  EXPECT_LT(HipsOffset(), 1e-4f);
  World::Frame(Step);
  EXPECT_EQ(person.AverageJointErrorDeg(), 0);
  person.Relax();  // without effect on the next dynamic body
  person.EnsureDynamicMode();
  EXPECT_EQ(person.MuscleWeight(), 1);
  Pass(1);
  EXPECT_LT(HipsOffset(), 0.03f);
}

TEST_F(ControlTest, ANewDynamicBodyForgetsWhereTheLastOneReached) {
  person.SetEffectorTargetWorld(EffectorId::RightHand, {-3, 1, 0}, 1);
  Pass(0.2f);
  person.TryEnterAnimDrivenMode();
  person.ClearAllEffectors();
  Pass(0.5f);
  person.EnsureDynamicMode();
  // A leftover target or speed would jerk the arm in these first five steps.
  Pass(0.1f, [&] { ASSERT_LT(Length(Body(PartId::RightLowerArm).Velocity()), 0.5f); });
}

TEST_F(ControlTest, MusclesAreWeighedByGroupPartAndFloor) {
  person.SetPartWeight(PartId::LeftLowerArm, 3);  // at most 2
  // 13 and -1 lie just outside the part ids; reading 13 afterwards must still give 0.
  person.SetPartMuscleFloor(static_cast<PartId>(13), 0.5f);
  person.SetPartMuscleFloor(static_cast<PartId>(-1), 0.5f);
  EXPECT_EQ(person.GetPartMuscleFloor(static_cast<PartId>(13)), 0);
  person.SetPartMuscleFloor(PartId::Head, 1);
  EXPECT_EQ(person.GetPartMuscleFloor(PartId::Head), 1);

  // A limp arm of a standing person hangs where it is put; the other one holds its pose.
  person.SetPartWeight(PartId::RightUpperArm, 0);
  person.SetPartWeight(PartId::RightLowerArm, 0);
  Pass(1);
  // A muscle without weight must store nothing up, or it would jump when its weight returns.
  EXPECT_EQ(person.Part(PartId::RightLowerArm)->pid.Integral(), Zero);
  EXPECT_GT(person.Part(PartId::RightLowerArm)->lastErrorDeg, 5 * person.Part(PartId::LeftLowerArm)->lastErrorDeg);

  person.SetMuscleWeight(0.5f);
  World::Frame(Step);
  // One step covers 0.02 / 0.25 = 0.08 of weight, so 1 becomes 0.92.
  EXPECT_NEAR(person.MuscleWeight(), 0.92f, 1e-3f);  // ramps within a quarter of a second for the whole way
  Pass(0.3f);
  EXPECT_FLOAT_EQ(person.MuscleWeight(), 0.5f);

  person.SetMuscleWeight(0);
  person.SetGroupWeight(RagdollGroup::Leg, 0);
  // With the overall weight and the group's both at 0, the floor alone keeps this leg's muscle
  // working; the right leg, which has none, is the counterpart.
  person.SetPartMuscleFloor(PartId::LeftUpperLeg, 0.3f);
  Pass(1);
  EXPECT_EQ(person.Part(PartId::RightUpperLeg)->pid.Integral(), Zero);
  EXPECT_NE(person.Part(PartId::LeftUpperLeg)->pid.Integral(), Zero);
}

TEST_F(ControlTest, AFrozenPartKeepsTheFirstPose) {
  SceneObject& elbow = *person.Part(PartId::LeftLowerArm)->animBone;
  // A running animator would overwrite the elbow's rotation that the test sets by hand.
  person.TargetRoot()->Get<Animator>()->SetEnabled(false);
  const auto bendTo = [&](float degrees) { elbow.SetLocalRotation(AngleAxis(degrees, Forward)); };
  const auto bend = [&] { return Angle(Body(PartId::LeftUpperArm).Rotation(), Body(PartId::LeftLowerArm).Rotation()); };
  bendTo(80);
  person.SetPartAnimFreeze(PartId::LeftLowerArm, true);
  bendTo(10);
  // Freezing again while frozen must not take the new pose: 80° stays the target until the freeze
  // is lifted.
  person.SetPartAnimFreeze(PartId::LeftLowerArm, true);
  Pass(1.5f);
  EXPECT_NEAR(bend(), 80, 12);  // it droops a little
  person.SetPartAnimFreeze(PartId::LeftLowerArm, false);
  Pass(1.5f);
  EXPECT_NEAR(bend(), 10, 5);
}

TEST_F(ControlTest, LooksAtAPlaceAsFarAsItMay) {
  // face is the head's own axis along which it looks; the first check confirms that it starts out
  // along +z.
  const Vec3 face = Up, place = Body(PartId::Head).WorldCenterOfMass() + Right * 3.0f;  // 90° to the right of its gaze
  const auto gaze = [&] { return Body(PartId::Head).Rotation() * face; };
  EXPECT_GT(gaze().z, 0.95f);
  person.SetPartLookAt(PartId::Head, place, face, 30);
  Pass(1);
  EXPECT_NEAR(YawOf(gaze()), 30, 3);
  for (const float most : {0.0f, -5.0f}) {
    person.SetPartLookAt(PartId::Head, place, face, most);
    EXPECT_LT(Angle(person.Part(PartId::Head)->worldTargetPreRot, Quat()), 0.01f);
  }
  // Sets a turn first, so that the zero axis on the next line is seen to clear it.
  person.SetPartLookAt(PartId::Head, place, face, 30);
  person.SetPartLookAt(PartId::Head, place, Zero, 30);
  EXPECT_EQ(person.Part(PartId::Head)->worldTargetPreRot, Quat());
}

TEST_F(ControlTest, TheCharacterFrameStandsUprightAtTheHips) {
  const Vec3 hips = Body(PartId::Hips).Position();
  EXPECT_LT(Distance(person.CharacterFramePoint({1, 2, 3}), hips + Vec3(1, 2, 3)), 0.1f);
  EXPECT_LT(Distance(person.WorldToCharacterFrame(hips + Forward), Forward), 0.05f);
  person.Relax();
  Pass(3);
  EXPECT_NEAR(person.CharacterForward().y, 0, 1e-4f);
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
