// What is heard of places and of people who walk there.
#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/sound/AmbientBed.h"
#include "game/sound/AmbientBedSettings.h"
#include "game/sound/steps/EnemyFootstepSettings.h"
#include "game/sound/steps/EnemyFootsteps.h"
#include "game/sound/steps/FootstepThrottle.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva {
namespace {

struct AmbienceTest : testing::Test, ActiveRagdoll::Stage {
  // The time scale is global and one of the tests sets it to 0, so each starts from 1.
  AmbienceTest() { Time::SetScale(1); }
  static Level& AddLevel(const char* name, std::string_view key) {
    Level& level = (new SceneObject(name))->Add<Level>();
    level.levelFeatureKeys = {std::string(key)};
    return level;
  }
};

TEST_F(AmbienceTest, TheLoopOfAPlaceFollowsItsLevel) {
  const auto settings = std::make_shared<AmbientBedSettings>();
  const auto loop = std::make_shared<AudioClip>("Loop", 8000, std::vector<float>(80000, 0.1f));
  // The first row fits the place but has no clip and is passed over. The second fits regardless of
  // case and of the "(Clone)" in the level's name. The row without a name must not serve as a
  // match for every level.
  settings->rows = {{"park"}, {"PARK", loop, 1.5f, 900}, {"", loop}};
  Assets::Put("AmbientBedSettings", settings);
  // The first level has the right place but not the feature key; the second has the key but no row
  // for a street.
  EXPECT_EQ(AmbientBed::EnsureFor(AddLevel("Level_014_Park", "")), nullptr);
  EXPECT_EQ(AmbientBed::EnsureFor(AddLevel("Level_014_Street", LevelFeatureKeys::AmbientBed)), nullptr);

  Level& level = AddLevel("Level_014_Park(Clone)", LevelFeatureKeys::AmbientBed);
  AmbientBed* bed = AmbientBed::EnsureFor(level);
  ASSERT_TRUE(bed);
  EXPECT_EQ(AmbientBed::EnsureFor(level), bed);
  const AudioSource& source = *bed->Source();
  EXPECT_EQ(source.lowPass, 900);
  Pass(0.3f);
  // Half of 0.3 after 0.3 s, so fading in takes about 0.6 s. Fading out below is at half after 0.4
  // s and takes about 0.8 s.
  EXPECT_NEAR(source.volume, 0.15f, 0.02f);
  Pass(0.4f);
  EXPECT_FLOAT_EQ(source.volume, 0.3f);
  level.Owner().SetActive(false);
  level.Owner().SetActive(true);
  Pass(0.7f);
  EXPECT_TRUE(source.IsPlaying() && source.volume > 0.29f) << "also once it was switched off and on";

  Time::SetScale(0);  // fades don't wait for the game's time
  level.ForceComplete();
  Pass(0.4f);
  EXPECT_NEAR(source.volume, 0.15f, 0.02f);
  Pass(0.5f);
  EXPECT_TRUE(bed->IsStopped() && !source.IsPlaying());

  Time::SetScale(1);
  // Back in play, a bed that has stopped must start again by itself.
  level.SetCurrentState(Level::State::Playing);
  Pass(0.1f);
  EXPECT_TRUE(source.IsPlaying());
}

// ---- Footsteps -----------------------------------------------------------------------------------

TEST_F(AmbienceTest, StepsOfACrowdGiveWayToEachOther) {
  FootstepThrottle close, long_;
  // A claim 0.03 s after the last is closer than the gap of 0.06 s and fails, one at 0.07 s
  // passes. With a span of 0.4 s the limit of 4 bites instead: at 0.32 s four claims still count,
  // at 0.41 s the one from 0 has dropped out.
  EXPECT_TRUE(close.TryClaim(0, 0.1f, 0.06f, 4));
  EXPECT_FALSE(close.TryClaim(0.03f, 0.1f, 0.06f, 4));
  EXPECT_TRUE(close.TryClaim(0.07f, 0.1f, 0.06f, 4));
  for (const float now : {0.0f, 0.08f, 0.16f, 0.24f}) EXPECT_TRUE(long_.TryClaim(now, 0.4f, 0.06f, 4));
  EXPECT_FALSE(long_.TryClaim(0.32f, 0.4f, 0.06f, 4));
  EXPECT_TRUE(long_.TryClaim(0.41f, 0.4f, 0.06f, 4));

  for (int last = 0; last < 8; ++last)
    for (int i = 0; i <= 20; ++i) {
      // The random number runs up to and including 1, which must not lead to index 8. The clip
      // played last is left out of the choice, except where it is the only one; with no clips the
      // answer is −1.
      const int index = EnemyFootsteps::PickClipIndex(8, last, static_cast<float>(i) / 20);
      EXPECT_TRUE(index != last && index >= 0 && index < 8) << last << " " << i;
    }
  EXPECT_EQ(EnemyFootsteps::PickClipIndex(1, 0, 0.5f), 0);
  EXPECT_EQ(EnemyFootsteps::PickClipIndex(0, -1, 0.5f), -1);
}

TEST_F(AmbienceTest, AFootTreadsWhenItHasLandedAndWasLifted) {
  const EnemyFootstepSettings settings;
  for (const float scale : {1.0f, 2.0f}) {
    FootContact foot;
    float now = 0;
    const auto Move = [&](float height, float speed) {  // there by its last step
      now += 0.2f;
      // The long step places the foot just short of the target, so that the short one covers speed
      // · 0.02 s: for 0.06 at −0.5 it goes from 0.07 to 0.06. The second step stands left of the
      // "or", since it has to run even if the first has trodden.
      const bool trodBefore = foot.Step((height - speed * 0.02f) * scale, 0.18f, now - 0.02f, settings, scale);
      return foot.Step(height * scale, 0.02f, now, settings, scale) || trodBefore;
    };
    EXPECT_FALSE(Move(0.05f, 0));     // stands
    EXPECT_FALSE(Move(0.15f, 0.5f));  // lifts
    EXPECT_TRUE(foot.Armed());
    EXPECT_FALSE(Move(0.06f, -0.5f));  // still comes down
    // Low and almost still after having been lifted: that is a tread. Resting there afterwards
    // gives no second one. Heights scale with the person, so the same course must work at double
    // size.
    EXPECT_TRUE(Move(0.055f, -0.01f));
    EXPECT_FALSE(Move(0.055f, 0));
    foot.Disarm();
    EXPECT_FALSE(Move(0.055f, 0));
  }
}

TEST_F(AmbienceTest, WalkersAreHeardOnTheirFloorUntilTheyAreBound) {
  Level& level = AddLevel("Level", LevelFeatureKeys::EnemyFootstepSe);
  auto& lawn = *new SceneObject("Lawn", &level.Owner());
  // The box is 0.8 high, so its top lies at −0.38 + 0.4 = 0.02.
  lawn.SetPosition({0, -0.38f, 0});
  lawn.Add<BoxCollider>().SetSize({60, 0.8f, 60});
  lawn.Add<MeshRenderer>().materials = {Assets::Load<Material>("Materials/Ground/Lawn")};
  SceneObject& goal = *new SceneObject("Goal", &level.Owner());
  goal.SetPosition({0, 0, 50});
  SceneObject& person = Instantiate(*Assets::Template("People/Man"), &level.Owner());
  auto& walker = person.GetOrAdd<ActiveRagdoll::RagdollWalker>();
  walker.SetTarget(&goal);
  auto& bindable = person.GetOrAdd<Bola::RagdollBindable>();

  // Returns how many walkers were newly fitted, so a second call finds nothing to do.
  ASSERT_EQ(EnemyFootsteps::EnsureFor(level), 1);
  EXPECT_EQ(EnemyFootsteps::EnsureFor(level), 0);
  const auto& steps = *person.Get<EnemyFootsteps>();
  Pass(5);
  const float metres = person.Get<ActiveRagdoll::ActiveRagdollController>()->TargetRoot()->Position().z;
  // Also keeps the division below meaningful, as a walker that hardly moved would give any ratio.
  EXPECT_GT(metres, 2);
  EXPECT_NEAR(static_cast<float>(steps.StepCount()) / metres, 2, 1);  // a stride is half a metre long
  EXPECT_EQ(steps.LastSurface(), FootSurface::Grass);
  // Each step is either played or held back by the throttle. The totals are shared by all walkers,
  // so the sum matches this one's count only because it walks alone.
  EXPECT_EQ(EnemyFootsteps::TotalPlayed() + EnemyFootsteps::TotalThrottled(), steps.StepCount());

  bindable.OnBindStarted({0, 1, 0}, {0, 0, 1});
  bindable.OnBound({0, 1, 0}, {0, 0, 1}, {0, 1, 0});
  const int before = steps.StepCount();
  // A second would be enough for further steps if the bound person were still heard.
  Pass(1);
  EXPECT_EQ(steps.StepCount(), before);
}

}  // namespace
}  // namespace Doduva
