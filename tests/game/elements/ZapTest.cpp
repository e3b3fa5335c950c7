// What electricity does to people: they tremble, show their bones, scream, raise their hands, and are shot into the
// air.
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/electric/RagdollElectricSkeleton.h"
#include "game/elements/electric/RagdollZapHandsUp.h"
#include "game/elements/electric/RagdollZapLaunchSequence.h"
#include "game/elements/electric/RagdollZapPose.h"
#include "game/elements/electric/RagdollZapReaction.h"
#include "game/elements/electric/RagdollZapVibration.h"
#include "game/elements/electric/ZapHandsUpMath.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/people/bound/ConvulsionScreamLoop.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/sound/Heard.h"

namespace Doduva::Bola {
namespace {

using ActiveRagdoll::RagdollLocomotionSet;
using ActiveRagdoll::RagdollWalker;

// Puts electricity on people and checks its effects by bone angles, heights and the state of the
// components involved. Some tests play a component directly on a person, others go through
// ElementReactionApplier, as a strike would. The shared definition, electric, is built in code
// with the convulsion switched on, and a test sets further fields before it applies the zap.
// AddStanding gives a person an idle walker and a moment to settle, so a first measurement has a
// steady pose to start from.
struct Zaps : BindStage {
  std::shared_ptr<BolaElementDefinition> electric = std::make_shared<BolaElementDefinition>();
  Zaps() { electric->zap.convulsionEnabled = true; }

  RagdollBindable& AddStanding() {
    RagdollBindable& person = AddTarget();
    auto& walker = person.Owner().Add<RagdollWalker>();
    walker.gait = ActiveRagdoll::Gait::Idle;
    walker.locomotionSet = Assets::Load<RagdollLocomotionSet>("People/Locomotion/Normal");
    Pass(0.1f);
    return person;
  }
  // The turns are listed in the order of the controller's parts. MostTurned compares them index by
  // index, so both lists have to come from the same person.
  static std::vector<Quat> Bones(const RagdollBindable& person) {
    std::vector<Quat> turns;
    for (const RagdollPart& part : person.controller->Parts()) turns.push_back(part.physBone->Rotation());
    return turns;
  }
  // Gives the largest single difference, so one bone out of place is enough to show. The second
  // list has to be at least as long as the first.
  static float MostTurned(const std::vector<Quat>& a, const std::vector<Quat>& b) {
    float most = 0;
    for (std::size_t i = 0; i < a.size(); ++i) most = std::max(most, Angle(a[i], b[i]));
    return most;
  }
};

// ---- Trembling -----------------------------------------------------------------------------------

TEST_F(Zaps, TremblesForTheEyeAlone) {
  RagdollBindable& person = AddStanding();
  person.controller->TargetRoot()->SetActive(false);  // nothing else moves it
  const auto still = Bones(person);
  auto& tremble = person.Owner().Add<RagdollZapVibration>();
  tremble.Play(1, 17, 4, 15, 0.015f);
  float most = 0;
  // Each call measures twice: first with the tremble on the bones, then after Restore, when the
  // resting pose has to be back. An offset that stayed behind would add up from step to step and
  // break the 0.05.
  Pass(0.5f, [&] {
    most = std::max(most, MostTurned(still, Bones(person)));
    tremble.Restore();
    EXPECT_LT(MostTurned(still, Bones(person)), 0.05f);
  });
  // Without this check, a tremble that moved nothing would pass as well.
  EXPECT_GT(most, 3);

  // This frame runs outside the callback, so no Restore follows it and the tremble is still on the
  // bones when the head is turned from outside. Stop may take back its own offset, but not that
  // turn.
  World::Frame(Step);
  SceneObject& head = *Part(person, PartId::Head).physBone;
  const Quat turned = Euler(0, 90, 0);
  head.SetRotation(turned);
  tremble.Stop();
  EXPECT_LT(Angle(head.Rotation(), turned), 5) << "what others have turned meanwhile stays so";
  // The same call as before but for a 0 in place of the 4, and nothing starts.
  tremble.Play(1, 17, 0, 15, 0.015f);
  EXPECT_FALSE(tremble.IsPlaying());
}

TEST(ZapHandsUpMathTest, PalmsTurnToTheViewer) {
  // A left hand that points up with its thumb to the right shows its palm to whoever stands before it.
  EXPECT_NEAR(Distance(ZapHandsUpMath::PalmNormal(-1, Up, Right), Forward), 0, 1e-5f);
  // The viewer at (3, 1, 0) is off to the right of an arm that points up. Height along the arm
  // does not count, so the palm, which faced Forward, has to end up facing Right, a twist of 90
  // degrees.
  const auto twist = ZapHandsUpMath::TryPalmTwistDeg(Quat(), Up, Forward, {3, 1, 0}, 160);
  ASSERT_TRUE(twist);
  EXPECT_NEAR(Distance(AngleAxis(*twist, Up) * Forward, Right), 0, 1e-4f);
  // This viewer is almost straight behind: the full twist would be about 179.8 degrees, and the
  // limit holds it at 160. Only the size is compared.
  EXPECT_NEAR(std::abs(*ZapHandsUpMath::TryPalmTwistDeg(Quat(), Up, Forward, {0.01f, 0, -3}, 160)), 160, 1e-3f);
  EXPECT_FALSE(ZapHandsUpMath::TryPalmTwistDeg(Quat(), Up, Forward, {0.1f, 5, 0}, 160)) << "seen along the arm";
  // Directions vary with the seed, but for side -1 each has to point clearly upwards and to the
  // left.
  for (int seed = 0; seed < 50; ++seed) {
    const Vec3 hand = ZapHandsUpMath::HandDirection(seed, -1);
    EXPECT_TRUE(hand.y > 0.49f && hand.x < 0);
  }
}

// ---- The stun ------------------------------------------------------------------------------------

TEST_F(Zaps, HandsShootUpAndComeDownAgain) {
  RagdollBindable& person = AddStanding();
  // Reads the control point of the left hand, the side that the gesture's height is judged by.
  const auto hand = [&] {
    return person.controller->GetEffector(ActiveRagdoll::RagdollEffectorId::LeftHand)->controlPoint->Position().y;
  };
  const float before = hand();
  auto& hands = person.Owner().Add<RagdollZapHandsUp>();
  ASSERT_TRUE(hands.Play(1, -1));
  Pass(0.6f);
  EXPECT_GT(hand(), HeightOf(person, PartId::Head));
  Pass(1.5f);
  EXPECT_FALSE(hands.IsPlaying());
  // When the gesture ends by itself, the body goes back to being driven by animation.
  EXPECT_TRUE(person.controller->IsAnimDrivenPreBind());
  EXPECT_NEAR(hand(), before, 0.1f);
  hands.Play(1, -2);
  // Binding in the middle of the gesture ends it and refuses a new one. This time the body must
  // not return to animation, since it is bound now.
  Bind(person, 0.7f, 1.1f);
  Pass(0.1f);
  EXPECT_FALSE(hands.IsPlaying() || hands.Play(1, -3));
  EXPECT_FALSE(person.controller->IsAnimDrivenPreBind());
}

TEST(ZapPoses, GoRound) {
  const std::vector<int> list{22, 99, 21};
  // With 28 poses, 99 is out of range and drops out, which leaves 22 and 21. The number 4 falls on
  // the first of these two, and -1 wraps round to the last.
  EXPECT_EQ(RagdollZapPose::ResolvePoseIndex(true, &list, 28, 4), 22);
  EXPECT_EQ(RagdollZapPose::ResolvePoseIndex(true, &list, 28, -1), 21);
  // With 5 poses no entry of the list is valid, so the default is used, just as when the list is
  // switched off in the next line.
  EXPECT_EQ(RagdollZapPose::ResolvePoseIndex(true, &list, 5, 0), RagdollZapPose::ZapPoseIndex);
  EXPECT_EQ(RagdollZapPose::ResolvePoseIndex(false, &list, 28, 0), RagdollZapPose::ZapPoseIndex);
}

TEST_F(Zaps, EachStrikeStunsOnce) {
  RagdollBindable& person = AddStanding();
  const int strike = ElementReactionApplier::ClaimFieldEventId();
  ASSERT_TRUE(ElementReactionApplier::EnsureZap(&person, electric, Zero, false, strike));
  EXPECT_TRUE(person.ZapConvulsionActive());
  EXPECT_FALSE(person.Owner().Get<RagdollZapVibration>()) << "levels without the long stun have a short twitch";
  Pass(1);
  EXPECT_FALSE(person.ZapConvulsionActive());
  // The stun is over by now, so the same strike number is the only thing that keeps it from
  // starting again.
  ElementReactionApplier::EnsureZap(&person, electric, Zero, false, strike);
  EXPECT_FALSE(person.ZapConvulsionActive());
  // A lower number stuns too: what matters is that the strike is a different one, not that it is
  // later.
  ElementReactionApplier::EnsureZap(&person, electric, Zero, false, strike - 1);
  EXPECT_TRUE(person.ZapConvulsionActive());
}

TEST_F(Zaps, ScreamsForAsLongAsItHurts) {
  electric->zap.convulsionScreamSe = MakeClip("Scream");
  ConvulsionScreamLoop loop;
  // The clip is looked up through the resolver on each call, so a change to the definition shows
  // at the next begin.
  const auto begin = [&](float seconds) {
    return loop.Begin(electric, BolaElementDefinition::ResolveConvulsionScream, seconds, 1, 0.5f, 0, 0.1f);
  };
  EXPECT_TRUE(begin(1));
  const float pitch = loop.Pitch();
  EXPECT_TRUE(begin(0.2f));
  // No world frames run here; Tick alone moves the loop on.
  for (int i = 0; i < 100; ++i) loop.Tick(Step);
  EXPECT_EQ(Heard().size(), 2u) << "none begins when it is almost over";
  EXPECT_FALSE(loop.IsPlaying());
  // The pitch belongs to the loop object and outlasts a scream that has ended, so a new one sounds
  // like the same person.
  begin(1);
  EXPECT_EQ(loop.Pitch(), pitch) << "everybody keeps their voice";
  electric->zap.convulsionScreamSe = nullptr;
  // The old scream is stopped first, so the refusal below is about a new one that has no clip.
  loop.Stop();
  EXPECT_FALSE(begin(1));
}

// ---- Bones ---------------------------------------------------------------------------------------

TEST_F(Zaps, BonesShowAndThePresentLooksComeBack) {
  // The real template is used because the test needs both of its renderers, the skin and the
  // skeleton.
  auto& person = Instantiate(*Assets::Template("People/Man"), Zero, Quat());
  Pass(0.1f);
  auto& skeleton = *person.Get<RagdollElectricSkeleton>();
  auto& skin = *person.Descendant("Visual_NormalMan")->Get<SkinnedMeshRenderer>();
  auto& bones = *person.Descendant("Visual_Skeleton")->Get<SkinnedMeshRenderer>();
  skeleton.Play(0.3f);
  EXPECT_TRUE(skin.disguise && bones.IsVisible());
  const auto soaked = std::make_shared<Material>("Lit");
  // The material changes while the skin is disguised, as it would if the person got wet in the
  // middle of a zap. It has to survive the flicker.
  skin.SetMaterial(soaked);
  // Skin and bones take turns: after 0.06 s the skin is back, after 0.12 s the bones show again,
  // both well within the 0.3 s asked for.
  Pass(0.06f);
  EXPECT_FALSE(skin.disguise || bones.IsVisible());
  Pass(0.06f);
  EXPECT_TRUE(skin.disguise && bones.IsVisible());
  // A length of 0 ends it at once, even though the bones are showing at this moment.
  skeleton.Play(0);
  EXPECT_FALSE(skin.disguise || bones.IsVisible() || skeleton.IsPlaying());
  // Had the skeleton put back a material remembered from its start, the soaked one would be lost
  // here.
  EXPECT_EQ(skin.FirstMaterial(), soaked);
}

// ---- The launch ----------------------------------------------------------------------------------

TEST_F(Zaps, WhoeverIsAloneIsShotUpHangsAndDrops) {
  electric->zap.launchSequenceEnabled = true;
  RagdollBindable& person = AddStanding();
  Wind(person, 0.7f, 1.1f);
  // The zap arrives while the person is still being wound, so the launch waits with its gate
  // closed until EndBind.
  ElementReactionApplier::AttachZap(&person, true, 1)->OnElementBindReaction(electric, Zero);
  auto& launch = *person.Owner().Get<RagdollZapLaunchSequence>();
  EXPECT_FALSE(launch.IsGateOpen());
  EndBind(person, 0.7f);
  EXPECT_STREQ(launch.PhaseName(), "Launched");
  const float start = HeightOf(person, PartId::Hips);
  // 0.6 s after the bind ends the rise is over; the next 0.4 s show that the height holds to
  // within 0.01.
  Pass(0.6f);
  EXPECT_STREQ(launch.PhaseName(), "Frozen");
  const float high = HeightOf(person, PartId::Hips);
  EXPECT_GT(high, start + 1);
  Pass(0.4f);
  EXPECT_NEAR(HeightOf(person, PartId::Hips), high, 0.01f);
  EXPECT_FALSE(launch.IsGateOpen());
  // Three seconds after the bind ended the gate is open, and the body has dropped below the height
  // it started from.
  Pass(2);
  EXPECT_TRUE(launch.IsGateOpen());
  EXPECT_STREQ(launch.PhaseName(), "Falling");
  EXPECT_LT(HeightOf(person, PartId::Hips), start);
  Pass(2);
  EXPECT_STREQ(launch.PhaseName(), "Done");
  EXPECT_FALSE(launch.Begin(electric)) << "once";
}

TEST_F(Zaps, WhoeverHangsInTheAirFallsWhenHisFlightEnds) {
  electric->zap.launchSequenceEnabled = true;
  RagdollBindable& person = AddStanding();
  // The bind is already complete when the zap comes, unlike in the test before, so no EndBind is
  // needed to set off the flight.
  Bind(person, 0.7f, 1.1f);
  const float start = HeightOf(person, PartId::Hips);
  ElementReactionApplier::AttachZap(&person, true, 1)->OnElementBindReaction(electric, Zero);
  Pass(0.8f);
  ASSERT_GT(HeightOf(person, PartId::Hips), start + 1);
  // Ends the flight from outside at 0.8 s, a time at which the person in the test before was still
  // hanging. One second later the body has to be below its starting height.
  ElementReactionApplier::EndFlights(person);
  Pass(1);
  EXPECT_LT(HeightOf(person, PartId::Hips), start);
}

}  // namespace
}  // namespace Doduva::Bola
