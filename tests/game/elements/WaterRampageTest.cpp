// Water jets that rampage: thin streams, puddles, and people who faint.
#include "engine/core/Assets.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ground/SlipperyPatch.h"
#include "game/elements/water/puddles/PuddleTripSpin.h"
#include "game/elements/water/rampage/WaterRampage.h"
#include "game/elements/water/rampage/WaterRampageArmA.h"
#include "game/elements/water/rampage/WaterRampageArmAProfile.h"
#include "game/elements/water/rampage/WaterRampageArmB.h"
#include "game/elements/water/rampage/WaterRampageArmBProfile.h"
#include "game/elements/water/rampage/WaterRampageFaint.h"
#include "game/elements/water/rampage/WaterRampageFeature.h"
#include "game/elements/water/rampage/WaterRampageProfile.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/BolaConfig.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

// Drives water jets by hand against people on a bare level and checks who faints, where puddles
// form and how two kinds of spin behave. A test takes a jet from the bearer with Jet, points it
// with Aim, and then calls Strike, Weight or TryPlacePuddle, which work on the stream as last
// aimed. Members are built in the order they are declared, and AddToLevel needs stage, so stage
// has to stay above bearer and person.
struct Rampage : BindStage {
  std::shared_ptr<BolaElementDefinition> water = Assets::Load<BolaElementDefinition>("Elements/Water");
  SceneObject& stage = *new SceneObject("Level");
  Level& level = stage.Add<Level>();
  RagdollBindable &bearer = AddToLevel({0, 0, -9}), &person = AddToLevel({0, 0, 2});
  BolaGameController& controller = stage.Add<BolaGameController>();

  Rampage() {
    level.levelFeatureKeys = {"WaterRampageA"};
    Pass(0.1f);
  }
  RagdollBindable& AddToLevel(Vec3 position) {
    RagdollBindable& added = AddTarget(position);
    added.Owner().SetParent(&stage);
    added.Owner().Add<ActiveRagdoll::RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
    return added;
  }
  std::unique_ptr<WaterRampage> Jet() { return WaterRampage::TryBegin(water, bearer, 1); }
  static constexpr Vec3 Mouth{0, 1.4f, 0};
};

TEST_F(Rampage, WhoStaysInTheStreamFaintsAndIsOutOfPlay) {
  for (const float weight : {1.0f, 0.5f}) {
    // The two victims stand at x = 20 and x = 10, so the one who has fainted is not in the place
    // of the next.
    RagdollBindable& victim = AddToLevel({weight * 20, 0, 0});
    Pass(0.1f);
    const auto jet = Jet();
    ASSERT_TRUE(jet);
    jet->Aim(Mouth, Forward, 4);
    float seconds = 0;
    // Exposure is fed in through Strike alone, with no frames between. Weight scales how fast it
    // builds up: 1 faints after about 0.25 s, 0.5 after about 0.5 s. The limit of 2 s ends the
    // loop if nobody faints.
    for (; seconds < 2 && !WaterRampageFaint::IsFainted(victim); seconds += Step) jet->Strike(victim, weight, Step);
    EXPECT_NEAR(seconds, 0.25f / weight, 0.03f);
    EXPECT_FALSE(victim.IsBound());
  }
  Bind(person, 0.3f, 1.2f);
  const auto jet = Jet();
  for (int i = 0; i < 50; ++i) jet->Strike(person, 1, Step);
  EXPECT_FALSE(WaterRampageFaint::IsFainted(person)) << "who is bound counts already";
}

TEST_F(Rampage, CountsWithItsReason) {
  EXPECT_TRUE(WaterRampageFaint::Faint(person, "x"));
  EXPECT_FALSE(WaterRampageFaint::Faint(person, "x"));
  EXPECT_TRUE(controller.IsForfeited(&person));
  // The recorded reason is "water", not the "x" passed to Faint, and the refused second call has
  // added nothing to the list.
  EXPECT_EQ(controller.ForfeitReasonList(), std::vector<std::string>{"water"});
}

TEST_F(Rampage, StreamsEndAtWalls) {
  auto jet = Jet();
  const Vec3 body = person.ClusterCenterOfMass();
  jet->Aim(Mouth, Forward, 4);
  EXPECT_GT(jet->Weight(body, 0.5f), 0.3f);
  auto& wall = *new SceneObject("Wall");
  // The wall lies between the mouth at z = 0 and the person at z = 2, and reaches high enough to
  // cover the stream at 1.4.
  wall.SetPosition({0, 1, 1.2f});
  wall.Add<BoxCollider>().SetSize({2, 2, 0.1f});
  Pass(Step);
  // The jet is aimed again once the wall has had a step in the world, so the weight is that of the
  // newly aimed stream.
  jet->Aim(Mouth, Forward, 4);
  EXPECT_EQ(jet->Weight(body, 0.5f), 0);
  jet->TryPlacePuddle();
  EXPECT_EQ(ElementGroundField::LiveCount(), 0);
}

TEST_F(Rampage, LeavesAFewPuddlesSideBySide) {
  const auto jet = Jet();
  // 72 directions, 5 degrees apart, are offered, yet three puddles remain.
  for (float yaw = 0; yaw < 360; yaw += 5) {
    jet->Aim(Mouth, AngleAxis(yaw, Up) * Forward, 4);
    jet->TryPlacePuddle();
  }
  std::vector<SlipperyPatch*> puddles;
  FindAll(puddles);
  ASSERT_EQ(puddles.size(), 3u);
  // The remainder closes the ring: 0-1, 1-2 and 2-0 are all the pairs that three puddles have.
  for (std::size_t i = 0; i < 3; ++i)
    EXPECT_GT(Distance(puddles[i]->Owner().Position(), puddles[(i + 1) % 3]->Owner().Position()), 2.2f);
}

TEST_F(Rampage, WhoSlipsOnAPuddleIsTwirledAndFaints) {
  for (const bool isB : {false, true}) {
    level.levelFeatureKeys = {isB ? "WaterRampageB" : "WaterRampageA"};
    RagdollBindable &slips = AddToLevel({isB ? 5.0f : -5.0f, 0, 5}), &rescued = AddToLevel({isB ? 5.0f : -5.0f, 0, 9});
    Pass(0.1f);
    Rigidbody& hips = *slips.ClusterAnchorBody();
    // A known limit to compare with later: it has to rise above 15 for the twirl and be 7 again at
    // the end.
    hips.SetMaxAngularSpeed(7);
    for (RagdollBindable* one : {&slips, &rescued}) {
      ASSERT_TRUE(RagdollSlipReaction::Trip(one, 2, 3, -7));
      EXPECT_TRUE(WaterRampageFeature::HandlePuddleTrip(*one, *water, -7, bearer));
      // A second call for the same person is refused, even with another number.
      EXPECT_FALSE(WaterRampageFeature::HandlePuddleTrip(*one, *water, -8, bearer));
    }
    Pass(0.1f);
    const Vec3 spin = slips.AverageAngularVelocity();
    // B twirls about the upright axis, so y is measured; A tumbles about a level one, so the flat
    // part counts.
    EXPECT_GT(isB ? std::abs(spin.y) : Length(Flat(spin)), isB ? 8 : 4);
    EXPECT_GT(hips.MaxAngularSpeed(), 15);
    // Being bound before the 3.1 s are over is what spares this person the faint.
    EndBind(rescued, 0.3f);
    Pass(3.1f);
    EXPECT_TRUE(WaterRampageFaint::IsFainted(slips));
    EXPECT_FALSE(WaterRampageFaint::IsFainted(rescued));
    EXPECT_EQ(hips.MaxAngularSpeed(), 7);
    EXPECT_FALSE(slips.Owner().Get<PuddleTripSpin>());
  }
}

TEST(WaterRampageArms, PulsesAndBeatsAlternate) {
  const WaterRampageArmAProfile a;
  const WaterRampageArmBProfile b;
  RandomStream dice(3);
  WaterRampageArmA::PulseTrain pulses;
  pulses.Advance(0, a, dice);
  EXPECT_TRUE(pulses.IsStrong());
  pulses.Advance(3, a, dice);
  // The range leaves room for what the dice draw.
  EXPECT_GE(pulses.PulsesEntered(), 7);
  EXPECT_LE(pulses.PulsesEntered(), 18);

  using Beat = WaterRampageArmB::Beat;
  // The values spread from 0 to just below 1, so that different choices come up after two brakes
  // in a row.
  for (const double u : {0.0, 0.3, 0.6, 0.999})
    EXPECT_NE(WaterRampageArmB::PickBeat(u, Beat::Brake, 2), Beat::Brake) << "no beat three times in a row";
  // The second vector already has the full 7 along x, so the first loses its x part of 5 and keeps
  // its height of 1 and its 2 sideways.
  EXPECT_EQ(WaterRampageArmA::CapHorizontal({5, 1, 2}, {7, 0, 0}, 7), Vec3(0, 1, 2));
  EXPECT_LT(WaterRampageArmA::LeashAccel({3, 0, 0}, Zero, {1, 0, 0}, a).x, -60);
  EXPECT_NEAR(WaterRampageArmA::PushAccel(3, 4, a), 26.25f, 1e-3f);
  // 15.7 radians per second are two and a half turns. The sign is dropped, as either direction
  // will do.
  EXPECT_NEAR(std::abs(WaterRampageArmB::TripSpinRadPerSec(0, 0, b)), 15.7f, 0.1f);
}

}  // namespace
}  // namespace Doduva::Bola
