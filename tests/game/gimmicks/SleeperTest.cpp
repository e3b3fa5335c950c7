// Who sleeps on their feet, and what wakes them.
#include "engine/particles/ParticleSystem.h"
#include "game/gimmicks/Sleeper.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

// A sleeping person, the ball that serves as their alarm and their snore. These three are made by
// the member initialisers, before the constructor joins them up.
struct SleeperTest : Bola::BindStage {
  SleeperTest() {
    Log::SetQuiet(true);
    auto& object = person.Owner();
    object.Get<Emotion::EnemyEmotionController>()->enableWithoutLevel = true;
    object.Get<ActiveRagdoll::RagdollWalker>()->gait = ActiveRagdoll::Gait::Idle;
    // Inactive while the sleeper is added and given its alarm and snore, so that it begins with
    // both in place.
    object.SetActive(false);
    sleeper = &object.Add<Sleeper>();
    sleeper->alarm = &ball;
    sleeper->snore = &snore;
    object.SetActive(true);
    Pass(0.2f);
  }
  // The emotion controller is switched off during sleep, so its being enabled is the sign of
  // waking.
  bool Feels() const { return person.Owner().Get<Emotion::EnemyEmotionController>()->IsEnabled(); }
  bool Cheers() const { return person.Owner().Get<ActiveRagdoll::RagdollWalker>()->EmotionAlertStance(); }

  Bola::RagdollBindable& person = *Instantiate(*Assets::Template("People/Boy")).Get<Bola::RagdollBindable>();
  Bola::BindableProp& ball = (new SceneObject("Ball"))->Add<Bola::BindableProp>();
  ParticleSystem& snore = *Instantiate(*Assets::Template("Effects/Snore")).Get<ParticleSystem>();
  Sleeper* sleeper;
};

TEST_F(SleeperTest, TheAlarmWakesThemAndTheyCheerForAWhile) {
  EXPECT_TRUE(sleeper->IsAsleep());
  EXPECT_TRUE(snore.IsPlaying());
  EXPECT_FALSE(Feels() || Cheers());
  ball.OnBindReactionCue();
  EXPECT_TRUE(sleeper->IsAsleep()) << "a moment longer";
  Pass(0.5f);
  EXPECT_FALSE(sleeper->IsAsleep() || snore.IsPlaying());
  EXPECT_TRUE(Feels() && Cheers());
  // This makes 4.5 s since the cue, by which time the cheering must be over.
  Pass(4);
  EXPECT_FALSE(Cheers());
}

TEST_F(SleeperTest, ARopeWakesThemWithoutCheers) {
  // The rope arrives while the waking that the cue has begun is still pending, and that waking
  // must not bring cheers later.
  ball.OnBindReactionCue();
  Bind(person, 0.9f, 1.2f);
  EXPECT_FALSE(sleeper->IsAsleep() || snore.IsPlaying());
  Pass(0.5f);
  EXPECT_FALSE(Feels() || Cheers());
}

TEST_F(SleeperTest, SoDoesAStormThatCarriesThemOff) {
  person.MarkBoundExternally();
  EXPECT_FALSE(sleeper->IsAsleep() || snore.IsPlaying());
  // The other way round from the rope: they are awake already when the alarm goes, so it has
  // nothing to start.
  ball.OnBindReactionCue();
  Pass(0.5f);
  EXPECT_FALSE(Feels() || Cheers());
  EXPECT_FALSE(snore.IsAlive()) << "no letters stay where they slept";
}

TEST_F(SleeperTest, BoundWhileTheyCheerTheyKeepThePose) {
  const auto& walker = *person.Owner().Get<ActiveRagdoll::RagdollWalker>();
  ball.OnBindReactionCue();
  Pass(1);
  EXPECT_EQ(walker.PoseWeight(ActiveRagdoll::PoseIndex("DanceCheer")), 1);
  Bind(person, 0.9f, 1.2f);
  // Now 5.5 s after the cue, later than an unbound person is still cheering, so a full weight
  // shows that the binding has kept the pose.
  Pass(4.5f);
  EXPECT_EQ(walker.PoseWeight(ActiveRagdoll::PoseIndex("DanceCheer")), 1) << "who straightens tears the coil";
}

}  // namespace
}  // namespace Doduva
