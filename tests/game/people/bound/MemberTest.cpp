/*
 * Treats a ragdoll as one lump: its total mass, its centre, a velocity field for all parts, its
 * long axis and its cross-sections at a height. The tests of motion let a moment pass before they
 * push the bodies, whereas those of shape read the pose as AddPosed leaves it. A curled person is
 * the odd case, because no long axis can be given for one.
 */
#include "tests/game/people/bound/BodyStage.h"

namespace Doduva::Bola {
namespace {

struct MemberTest : BodyStage {};

TEST_F(MemberTest, AllBodiesMoveAsOne) {
  RagdollBindable& person = AddPosed();
  person.Owner().SetPosition({0, 5, 0});  // off the floor
  Pass(0.1f);
  // The bodies have to be simulated before the velocities given to them below can count.
  person.controller->EnsureDynamicMode();
  float mass = 0;
  for (const RagdollPart& part : person.controller->Parts()) mass += part.body->Mass();
  EXPECT_FLOAT_EQ(person.ClusterTotalMass(), mass);
  EXPECT_NEAR(person.ClusterCenterOfMass().y, 5.85f, 0.1f);
  EXPECT_EQ(person.ClusterAnchorBody(), Part(person, PartId::Hips).body.get());

  const Vec3 center = person.ClusterCenterOfMass(), spin{0, 0, 2};
  // Each body gets the common velocity plus spin x (its centre - center). One that lies 0.5 m
  // above the centre gets 1 m/s towards -x on top of the 3 m/s upwards.
  person.ApplyClusterRigidField(Up * 3.0f, spin, center);
  for (const RagdollPart& part : person.controller->Parts())
    EXPECT_LT(Distance(part.body->Velocity(), Up * 3.0f + Cross(spin, part.body->WorldCenterOfMass() - center)), 0.3f)
        << ToText(part.id);
  EXPECT_LT(Distance(person.AverageAngularVelocity(), spin), 0.2f);

  const auto shinSpeed = [&](PartId shin) { return Part(person, shin).body->Velocity().x; };
  // The spin already moves the shins sideways, so only the change in their difference shows that
  // the push reached the left leg alone.
  const float before = shinSpeed(PartId::LeftLowerLeg) - shinSpeed(PartId::RightLowerLeg);
  person.AddClusterLegAcceleration(true, {50, 0, 0});
  World::Frame(Step);
  EXPECT_GT(shinSpeed(PartId::LeftLowerLeg) - shinSpeed(PartId::RightLowerLeg), before + 0.3f);
  EXPECT_GT(person.ClusterLegChainMass(true), 1);
}

TEST_F(MemberTest, WhoIsLetGoInTheAirFallsBeforeItStands) {
  RagdollBindable& person = AddPosed();
  Pass(0.1f);
  person.Hold(person);
  person.ApplyClusterRigidField(Up * 7.0f, Zero, Zero);
  // Thrown up at 7 m/s, he rises about 7 * 0.4 - 0.8 = 2 m in this time, so he is let go well
  // clear of the floor.
  Pass(0.4f);
  float before = HeightOf(person, PartId::Hips), most = 0;  // m, that it falls in a step
  EXPECT_GT(before, 2);
  person.LetGo(person);
  Pass(5, [&] {
    const float now = HeightOf(person, PartId::Hips);
    most = std::max(most, before - std::exchange(before, now));
  });
  EXPECT_LT(most, 0.2f);
  EXPECT_TRUE(person.controller->IsAnimDrivenPreBind());
}

TEST_F(MemberTest, SomeAxesDoNotSuitIt) {
  RagdollBindable& person = AddPosed();
  const Vec3 aslant = AngleAxis(40, Forward) * Up;
  // The axis is 40 degrees off upright, which passes a limit of 45 and fails one of 35. Its sign
  // makes no difference, so no axis is more than 90 degrees away, and a zero axis passes under any
  // limit.
  EXPECT_TRUE(person.AcceptsClusterAxis(-aslant, 45));
  EXPECT_FALSE(person.AcceptsClusterAxis(aslant, 35));
  EXPECT_TRUE(person.AcceptsClusterAxis(Right, 90));
  EXPECT_TRUE(person.AcceptsClusterAxis(Zero, 1));
  EXPECT_NEAR(person.TryGetClusterBodyAxis()->length, 1.24f, 0.01f);

  // Of somebody curled up nobody knows, unless it is bound and the bundle particular.
  RagdollBindable& curled = AddPosed(Curled);
  curled.MarkBoundExternally();
  EXPECT_FALSE(curled.TryGetClusterBodyAxis());
  // Without an axis of its own there is nothing to measure against, so even a narrow limit refuses
  // nothing.
  EXPECT_TRUE(curled.AcceptsClusterAxis(Right, 10));
}

TEST_F(MemberTest, ItsCrossSections) {
  RagdollBindable& person = AddPosed();
  // Only the height of the point matters; the 0.5 m to the side must not shift the circle away
  // from the body.
  const auto at = [&](float height) { return person.TryGetClusterRowCircle({0.5f, height, 0}, Up); };
  const auto chest = at(1), shins = at(0.2f), crown = at(1.28f + 0.1f);
  ASSERT_TRUE(chest && shins && crown);
  EXPECT_LT(Distance(chest->center, {0, 1, 0}), 0.01f);
  EXPECT_NEAR(chest->radius, 0.19f, 0.01f);
  EXPECT_NEAR(shins->radius, 0.08f + 0.06f, 0.001f);  // holds both legs
  // Asked for 0.1 m above the end of the trunk's line, the circle stays centred on that end, and
  // 0.2 m above there is none left.
  EXPECT_NEAR(crown->center.y, 1.28f, 1e-3f);
  EXPECT_FALSE(at(1.28f + 0.2f));

  person.sphereHead = true;
  // The head becomes a ball centred at 1.28 + 0.2 = 1.48 m. At 0.12 m above its centre the radius
  // is sqrt(0.04 - 0.0144) = 0.16, and at 0.21 m the row misses it.
  person.sphereHeadRadius = person.sphereHeadCenterOffset = 0.2f;
  EXPECT_NEAR(at(1.28f + 0.2f)->radius, 0.2f, 1e-3f);
  EXPECT_NEAR(at(1.28f + 0.32f)->radius, 0.16f, 1e-3f);
  EXPECT_FALSE(at(1.28f + 0.41f));

  const auto legs = person.TryGetClusterLegRowCircles({0, 0.6f, 0}, Up, 0.06f, 0.085f);
  ASSERT_TRUE(legs);
  EXPECT_NEAR((*legs)[0].center.x, -0.08f, 0.01f);
  EXPECT_NEAR((*legs)[1].center.x, 0.08f, 0.01f);
  EXPECT_FLOAT_EQ((*legs)[0].radius, 0.085f);  // thighs
  EXPECT_FALSE(person.TryGetClusterLegRowCircles({0, 1, 0}, Up, 0.06f, 0.085f));

  RagdollBindable& curled = AddPosed(Curled);
  // For a curled body the circle sits at the hips, whatever height is asked for.
  EXPECT_EQ(curled.TryGetClusterRowCircle({0, 5, 0}, Up)->center, Part(curled, PartId::Hips).physBone->Position());
}

}  // namespace
}  // namespace Doduva::Bola
