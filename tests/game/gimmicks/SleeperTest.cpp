// Who sleeps on their feet, and what wakes them.
#include "engine/particles/ParticleSystem.h"
#include "game/gimmicks/Sleeper.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

struct SleeperTest : Bola::BindStage {
  SleeperTest() {
    Log::SetQuiet(true);
    auto& object = person.Owner();
    object.Add<ActiveRagdoll::RagdollWalker>().locomotionSet =
        Assets::Load<ActiveRagdoll::RagdollLocomotionSet>("People/Locomotion/Normal");
    object.Add<Emotion::EnemyEmotionController>().enableWithoutLevel = true;
    object.SetActive(false);
    sleeper = &object.Add<Sleeper>();
    sleeper->alarm = &ball;
    sleeper->snore = &snore;
    object.SetActive(true);
    Pass(0.2f);
  }
  bool Feels() const { return person.Owner().Get<Emotion::EnemyEmotionController>()->IsEnabled(); }
  bool Cheers() const { return person.Owner().Get<ActiveRagdoll::RagdollWalker>()->EmotionAlertStance(); }

  Bola::RagdollBindable& person = AddTarget();
  Bola::BindableProp& ball = (new SceneObject("Ball"))->Add<Bola::BindableProp>();
  ParticleSystem& snore = (new SceneObject("Snore"))->Add<ParticleSystem>();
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
  Pass(4);
  EXPECT_FALSE(Cheers());
}

TEST_F(SleeperTest, ARopeWakesThemWithoutCheers) {
  ball.OnBindReactionCue();
  Bind(person, 0.9f, 1.2f);
  EXPECT_FALSE(sleeper->IsAsleep() || snore.IsPlaying());
  Pass(0.5f);
  EXPECT_FALSE(Feels() || Cheers());
}

}  // namespace
}  // namespace Doduva
