// What the coils hold, and what a bound body does.
#include "engine/picture/Camera.h"
#include "game/levels/clear/ForfeitFaint.h"
#include "game/people/bound/BoundHop.h"
#include "game/people/bound/LevelBindPopBoost.h"
#include "game/people/held/HeldItem.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct BindMotionTest : BindStage {
  // How far a part bends to and fro against the one that it hangs on, within two seconds, degrees.
  float SwingOf(const RagdollBindable& person, PartId part) {
    const RagdollPart& moving = Part(person, part);
    // Started at the far ends, so the first step sets both. The difference is returned, so a
    // steady bend counts as 0.
    float least = 180, most = 0;
    Pass(2, [&] {
      const float bend = Angle(moving.body->Rotation() * Right, moving.parent->body->Rotation() * Right);
      least = std::min(least, bend);
      most = std::max(most, bend);
    });
    return most - least;
  }
  // How far its muscle tries to swing it.
  float EffortOf(const RagdollBindable& person, PartId part) {
    float most = 0;
    Pass(1, [&] { most = std::max(most, Angle(Part(person, part).worldTargetPreRot, Quat())); });
    return most;
  }
  float HopHeight(RagdollBindable& person) {
    // Struggling and head shaking could move the hips as well, so they are off and the rise comes
    // from the hop that Bind sets going.
    person.enableStruggle = person.enableBindHeadVibration = false;
    Bind(person, 0.7f, 1.2f);
    const float start = HeightOf(person, PartId::Hips);
    float top = start;
    Pass(1.2f, [&] { top = std::max(top, HeightOf(person, PartId::Hips)); });
    return top - start;
  }
};

TEST_F(BindMotionTest, CoilsHoldThePartsTheyCover) {
  RagdollBindable& person = AddTarget();
  Pass(0.1f);
  const auto height = [&](PartId part) { return HeightOf(person, part); };
  const float knee = height(PartId::LeftLowerLeg), hips = height(PartId::Hips), chest = height(PartId::Torso),
              neck = height(PartId::Head);
  struct Case {
    const char* name;
    float low, high;
    std::vector<PartId> held, free;
  };
  for (const Case& c : std::vector<Case>{
           {"chest", hips, neck, {PartId::Hips, PartId::Torso}, {PartId::LeftLowerLeg, PartId::RightFoot}},
           {"shins",
            0.05f,
            knee,
            {PartId::LeftLowerLeg, PartId::RightLowerLeg},
            {PartId::Torso, PartId::Head, PartId::LeftUpperArm}},
           {"head", neck - 0.1f, neck + 0.2f, {PartId::Head}, {PartId::Hips, PartId::LeftLowerLeg}},
           {"far above", chest + 5, chest + 6, {}, {PartId::Head, PartId::Torso}}}) {
    SCOPED_TRACE(c.name);
    // Each coverage replaces the one before: the hips held in the first case must be free again in
    // the third, with no reset between.
    person.OnWrapCoverage(Coverage(c.low, c.high));
    for (const PartId part : c.held) EXPECT_GT(person.GetBindTargetLevel(part), 0.95f) << ToText(part);
    for (const PartId part : c.free) EXPECT_EQ(person.GetBindTargetLevel(part), 0) << ToText(part);
  }
  person.headBindReleaseFix = true;
  // The same coils as in the last case, which left the head free; headBindReleaseFix alone makes
  // them count as holding it.
  person.OnWrapCoverage(Coverage(chest + 5, chest + 6));  // on top of the head
  EXPECT_EQ(person.GetBindTargetLevel(PartId::Head), 1);
}

TEST_F(BindMotionTest, BigHeadsAreMeasuredThemselves) {
  RagdollBindable& person = AddTarget();
  person.sphereHead = true;
  person.sphereHeadRadius = 0.15f;
  person.headBindSphereFix = true;
  Pass(0.1f);
  const float middle = HeightOf(person, PartId::Head) + 0.3f;
  // The coils start 0.06 above the middle and end beyond the top at 0.15, yet the head must count
  // as fully held.
  person.OnWrapCoverage(Coverage(middle + 0.06f, middle + 0.2f));  // its upper half
  EXPECT_NEAR(person.GetBindTargetLevel(PartId::Head), 1, 0.01f);
}

TEST_F(BindMotionTest, OnlyWrappedPartsStiffen) {
  RagdollBindable &chest = AddTarget({-2, 0, 0}), &shins = AddTarget({2, 0, 0});
  chest.struggleLegAmplitudeDeg = shins.struggleLegAmplitudeDeg = 40;  // as everybody has it
  Pass(0.1f);
  // One person is tied around the trunk and one around the shins, so what is frozen on one is free
  // on the other.
  Bind(chest, 0.8f, 1.3f);
  Bind(shins, 0.05f, 0.45f);
  Pass(0.4f);
  EXPECT_TRUE(Part(chest, PartId::Torso).freezeAnimTarget);
  EXPECT_FALSE(Part(chest, PartId::LeftLowerLeg).freezeAnimTarget);
  EXPECT_FALSE(Part(shins, PartId::Torso).freezeAnimTarget);
  EXPECT_TRUE(Part(shins, PartId::LeftLowerLeg).freezeAnimTarget);
  // Free arms flail when the shins are tied; with the chest tied they must not try at all.
  EXPECT_GT(EffortOf(shins, PartId::LeftUpperArm), 50);
  EXPECT_EQ(EffortOf(chest, PartId::LeftUpperArm), 0);
  Pass(3);
  EXPECT_LT(HeightOf(chest, PartId::Head), 0.8f);       // nobody stands with the chest tied,
  EXPECT_LT(HeightOf(shins, PartId::Head), 0.8f);       // or with the feet
  EXPECT_GT(SwingOf(chest, PartId::LeftLowerLeg), 12);  // it kicks the floor
  EXPECT_LT(SwingOf(shins, PartId::LeftLowerLeg), 8);

  // Stops the kicking of legs that the coils have left free.
  chest.SuppressBoundBodyMotion(true, false);
  EXPECT_EQ(EffortOf(chest, PartId::LeftLowerLeg), 0);
}

TEST_F(BindMotionTest, AHopNeedsLegsThatDontHoldItBack) {
  RagdollBindable &plain = AddTarget({-3, 0, 0}), &held = AddTarget({0, 0, 0});
  // Both jump off at the same speed; the support hold is set for one of them, and the other must
  // stay below 70 % of its height.
  for (RagdollBindable* person : {&plain, &held}) person->bindPopUpSpeed = 5.5f;
  held.bindPopSupportHoldSeconds = 0.3f;
  Pass(0.1f);
  const float low = HopHeight(plain), high = HopHeight(held);
  EXPECT_GT(high, 0.8f);
  EXPECT_LT(high, 1.6f);
  EXPECT_LT(low, high * 0.7f);
  // At 5.5 m/s the 0.3 s asked for grow to 1.27 s, longer than the 1.2 s for which HopHeight
  // watches; 0 stays 0.
  EXPECT_NEAR(BoundHop::SupportHold(0.3f, 5.5f), 1.27f, 0.01f);
  EXPECT_EQ(BoundHop::SupportHold(0, 5.5f), 0);
}

TEST_F(BindMotionTest, PeopleFallTowardTheLeanPoint) {
  RagdollBindable& person = AddTarget();
  SceneObject& pool = *new SceneObject("Pool");
  pool.SetPosition({5, 3, 0});
  person.OverrideBindPop(5.5f, 0, 0, 0.3f);
  person.OverrideBindPopLean(&pool, 1.5f, 80);
  Pass(0.1f);
  Bind(person, 0.8f, 1.3f);
  // Up × Right is -z, so a lean toward the pool on the +x side is a negative spin about z: 80° are
  // 1.396 rad/s. A negative angle reverses it, and 45° give 0.785, above the 0.7 asked for below.
  EXPECT_NEAR(person.AverageAngularVelocity().z, -80 * DegToRad, 0.2f);        // up × right: the head goes first
  EXPECT_GT(LevelBindPopBoost::LeanSpinCorrection(Right, -45, Zero).z, 0.7f);  // the feet go first
  Pass(0.9f);
  EXPECT_GT(Part(person, PartId::Head).body->Position().x, Part(person, PartId::LeftFoot).body->Position().x + 0.5f);
}

TEST_F(BindMotionTest, WhoFellLiesStretchedOut) {
  RagdollBindable& person = AddTarget();
  person.OverrideBindPop(2.6f, 0, 0, 0.3f);
  person.bindPopFallDeg = 95;
  Pass(0.1f);
  person.OnBindStarted({}, {0, 0, -6});
  EndBind(person, 0.8f);  // held as a whole
  Pass(4);
  const Vec3 head = Part(person, PartId::Head).body->Position();
  EXPECT_LT(head.y, 0.5f);
  EXPECT_GT(Distance(head, Part(person, PartId::LeftFoot).body->Position()), 1);
}

TEST_F(BindMotionTest, TheRopeTipsThemOverAsItWasDrawn) {
  // The axis is flipped between the rounds: the fall along the throw to -z must stay the same,
  // while the fall to the side must change its sign.
  for (const float side : {1.0f, -1.0f}) {
    RagdollBindable& person = AddTarget();
    person.OverrideBindPop(2.6f, 0, 0, 0.3f);
    person.bindPopFallDeg = 95;
    Pass(0.1f);
    // The coils are wound first and OnBound is called by hand, so that the test can pass an axis
    // of its own.
    Wind(person, 0.8f, 1.3f);
    person.OnBound({}, {0, 0, -6}, Up * side);
    Pass(0.8f);
    const Vec3 way = Part(person, PartId::Head).body->Position() - Part(person, PartId::LeftFoot).body->Position();
    EXPECT_LT(way.z, -0.4f) << "on its back, with the throw";
    EXPECT_LT(way.x * side, -0.4f) << "and to one side";
    EXPECT_LT(way.y, 0.4f);
    DestroyNow(&person.Owner());
  }
}

TEST_F(BindMotionTest, WhoRunsPastLandsFaceUpAndSitsUp) {
  RagdollBindable& person = AddTarget();
  person.Owner().SetRotation(Euler(0, 90, 0));
  person.OverrideBindPop(2.6f, 0, 0, 0.3f);
  person.bindPopFallDeg = 95;
  person.struggleSitUpDeg = 35;
  Pass(0.1f);
  Bind(person, 0.8f, 1.3f);
  Pass(1.2f);
  // Both lie outside the heights expected of a lying head, so the first step sets them; a
  // difference of over 10 cm then shows the person sitting up.
  float lowest = 2, highest = 0;
  Pass(3, [&] {
    EXPECT_LT((Part(person, PartId::Torso).body->Rotation() * Up).y, 0) << "the chest's front is down";
    lowest = std::min(lowest, HeightOf(person, PartId::Head));
    highest = std::max(highest, HeightOf(person, PartId::Head));
  });
  EXPECT_GT(Part(person, PartId::LeftFoot).body->Position().z, Part(person, PartId::Head).body->Position().z)
      << "feet to the thrower";
  EXPECT_GT(highest, lowest + 0.1f);
  EXPECT_LT(Length(Flat(Part(person, PartId::Hips).body->Position())), 1);
}

TEST_F(BindMotionTest, NobodyHangsInTheAirBelowTheRoofItFellFrom) {
  RagdollBindable& person = AddTarget();
  Pass(0.1f);
  Bind(person, 0.6f, 0.65f);  // it could still stand
  // Lifts the animated figure 3 m above the floor; support that drew the body up to it would leave
  // the hips in the air.
  person.controller->TargetRoot()->SetPosition({0, 3, 0});
  Pass(2);
  EXPECT_LT(HeightOf(person, PartId::Hips), 1.2f);
}

TEST_F(BindMotionTest, WhoLiesBoundCanBePushed) {
  RagdollBindable& person = AddTarget();
  person.struggleSitUpDeg = 35;  // as everybody has it
  Pass(0.1f);
  Bind(person, 0.8f, 1.3f);
  // Time to fall and settle, so that the 0.4 m below come from the push and not from the fall.
  Pass(4);
  const Vec3 place = person.ClusterCenterOfMass();
  person.ApplyClusterRigidField({3, 0, 0}, {}, place);
  Pass(2);
  EXPECT_GT(FlatDistance(person.ClusterCenterOfMass(), place), 0.4f);
}

TEST_F(BindMotionTest, NobodyCreepsAwayOrStandsUpAgain) {
  for (const bool atTheKnees : {true, false}) {
    SCOPED_TRACE(atTheKnees ? "knees" : "over head and legs");
    RagdollBindable& person = AddTarget();
    person.OverrideBindPop(2.6f, 0.4f, 30, 0.3f);
    person.bindPopFallDeg = 95;
    person.struggleSitUpDeg = 35;
    Pass(0.1f);
    if (atTheKnees) {
      Bind(person, 0.2f, 0.45f);
    } else {
      // The other way of binding, spelled out: the vertical loop is announced between the start
      // and the end.
      person.OnBindStarted({}, {0, 0, -6});
      person.PrepareVerticalLoopBound(true, false);
      EndBind(person, 0);
    }
    Pass(3);
    // Taken after three seconds, so that the fall itself does not count as creeping.
    const Vec3 place = person.ClusterCenterOfMass();
    float highest = 0;
    Pass(10, [&] { highest = std::max(highest, HeightOf(person, PartId::Hips)); });
    EXPECT_LT(highest, 0.5f);
    EXPECT_LT(FlatDistance(person.ClusterCenterOfMass(), place), 0.6f);
    DestroyNow(&person.Owner());
  }
}

TEST_F(BindMotionTest, BlownAwayPeopleFlyWithTheBola) {
  RagdollBindable& person = AddTarget();
  person.OverrideBlowAway(4, 3, 150, 0, 0);
  person.blowAwayDelay = 0.2f;
  Pass(0.1f);
  Bind(person, 0.8f, 1.3f);
  // With a delay of 0.2 s, support must still be there after 0.1 s and gone after 0.6 s, when the
  // body is already over 0.8 m along -z.
  Pass(0.1f);
  EXPECT_FALSE(person.StandingSupportSuppressed());
  Pass(0.5f);
  EXPECT_TRUE(person.StandingSupportSuppressed());
  EXPECT_LT(person.ClusterCenterOfMass().z, -0.8f);
}

TEST_F(BindMotionTest, AnExplosionFreesAndThrows) {
  RagdollBindable& person = AddTarget();
  Pass(0.1f);
  Bind(person, 0.8f, 1.3f);
  person.ReleaseBindAndLaunch({0, 6, 0});
  const float speed = Part(person, PartId::Hips).body->Velocity().y;
  // A second call finds nothing to free and must not add another 6 m/s.
  person.ReleaseBindAndLaunch({0, 6, 0});
  EXPECT_EQ(Part(person, PartId::Hips).body->Velocity().y, speed);
  EXPECT_EQ(person.GetBindTargetLevel(PartId::Torso), 0);
  Pass(4);
  EXPECT_LT(HeightOf(person, PartId::Head), 0.5f);
}

TEST_F(BindMotionTest, PeopleInABundleKeepSomeSupport) {
  RagdollBindable& person = AddTarget();
  Pass(0.1f);
  Wind(person, 0.1f, 1.6f);
  // The capture comes between winding and binding, so that OnBound already finds a person in a
  // bundle.
  person.OnClusterCaptured();
  person.OnBound({}, {}, Up);
  Pass(0.5f);
  EXPECT_NEAR(person.controller->BalanceAssist(), 0.3f, 0.01f);
  // NaN must count as no floor, so rolling takes the support down to 0.
  person.SetClusterRollBalanceFloor(NaN);
  person.OnClusterRoll();
  Pass(0.04f);
  EXPECT_NEAR(person.controller->BalanceAssist(), 0, 0.01f);
  person.SetClusterRollBalanceFloor(0.4f);
  Pass(0.04f);
  EXPECT_NEAR(person.controller->BalanceAssist(), 0.4f, 0.01f);
  person.HoldSupportForClusterLaunch(0.5f);
  // A shorter hold must not cut the longer one: support is still 0 after 0.4 s and back at its
  // floor after 0.6 s.
  person.HoldSupportForClusterLaunch(0.1f);
  Pass(0.4f);
  EXPECT_EQ(person.controller->BalanceAssist(), 0);
  Pass(0.2f);
  EXPECT_NEAR(person.controller->BalanceAssist(), 0.4f, 0.01f);
}

TEST_F(BindMotionTest, GlaresAtTheCameraAsFarAsTheHeadIsFree) {
  RagdollBindable &chest = AddTarget({-2, 0, 0}), &head = AddTarget({2, 0, 0});
  (new SceneObject("Camera"))->Add<Camera>().Owner().SetPosition({-9, 1.4f, 0});
  Pass(0.1f);
  for (RagdollBindable* person : {&chest, &head}) {
    person->SetGlareHeadAim(true);
    // Struggling could add turns of its own to worldTargetPreRot, which must show the glare alone.
    person->SetStruggleEnabled(false);
  }
  Bind(chest, 0.8f, 1.05f);
  Bind(head, 1, 1.7f);
  Pass(0.3f);
  // The camera is at a right angle to the left of this person, yet the head is turned by just 35°.
  EXPECT_NEAR(Angle(Part(chest, PartId::Head).worldTargetPreRot, Quat()), 35, 0.5f);
  EXPECT_LT((Part(chest, PartId::Head).body->Rotation() * chest.glareGazeAxis).x, -0.3f);
  // Coils from 1 to 1.7 m cover this head, so it gets no turn.
  EXPECT_EQ(Part(head, PartId::Head).worldTargetPreRot, Quat());
}

TEST_F(BindMotionTest, WhoFaintsSinksDown) {
  RagdollBindable& person = AddTarget();
  Pass(0.1f);
  SceneObject& tray = *new SceneObject("Tray", Part(person, PartId::LeftLowerArm).physBone.get());
  tray.Add<HeldItem>();
  ForfeitFaint::Apply(&person, nullptr, person.Owner());
  // What was held is taken off the arm and hung under the object passed to Apply.
  EXPECT_EQ(tray.Parent(), &person.Owner());
  Pass(2.5f);
  EXPECT_LT(HeightOf(person, PartId::Head), 0.4f);
  EXPECT_FALSE(person.IsBound());
}

TEST_F(BindMotionTest, AConvulsionFades) {
  RagdollBindable& person = AddTarget();
  Pass(0.1f);
  // With 0 as the last argument nothing starts, whatever the duration.
  person.TriggerZapConvulsion(1, 8, 0);
  EXPECT_FALSE(person.ZapConvulsionActive());
  person.TriggerZapConvulsion(0.5f, 8, 60);
  Pass(0.4f);
  EXPECT_TRUE(person.ZapConvulsionActive());
  // Makes 0.55 s in all, just past the 0.5 s asked for.
  Pass(0.15f);
  EXPECT_FALSE(person.ZapConvulsionActive());
}

}  // namespace
}  // namespace Doduva::Bola
