/*
 * Throws bolas at posts in a small yard and checks what the launcher makes of a stroke: a bola, or
 * nothing when the stroke, the tuning, the camera or the limit forbids it. Level and launcher sit
 * on one object, and tests change the level or the shared config between throws to see which of
 * them decides. Other checks call the launcher's static helpers directly. The wrap settings and
 * the forced element among them keep state between calls, so the order of lines matters there.
 */
#include <gtest/gtest.h>

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/BolaElementGrantPolicy.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/levels/TableGates.h"
#include "game/rope/BolaSimParams.h"
#include "game/rope/BolaSimulation.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

using Stroke = std::vector<Vec2>;
const Stroke Across{{340, 960}, {740, 960}};

struct LauncherTest : testing::Test, Yard {
  LauncherTest() {
    auto& root = *new SceneObject("Level");
    level = &root.Add<Level>();
    launcher = &root.Add<BolaLauncher>();
    // Member initialisers run before this body, so config is there although it is declared last.
    launcher->config = config;
  }

  Level* level;
  BolaLauncher* launcher;
  std::shared_ptr<BolaConfig> config = std::make_shared<BolaConfig>();
};

TEST_F(LauncherTest, BindsWhatTheStrokeWasDrawnOver) {
  Post& post = AddPost({0, 0, 0});
  launcher->SetTargets({&post});
  BolaView* bola = launcher->Launch(Across);
  ASSERT_TRUE(bola);
  EXPECT_EQ(launcher->CountLiveBolas(), 1);
  Pass(2);
  EXPECT_TRUE(post.isBound);
  EXPECT_EQ(launcher->CountLiveBolas(), 0);
}

// Every point of the rope, from the flight to the coil.
TEST(Throw, SameStrokeAndSeedGiveTheSameFlightToTheBit) {
  const auto fly = [] {
    Yard yard;
    auto& launcher = (new SceneObject("Launcher"))->Add<BolaLauncher>();
    launcher.config = std::make_shared<BolaConfig>();
    launcher.SetTargets({&yard.AddPost({0.3f, 0, 0})});
    BolaView* bola = launcher.Launch(Stroke{{300, 900}, {760, 1010}});
    std::vector<Vec3> points;
    for (int i = 0; i < 60; ++i) {
      World::Frame(Yard::Step);
      const auto& rope = bola->Sim()->Rope().cur;
      points.insert(points.end(), rope.begin(), rope.end());
    }
    // Makes sure that the recorded frames reach the hit, and don't just compare two free flights.
    EXPECT_EQ(bola->Sim()->HitTargetId(), 0);
    return points;
  };
  EXPECT_EQ(fly(), fly());
}

TEST_F(LauncherTest, LimitsTheBolasInTheAir) {
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(launcher->Launch(Across));
  EXPECT_FALSE(launcher->Launch(Across));
  level->maxLiveBolas = 0;
  EXPECT_TRUE(launcher->Launch(Across)) << "no limit in this level";
  level->maxLiveBolas = -1;
  // No targets were set, so the bolas all miss and no longer count by then.
  Pass(4);
  EXPECT_TRUE(launcher->Launch(Across)) << "those that missed are out of the air";
}

TEST_F(LauncherTest, RefusesWhatIsNoStroke) {
  for (const Stroke& stroke :
       {Stroke{}, Stroke{{500, 500}}, Stroke{{NaN, 500}, {700, 500}}, Stroke{{500, 500}, {700, Infinity}}})
    EXPECT_FALSE(launcher->Launch(stroke));
  launcher->config = nullptr;
  EXPECT_FALSE(launcher->Launch(Across));
  launcher->config = config;
  // Comes last, since the camera isn't put back.
  DestroyNow(&camera->Owner());
  EXPECT_FALSE(launcher->Launch(Across));
  EXPECT_FALSE(FindObject("Bola"));
}

TEST_F(LauncherTest, TargetsKeepTheirPlacesWhenOneIsDestroyed) {
  Post &gone = AddPost({-1, 0, 0}), &post = AddPost({0, 0, 0});
  launcher->SetTargets({&gone, &post});
  // Leaves an empty place at index 0; the second post must still be found at index 1.
  DestroyNow(&gone.Owner());
  launcher->Launch(Across);
  Pass(2);
  EXPECT_TRUE(post.isBound);
}

TEST_F(LauncherTest, LongerStrokesGiveLongerRopes) {
  // Up to 0.15 and from 0.8 on, the cord stays at 2 and 3.5. Between them, 0.5 is 0.35 / 0.65 of
  // the way: 2 + 1.5 * 0.53846 = 2.80769.
  const struct { float share, cord; } cases[] = {{0.05f, 2}, {0.15f, 2}, {0.5f, 2.80769f}, {0.8f, 3.5f}, {3, 3.5f}};
  for (const auto& [share, cord] : cases)
    EXPECT_NEAR(BolaLauncher::MapDrawLengthToCord(share * 1920, 1920, *config), cord, 1e-4f) << share;
}

TEST_F(LauncherTest, BolasAreNoLargerInAScaledLevel) {
  SceneObject& root = level->Owner();
  root.SetLocalScale(2);
  root.SetRotation(AngleAxis(90, Up));
  LevelFx::SetLevelRoot(&root);
  // The bola hangs under the root, yet the root's factor of 2 and its turn of 90 degrees must not
  // show in its world scale and direction.
  const SceneObject& bola = launcher->Launch(Across)->Owner();
  EXPECT_EQ(bola.Parent(), &root);
  EXPECT_LT(Distance(bola.Scale(), One), 1e-5f);
  EXPECT_LT(Distance(bola.Forward(), Forward), 1e-5f);
}

TEST_F(LauncherTest, ResamplesALine) {
  const Vec3 corner[] = {{0, 0, 0}, {1, 0, 0}, {1, 3, 0}};
  // The path is 1 + 3 = 4 long, so five points are 1 apart and one falls on the corner.
  EXPECT_EQ(BolaLauncher::ResampleEvenly(corner, 5),
            (std::vector<Vec3>{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {1, 2, 0}, {1, 3, 0}}));
  // A single point has no length to divide, so it is repeated.
  EXPECT_EQ(BolaLauncher::ResampleEvenly(std::span(corner).first(1), 2), (std::vector<Vec3>{{0, 0, 0}, {0, 0, 0}}));
}

TEST_F(LauncherTest, EveryStrokeHasAnAxisToSpinAbout) {
  // Forward is parallel to the first argument and Zero has no direction, so for these two a cross
  // product with it would vanish and give no axis.
  for (const Vec3 stroke : {Right, -Right, Up, Forward, Zero}) {
    const auto spin = BolaLauncher::ComputeSpinBasis(Forward, stroke, Right, 10);
    EXPECT_NEAR(Length(spin.axis), 1, 1e-5f) << ToText(stroke);
    EXPECT_NEAR(Dot(spin.axis, spin.rope), 0, 1e-5f) << ToText(stroke);
  }
  // Drawn from the left or from the right, the disk shows the same side.
  EXPECT_LT(BolaLauncher::ComputeSpinBasis(Forward, Right, Right, 10).axis.z *
                BolaLauncher::ComputeSpinBasis(Forward, -Right, Right, 10).axis.z,
            0);
}

TEST_F(LauncherTest, TheLevelDecidesOnTheFinerWrap) {
  EXPECT_EQ(BolaLauncher::ToSimParams(*config).jitterRadius, 0);
  EXPECT_EQ(BolaLauncher::WrapFx().wrapFxLyingMemberAxisDeg, 55) << "before the first throw";
  // The launch brings WrapFx up to date: the default of 55 gives way to the config's value.
  launcher->Launch(Across);
  EXPECT_FALSE(BolaLauncher::WrapFx().active);
  EXPECT_EQ(BolaLauncher::WrapFx().wrapFxLyingMemberAxisDeg, config->wrapFxLyingMemberAxisDeg);
  level->wrapFxV2 = true;
  level->levelFeatureKeys = {"SingleWrapBand"};
  launcher->Launch(Across);
  EXPECT_TRUE(BolaLauncher::WrapFx().active);
  EXPECT_TRUE(BolaLauncher::ArmInclusiveWrap());
  EXPECT_EQ(BolaLauncher::ToSimParams(*config).jitterRadius, config->wrapFxJitterRadius);
}

TEST_F(LauncherTest, ADigitTooManyHangsNoThrow) {
  // Points, iterations and substeps multiply, so a million of each would never finish. The rope is
  // cut to 200 points.
  config->ropePointCount = config->verletIterations = config->verletSubsteps = config->missedFallSubsteps = 1'000'000;
  launcher->Launch(Across);
  Yard::Pass(0.1f);
  ASSERT_TRUE(FindFirst<BolaView>());
  EXPECT_EQ(FindFirst<BolaView>()->Sim()->Rope().cur.size(), 200u);
}

// What the next bola carries: forced, else armed, else granted, else the level's, else the tuning's.
TEST_F(LauncherTest, ChoosesTheElement) {
  const auto make = [] { return std::make_shared<BolaElementDefinition>(); };
  const auto fire = make(), ice = make(), granted = make(), forced = make();
  config->bolaElements = {fire, ice};
  EXPECT_EQ(launcher->CurrentElement(), nullptr);
  // Indices count from 1, so 1 is fire and 2 is ice.
  config->bolaElementIndex = 1;
  EXPECT_EQ(launcher->CurrentElement(), fire);
  level->bolaElementIndex = 2;
  EXPECT_EQ(launcher->CurrentElement(), ice);
  // Past the end means no element; it doesn't fall back on the tuning's 1.
  level->bolaElementIndex = 4;
  EXPECT_EQ(launcher->CurrentElement(), nullptr) << "there are only two";

  auto everyShot = std::make_shared<BolaElementGrantPolicy>();
  // An interval of exactly 1 makes a grant due on every shot.
  everyShot->intervalMin = everyShot->intervalMax = 1;
  everyShot->candidates = {granted};
  config->bolaGrantPolicies = {everyShot};
  config->bolaGrantPolicyIndex = 1;
  EXPECT_EQ(launcher->CurrentElement(), granted);

  BolaLauncher::SetForcedShotElement(forced);
  EXPECT_EQ(launcher->CurrentElement(), forced);
  EXPECT_EQ(launcher->Launch(Across)->Element(), forced);
  // Forcing null differs from forcing nothing: the grant that is due is passed over, too.
  BolaLauncher::SetForcedShotElement(nullptr);
  EXPECT_EQ(launcher->CurrentElement(), nullptr) << "plain bolas can be forced, too";
}

}  // namespace
}  // namespace Doduva::Bola
