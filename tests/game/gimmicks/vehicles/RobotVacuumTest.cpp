// A robot vacuum among litter, walls and people.
#include <fstream>

#include "engine/canvas/Canvas.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/flow/LevelRun.h"
#include "game/gimmicks/vehicles/RobotVacuum.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/throw/bundle/BindCluster.h"
#include "tests/game/gimmicks/GimmickStage.h"
#include "tests/game/throw/Yard.h"

namespace Doduva {
namespace {

using Bola::RagdollBindable;

struct RobotVacuumTest : GimmickStage {
  RobotVacuum& AddVacuum(Vec3 at = {}, Vec2 half = {1, 1}) {
    auto& object = AddObject("Vacuum", at);
    // Kept inactive until nozzle, arena and seed are set, so the vacuum starts with them. The
    // fixed seed makes its route repeatable.
    object.SetActive(false);
    object.Add<BoxCollider>().SetSize({0.4f, 0.1f, 0.4f});
    auto& nozzle = *new SceneObject("Nozzle", &object);
    // The body ends 0.2 m from its centre, so the nozzle sits 4 cm ahead of it.
    nozzle.SetPosition(at + Vec3{0, 0.04f, 0.24f});
    auto& vacuum = object.Add<RobotVacuum>();
    vacuum.nozzle = &nozzle;
    vacuum.arenaHalfExtents = half;
    vacuum.randomSeed = 5;
    object.SetActive(true);
    return vacuum;
  }
  SceneObject& AddItem(Vec3 at, float size, float mass) {
    auto& item = AddObject("Item", at);
    item.Add<BoxCollider>().SetSize(Vec3(size));
    item.Add<Rigidbody>().SetMass(mass);
    // The mesh has bounds but no geometry. They match the collider, so the item is the same size
    // by either measure.
    auto mesh = std::make_shared<Mesh>();
    mesh->bounds = {{}, Vec3(size * 0.5f)};
    item.Add<MeshRenderer>().mesh = mesh;
    return item;
  }
};

TEST_F(RobotVacuumTest, SwallowsLitterAndNothingElse) {
  RobotVacuum& vacuum = AddVacuum();
  // The sock is small, light and on the floor. The others miss one of these conditions each: the
  // lid weighs four times as much, the pillow is 0.5 m wide, and the cup stands on a shelf whose
  // top is at 0.25 m.
  const SceneObject &sock = AddItem({0.8f, 0.06f, 0.7f}, 0.1f, 0.3f), &lid = AddItem({-0.8f, 0.06f, 0.6f}, 0.1f, 1.2f),
                    &pillow = AddItem({-0.7f, 0.26f, -0.8f}, 0.5f, 0.3f);
  auto& shelf = AddObject("Shelf", {1, 0.2f, -0.9f});
  shelf.Add<BoxCollider>().SetSize({0.4f, 0.1f, 0.4f});
  const SceneObject& cup = AddItem({1, 0.31f, -0.9f}, 0.1f, 0.2f);
  float farthest = 0;
  // Gathered along the way, because the last position alone wouldn't show a trip outside the
  // arena.
  Pass(15, [&] { farthest = std::max({farthest, std::abs(vacuum.At().x), std::abs(vacuum.At().z)}); });
  EXPECT_FALSE(sock.IsActive());
  for (const SceneObject* item : {&lid, &pillow, &cup}) EXPECT_TRUE(item->IsActive()) << item->Position().x;
  EXPECT_EQ(vacuum.bag.SuckedCount(), 1);
  EXPECT_LT(farthest, 1.4f) << "it keeps to its arena, and a little more for litter";
}

TEST_F(RobotVacuumTest, WaterDrivesItMadAndAMagnetSetsItLoose) {
  RobotVacuum& vacuum = AddVacuum({}, {5, 5});
  Pass(0.1f);
  Land({2.4f, 0, 0}, Kind::Water);
  EXPECT_FALSE(vacuum.Haywire()) << "too far";
  Land({2, 0, 0}, Kind::Water);
  Pass(1);
  EXPECT_TRUE(vacuum.Haywire());
  // That makes 2.16 m/s. The vacuum is still mad 1 s after the water and has calmed down by 5.1 s.
  EXPECT_NEAR(vacuum.CurrentSpeed(), 0.9f * 2.4f, 0.01f);
  Pass(4.1f);
  EXPECT_FALSE(vacuum.Haywire());
  // This bind is more than 12 m from the arena's centre, so the magnet doesn't need the closeness
  // that water does.
  Bola::ElementFieldHub::NotifyBindReaction(NewBola(), {9, 0, 9}, ElementOf(Kind::Magnet));
  EXPECT_TRUE(vacuum.Stuck());
  Land({}, Kind::Water);
  EXPECT_FALSE(vacuum.Haywire());
}

TEST_F(RobotVacuumTest, PushesTheBoundInwardAndTurnsAwayFromOthers) {
  RobotVacuum& vacuum = AddVacuum({}, {3, 3});
  RagdollBindable& person = AddBystander({0, 0, 1.2f});
  while (!vacuum.Turning()) Pass(Step);
  // It turns before it gets to the man at 1.2, since he isn't bound and so isn't to be pushed.
  EXPECT_LT(vacuum.At().z, 1);
  EXPECT_LT(Distance(GimmickRagdoll::BodyPoint(&person), {0, 0.9f, 1.2f}), 0.3f) << "he stands where he stood";

  // At z = 2 Forward leads away from the centre and is turned round. At z = -2 it already leads
  // inward and is kept.
  const Vec3 inward = RobotVacuum::ToppleDirection(Forward, {0, 0, 2}, {}),
             kept = RobotVacuum::ToppleDirection(Forward, {0, 0, -2}, {});
  EXPECT_LT(Distance(inward, -Forward), 0.001f);
  EXPECT_LT(Distance(kept, Forward), 0.001f);
  // Straight back is 300 + 180 = 480, which is 120 after a full turn; the 0.5 shifts it to neither
  // side.
  EXPECT_FLOAT_EQ(RobotVacuum::BounceYaw(300, 0.5f), 120);
}

TEST_F(RobotVacuumTest, RamsABundleOutsideItsArenaOnce) {
  RobotVacuum& vacuum = AddVacuum({}, {1, 0.6f});
  // They stand 2.6 m out, while the arena ends at most 1 m from its centre, so the vacuum has to
  // leave it to reach them.
  RagdollBindable &one = AddBystander({-0.3f, 0, 2.6f}), &other = AddBystander({0.3f, 0, 2.6f});
  Pass(0.1f);
  for (RagdollBindable* person : {&one, &other}) {
    person->SuppressBindPopOnce();
    Bind(*person, 0.7f, 1.1f);
  }
  auto config = std::make_shared<Bola::BolaConfig>();
  config->clusterMembersOnlyRollEnabled = false;  // it doesn't hop by itself
  Bola::BindCluster::Create({.config = config, .members = {&one, &other}}).CreateJoints();
  while (!vacuum.rush.IsRamming()) Pass(Step);
  float pushed = 0;
  // Measures the ramming from its first step to the turn away, one physics step at a time.
  for (; !vacuum.Turning(); pushed += Step) Pass(Step);
  EXPECT_NEAR(pushed, vacuum.clusterRamSeconds, 0.1f);
  Pass(8);
  EXPECT_LT(vacuum.At().z, 1.2f) << "and goes home";
}

TEST(VacuumRouteTest, KeepsToTheMiddleOfANarrowScreen) {
  // With a view of 90 degrees and 5 m of depth the picture reaches 5 m up and 5 * 0.45 = 2.25 m
  // aside, so 4.5 and 2.2 are inside. The margin is a share of the whole picture: 4.5 m up lies at
  // (4.5 / 5 + 1) / 2 = 0.95 of its height, beyond 1 - 0.06 = 0.94. A point behind the camera is
  // outside.
  const struct {
    Vec3 inCamera;
    float margin;
    bool inside;
  } cases[] = {{{0, 0, 5}, 0, true},         {{0, 0, -5}, 0, false},  {{2.2f, 0, 5}, 0, true},
               {{2.2f, 0, 5}, 0.06f, false}, {{0, 4.5f, 5}, 0, true}, {{0, 4.5f, 5}, 0.06f, false}};
  for (const auto& [inCamera, margin, inside] : cases)
    EXPECT_EQ(VacuumRoute::InsideNarrowScreen(inCamera, 90, 0.45f, margin), inside) << inCamera.x << inCamera.y;
}

// A real throw, for it swallows the weight of a real rope.
struct VacuumInAction : Bola::WholeGame, testing::Test {
  // The vacuums wait 1.2 m to either side of the man and, seen from the camera, half a metre
  // behind him. Their seeds differ, so they don't share one random route. The second person is 10
  // m further back than the man, away from the throw.
  static constexpr const char* Room = R"({ "template": "Levels/Dev/Game", "Level": {}, "children": [
      { "name": "View", "LevelCameraOverride": { "cameraPosition": [0, 3, -9], "pitchDeg": 14, "fovDeg": 50 } },
      { "name": "One", "template": "Props/RobotVacuum", "position": [1.2, 0, -3.5], "RobotVacuum": { "randomSeed": 4 } },
      { "name": "Other", "template": "Props/RobotVacuum", "position": [-1.2, 0, -3.5], "RobotVacuum": { "randomSeed": 5 } },
      { "name": "Man", "template": "People/OfficeMan", "position": [0, 0, -4], "rotation": [0, 180, 0], "RagdollWalker": { "gait": "Idle" } },
      { "name": "Not yet bound", "template": "People/Granny", "position": [0, 0, 6], "RagdollWalker": { "gait": "Idle" } } ] })";

  // Swipes across the man at a height of 1 m. The points lie in his plane, z = -4, and the main
  // camera turns them into pixels, so the level has to be running before this is called.
  void Throw() {
    const auto seen = [](float x) { return Vec2(Camera::Main()->WorldToScreen({x, 1, -4})); };
    Input::Feed(Input::Pointer::Press, seen(-0.7f));
    Input::Feed(Input::Pointer::Drag, seen(0.7f));
    Input::Feed(Input::Pointer::Release, seen(0.7f));
  }
};

TEST_F(VacuumInAction, OneOfThemDragsHimOff) {
  const std::string level = path + "/Room.json";
  // The stream is a temporary and closes at the end of this statement, so the file is complete
  // when the level is loaded from it.
  std::ofstream(level) << Room;
  LevelRun::PlayLevel(level);
  Bola::Yard::Pass(0.5f);
  Throw();
  std::vector<RobotVacuum*> vacuums;
  FindAll(vacuums);
  // Counts over both vacuums, since either may be the one that gets him.
  const auto leashed = [&] { return vacuums[0]->leashes.Count() + vacuums[1]->leashes.Count(); };
  for (int i = 0; i < 600 && leashed() == 0; ++i) Bola::Yard::Pass(0.02f);
  // Has to end the test on failure, because the lines below take the first leashed person and
  // would read from an empty list.
  ASSERT_EQ(leashed(), 1);
  RobotVacuum& vacuum = *vacuums[vacuums[0]->leashes.Any() ? 0 : 1];
  RagdollBindable& person = *vacuum.leashes.People()[0];
  float moved = 0;
  Vec3 last = GimmickRagdoll::BodyPoint(&person);
  for (int i = 0; i < 300; ++i) {
    Bola::Yard::Pass(0.02f);
    const Vec3 now = GimmickRagdoll::BodyPoint(&person);
    // Adds up the path instead of comparing start and end, as a vacuum that turns back may bring
    // him close to where he began.
    moved += Distance(now, last);
    last = now;
    EXPECT_LE(leashed(), 1);
  }
  EXPECT_GT(moved, 3);

  vacuum.ReleaseToPhysics();
  Bola::Yard::Pass(0.3f);
  EXPECT_EQ(leashed(), 1) << "loose, it still has him";
  auto* ice = Bola::ElementReactionApplier::AttachIce(&person, false, 99, std::nullopt);
  ice->OnElementBindReaction(Assets::Load<Bola::BolaElementDefinition>("Elements/Ice"), Zero);
  Bola::Yard::Pass(0.3f);
  EXPECT_EQ(leashed(), 0) << "nobody drags a crystal";
}

}  // namespace
}  // namespace Doduva
