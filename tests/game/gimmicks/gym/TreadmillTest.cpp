// Who runs on a treadmill, and how he leaves it.
#include "game/gimmicks/gym/TreadmillLooseBody.h"
#include "game/gimmicks/gym/TreadmillOverloadDirector.h"
#include "game/gimmicks/gym/TreadmillSyncVerifier.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/things/MascotSuit.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// Puts people on treadmills of their own and checks how they keep pace, when they are thrown off
// and which way they fly. AddRunner builds the person, fetches a treadmill for the same x and
// joins the two. Power then reaches the belt directly, through a load or through a director. The
// runner's launch, his speed at the hips and his gate for the end of the level show the result.
// Two runners need different x, or their treadmills would stand in each other.
struct Treadmills : GimmickStage {
  TreadmillBelt& AddBelt(float x) {
    SceneObject& treadmill = Instantiate(*Assets::Template("Props/Treadmill"), {x, 0, 0}, {}, &level);
    return *treadmill.InChildren<TreadmillBelt>();
  }
  TreadmillRunner& AddRunner(const char* who, float x, float scale = 1) {
    SceneObject& person = *new SceneObject("Place", &level);
    // The person is built below an inactive object, so that walker, runner and verifier wake
    // together at the end, when gait, locomotion set and belt are in place.
    person.SetActive(false);
    SceneObject& body = Instantiate(*Assets::Template(who), {x, 0.2f, 0}, {}, &person);
    body.SetLocalScale(scale);
    auto& walker = body.GetOrAdd<ActiveRagdoll::RagdollWalker>();
    walker.gait = ActiveRagdoll::Gait::Idle;
    walker.locomotionSet = Assets::Load<ActiveRagdoll::RagdollLocomotionSet>("People/Locomotion/Treadmill");
    auto& runner = body.Add<TreadmillRunner>();
    runner.belt = &AddBelt(x);
    body.Add<TreadmillSyncVerifier>();
    person.SetActive(true);
    return runner;
  }
  static Vec3 VelocityOf(const TreadmillRunner& runner) {
    return Part(*runner.Owner().Get<Bola::RagdollBindable>(), Bola::PartId::Hips).body->Velocity();
  }
};

TEST_F(Treadmills, FootAndBeltKeepPace) {
  const std::vector runners{&AddRunner("People/Jogger", 0), &AddRunner("People/Granny", 2),
                            &AddRunner("People/Man", 4, 0.8f)};
  for (const float power : {1.0f, 1.75f}) {
    for (TreadmillRunner* runner : runners) {
      runner->belt->SetPowerScale(power);
      // Begin is called again for the second power, so a verifier must be able to measure more
      // than once.
      runner->Owner().Get<TreadmillSyncVerifier>()->Begin(1.5f);
    }
    // Longer than the 1.5 s given to Begin, so that each verifier can finish.
    Pass(2.2f);
    for (const TreadmillRunner* runner : runners) {
      const auto& verifier = *runner->Owner().Get<TreadmillSyncVerifier>();
      EXPECT_TRUE(verifier.Finished());
      EXPECT_NEAR(verifier.MedianRatio(), 1, 0.1f) << runner->Owner().Name() << " at " << power;
      // The bounds grow with the power: 1.1 to 2.9 at 1 and about 1.9 to 5.1 at 1.75. They are
      // wide, as the three differ in build and size.
      EXPECT_NEAR(runner->belt->CurrentSpeed(), 2 * power, 0.9f * power);
    }
  }
}

TEST_F(Treadmills, ASoakedMascotStaysSlowWhateverTheBeltDoes) {
  TreadmillRunner& runner = AddRunner("People/Mascot", 0);
  Pass(0.1f);
  runner.Owner().Get<Bola::MascotSuit>()->OnElementBindReaction(ElementOf(Kind::Water), Zero);
  // The power comes after the water on purpose: a belt that sets the walker's speed anew must keep
  // the factor of 0.4 that the wet suit brings.
  runner.belt->SetPowerScale(1.75f);
  Pass(1.5f);
  EXPECT_NEAR(runner.Owner().Get<ActiveRagdoll::RagdollWalker>()->SpeedMultiplier(),
              0.4f * runner.belt->EffectiveSpeedMultiplier(), 0.01f);
}

TEST_F(Treadmills, WhoIsBoundLeavesBackwards) {
  TreadmillRunner& runner = AddRunner("People/Man", 0);
  auto& loose = *runner.belt->Owner().InParents<TreadmillLooseBody>();
  loose.runner = &runner;
  Pass(0.1f);
  // The treadmill has no body while someone runs on it; it gets one when he is thrown off, and can
  // then be knocked about.
  EXPECT_FALSE(loose.Owner().Get<Rigidbody>());
  Bind(*runner.Owner().Get<Bola::RagdollBindable>(), 1, 1.4f);
  Pass(0.1f);
  EXPECT_TRUE(runner.HasLaunched());
  // Backwards is towards negative z.
  EXPECT_LT(VelocityOf(runner).z, -8);
  EXPECT_TRUE(loose.Owner().Get<Rigidbody>());
  // He can be launched just once; a second try is refused and says so.
  EXPECT_FALSE(runner.LaunchNow());
}

TEST_F(Treadmills, TooMuchPowerThrowsEverybodyOffAndOut) {
  TreadmillRunner &first = AddRunner("People/Man", 0), &second = AddRunner("People/Man", 2);
  // His gate stays shut while he flies, which holds up the end of the level. The first runner
  // isn't asked to, so his is open at once.
  second.blockLevelCompleteUntilSettled = true;
  auto& director = AddObject("Overload").Add<TreadmillOverloadDirector>();
  director.powerLoad = &director.Owner().Add<TreadmillPowerLoad>();
  director.powerLoad->launchAllStage = 0;
  rules.SetCurrentState(Level::State::Playing);
  Pass(0.1f);
  // The stages come out of order: the 2 after the 3 must not take the power back.
  for (const int stage : {1, 3, 2}) director.OnPower(stage);
  EXPECT_EQ(director.Stage(), 3);
  EXPECT_FLOAT_EQ(first.belt->PowerScale(), 1.75f);
  // The throw comes between 0.3 and 0.4 s after the last stage, not at once.
  Pass(0.3f);
  EXPECT_FALSE(first.HasLaunched());
  Pass(0.1f);
  EXPECT_TRUE(first.HasLaunched() && second.HasLaunched());
  EXPECT_LT(VelocityOf(first).z, -15) << "1.75 times as fast as without power";
  EXPECT_TRUE(first.IsGateOpen());
  EXPECT_FALSE(second.IsGateOpen()) << "still flies";
  Pass(1.7f);
  EXPECT_TRUE(second.IsGateOpen());
  EXPECT_TRUE(rules.IsPlaying());
  // Both gates are open by now, yet the level was still being played; after this time the director
  // ends it.
  Pass(director.forceCompleteAfter);
  EXPECT_FALSE(rules.IsPlaying());
}

TEST_F(Treadmills, WithoutADirectorTheLastStageThrowsOffWhoIsMeant) {
  TreadmillRunner &meant = AddRunner("People/Man", 0), &other = AddRunner("People/Man", 2);
  auto& load = AddObject("Load").Add<TreadmillPowerLoad>();
  // The load throws off those in its list, so the other runner stays on although he runs just the
  // same.
  load.runners = {&meant};
  Pass(0.1f);
  load.OnPower(2);
  Pass(0.5f);
  EXPECT_FALSE(meant.HasLaunched());
  load.OnPower(3);
  Pass(0.4f);
  EXPECT_TRUE(meant.HasLaunched());
  EXPECT_FALSE(other.HasLaunched());
}

TEST(TreadmillRunners, FlyToTheCameraOnlyWhenItIsBehindThem) {
  auto& camera = *new SceneObject("Camera");
  camera.SetPosition({3, 2, -3});
  // From the origin to the camera it is 3 to the side and 3 back; with the height left out, that
  // gives 0.707 each way.
  EXPECT_NEAR(TreadmillRunner::LaunchDirection({0, 0, -1}, {}, &camera).x, 0.707f, 0.001f);
  // The camera is behind z 0 and this runner leaves forwards, so he keeps his direction.
  EXPECT_NEAR(TreadmillRunner::LaunchDirection({0, 0, 1}, {}, &camera).z, 1, 0.001f);
  // Straight up has no level part to fly along, and there's no camera either, so he goes
  // backwards.
  EXPECT_NEAR(TreadmillRunner::LaunchDirection(Up, {}, nullptr).z, -1, 0.001f);
  // There is no fixture here that clears the world, so the camera must go by hand.
  DestroyNow(&camera);
}

}  // namespace
}  // namespace Doduva
