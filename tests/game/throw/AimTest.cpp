/*
 * Checks whom a stroke across the screen is meant for, and whether the thrown rope flies past
 * others to reach them. The rules for roles are tried on plain records. The other tests stand
 * posts before the camera, launch a stroke given in screen points and let time pass until the rope
 * has had time to bind somebody. Flying past others is switched on before the launch, by a feature
 * key or by a component.
 */
#include <gtest/gtest.h>

#include "game/levels/Level.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/stroke/BolaAimIntent.h"
#include "game/throw/stroke/BolaAimPassThrough.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

using Sim::AimIntentRole;
using Record = BolaAimIntent::ShotRecord;
using Roles = std::vector<AimIntentRole>;

// Roles match records by index. A person under the line has a distance of 0 or less; with nobody
// usable there the nearest is meant, and of two at 80 px the first. The largest float as a
// distance makes nobody the nearest.
TEST(AimIntent, GivesEverybodyARole) {
  const Record prop;
  const auto person = [](float distance) {
    return Record{.isEnemy = true,
                  .wrappable = true,
                  .onScreen = true,
                  .lineOverlap = distance <= 0,
                  .reachable = true,
                  .lineDistancePx = distance};
  };
  Record hidden = person(-5), offscreen = person(-5), unseen = person(std::numeric_limits<float>::max());
  hidden.wrappable = false;
  offscreen.onScreen = false;
  const auto None = AimIntentRole::None, Aimed = AimIntentRole::Aimed, Other = AimIntentRole::Other,
             Offscreen = AimIntentRole::Offscreen;

  const struct {
    const char* what;
    std::vector<Record> records;
    Roles roles;
  } cases[] = {
      {"over two people", {person(-5), prop, person(-1), person(80)}, {Aimed, None, Aimed, Other}},
      {"over nobody: the nearest", {person(90), person(80), person(80)}, {Other, Aimed, Other}},
      {"over somebody out of reach or sight", {hidden, offscreen, person(200)}, {Other, Offscreen, Aimed}},
      {"nobody to aim at", {hidden, offscreen, unseen}, {Other, Offscreen, Other}},
  };
  for (const auto& [what, records, roles] : cases) EXPECT_EQ(BolaAimIntent::ResolveRoles(records), roles) << what;
}

struct AimTest : testing::Test, Yard {
  AimTest() {
    auto& root = *new SceneObject("Level");
    level = &root.Add<Level>();
    launcher = &root.Add<BolaLauncher>();
    launcher->config = std::make_shared<BolaConfig>();
  }
  Level* level;
  BolaLauncher* launcher;
};

// Somebody stands before the one over whom the line was drawn, who is taller.
TEST_F(AimTest, TheRopePassesOthersByOnItsWay) {
  // The stroke is 120 px long, from 100 px left of the one behind to 20 px right of him, at the
  // height of a point 1.2 m up where he stands.
  Post &front = AddPost<PersonPost>({0.4f, 0, -1}), &aimed = AddPost<PersonPost>({-0.3f, 0, 2});
  launcher->SetTargets({&front, &aimed});
  const float x = camera->WorldToScreen(aimed.Owner().Position()).x, y = camera->WorldToScreen({0, 1.2f, 2}).y;
  const std::vector<Vec2> stroke{{x - 100, y}, {x + 20, y}};

  level->levelFeatureKeys = {"AimIntentPassThrough"};
  ASSERT_TRUE(launcher->Launch(stroke));
  Pass(2.5f);
  EXPECT_TRUE(aimed.isBound);
  EXPECT_FALSE(front.isBound);

  // A throw elsewhere 0.3 s earlier makes the same stroke count as hurried, and the rope then
  // binds the one in front.
  launcher->Launch(std::vector<Vec2>{{0, 1900}, {100, 1900}});
  Pass(0.3f);
  launcher->Launch(stroke);
  Pass(2.5f);
  EXPECT_TRUE(front.isBound) << "who throws fast doesn't aim";
}

// On one side of a rope's course its spin would take it past them.
TEST_F(AimTest, RightAfterAnotherThrowTheRopeMeetsWhatLiesUnderTheStroke) {
  level->levelFeatureKeys = {"AimIntentPassThrough"};
  Post &person = AddPost<PersonPost>({0, 0, 1}), &thing = AddPost({1, 0, 1});
  for (Post* target : {&person, &thing}) {
    launcher->SetTargets({target});
    // A point 1 m up the target. The stroke runs from 400 px left of it to 100 px right, so the
    // target lies well off its middle.
    const Vec2 seen(camera->WorldToScreen(target->Owner().Position() + Up));
    launcher->Launch(std::vector<Vec2>{{0, 1900}, {100, 1900}});
    Pass(0.1f);
    ASSERT_TRUE(launcher->Launch(std::vector{seen - Vec2(400, 0), seen + Vec2(100, 0)}));
    Pass(2.5f);
    EXPECT_TRUE(target->isBound);
  }
}

// A record that isn't an enemy gets no role above, yet a thing under the stroke is still reached
// past the person before it.
TEST_F(AimTest, AThingUnderTheStrokeIsMeantLikeAPerson) {
  level->levelFeatureKeys = {"AimIntentPassThrough"};
  Post &front = AddPost<PersonPost>({0.4f, 0, -1}), &thing = AddPost({-0.3f, 0, 2});
  launcher->SetTargets({&front, &thing});
  const float x = camera->WorldToScreen(thing.Owner().Position()).x, y = camera->WorldToScreen({0, 1.2f, 2}).y;
  ASSERT_TRUE(launcher->Launch(std::vector<Vec2>{{x - 100, y}, {x + 20, y}}));
  Pass(2.5f);
  EXPECT_TRUE(thing.isBound);
  EXPECT_FALSE(front.isBound);
}

TEST_F(AimTest, BoundOnesInFrontAreFlownPast) {
  level->Owner().Add<BolaAimPassThrough>();
  Post &bound = AddPost({0.1f, 0, -1}), &aimed = AddPost({0, 0, 2});
  // Bound before the launch and nearer than the other. Here the component is added instead of
  // setting the feature key.
  bound.Bind();
  launcher->SetTargets({&bound, &aimed});
  ASSERT_TRUE(launcher->Launch(std::vector<Vec2>{{440, 960}, {640, 960}}));
  Pass(2.5f);
  EXPECT_TRUE(aimed.isBound);
}

}  // namespace
}  // namespace Doduva::Bola
