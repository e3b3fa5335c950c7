// People who notice what goes on around them, and what they do then.
#include <array>
#include <set>

#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/picture/Camera.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/feelings/CowerTrembleBehaviour.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/EmotionLevelReactionMode.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/feelings/PersonalityDeck.h"
#include "game/people/feelings/PersonalityProfile.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/bola/BolaView.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::Emotion {
namespace {

using ActiveRagdoll::RagdollWalker;
using Hub = EmotionPerceptionHub;

// A stage with a level that allows feelings, a camera, and a bola that is only named as the cause
// of events. The tests report those events to the hub by hand, so nothing has to be thrown.
struct FeelingsTest : testing::Test, ActiveRagdoll::Stage {
  FeelingsTest() {
    // A fixed seed makes what is drawn at random the same in each run.
    Random::Seed(1);
    level.emotionReactionsEnabled = true;
    SceneObject& eye = *new SceneObject("Camera");
    eye.Add<Camera>();
    eye.SetPosition({0, 1.5f, 12});
  }
  EnemyEmotionController& AddPerson(Vec3 position, float bravery, float sensitivity = 0.2f) {
    return AddPersonTo(level, position, bravery, sensitivity);
  }
  // Puts the person under the level's object, so that switching off or setting aside the level
  // takes the person along. The profile is a new one for each, so a test sets one character
  // without touching another's.
  static EnemyEmotionController& AddPersonTo(Level& place, Vec3 position, float bravery, float sensitivity = 0.2f) {
    SceneObject& person = Instantiate(*Assets::Template("People/Man"), position, Quat(), &place.Owner());
    auto& feelings = *person.Get<EnemyEmotionController>();
    feelings.profile = std::make_shared<PersonalityProfile>();
    feelings.profile->bravery = bravery;
    feelings.profile->sensitivity = sensitivity;
    return feelings;
  }
  static RagdollWalker& WalkerOf(const EnemyEmotionController& who) { return *who.Owner().Get<RagdollWalker>(); }
  static Bola::RagdollBindable& BodyOf(const EnemyEmotionController& who) {
    return *who.Owner().Get<Bola::RagdollBindable>();
  }
  static Vec3 PlaceOf(const EnemyEmotionController& who) { return BodyOf(who).controller->TargetRoot()->Position(); }
  // Reports a sweep only 0.2 long that ends 0.8 beside the middle of the body: near enough to
  // alarm, without a hit.
  void Graze(const EnemyEmotionController& who) {
    const Vec3 past = who.BodyCenter() + Vec3(0.8f, 0, 0);
    Hub::NotifyBolaSweep(bola, past + Vec3(0, 0, 0.2f), past);
  }

  // Members are made before the constructor's body runs, which is why it can already switch on the
  // level's reactions.
  Level& level = (new SceneObject("Level"))->Add<Level>();
  Bola::BolaView& bola = (new SceneObject("Bola"))->Add<Bola::BolaView>();
};

TEST_F(FeelingsTest, TheTimidCowerWhereTheBraveStand) {
  auto &timid = AddPerson({}, -0.4f), &brave = AddPerson({2, 0, 0}, 0.8f);
  // Walkers answer a first fright by backing off, so both stand idle here and the timid one cowers
  // at once.
  for (auto* who : {&timid, &brave}) WalkerOf(*who).gait = ActiveRagdoll::Gait::Idle;
  Pass(0.2f);
  EXPECT_FALSE(timid.IsAlert());
  Graze(timid);
  Graze(brave);
  Pass(0.4f);
  EXPECT_EQ(timid.CurrentKind(), EmotionKind::Scared);
  EXPECT_EQ(brave.CurrentKind(), EmotionKind::Angry);
  // Pose 12 is the cower in the locomotion set's list of poses.
  EXPECT_GT(WalkerOf(timid).PoseWeight(12), 0.9f);
  EXPECT_FALSE(WalkerOf(brave).IsMoveLocked());

  // This hold overlaps the cower's own. When the cower has ended, the lock must last until the
  // level lets go too, so holds are kept per holder.
  WalkerOf(timid).Hold(level);  // somebody else wants it to stand still, too
  Pass(2);
  Graze(timid);
  Pass(0.4f);
  // The second graze comes about two seconds after the first, too soon for another cower. The lock
  // seen next is therefore the level's.
  EXPECT_LT(WalkerOf(timid).PoseWeight(12), 0.1f) << "not twice in a row";
  EXPECT_TRUE(WalkerOf(timid).IsMoveLocked());
  WalkerOf(timid).LetGo(level);
  EXPECT_FALSE(WalkerOf(timid).IsMoveLocked());
}

TEST_F(FeelingsTest, WhoeverIsBoundWithoutARopeFeelsNothingMore) {
  const Ref<SceneObject> signs = new SceneObject("Signs");
  // The signs that feelings put up go under this object, so its children tell whether one is still
  // showing.
  LevelFx::SetLevelRoot(signs.get());
  auto& person = AddPerson({}, -0.4f);
  Pass(0.2f);
  Graze(person);
  Pass(0.3f);
  EXPECT_FALSE(signs->Children().empty());
  // Marks him bound with no rope and no winding, and one frame later the feelings must be off and
  // their sign gone.
  BodyOf(person).MarkBoundExternally();
  World::Frame(Step);
  EXPECT_FALSE(person.IsEnabled());
  EXPECT_TRUE(signs->Children().empty()) << "no fright hangs in the air when he is thrown";
  // The root is shared by the whole program and would otherwise outlast this test's object.
  LevelFx::SetLevelRoot(nullptr);
}

TEST_F(FeelingsTest, NeighboursDontTrembleInStep) {
  std::vector<EnemyEmotionController*> people;
  for (int i = 0; i < 6; ++i) people.push_back(&AddPerson({static_cast<float>(i), 0, 0}, -0.8f));
  for (auto* who : people) WalkerOf(*who).gait = ActiveRagdoll::Gait::Idle;
  Pass(0.2f);
  for (auto* who : people) Graze(*who);
  Pass(0.6f);
  // Sums, for each person, how far the head's tremble is from the next one's over ten frames; the
  // last is compared with the first. Trembling in step would leave the sum near 0, and more than
  // 10 degrees means over 1 a frame on average.
  std::vector<float> apart(people.size());  // degrees in all, from the next one
  for (int moment = 0; moment < 10; ++moment) {
    World::Frame(Step);
    std::vector<Quat> trembles;
    for (auto* who : people) {
      const auto& head = *BodyOf(*who).controller->Part(ActiveRagdoll::RagdollPartId::Head)->physBone;
      const Quat before = head.Rotation();
      // Called by hand, between two readings of the head, so that the difference is the tremble
      // alone and not the pose beneath it.
      who->Owner().Get<CowerTrembleBehaviour>()->LateApply();
      trembles.push_back(Inverse(before) * head.Rotation());
    }
    for (std::size_t i = 0; i < people.size(); ++i) apart[i] += Angle(trembles[i], trembles[(i + 1) % people.size()]);
  }
  for (const float degrees : apart) EXPECT_GT(degrees, 10);
}

TEST_F(FeelingsTest, BoundWhileItCowersItStaysLikeThat) {
  auto& timid = AddPerson({}, -0.8f);
  WalkerOf(timid).gait = ActiveRagdoll::Gait::Idle;
  Pass(0.2f);
  Graze(timid);
  Pass(0.5f);
  auto& body = BodyOf(timid);
  // Binding switches the feelings off at once, so the cower has to stay without them, through the
  // winding and for two seconds after it.
  body.OnBindStarted({}, {0, 0, -6});
  EXPECT_FALSE(timid.IsEnabled());
  // Winds for 25 frames, with progress going from 0.04 up to exactly 1 before the bond is reported
  // as complete.
  for (int i = 1; i <= 25; ++i) {
    body.OnBindProgress(static_cast<float>(i) / 25);
    World::Frame(Step);
  }
  body.OnBound({}, {0, 0, -6}, Up);
  Pass(2);
  EXPECT_GT(WalkerOf(timid).PoseWeight(12), 0.99f);
  EXPECT_TRUE(body.controller->TargetRoot()->InChildren<Animator>()->GetBool("Fight"));
}

TEST_F(FeelingsTest, WhomAGimmickHoldsIsAfraidInHisFaceAlone) {
  auto& rider = AddPerson({}, -0.4f);
  WalkerOf(rider).gait = ActiveRagdoll::Gait::Idle;
  // The hold comes with a pose of its own, as a gimmick's would. The fright may change the feeling
  // but must not replace pose 2 with the cower.
  WalkerOf(rider).Hold(BodyOf(rider), {.alert = true, .pose = 2});
  Pass(0.4f);
  Graze(rider);
  Pass(0.4f);
  EXPECT_EQ(rider.CurrentKind(), EmotionKind::Scared);
  EXPECT_GT(WalkerOf(rider).PoseWeight(2), 0.9f);
}

TEST_F(FeelingsTest, OnlyThoseNearSeeAFriendBound) {
  // Both onlookers have the same character, so only their place tells them apart: 7 away is near
  // enough to notice, 9.5 is not. The bound friend isn't alarmed by his own binding.
  auto &friendOfAll = AddPerson({}, 0), &near = AddPerson({7, 0, 0}, -0.5f, -0.6f),
       &far = AddPerson({0, 0, -9.5f}, -0.5f, -0.6f);
  Pass(0.2f);
  Hub::NotifyAllyBound(BodyOf(friendOfAll));
  EXPECT_FALSE(friendOfAll.IsAlert());
  EXPECT_TRUE(near.IsAlert());
  EXPECT_FALSE(far.IsAlert());
}

TEST_F(FeelingsTest, AMissMakesThemDanceOnce) {
  auto& joker = AddPerson({}, 0.5f);
  WalkerOf(joker).gait = ActiveRagdoll::Gait::Idle;
  Pass(0.2f);
  // A miss pleases only those whom the throw had alarmed before, so this one must leave the joker
  // as he is.
  Hub::NotifyBolaMissed(bola, {});  // never came near
  EXPECT_NE(joker.CurrentKind(), EmotionKind::Smug);
  Graze(joker);
  Pass(0.2f);
  const Face& face = *joker.Owner().InChildren<Face>();
  EXPECT_EQ(face.CurrentExpression().type, ExpressionType::Angry);
  Hub::NotifyBolaMissed(bola, {});
  // The feeling changes within the call itself, while the face is given half a second to follow.
  EXPECT_EQ(joker.CurrentKind(), EmotionKind::Smug);
  Pass(0.5f);
  EXPECT_EQ(face.CurrentExpression().type, ExpressionType::Smug);
  const RagdollWalker& walker = WalkerOf(joker);
  EXPECT_TRUE(walker.IsMoveLocked());
  // Which dance comes is left open, so the weights of all six poses are added up. Over 0.9 in sum
  // means that the dance has taken over the body.
  const auto dances = [&] {
    float danced = 0;
    for (const int pose : {4, 5, 6, 7, 9, 13}) danced += walker.PoseWeight(pose);
    return danced > 0.9f;
  };
  EXPECT_TRUE(dances());
  // By now 3.7 seconds have passed since the miss: the dance must be over and its hold on the
  // walker released.
  Pass(3.2f);
  EXPECT_FALSE(dances());
  EXPECT_FALSE(walker.IsMoveLocked());
}

TEST_F(FeelingsTest, WalkersBackOffOnceAndStayOnTheFloor) {
  auto& timid = AddPerson({0, 0, 0}, -0.9f);
  // Lets the walker gain some ground first, because a retreat leads back along the way it came.
  Pass(3);
  const float before = PlaceOf(timid).z;
  EXPECT_GT(before, 1.5f);
  Graze(timid);
  Pass(0.8f);
  EXPECT_LT(PlaceOf(timid).z, before - 0.3f);
  // Long enough for the retreat to end and for the first alarm to fade, so that the burst is a
  // fright of its own.
  Pass(8);
  const float again = PlaceOf(timid).z;
  Hub::NotifyHazardBurst(timid.BodyCenter());
  Pass(0.8f);
  // A second retreat would lower z by 0.3 or more as the first one did; only 0.05 is allowed here.
  EXPECT_GE(PlaceOf(timid).z, again - 0.05f) << "it cowers now";
  EXPECT_TRUE(WalkerOf(timid).IsMoveLocked());
}

TEST_F(FeelingsTest, NobodyBacksOffABarrel) {
  auto& timid = AddPerson({0, 1, 0}, -0.9f);  // as high as one
  // With so large a stop distance the walker stays put, so any movement after the burst would be a
  // retreat, which up here would mean a fall.
  WalkerOf(timid).stopDistance = 99;
  Pass(1);
  const Vec3 before = PlaceOf(timid);
  Hub::NotifyHazardBurst(timid.BodyCenter());
  Pass(1);
  EXPECT_LT(Distance(PlaceOf(timid), before), 0.05f);
  EXPECT_TRUE(WalkerOf(timid).IsMoveLocked()) << "it cowers up there";
}

TEST_F(FeelingsTest, ALitFuseFrightensAndTheBangIsHeardOnce) {
  auto& person = AddPerson({}, -0.3f);
  WalkerOf(person).gait = ActiveRagdoll::Gait::Idle;
  auto& barrel = (new SceneObject("Barrel"))->Add<EmotionHazardSource>();
  barrel.Owner().SetPosition({2, 0, 0});
  // An unlit barrel two metres away for a whole second must leave the mood at exactly zero.
  Pass(1);
  EXPECT_EQ(person.CurrentVA(), Vec2(0)) << "nothing has alarmed it yet";
  Hub::NotifyHazardBurst({30, 0, 0});  // far away: it only looks up
  Pass(0.2f);
  // The distant burst gives a slight mood to start from, so the rise measured next comes from the
  // fuse.
  const float calm = person.CurrentVA().y;
  barrel.fused = true;
  Pass(1);
  EXPECT_GT(person.CurrentVA().y, calm + 0.3f);
  EXPECT_LT(person.CurrentVA().x, -0.2f);
  barrel.MarkExploded();
  // The threat ends with the bang although fused is still set.
  EXPECT_EQ(barrel.ThreatLevel(), 0);
  // No frame runs between the two calls, so the mood can't fade meanwhile and has to match
  // exactly. A second bang that was heard would shift it.
  const Vec2 shaken = person.CurrentVA();
  barrel.MarkExploded();
  EXPECT_EQ(person.CurrentVA(), shaken);
}

TEST_F(FeelingsTest, WhatAGimmickEndsStaysEnded) {
  auto &taken = AddPerson({}, -0.5f), &free = AddPerson({2, 0, 0}, -0.5f);
  Pass(0.2f);
  // Shutting down has to outlast the level being switched off and on, which makes all the others
  // listen again. The free neighbour shows that the hub still reaches those it should.
  taken.ShutdownNow();
  level.Owner().SetActive(false);
  EXPECT_TRUE(Hub::Listeners().empty());
  level.Owner().SetActive(true);
  Pass(0.2f);
  Graze(taken);
  Graze(free);
  EXPECT_FALSE(taken.IsAlert());
  EXPECT_TRUE(free.IsAlert());
}

TEST_F(FeelingsTest, NobodyMindsALevelThatIsSetAside) {
  auto& panicking = AddPerson({}, -1);
  // The barrel sits on the level's own object and so is set aside together with the panicking
  // person.
  auto& barrel = level.Owner().Add<EmotionHazardSource>();
  barrel.fused = true;
  Pass(0.2f);
  Hub::NotifyHazardBurst(panicking.BodyCenter());
  ASSERT_EQ(panicking.CurrentKind(), EmotionKind::Panic);
  SetAside(level.Owner());

  Level& range = (new SceneObject("Range"))->Add<Level>();
  range.emotionReactionsEnabled = true;
  // The visitor stands where both the panic and the lit fuse would be felt if their level still
  // counted.
  auto& visitor = AddPersonTo(range, {2, 0, 0}, 0);
  Pass(0.5f);
  EXPECT_FALSE(visitor.IsAlert());
  Hub::NotifyHazardBurst({30, 0, 0});  // far away: it only looks up
  const Vec2 mood = visitor.CurrentVA();
  Pass(0.5f);
  // The distant burst has woken the visitor; from here on the excitement may only fade. A rise
  // would mean that something of the other level still feeds it.
  EXPECT_LE(visitor.CurrentVA().y, mood.y);
  // The visitor's level goes before the first one is taken up again, so the two are never in play
  // together.
  DestroyNow(&range.Owner());
  TakeUp(level.Owner());
}

TEST_F(FeelingsTest, LevelsSayHowMuchOfItThereIs) {
  // In this mode the feeling and the face change as usual, but the body is left alone: no cower
  // and no lock.
  level.emotionReactionsMode = EmotionLevelReactionMode::FaceGazeOnly;
  auto& timid = AddPerson({}, -0.9f);
  Pass(0.2f);
  Graze(timid);
  Pass(0.5f);
  EXPECT_EQ(timid.CurrentKind(), EmotionKind::Scared);
  EXPECT_FALSE(WalkerOf(timid).IsMoveLocked());
  EXPECT_EQ(timid.Owner().InChildren<Face>()->CurrentExpression().type, ExpressionType::Shocked);

  // Whoever joins after the level has switched reactions off must end up disabled.
  level.emotionReactionsEnabled = false;
  auto& numb = AddPerson({2, 0, 0}, -0.9f);
  Pass(0.2f);
  EXPECT_FALSE(numb.IsEnabled());
}

TEST_F(FeelingsTest, HeadsFollowWhatTheyAreShown) {
  auto& person = AddPerson({}, 0.8f, 0);
  WalkerOf(person).gait = ActiveRagdoll::Gait::Idle;
  Pass(0.2f);
  Graze(person);
  Pass(1);
  BodyOf(person).controller->TargetRoot()->InChildren<Animator>()->SetEnabled(false);  // it looks about otherwise
  const auto& head = *BodyOf(person).controller->Part(ActiveRagdoll::RagdollPartId::Head)->physBone;
  const Vec3 there = head.Position() + Vec3(4, 0, 4);
  // The angle between the gaze and the target. The target is 4 ahead and 4 aside, far enough round
  // that a turn of 20 degrees doesn't reach it.
  const auto off = [&] { return Angle(head.Rotation() * BodyOf(person).GlareGazeAxis(), there - head.Position()); };
  const float before = off();
  // Asks for one second and at most 20 degrees. Half a second in, the head has used up the whole
  // turn; after one and a half it is back where it was.
  person.RequestGlance(there, 1, 20);
  Pass(0.5f);
  EXPECT_NEAR(off(), before - 20, 0.5f);
  EXPECT_FALSE(person.CanHeadLookAt(head.Position() + Vec3(0, 0, -4)));
  Pass(1);
  EXPECT_NEAR(off(), before, 0.5f);
}

TEST(PersonalityDeckTest, NobodysCharacterComesTwiceBeforeAllHaveBeenDealt) {
  const NewWorld world;
  auto& deck = (new SceneObject("Level"))->Add<PersonalityDeck>();
  PersonalityDeck::Pool pool(5);
  for (auto& profile : pool) profile = std::make_shared<PersonalityProfile>();
  // Draws numbers 5 to 9 before 0 to 4: each block of five must hold all five profiles, whichever
  // block is asked for first.
  for (const int round : {1, 0}) {
    std::set<PersonalityProfile*> dealt;
    for (int i = 0; i < 5; ++i) dealt.insert(deck.Draw(5 * round + i, pool).get());
    EXPECT_EQ(dealt.size(), 5u);
  }
  // Asking again for the same number gives the same profile; a draw doesn't use up a card.
  EXPECT_EQ(deck.Draw(3, pool), deck.Draw(3, pool));
}

TEST(PersonalityDeckTest, WhoComesLaterIsNotTakenForWhoHasGone) {
  const NewWorld world;
  SceneObject& level = *new SceneObject("Level");
  auto& deck = level.Add<PersonalityDeck>();
  std::array<SceneObject*, 3> places{};
  for (auto*& place : places) place = new SceneObject("Person", &level);
  auto& first = places[0]->Add<EnemyEmotionController>();
  places[1]->Add<EnemyEmotionController>();
  EXPECT_EQ(deck.IndexOf(first), 0);
  DestroyNow(&first);
  World::Frame(0);
  const auto& last = places[2]->Add<EnemyEmotionController>();  // in the memory that the first one had
  // A deck that knew people by their address alone could answer 0 here, the number that the first
  // one was given.
  EXPECT_EQ(deck.IndexOf(last), 1);
}

}  // namespace
}  // namespace Doduva::Emotion
