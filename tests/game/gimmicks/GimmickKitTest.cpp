/*
 * Puts one ragdoll into a level and tries on it what vehicles, water and other gimmicks do to
 * people: launching, knocking over, posing, and finding whose body was hit. The tests act through
 * static helpers, let simulated time pass where bodies have to move, and then read velocities,
 * heights and flags. The geometry tests at the end need no person and mostly check plain vectors,
 * above all the cases without a usable direction.
 */
#include "game/elements/BolaElementDefinition.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/water/FreezableWater.h"
#include "game/gimmicks/water/PlungeSplash.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/face/Face.h"
#include "game/people/face/FaceExpression.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Kit = GimmickVehicleKit;
using Bola::PartId;
using Bola::RagdollBindable;

struct GimmickKitTest : Bola::BindStage {
  GimmickKitTest() {
    Log::SetQuiet(true);
    level->Add<Level>();
    counts = &level->Add<Bola::BolaGameController>();
    person = &AddTarget();
    person->Owner().SetParent(level);
    Pass(0.1f);
  }

  Vec3 MeanVelocity() const {
    Vec3 sum{};
    // The division below takes the ragdoll to have 13 parts; with another number this is no mean
    // any more.
    for (const auto& part : person->controller->Parts()) sum += part.body->Velocity();
    return sum / 13.0f;
  }
  SceneObject* level = new SceneObject("Level");
  Bola::BolaGameController* counts;
  RagdollBindable* person;
};

TEST_F(GimmickKitTest, WhoFallsIntoWaterSplashesOnce) {
  auto& water = (new SceneObject("Sea", level))->Add<WaterBody>();
  // The box reaches from 1.5 - 2 = -0.5 to 3.5, so its top is the water surface and the person
  // stands inside.
  water.boxSize = {20, 4, 20};
  water.boxCenter = {0, 1.5f, 0};
  water.waterSurfaceY = 3.5f;
  water.splashFxPrefab = new SceneObject("Drops");
  // Outlasts the test, so each splash made can still be counted at the end.
  water.splashLifetime = 60;
  water.Owner().Add<PlungeSplash>();
  const auto splashes = [&] {
    return std::ranges::count(World::Roots(), "Drops(Clone)", [](const SceneObject* root) { return root->Name(); });
  };
  Pass(0.2f);
  EXPECT_EQ(splashes(), 0) << "who stands in it from the first";
  // Thrown clear of the water: leaving it makes no splash, falling back in makes one.
  GimmickRagdoll::Launch(person, {0, 10, 0}, 0);
  Pass(0.5f);
  EXPECT_GT(GimmickRagdoll::BodyPoint(person).y, 3.6f);
  EXPECT_EQ(splashes(), 0);
  Pass(2);
  EXPECT_EQ(splashes(), 1);

  auto& ice = water.Owner().Add<FreezableWater>();
  // Stays frozen for the whole second fall; the count of 1 below is the splash from before.
  ice.frozenSeconds = 60;
  auto element = std::make_shared<Bola::BolaElementDefinition>();
  element->kind = Bola::BolaElementKind::Ice;
  ice.OnElementReached({0, 3.5f, 0}, element);
  ASSERT_TRUE(ice.IsFrozen());
  GimmickRagdoll::Launch(person, {0, 10, 0}, 0);
  Pass(0.5f);
  EXPECT_GT(GimmickRagdoll::BodyPoint(person).y, 3.6f);
  Pass(2);
  EXPECT_EQ(splashes(), 1) << "on ice";
}

TEST_F(GimmickKitTest, KnocksSomebodyOutOfPlay) {
  const Face& face = *Instantiate(*Assets::Template("People/Face"), &person->Owner()).Get<Face>();
  person->Owner().Add<RagdollFaceExpression>();
  EXPECT_TRUE(Kit::KnockOutStanding(person, {0, 2, 4}, 3, nullptr, 1, counts, "cart"));
  EXPECT_EQ(face.CurrentExpression().type, ExpressionType::Terrified);
  EXPECT_TRUE(counts->IsForfeited(person));
  EXPECT_EQ(counts->ForfeitReasonList(), std::vector<std::string>{"cart"});
  EXPECT_TRUE(person->StandingSupportSuppressed());
  // Heels over head: the head flies faster than the feet.
  EXPECT_GT(Kit::HeadOf(person)->Velocity().z, Kit::PartBodyOf(person, PartId::LeftFoot)->Velocity().z + 2);
  Pass(2);
  EXPECT_LT(HeightOf(*person, PartId::Head), 0.5f);

  // Whoever is bound can't be knocked out as if standing; ToppleBound is there for them and
  // refuses those who aren't bound.
  person->MarkBoundExternally();
  EXPECT_FALSE(Kit::KnockOutStanding(person, {0, 2, 4}, 3, nullptr, 1, counts, "car"));
  EXPECT_FALSE(Kit::ToppleStanding(nullptr, {}));
  // A person without a ragdoll is refused like a null one, and not launched halfway.
  EXPECT_FALSE(Kit::ToppleStanding(&(new SceneObject("Nobody"))->Add<RagdollBindable>(), {}));
}

TEST_F(GimmickKitTest, KnocksTheBoundAwayWithTheirRope) {
  EXPECT_FALSE(Kit::ToppleBound(person, {0, 3, 0}));
  person->MarkBoundExternally();
  EXPECT_TRUE(Kit::ToppleBound(person, {0, 3, 0}));
  // The mean over the parts, as single ones may be faster or slower than the 3 given.
  EXPECT_NEAR(MeanVelocity().y, 3, 0.2f);
}

TEST_F(GimmickKitTest, LaunchedPeoplePitchOverAlongTheirWay) {
  const auto spin = [&](Vec3 velocity, float tumble) {
    // Takes away the spin of the launch before, so that the Zero checks below see this launch
    // alone.
    for (const auto& part : person->controller->Parts()) part.body->SetAngularVelocity({});
    EXPECT_TRUE(GimmickRagdoll::Launch(person, velocity, tumble));
    return GimmickRagdoll::HipsOf(person)->AngularVelocity();
  };
  // 180 degrees a second is Pi radians, about the x axis for a flight along z: head first along
  // the way. Straight up there is no way along the ground, hence no axis and no spin.
  EXPECT_LT(Distance(spin({0, 5, 3}, 180), {Pi, 0, 0}), 0.01f);
  EXPECT_EQ(spin({0, 5, 0}, 180), Zero);
  EXPECT_EQ(spin({0, 5, 3}, 0), Zero);
  EXPECT_FALSE(GimmickRagdoll::Launch(nullptr, {}, 0));
}

TEST_F(GimmickKitTest, RidersKeepAPoseAndNoFeelings) {
  const auto& feelings = person->Owner().Add<Emotion::EnemyEmotionController>();
  EXPECT_FALSE(GimmickRagdoll::ApplyPose(person, 0)) << "who can't walk knows no poses";
  auto& walker = person->Owner().Add<ActiveRagdoll::RagdollWalker>();
  walker.locomotionSet = Assets::Load<ActiveRagdoll::RagdollLocomotionSet>("People/Locomotion/Normal");
  // Poses go from 0 to PoseCount() - 1. One step outside on either side is refused and must not
  // hold the feelings.
  for (const int none : {-1, walker.PoseCount()}) EXPECT_FALSE(GimmickRagdoll::ApplyPose(person, none));
  EXPECT_FALSE(feelings.GimmickPoseHold());
  EXPECT_TRUE(GimmickRagdoll::ApplyPose(person, 2));
  EXPECT_TRUE(feelings.GimmickPoseHold());
  EXPECT_TRUE(walker.EmotionAlertStance());
  // Has to undo both sides of ApplyPose, the hold on the feelings and the stance of the walker.
  GimmickRagdoll::ClearPose(person);
  EXPECT_FALSE(walker.EmotionAlertStance());
  EXPECT_FALSE(feelings.GimmickPoseHold());
}

TEST_F(GimmickKitTest, FindsWhoseBodyItIs) {
  Rigidbody* head = Kit::HeadOf(person);
  EXPECT_EQ(Kit::EnemyOf(head->Owner().Get<Collider>()), person);
  auto& loose = *new SceneObject("Helmet");
  EXPECT_EQ(Kit::EnemyOf(&loose.Add<SphereCollider>()), nullptr);
  EXPECT_EQ(GimmickRagdoll::OwnerOf(nullptr), nullptr);
  EXPECT_EQ(GimmickRagdoll::BodyPoint(person), Kit::HipsOf(person)->Position());
  EXPECT_EQ(GimmickRagdoll::BodyPoint(nullptr), Zero);
}

TEST_F(GimmickKitTest, EffectsInTheirSizeForTheirTime) {
  // Held by Ref, which turns false once its object is destroyed; that is how the end of an effect
  // is seen below.
  const Ref<SceneObject> puff =
      Assets::TemplateFromText(R"({ "name": "Puff", "scale": 2, "rotation": [0, 90, 0], "Light": {} })", "Puff");
  const Ref<SceneObject> brief = Kit::SpawnFx(puff.get(), {1, 0, 0}, 3, 0.5f),
                         lasting = Kit::SpawnFx(puff.get(), {}, 0, 0);
  // The given size multiplies the template's own: 2 * 3 = 6. A size of 0 is raised to 0.01, which
  // gives 0.02.
  EXPECT_EQ(brief->LocalScale(), Vec3(6));
  EXPECT_LT(Distance(brief->Forward(), Right), 1e-4f);
  EXPECT_NEAR(lasting->LocalScale().x, 0.02f, 1e-5f);
  EXPECT_EQ(lasting->Get<Light>()->intensity, 0);  // too small to shine
  // Past the 0.5 s of the first; a lifetime of 0 sets no end for the second.
  Pass(0.6f);
  EXPECT_FALSE(brief);
  EXPECT_TRUE(lasting);
}

TEST(GimmickGeometryTest, OnTheGround) {
  EXPECT_FLOAT_EQ(Kit::HorizontalDistance({0, 9, 0}, {3, 0, 4}), 5);
  EXPECT_FLOAT_EQ(Kit::HorizontalDistanceToSegment({1, 5, 1}, {-3, 0, 0}, {3, 2, 0}), 1);
  // Seen from above this segment is a single point, so there is no length to divide by: the
  // distance is that to the point, 5.
  EXPECT_FLOAT_EQ(Kit::HorizontalDistanceToSegment({3, 0, 4}, {0, 0, 0}, {0, 7, 0}), 5);
  EXPECT_EQ(Kit::SideOf({}, Forward, {1, 0, 5}), 1);
  EXPECT_EQ(Kit::SideOf({}, Forward, {-0.1f, 0, -5}), -1);
  EXPECT_EQ(Kit::SideTowardCenterX({2, 0, 0}, Forward, 0), -1);
  // Speeds are sideways, forward, up. Only the sign of the side counts, and 0 goes to the right.
  // Without a level direction Forward is used, and a negative upward speed becomes 0.
  EXPECT_EQ(Kit::SideLaunchVelocity(Forward, 0, 2, 3, 4), Vec3(2, 4, 3));
  EXPECT_EQ(Kit::SideLaunchVelocity(Up, -0.5f, 2, 3, -4), Vec3(-2, 0, 3));
  // Yaw runs from 0 to 360, so left is 270 and not -90.
  EXPECT_FLOAT_EQ(Kit::YawToward({}, {-1, 4, 0}), 270);
  EXPECT_EQ(Kit::YawToward({}, Up), 0);
  EXPECT_EQ(Kit::RunOverSpinAxis({0, -5, 0}), Right);
  // Away from the vehicle, measured on the ground: (2, 0, 0) becomes 4 along x. Straight above it
  // there is no such direction, so the vehicle's own is taken, brought to length 1 first.
  EXPECT_EQ(Kit::RunOverVelocity({1, 0, 1}, {3, 1, 1}, Forward, 4, 2), Vec3(4, 2, 0));
  EXPECT_EQ(Kit::RunOverVelocity({1, 0, 1}, {1, 1, 1}, {0, 0, -2}, 4, -1), Vec3(0, 0, -4));
  EXPECT_FALSE(Kit::IsTilted({}, Up, 0.5f));
  EXPECT_TRUE(Kit::IsTilted({}, Right, 0.5f));
  EXPECT_FALSE(Kit::IsTilted({}, {}, 0.5f));
  // Here height does count: the nearest point is the end at z = 1, so it is the root of 2 * 2 + 4
  // * 4.
  EXPECT_FLOAT_EQ(GimmickRagdoll::DistanceToSegment({0, 2, 5}, {0, 0, 0}, {0, 0, 1}), std::sqrt(20.0f));
  EXPECT_NEAR(GimmickRagdoll::DistanceSegmentToSegment({-1, 0, 0}, {1, 0, 0}, {0, -1, 0.5f}, {0, 1, 0.5f}), 0.5f,
              1e-5f);
}

TEST(GimmickGeometryTest, EveryShotCountsOnce) {
  int handled = 0;
  std::vector<bool> claims;
  // handled keeps the last shot claimed, so the second 5 is refused and 6 is new. 0 means no shot
  // and can't be claimed.
  for (const int shot : {0, 5, 5, 6, 0}) claims.push_back(Kit::TryClaimShot(handled, shot));
  EXPECT_EQ(claims, (std::vector<bool>{false, true, false, true, false}));
}

TEST(GimmickGeometryTest, WheelsTurnWithTheWay) {
  World::Reset();
  const Ref<SceneObject> wheel = new SceneObject("Wheel");
  const std::vector<Ref<SceneObject>> wheels{nullptr, wheel};
  Kit::SpinWheels(wheels, Right, 1, 0.5f);
  // A way of 1 on a radius of 0.5 is 2 radians. The way back cancels it, a radius of 0 turns
  // nothing, and the null wheel is skipped.
  EXPECT_LT(Angle(wheel->LocalRotation(), AngleAxis(2 * RadToDeg, Right)), 0.1f);
  Kit::SpinWheels(wheels, Right, -1, 0.5f);
  Kit::SpinWheels(wheels, Right, 1, 0);
  EXPECT_LT(Angle(wheel->LocalRotation(), Quat()), 0.1f);
  World::Reset();
}

}  // namespace
}  // namespace Doduva
