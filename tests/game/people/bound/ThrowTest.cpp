// The whole way: a stroke on the screen, a bola, a bound person.
#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Assets.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/levels/Level.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct ThrowTest : BindStage {
  RagdollBindable* person;
  BolaLauncher* launcher;

  ThrowTest() {
    Graphics::SetScreenSize(1080, 1920);
    // A fixed seed keeps whatever the throw draws at random the same from run to run.
    Random::Seed(3);
    (new SceneObject("Camera"))->Add<Camera>().Owner().SetPosition({0, 1.2f, -5});
    SceneObject& level = *new SceneObject("Level");
    level.Add<Level>();
    launcher = &level.Add<BolaLauncher>();
    launcher->config = std::make_shared<BolaConfig>();
    person = &Instantiate(*Assets::Template("People/Person"), &level).Add<RagdollBindable>();
    launcher->SetTargets({person});
    Pass(0.1f);
  }
  // The stroke runs 100 pixels to either side of the centre of the 1080 x 1920 screen set above,
  // so the two belong together.
  void ThrowAtTheChest() { ASSERT_TRUE(launcher->Launch(std::vector<Vec2>{{440, 960}, {640, 960}})); }
};

TEST_F(ThrowTest, BindsAWalkingPersonOnce) {
  SceneObject& root = *person->controller->TargetRoot();
  root.Get<Animator>()->SetFloat("Speed", 1);
  person->Owner().SetPosition({-0.8f, 0, 0});
  root.SetRotation(Euler(0, 90, 0));
  // Moves the root at 0.8 m/s until he is bound. From -0.8 he has come to -0.4 after the first
  // half second, when the bola leaves.
  const auto walkOn = [&] {
    if (!person->IsBound()) root.SetPosition(root.Position() + Right * (0.8f * Step));
  };
  int cues = 0, bounds = 0, hits = 0;
  float progress = 0;
  bool rises = true;
  person->BindStartedEvent.Add([&] { ++hits; });
  person->BindProgressEvent.Add([&](float now) {
    // Stays true only while progress never drops and exactly one hit came before it.
    rises = rises && now >= progress && hits == 1;
    progress = now;
  });
  person->BindReactionEvent.Add([&](IBindable&) {
    ++cues;
    // The cue for the reaction has to arrive before the bound event, not with or after it.
    EXPECT_EQ(bounds, 0);
  });
  person->BoundEvent().Add([&](IBindable&) { ++bounds; });

  Pass(0.5f, walkOn);
  ThrowAtTheChest();
  Pass(3, walkOn);
  EXPECT_EQ(hits, 1);
  EXPECT_TRUE(rises);
  EXPECT_EQ(progress, 1);
  EXPECT_EQ(cues, 1);
  EXPECT_EQ(bounds, 1);
  EXPECT_GT(person->GetBindTargetLevel(PartId::Torso), 0.9f);
  EXPECT_LT(HeightOf(*person, PartId::Head), 1.2f);  // falling

  // Puts him back in the line of the throw, so that a second bola meets somebody already bound and
  // must raise neither event again.
  person->Owner().SetPosition({});
  ThrowAtTheChest();
  Pass(3);
  EXPECT_EQ(cues, 1);
  EXPECT_EQ(bounds, 1);
}

}  // namespace
}  // namespace Doduva::Bola
