// Bundles by themselves: who joins, what holds them, how they are moved and how they part.
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/LevelBindPopBoost.h"
#include "game/throw/BolaShotContext.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/throw/bundle/ClusterPunchTuning.h"
#include "tests/game/throw/Anchors.h"

namespace Doduva::Bola {
namespace {

// Floats where it is put.
class Keg : public Post, public IClusterBindMember {
 public:
  using Companions = With<Rigidbody>;
  // Gravity is off so that a keg stays at the height a test gives it; tests in which somebody
  // falls switch it on for that keg.
  void OnCreate() override {
    Body().SetUseGravity(false);
    Body().SetInertia(Vec3(5));
  }
  Rigidbody& Body() const { return *Owner().Get<Rigidbody>(); }

  Rigidbody* ClusterAnchorBody() const override { return &Body(); }
  float ClusterTotalMass() const override { return Body().Mass(); }
  Vec3 ClusterCenterOfMass() const override { return Body().WorldCenterOfMass(); }
  // A rope's axis has no top or bottom, so the smaller of the angles to up and down counts. It is
  // never above 90 degrees, which is why a tolerance of 90 takes any axis. A keg tipped by 60
  // degrees is 60 off an upright rope.
  bool AcceptsClusterAxis(Vec3 axis, float toleranceDeg) const override {
    return toleranceDeg >= 90 || std::min(Angle(axis, Owner().Up()), Angle(axis, -Owner().Up())) <= toleranceDeg;
  }
  float ClusterBodyRadius() const override { return radius; }
  std::optional<BodyAxis> TryGetClusterBodyAxis() override { return BodyAxis{Owner().Up(), height}; }
  Sim::CylinderSurface ClusterBodySurface() override { return {Owner().Position(), Up, radius, height}; }
  // Follows the keg's own axis from its foot to the plane of the row. Upright, a row 1 m up is met
  // after 1 m; tipped by 60 degrees the dot product is 0.5, so it is met after 2 m, to one side of
  // the foot.
  std::optional<Circle> TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis) override {
    const Vec3 foot = Owner().Position(), up = Owner().Up();
    return Circle{foot + up * (Dot(rowPoint - foot, rowAxis) / Dot(up, rowAxis)), radius};
  }
  void AddClusterAcceleration(Vec3 acceleration) override { Body().AddForce(acceleration, Push::Acceleration); }
  // Gives a body the velocity it would have as part of one rigid whole turning about the center,
  // and the same spin. With a spin of 2 rad/s about z, a member 0.3 m to the right gets 0.6 m/s
  // upwards on top of the shared velocity.
  void ApplyClusterRigidField(Vec3 velocity, Vec3 spin, Vec3 center) override {
    Body().AddForce(velocity + Cross(spin, Body().WorldCenterOfMass() - center), Push::VelocityChange);
    Body().AddTorque(spin, Push::VelocityChange);
  }
  // Kegs aren't flung when they are let go, so what moves them in these tests is the bundle,
  // physics or the test.
  void ReleaseBindAndLaunch(Vec3) override {}
};

// Kegs are kept in the order they are added, and the first is the one that Bind throws at. The
// roll is off so that a bind doesn't make the bundle hop; the one test about hopping switches it
// on again.
struct BindClusterTest : testing::Test, Yard {
  std::shared_ptr<BolaConfig> config = std::make_shared<BolaConfig>();
  std::vector<Keg*> kegs;

  BindClusterTest() { config->clusterMembersOnlyRollEnabled = false; }
  template <class T = Keg>
  T& AddKeg(Vec3 position, float mass = 50) {
    T& keg = AddPost<T>(position);
    keg.Body().SetMass(mass);
    kegs.push_back(&keg);
    return keg;
  }
  // The way is added to where each keg is, but the rotation replaces the old one. The body is set
  // to the new place too, so that physics and the object agree.
  void MoveKegs(Vec3 way, Quat rotation) const {
    for (Keg* keg : kegs) {
      keg->Owner().SetPose(keg->Owner().Position() + way, rotation);
      keg->Body().SetPosition(keg->Owner().Position());
    }
  }
  // The targets are copied here, so kegs added afterwards don't belong to the shot. Pillars and
  // other things come after the kegs.
  BolaShotContext Shot(float cord, std::vector<Ref<IBindable>> more = {}) const {
    std::vector<Ref<IBindable>> targets(kegs.begin(), kegs.end());
    targets.insert(targets.end(), more.begin(), more.end());
    return {config, targets, cord, {}};
  }
  // As a throw at the first one's middle does it, up to the bind.
  BindCluster& Bind(BolaShotContext& shot) const {
    // The order matters: asking for the surface picks the members, full progress and the notice
    // before the fanout make the bundle, and then the kegs are told. PendingCluster is
    // dereferenced, so at least two kegs or a pillar must be in reach.
    shot.TryProvideWrapSurface(0, {Up, kegs[0]->Owner().Position() + Vec3(0, 0.9f, -0.25f), 3, false, 0});
    shot.NotifyProgress(1);
    shot.NotifyBoundBeforeFanout({0, 0, 12}, false);
    for (Keg* keg : kegs) keg->Bind();
    return *shot.PendingCluster();
  }
};

// ---- Who joins ------------------------------------------------------------------------------------------

TEST_F(BindClusterTest, TakesWhoeverIsInReachAndFits) {
  // No plan counts as 0 members, since one keg alone makes no bundle. At 1.9 m apart a cord of 3
  // is too short and 3.2 is enough; the hit may lie about 0.35 m above 1.8 m, but no higher.
  Keg& hit = AddKeg({});
  Keg& other = AddKeg({1.9f, 0, 0});
  const auto joined = [&](float cord, float height = 1, Vec3 axis = Up) {
    const auto plan = Shot(cord).PlanCluster(hit, {0, height, -0.25f}, axis);
    return plan ? plan->members.size() : 0;
  };
  EXPECT_EQ(joined(3), 0u);
  EXPECT_EQ(joined(3.2f), 2u);
  EXPECT_EQ(joined(3.2f, 1.8f + 0.34f), 2u);
  EXPECT_EQ(joined(3.2f, 1.8f + 0.36f), 0u);

  other.Owner().SetRotation(AngleAxis(60, Forward));  // lies
  EXPECT_EQ(joined(3.2f), 0u);
  other.Owner().SetRotation(Quat());
  BindClusterRegistry::Claim(&other);  // another rope is winding round it
  EXPECT_EQ(joined(3.2f), 0u);
  BindClusterRegistry::ResetAll();
  EXPECT_EQ(joined(3.2f), 2u);
}

// Being bound already is no hindrance. Carried off is undone before the body is made kinematic, so
// each refusal has a single cause.
TEST_F(BindClusterTest, WhoeverIsBoundAndTakenAwayTiesUpNobodyElse) {
  auto& hit = AddKeg<PersonOf<Keg>>({});
  AddKeg({0.8f, 0, 0});
  const auto joins = [&] { return Shot(3).PlanCluster(hit, {0, 1, -0.25f}, Up).has_value(); };
  hit.Bind();
  EXPECT_TRUE(joins());
  hit.isCarriedOff = true;
  EXPECT_FALSE(joins());
  hit.isCarriedOff = false;
  hit.Body().SetKinematic(true);  // shocked, up in the air
  EXPECT_FALSE(joins());
}

TEST_F(BindClusterTest, WhoeverHangsAboveTheirHeadsStaysOutOfTheRope) {
  // Feet at 0.9 m still leave room for a common rope, feet at 1.6 m don't. The rope is asked for
  // at 0.7 m and is raised to the feet of the higher member.
  Keg& hit = AddKeg({});
  AddKeg({0.8f, 1.6f, 0});
  Keg& hoisted = AddKeg({-0.8f, 0.9f, 0});
  BolaShotContext shot = Shot(3);
  EXPECT_EQ(shot.PlanCluster(hit, {0, 1.3f, 0}, Up)->members, (BolaShotContext::Members{&hit, &hoisted}));
  const auto rope = *shot.TryProvideWrapSurface(0, {Up, {0, 0.7f, -0.25f}, 3, false, 0});
  EXPECT_NEAR(rope.basePoint.y, 0.9f, 0.01f) << "no lower than the feet of one of them";
}

// Of two pillars in the same place the later one is taken. A beam has to lie within about 55
// degrees of the rope's axis: 54 passes, 56 doesn't. With bounce off even a beam at right angles
// to the axis will do.
TEST_F(BindClusterTest, TiesToAPillarInReachOrToABeamAlongTheThrow) {
  Keg& hit = AddKeg({});
  Pillar &near = AddPost<Pillar>({0.8f, 0, 0}), &twin = AddPost<Pillar>({0.8f, 0, 0}),
         &far = AddPost<Pillar>({2.5f, 0, 0});
  const Vec3 point{0, 1, 0};
  const auto pillarFor = [&](std::vector<Ref<IBindable>> pillars, Vec3 axis) {
    const auto plan = Shot(3, std::move(pillars)).PlanCluster(hit, point, axis);
    return plan ? plan->pillar : nullptr;
  };
  EXPECT_EQ(pillarFor({&far}, Up), nullptr);
  EXPECT_EQ(pillarFor({&far, &near}, Up), &near);
  EXPECT_EQ(pillarFor({&near, &twin}, Up), &twin);
  Pillar& beside = AddPost<Pillar>({1.9f, 0, 0});
  EXPECT_EQ(Shot(3, {&beside}).PlanCluster(hit, {0.25f, 1, 0}, Up), std::nullopt) << "near the rope, too far for him";

  Post& post = AddPost<Post>({0.4f, 0, 0});
  EXPECT_EQ(Shot(3, {&near, &post}).PlanCluster(post, point, Up), std::nullopt) << "what is hit keeps the rope";

  near.Owner().SetPose({-1, 1.2f, 0}, FromToRotation(Up, Right));  // a beam now
  EXPECT_EQ(pillarFor({&near}, AngleAxis(54, Forward) * Right), &near);
  EXPECT_EQ(pillarFor({&near}, AngleAxis(56, Forward) * Right), nullptr);
  config->bounceEnabled = false;
  EXPECT_EQ(pillarFor({&near}, Up), &near);
}

// Lying alone doesn't rule out the pillar, but moving down does. The two kegs, 0.4 m apart, still
// make a bundle, so there is a plan without the pillar. When the standing one is hit, the falling
// one is left out and the pillar is kept.
TEST_F(BindClusterTest, WhoeverFallsPastAPillarIsntTiedToIt) {
  auto& falling = AddKeg<PersonOf<Keg>>({});
  Keg& standing = AddKeg({0.4f, 0, 0});
  BolaShotContext shot = Shot(3, {&AddPost<Pillar>({0.8f, 0, 0})});
  const auto plan = [&](IBindable& hit) { return *shot.PlanCluster(hit, {0, 1, 0}, Up); };
  falling.cannotStand = true;
  EXPECT_TRUE(plan(falling).pillar) << "he lies";
  falling.Body().SetVelocity(-Up);
  EXPECT_FALSE(plan(falling).pillar);
  EXPECT_TRUE(plan(standing).pillar);
  EXPECT_EQ(plan(standing).members, BolaShotContext::Members{&standing});
}

// ---- The rope's surface ---------------------------------------------------------------------------------

TEST_F(BindClusterTest, TheOutlineClosesAtOnceAndOpensSlowly) {
  // With the kegs at -0.5 and 0.5 m the reach is 0.5 + 0.25 + margin. Moving one in to 0.2 m
  // counts at once. Moving it out to 1.2 m changes nothing until time passes, and then the reach
  // grows by the grow rate times that time.
  AddKeg({-0.5f, 0, 0});
  AddKeg({0.5f, 0, 0});
  BolaShotContext shot = Shot(3);
  const auto reach = [&] {
    return shot.TryProvideWrapSurface(0, {Up, {-0.5f, 1, -0.25f}, 3, false, 0})->RadiusAt(1, Right);
  };
  const float margin = config->clusterMembersOnlyRadiusMargin;
  EXPECT_NEAR(reach(), 0.5f + 0.25f + margin, 0.01f);
  kegs[1]->Owner().SetPosition({0.2f, 0, 0});
  EXPECT_NEAR(reach(), 0.2f + 0.25f + margin, 0.01f);
  kegs[1]->Owner().SetPosition({1.2f, 0, 0});
  EXPECT_NEAR(reach(), 0.2f + 0.25f + margin, 0.01f);
  const float before = Time::Now();
  World::Frame(Step);
  kegs[1]->Body().SetPosition({1.2f, 0, 0});
  EXPECT_NEAR(reach(), 0.45f + margin + config->clusterHullGrowRate * (Time::Now() - before), 0.01f);
}

// Height and tilt both follow the kegs: 0.4 m down, and 20 degrees over with them.
TEST_F(BindClusterTest, TheOutlineFallsWithThem) {
  AddKeg({-0.3f, 1, 0});
  AddKeg({0.3f, 1, 0});
  BolaShotContext shot = Shot(3);
  const auto surface = [&] { return *shot.TryProvideWrapSurface(0, {Up, {-0.3f, 2, -0.25f}, 3, false, 0}); };
  const Vec3 start = surface().AxisPointAt(1);
  MoveKegs(-Up * 0.4f, AngleAxis(20, Right));
  EXPECT_NEAR(surface().AxisPointAt(1).y, start.y - 0.4f, 0.1f);
  EXPECT_NEAR(Angle(surface().axis, Up), 20, 0.1f);
}

// Only the can moves, by 1 m upwards. The person holds the outline in place, so the base must not
// rise even partway.
TEST_F(BindClusterTest, TheOutlineStaysRoundAPersonWhoseCanSlipsOutOfIt) {
  AddKeg<PersonOf<Keg>>({-0.3f, 1, 0});
  Keg& can = AddKeg({0.3f, 1, 0});
  BolaShotContext shot = Shot(3);
  const auto surface = [&] { return *shot.TryProvideWrapSurface(0, {Up, {-0.3f, 2, -0.25f}, 3, false, 0}); };
  const Vec3 start = surface().basePoint;
  can.Owner().SetPosition({0.3f, 2, 0});
  EXPECT_LT(Distance(surface().basePoint, start), 0.001f);
}

TEST_F(BindClusterTest, TheOutlineStaysAboveTheFeetOfWhoStandsWhenAnotherIsDrawnOffALedge) {
  const Keg& stands = AddKeg({-0.3f, 1, 0});
  Keg& sinks = AddKeg({0.3f, 1, 0});
  BolaShotContext shot = Shot(3);
  const auto lowestRow = [&] {  // of a rope round their feet
    const Sim::CylinderSurface surface = *shot.TryProvideWrapSurface(0, {Up, {-0.3f, 1.05f, -0.25f}, 3, false, 0});
    return surface.AxisPointAt(surface.ProfileZAt(0)).y;
  };
  // Sets the outline while both still stand at 1 m; the next call then has a sinking member to
  // deal with.
  lowestRow();
  sinks.Owner().SetPosition({0.3f, 0.4f, 0});
  EXPECT_GT(lowestRow(), stands.Owner().Position().y);
}

// The ways add up to zero, so the kegs end where they began, now lying on their sides. The surface
// is asked for after each move because the outline follows from one call to the next.
TEST_F(BindClusterTest, TheOutlineStaysRoundThoseWhoTumbleInTheAir) {
  AddKeg({-0.3f, 1, 0});
  AddKeg({0.3f, 1, 0});
  BolaShotContext shot = Shot(3);
  const auto surface = [&] { return *shot.TryProvideWrapSurface(0, {Up, {-0.3f, 2, -0.25f}, 3, false, 0}); };
  surface();
  const Quat turned = AngleAxis(90, Forward);
  for (const auto& [way, rotation] :
       {Pose{Right, Quat()}, {Zero, turned}, {-Right, turned}}) {  // thrown and drawn back
    MoveKegs(way, rotation);
    surface();
  }
  EXPECT_LT(surface().DistanceToAxis({0, 1, 0}), 0.1f);
  // The outline needs time to close round the new shape. The kegs are put back into their pose
  // after each frame, so that physics can't change it meanwhile.
  for (int i = 0; i < 50; ++i) {
    World::Frame(Step);
    MoveKegs(Zero, turned);
    surface();
  }
  EXPECT_LT(surface().RadiusAt(1, Normalize(Up * 6.0f + Forward)), 0.5f) << "no loop stands up from those who lie";
}

TEST_F(BindClusterTest, AtAPillarTheOutlineOnlySinks) {
  AddKeg({0.4f, 1, 0});
  Pillar& pillar = AddPost<Pillar>({});
  BolaShotContext shot = Shot(3, {&pillar});
  const auto surface = [&] { return *shot.TryProvideWrapSurface(0, {Up, {0.4f, 2, -0.25f}, 3, false, 0}); };
  const Vec3 start = surface().basePoint;
  for (const float moved : {0.2f, -0.6f, 0.3f}) {
    MoveKegs(Up * moved, AngleAxis(20, Right));
    EXPECT_LT(Distance(surface().basePoint, start - Up * (moved == 0.2f ? 0 : 0.4f)), 0.001f) << moved;
    EXPECT_EQ(surface().axis, Up);
  }
}

// ---- Bound -----------------------------------------------------------------------------------------------

TEST_F(BindClusterTest, DrawsItselfTogetherWithoutMovingItself) {
  // With 80 on the left and 20 on the right the common center is at x = -0.42 m. The kegs must
  // come closer from 1.4 m apart while that point stays put, so the heavier one moves less.
  AddKeg({-0.7f, 0, 0}, 80);
  AddKeg({0.7f, 0, 0}, 20);
  BolaShotContext shot = Shot(3);
  BindCluster& bundle = Bind(shot);
  const Vec3 before = *bundle.TryGetBundleCenterOfMass();
  bundle.CreateJoints();  // no second time
  Pass(1);
  EXPECT_LT(Distance(*bundle.TryGetBundleCenterOfMass(), before), 0.1f);
  EXPECT_LT(Distance(kegs[0]->Owner().Position(), kegs[1]->Owner().Position()), 1.3f);
  EXPECT_EQ(kegs[0]->Owner().GetAll<ConfigurableJoint>().size(), 1u);
}

// The kegs are 0.6 m apart, so a spin of 2 rad/s leaves them 1.2 m/s apart in upward speed while
// their average stays 3 m/s.
TEST_F(BindClusterTest, MovesAsOneBody) {
  AddKeg({-0.3f, 0, 0});
  AddKeg({0.3f, 0, 0});
  BolaShotContext shot = Shot(3);
  BindCluster& bundle = Bind(shot);
  bundle.BeginFreeMotion();
  bundle.ApplyBundleRigidStep({0, 3, 0}, {0, 0, 2});
  EXPECT_LT(Distance(kegs[1]->Body().Velocity() - kegs[0]->Body().Velocity(), {0, 0.6f * 2, 0}), 1e-3f);
  EXPECT_NEAR(bundle.BundleAverageVelocity().y, 3, 0.01f);
  Pass(0.5f);
  EXPECT_GT(bundle.TryGetBundleCenterOfMass()->y, 0.8f);

  const float usual = bundle.AnchorBody()->MaxAngularSpeed();
  bundle.SetSustainSpin(Up, 20);
  // The second call finds the limit raised already. It must not take that for the usual one, or
  // stopping the spin would leave the limit at 50.
  bundle.SetSustainSpin(Up, 10);
  EXPECT_EQ(bundle.AnchorBody()->MaxAngularSpeed(), 50);
  bundle.SetSustainSpin(Up, 0);
  EXPECT_EQ(bundle.AnchorBody()->MaxAngularSpeed(), usual);

  // Starting the carry twice gives the same body. Moving it by 100 steps of 0.02 m takes the
  // members 2 m along.
  Rigidbody* carried = bundle.BeginRigidCarry();
  EXPECT_EQ(bundle.BeginRigidCarry(), carried);
  for (int i = 0; i < 100; ++i) {
    carried->MoveTo(carried->Position() + Vec3(0.02f, 0, 0));
    World::Frame(Step);
  }
  EXPECT_GT(kegs[0]->Owner().Position().x, 1.3f);
}

// The kinematic keg can't give way while the bundle is driven at 40 m/s2. The joints must hold the
// other one back: from 0.6 m apart they may not get beyond 1.6 m.
TEST_F(BindClusterTest, KeepsThoseTogetherWhomAStormDragsOffAndWhoIsCaughtOnSomething) {
  AddKeg({-0.3f, 0, 0});
  AddKeg({0.3f, 0, 0});
  BolaShotContext shot = Shot(3);
  BindCluster& bundle = Bind(shot);
  kegs[0]->Body().SetKinematic(true);
  for (int i = 0; i < 75; ++i) {
    bundle.ApplyBundleRigidStep(Right * (40 * Step), Zero);
    World::Frame(Step);
  }
  EXPECT_LT(Distance(kegs[0]->Owner().Position(), kegs[1]->Owner().Position()), 1.6f);
}

// A usual pillar ends at 2.5 m, below the keg's feet at 3 m, hence the height of 5. Half wound,
// the rope already catches the keg about 0.7 m down, and the finished bind must not drop it much
// farther.
TEST_F(BindClusterTest, WhoIsDrawnOffALedgeHangsInTheRopeThatWindsRoundAPillar) {
  Keg& keg = AddKeg({0.4f, 3, 0});
  Pillar& pillar = AddPost<Pillar>({});
  pillar.height = 5;
  BolaShotContext shot = Shot(3, {&pillar});
  shot.TryProvideWrapSurface(0, {Up, {0.4f, 4, -0.25f}, 3, false, 0});
  shot.NotifyProgress(0.5f);
  keg.Body().SetUseGravity(true);
  Pass(1);
  EXPECT_NEAR(keg.Owner().Position().y, 2.3f, 0.3f);
  shot.NotifyProgress(1);
  shot.NotifyBoundBeforeFanout({0, 0, 12}, false);
  Pass(1);
  EXPECT_GT(keg.Owner().Position().y, 1.6f);
}

// Gravity pulls on the falling keg alone, and no bundle is bound yet. The other one sinking from 3
// m to below 2.8 m shows that the weight reaches it through the half-wound rope.
TEST_F(BindClusterTest, WhoFallsWhileTheRopeWindsHangsOnTheOthers) {
  AddKeg({-0.3f, 3, 0});
  Keg& falling = AddKeg({0.3f, 3, 0}, 20);
  BolaShotContext shot = Shot(3);
  shot.TryProvideWrapSurface(0, {Up, {-0.3f, 4, -0.25f}, 3, false, 0});
  shot.NotifyProgress(0.5f);
  falling.Body().SetUseGravity(true);
  Pass(0.8f);
  EXPECT_LT(kegs[0]->Owner().Position().y - falling.Owner().Position().y, 0.8f);
  EXPECT_LT(kegs[0]->Owner().Position().y, 2.8f) << "his weight is on them";
}

// Left to themselves they would each turn 1.8 rad in 0.6 s, in opposite directions, and end about
// 154 degrees apart. The half-wound rope has to keep them within 60.
TEST_F(BindClusterTest, ThoseRoundWhomTheRopeWindsToppleTheSameWay) {
  AddKeg({-0.3f, 3, 0}, 70).Body().AddTorque(Forward * 3.0f, Push::VelocityChange);
  AddKeg({0.3f, 3, 0}).Body().AddTorque(Forward * -3.0f, Push::VelocityChange);
  BolaShotContext shot = Shot(3);
  shot.TryProvideWrapSurface(0, {Up, {-0.3f, 4, -0.25f}, 3, false, 0});
  shot.NotifyProgress(0.5f);
  Pass(0.6f);
  EXPECT_LT(Angle(kegs[0]->Owner().Up(), kegs[1]->Owner().Up()), 60);
}

// The lean target gives the direction, from the kegs toward z = -4, and the lean speed of 2 gives
// the size, hence -2 m/s along z.
TEST_F(BindClusterTest, HopsToWhereTheLevelHasRoom) {
  config->clusterMembersOnlyRollEnabled = true;
  SceneObject& level = *new SceneObject("Level");
  level.Add<Level>();
  LevelFx::SetLevelRoot(&level);
  SceneObject& foreground = *new SceneObject("Foreground", &level);
  foreground.SetPosition({0, 0, -4});
  auto& boost = level.Add<LevelBindPopBoost>();
  boost.leanTarget = &foreground;
  boost.clusterLeanSpeed = 2;
  for (const float x : {-0.3f, 0.3f}) AddKeg({x, 0, 0}).Owner().SetParent(&level);
  BolaShotContext shot = Shot(3);
  BindCluster& bundle = Bind(shot);
  Pass(0.1f);
  EXPECT_NEAR(bundle.BundleAverageVelocity().z, -2, 0.5f);
}

// The registry forgets a released member at once, but its joint goes with the next frame. The same
// holds for the bundle itself, so the Ref turns empty a frame after the last members are let go.
TEST_F(BindClusterTest, MembersLeaveItAndTheLastOneEndsIt) {
  for (const float x : {-0.3f, 0.0f, 0.3f}) AddKeg({x, 0, 0});
  BolaShotContext shot = Shot(3);
  const Ref<BindCluster> bundle = &Bind(shot);
  ASSERT_EQ(BindClusterRegistry::TryGetBoundCluster(kegs[1]), bundle.get());
  bundle->ReleaseMember(*kegs[1]);
  EXPECT_FALSE(BindClusterRegistry::TryGetBoundCluster(kegs[1]));
  World::Frame(Step);
  EXPECT_FALSE(kegs[1]->Owner().Get<ConfigurableJoint>());
  EXPECT_TRUE(kegs[2]->Owner().Get<ConfigurableJoint>());

  EXPECT_EQ(bundle->ReleaseAllMembers().size(), 2u);
  World::Frame(Step);
  EXPECT_FALSE(bundle);
  for (Keg* keg : kegs)
    EXPECT_FALSE(BindClusterRegistry::TryGetBoundCluster(keg) || BindClusterRegistry::IsClaimed(keg));
}

// Without a pillar the next rope undoes the old bundle as soon as it asks for a surface. At a
// pillar the old one holds until the next bind replaces it. Either way each keg is left with one
// joint, not one from each bundle.
TEST_F(BindClusterTest, AtTheSamePillarTheOldKnotHoldsUntilTheNextOneIsTied) {
  AddKeg({-0.3f, 0, 0});
  AddKeg({0.3f, 0, 0});
  Pillar& pillar = AddPost<Pillar>({0, 0, 0.4f});
  for (const bool atPillar : {false, true}) {
    SCOPED_TRACE(atPillar);
    const std::vector<Ref<IBindable>> more(atPillar ? 1 : 0, &pillar);
    BolaShotContext shot = Shot(3, more), next = Shot(3, more);
    const BindCluster* earlier = &Bind(shot);
    next.TryProvideWrapSurface(0, {Up, kegs[0]->Owner().Position() + Vec3(0, 0.9f, -0.25f), 3, false, 0});
    EXPECT_EQ(BindClusterRegistry::TryGetBoundCluster(kegs[0]), atPillar ? earlier : nullptr);
    const BindCluster* latest = &Bind(next);
    EXPECT_EQ(BindClusterRegistry::TryGetBoundCluster(kegs[0]), latest);
    World::Frame(Step);
    EXPECT_EQ(kegs[0]->Owner().GetAll<ConfigurableJoint>().size(), 1u);
    if (atPillar) {
      EXPECT_EQ(shot.ResolveMembers(0).size(), 2u) << "the older rope goes with them, too";
    }
    // Both rounds use the same kegs, so the second must not start with the first one's bundle.
    BindClusterRegistry::TryGetBoundCluster(kegs[0])->ReleaseAllMembers();
  }
}

// Nobody releases the members here: they are destroyed while bound, and the bundle has to notice
// that by itself.
TEST_F(BindClusterTest, GoesWithItsLastMember) {
  AddKeg({-0.3f, 0, 0});
  AddKeg({0.3f, 0, 0});
  BolaShotContext shot = Shot(3);
  const Ref<BindCluster> bundle = &Bind(shot);
  for (Keg* keg : kegs) DestroyNow(&keg->Owner());
  Pass(0.04f);
  EXPECT_FALSE(bundle);
}

// ---- Rules by themselves ------------------------------------------------------------------------------------

TEST_F(BindClusterTest, Rules) {
  // With 2 as the second argument the goal is the given radius, with 1 it is infinite, so nothing
  // lies outside it.
  EXPECT_NEAR(BindCluster::BoundConvergeGoalRadius(0.11f, 2, 0), 0.11f, 1e-6f);
  EXPECT_EQ(BindCluster::BoundConvergeGoalRadius(0.11f, 1, 0), Infinity);
  // A point 1 m from the axis is drawn in to 0.2 m at its own height, while one at 0.1 m, inside
  // the goal, stays where it is.
  EXPECT_LT(Distance(BindCluster::BoundConvergeTarget({1, 0.5f, 0}, Up, 0.2f), {0.2f, 0.5f, 0}), 1e-6f);
  EXPECT_EQ(BindCluster::BoundConvergeTarget({0.1f, 0.5f, 0}, Up, 0.2f), Vec3(0.1f, 0.5f, 0));

  const Sim::ClusterWrapFrame frame({}, Up, 2, Right,
                                    std::make_shared<const std::vector<float>>(std::vector<float>{0.4f, 0.6f}));
  EXPECT_FALSE(BindCluster::IsLegBand(frame, std::vector<Vec3>{{0, 0.54f, 0}}, 0.05f));
  EXPECT_TRUE(BindCluster::IsLegBand(frame, std::vector<Vec3>{{0, 0.56f, 0}}, 0.05f));

  // The caller keeps the count. Five calm steps in a row are needed: the 1.0 after the first four
  // sets the count back, the next four aren't enough, and the fifth settles it.
  int calm = 0;
  bool settled = false;
  for (const float speed : {0.1f, 0.1f, 0.1f, 0.1f, 1.0f, 0.1f, 0.1f, 0.1f, 0.1f})
    settled = BindCluster::StepSettleDetector(speed, 0.3f, 5, calm);
  EXPECT_FALSE(settled);
  EXPECT_TRUE(BindCluster::StepSettleDetector(0.1f, 0.3f, 5, calm));
}

// Plain binds get the usual 2 and 150, or the override of 3. Arm a doubles the spin, adds a push
// and lifts more the more members there are: 1.3 times at 4, 1.45 times at 9. An element turns all
// of it off, even with both arms set.
TEST_F(BindClusterTest, PunchedBindsHopHigher) {
  const ClusterPunchTuning tuning;
  using Punch = ClusterPunchFeature;
  struct Case {
    Punch::Arms arms;
    float upOverride;
    int members;
    bool element;
    float up, spin, push;
  };
  for (const Case& c :
       {Case{{}, 0, 3, false, 2, 150, 0}, Case{{}, 3, 3, false, 3, 150, 0},
        Case{{.a = true}, 0, 4, false, 3.8f * 1.3f, 300, 1.25f},
        Case{{.a = true}, 0, 9, false, 3.8f * 1.45f, 300, 1.25f}, Case{{.b = true}, 0, 4, false, 3.2f, 150, 0},
        Case{{.a = true, .b = true}, 0, 3, true, 2, 150, 0}}) {
    const Punch::RollLaunch launch =
        Punch::ResolveRollLaunch(c.arms, &tuning, c.upOverride, 2, 150, c.members, c.element);
    EXPECT_NEAR(launch.upSpeed, c.up, 1e-4f);
    EXPECT_EQ(launch.spinDeg, c.spin);
    EXPECT_EQ(launch.pushSpeed, c.push);
    EXPECT_EQ(launch.supportHoldSeconds > 0, c.arms.Any() && !c.element);
  }
  // With -Infinity there has been no stop before. One at 9.5 was 0.5 s ago, within the 0.9 s
  // pause, so no second one follows.
  EXPECT_TRUE(Punch::ShouldStop(0.08f, 10, -Infinity, 0.9f, 1));
  EXPECT_FALSE(Punch::ShouldStop(0.08f, 10, 9.5f, 0.9f, 1));   // one is enough for both
  EXPECT_FALSE(Punch::ShouldStop(0.08f, 10, 5, 0.9f, 0.35f));  // time is slow already
  EXPECT_FLOAT_EQ(Punch::ShakeStrength(4, tuning), 1.9f);
  EXPECT_FLOAT_EQ(Punch::ShakeStrength(6, tuning), 2.2f);
  EXPECT_LT(Distance(Cross(Punch::PushSpinAxis(Forward, 0), Up), Forward), 1e-6f);  // the top goes first
}

}  // namespace
}  // namespace Doduva::Bola
