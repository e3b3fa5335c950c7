// The rope on the game's own people, seen against their skin.
#include <fstream>

#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/flow/LevelRun.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/rope/BolaSimulation.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

struct Triangle {
  Vec3 a, b, c;

  // Drops the point onto the triangle's plane and keeps that spot if it lies within the three
  // edges; otherwise it takes the nearest spot on an edge.
  Vec3 ClosestTo(Vec3 point) const {
    const Vec3 normal = Cross(b - a, c - a);
    const Vec3 corners[] = {a, b, c};
    // The normal isn't of unit length, so dividing by its squared length makes up for it. With
    // corners (0,0,0), (2,0,0), (0,2,0) the normal is (0,0,4); the point (0.5,0.5,3) gives 12 / 16
    // = 0.75, and taking off 0.75 * 4 = 3 lands it on (0.5,0.5,0).
    const Vec3 above = point - normal * (Dot(point - a, normal) / std::max(LengthSquared(normal), 1e-20f));
    // A triangle squashed to a line or a dot has no usable normal, so it counts as not inside and
    // the edges decide. The tiny lower bounds in the divisions keep such shapes from dividing by
    // zero.
    bool isInside = LengthSquared(normal) > 1e-16f;
    for (int i = 0; i < 3; ++i)
      isInside = isInside && Dot(Cross(corners[(i + 1) % 3] - corners[i], above - corners[i]), normal) >= 0;
    if (isInside) return above;
    Vec3 best = a;
    for (int i = 0; i < 3; ++i) {
      // Clamping to 0..1 keeps the spot on the edge: past either end it becomes the corner, and an
      // edge of no length yields its corner as well.
      const Vec3 edge = corners[(i + 1) % 3] - corners[i];
      const Vec3 on =
          corners[i] + edge * Clamp01(Dot(point - corners[i], edge) / std::max(LengthSquared(edge), 1e-20f));
      if (Distance(point, on) < Distance(point, best)) best = on;
    }
    return best;
  }
};

// World-space triangles of the skins that can be seen, all people in one list, so a rope round
// several is measured against whoever is nearest.
std::vector<Triangle> SkinOf(const std::vector<RagdollBindable*>& people) {
  std::vector<Triangle> triangles;
  for (const RagdollBindable* person : people)
    for (SkinnedMeshRenderer* skin : person->Owner().AllInChildren<SkinnedMeshRenderer>()) {
      if (!skin->IsVisible()) continue;
      Mesh body;
      // Baked for a scale of one, which goes with a pose made of position and rotation alone.
      skin->Bake(body, SkinnedMeshRenderer::BakeFor::ScaleOne);
      const Pose pose{skin->Owner().Position(), skin->Owner().Rotation()};
      for (Vec3& point : body.positions) point = pose.ToWorld(point);
      // The bound t + 2 leaves out an incomplete triple at the end of the index list.
      for (std::size_t t = 0; t + 2 < body.triangles.size(); t += 3)
        triangles.push_back({body.positions[body.triangles[t]], body.positions[body.triangles[t + 1]],
                             body.positions[body.triangles[t + 2]]});
    }
  return triangles;
}

// How far the rope stands off the skin, m; negative where it lies inside. A twentieth of it may lie worse.
struct Gaps {
  float deepest, farthest;
  float hidden;  // share of the rope that isn't seen

  // Takes every sixth rope point, finds its nearest triangle and gives the distance a sign by the
  // side of that triangle it lies on. Needs at least one rope point. Without any skin the gaps
  // stay infinite and count as outside, so limits on the farthest gap fail.
  Gaps(const BolaView& bola, const std::vector<RagdollBindable*>& people) {
    const std::vector<Triangle> skin = SkinOf(people);
    std::vector<float> gaps;
    for (std::size_t i = 0; i < bola.Owner().Get<LineRenderer>()->points.size(); i += 6) {
      const Vec3 point = bola.RopePointWorld(static_cast<int>(i));
      float least = Infinity;
      bool isOutside = true;
      for (const Triangle& one : skin) {
        constexpr float longest = 0.2f;  // m, of their edges
        // No spot of a triangle is farther from its corner a than its longest edge. With least at
        // 0.05 and that corner 0.3 away, nothing on it can be nearer than 0.1, so it is skipped.
        // This holds only while no edge is longer than 0.2 m.
        if (Distance(point, one.a) - longest > least) continue;
        const Vec3 on = one.ClosestTo(point);
        if (Distance(point, on) >= least) continue;
        least = Distance(point, on);
        // The cross product follows the corner order, so the sign relies on skin triangles being
        // wound with their normals outward. A point exactly in the plane counts as outside.
        isOutside = Dot(point - on, Cross(one.b - one.a, one.c - one.a)) >= 0;
      }
      gaps.push_back(isOutside ? least : -least);
    }
    std::sort(gaps.begin(), gaps.end());
    // Sorted from deepest to farthest, so of 100 samples these are numbers 5 and 94, counted from
    // 0. With fewer than 20 samples the division gives 0 and the true extremes are taken.
    deepest = gaps[gaps.size() / 20];
    farthest = gaps[gaps.size() - 1 - gaps.size() / 20];
    constexpr float ropeRadius = 0.015f;
    // Counts the samples below -0.015, where the rope's middle lies deeper than its own radius and
    // the whole thickness is under the skin. The search relies on the sorting above.
    hidden = static_cast<float>(std::lower_bound(gaps.begin(), gaps.end(), -ropeRadius) - gaps.begin()) /
             static_cast<float>(gaps.size());
  }
};
constexpr float HandsBreadth = 0.12f, SoftAndClothed = 0.1f;  // m

// ---- As they are played ----------------------------------------------------------------------------------

struct Stroke {
  // One stroke over one person of a shipped or development level. Rows that leave out the last two
  // fields expect a single bound person and at most 0.3 of the rope hidden.
  const char *what, *level, *person;
  Vec2 from, to;  // m beside the hips, as they are seen
  std::size_t bound = 1;
  float hidden = 0.3f;  // share of the rope that may lie under the skin and clothes
};

struct RopeOnPeople : testing::TestWithParam<Stroke>, WholeGame {};

TEST_P(RopeOnPeople, StaysOnThemWhateverTheyDo) {
  const Stroke& stroke = GetParam();
  LevelRun::PlayLevel(stroke.level);
  Yard::Pass(1.2f);

  std::vector<RagdollBindable*> people;
  FindAll(people);
  const auto target =
      std::find_if(people.begin(), people.end(), [&](auto* person) { return person->Owner().Name() == stroke.person; });
  ASSERT_NE(target, people.end());
  const Vec3 hips = (*target)->ClusterAnchorBody()->Position();
  // Offsets are laid in the upright plane through the hips and then turned into screen points, so
  // the same metres fit whatever distance the camera has. The hips are read once, and the stroke
  // doesn't follow somebody who moves on.
  const auto seen = [&](Vec2 beside) { return Vec2(Camera::Main()->WorldToScreen(hips + Vec3(beside, 0))); };
  Input::Feed(Input::Pointer::Press, seen(stroke.from));
  Input::Feed(Input::Pointer::Drag, seen(stroke.to));
  Input::Feed(Input::Pointer::Release, seen(stroke.to));
  // The strokes have only been fed in so far; a step has to pass before a bola can be looked for.
  Yard::Pass(Yard::Step);
  auto* bola = FindFirst<BolaView>();
  ASSERT_TRUE(bola);
  // A reference to the live points, which change with each step. That is why the places to compare
  // with are copied before time passes.
  const std::vector<Vec3>& rope = bola->Owner().Get<LineRenderer>()->points;
  for (int i = 0; i < 150 && !bola->IsBaked(); ++i) {
    const Vec3 a = rope.front(), b = rope.back();
    // Asked before the step, since the wrap may begin or end within it. Only steps that start in
    // the winding and don't finish it are measured; the change from flight to wrap and the final
    // baking would distort the figure.
    const bool isWinding = bola->Sim()->Wrap();
    Yard::Pass(Yard::Step);
    if (!isWinding || bola->IsBaked()) continue;
    EXPECT_LT(std::max(Distance(a, rope.front()), Distance(b, rope.back())), 0.605f) << "a weight jumps at " << i;
  }
  ASSERT_TRUE(bola->IsBaked());
  EXPECT_TRUE(BolaLauncher::ResolveWrapFxV2(nullptr)) << "every player gets the finer wrap";
  // From here on the list holds only who was bound, so the gaps aren't measured against
  // bystanders. It also makes the iterator to the target stale; the hips were copied before.
  std::erase_if(people, [](auto* person) { return !person->IsBound(); });
  EXPECT_EQ(people.size(), stroke.bound);

  std::vector<Vec3> before, earlier;
  const auto& parts = people.front()->controller->Parts();
  for (int i = 0; i < 100; ++i) {
    // Shifts the history by one: earlier gets the rope of a step ago and before gets the present
    // one. In the first round earlier is still empty, so the jump check below has nothing to go
    // through until the second.
    earlier = std::exchange(before, rope);
    std::vector<Vec3> speeds;
    for (const auto& part : parts) speeds.push_back(part.body->Velocity());
    Yard::Pass(Yard::Step);
    // A limb that loses 5 m/s in a step falls short of its former way by 5 * Step metres, and the
    // rope on it does the same. That much is added to the allowance. Only the limbs of the first
    // bound person are looked at.
    float landing = 0;  // of the limb that hits the floor hardest
    for (std::size_t p = 0; p < parts.size(); ++p)
      landing = std::max(landing, Distance(parts[p].body->Velocity(), speeds[p]) * Yard::Step);
    // Compares this step's way with the last one's, so steady movement counts as nothing: places
    // 0, 0.1, 0.2 give 0, while 0, 0.1, 0.3 give 0.1.
    for (std::size_t p = 0; p < earlier.size(); ++p)
      ASSERT_LT(Distance(rope[p] - before[p], before[p] - earlier[p]), 0.15f + landing) << "jumps at " << i;
    // Lets steps 19, 39, 59, 79 and 99 through, so the skin is measured five times while the jumps
    // are checked in each step.
    if (i % 20 != 19) continue;
    const Gaps gaps(*bola, people);
    EXPECT_GT(gaps.deepest, -SoftAndClothed) << i;
    EXPECT_LT(gaps.hidden, stroke.hidden) << i;
    // One person allows 0.12 m, several 0.12 * 1.35 = 0.162 m.
    EXPECT_LT(gaps.farthest, HandsBreadth * (people.size() > 1 ? 1.35f : 1)) << i;  // it spans the gaps between them
    // The weights have to hang at the two ends of the rope, A at the first point and B at the
    // last.
    EXPECT_LT(Distance(bola->Owner().Child("WeightA")->Position(), bola->RopePointWorld(0)), 0.05f) << i;
    EXPECT_LT(
        Distance(bola->Owner().Child("WeightB")->Position(), bola->RopePointWorld(static_cast<int>(rope.size()) - 1)),
        0.05f)
        << i;
  }
}

// The what of a row becomes the name of its test, so it has to be unique and made of letters,
// digits or underscores. The bundle's stroke is 2.4 m wide and has to catch all three.
INSTANTIATE_TEST_SUITE_P(
    Levels, RopeOnPeople,
    testing::Values(Stroke{"Chest", "Level_001_Yard", "Dancer", {-0.7f, 0.3f}, {0.7f, 0.3f}},
                    Stroke{"KickingLegs", "Level_002_SnowStop", "Woman", {-0.7f, -0.35f}, {0.7f, -0.35f}, 1, 0.15f},
                    Stroke{"HeadToFoot", "Level_001_Yard", "Dancer", {0, -0.9f}, {0, 1}},
                    Stroke{"OverACoat", "Level_002_SnowStop", "Woman", {0, -0.9f}, {0, 1}, 1, 0.15f},
                    Stroke{"SittingOnALedge", "Level_006_RooftopPigeons", "Accountant", {-0.7f, -0.3f}, {0.7f, 0.55f}},
                    Stroke{"LyingOnABench", "Dev/Held", "Bencher", {-0.7f, 0}, {0.7f, 0}},
                    Stroke{"Bundle", "Level_003_BeachKick", "Middle", {-1.2f, 0}, {1.2f, 0}, 3}),
    [](const auto& stroke) { return stroke.param.what; });

// ---- Bent and cowering people ------------------------------------------------------------------------------

// No rings stand in the air above somebody who hides the head or bends a knee.
TEST(BoundPerson, IsWoundOnlyWhereItsBodyIs) {
  const struct {
    const char* what;
    int pose, turn;  // degrees; 180 faces us
    float height;    // m, at which the stroke runs
  } cases[] = {{"cowers, hit low", 12, 180, 0.65f},          {"cowers, hit at the head", 12, 180, 0.95f},
               {"cowers beside us, hit low", 12, 90, 0.65f}, {"cowers beside us, hit at the head", 12, 90, 0.95f},
               {"dances with bent knees", 4, 90, 0.45f},     {"stands on guard", 0, 180, 1.05f}};
  for (const auto& [what, pose, turn, height] : cases) {
    SCOPED_TRACE(what);
    // Built anew for each case, so that no person or rope of the last one is left in the scene.
    WholeGame game;
    const std::string level = game.path + "/Bent.json";
    // The stream is a temporary: it is closed at the end of this statement, so the level is fully
    // written before PlayLevel reads it. The blanks are filled with turn first and then pose, the
    // other way round than in the table.
    std::ofstream(level) << fmt::format(
        R"({{ "name": "Bent", "template": "Levels/Dev/Game", "children": [
              {{ "name": "Far", "template": "People/Woman", "position": [1.6, 0, 8] }},
              {{ "name": "Near", "template": "People/Jogger", "position": [0, 0, -5], "rotation": [0, {}, 0],
                 "RagdollWalker": {{ "stopDistance": 99, "arrivalPoseIndex": {} }} }} ] }})",
        turn, pose);
    LevelRun::PlayLevel(level);
    Yard::Pass(0.6f);
    // Takes z = -5, where the near person stands, so the height of the stroke is true for that one
    // and not for the one farther off.
    const auto seen = [height = height](float beside) {
      return Vec2(Camera::Main()->WorldToScreen({beside, height, -5}));
    };
    Input::Feed(Input::Pointer::Press, seen(-0.7f));
    Input::Feed(Input::Pointer::Drag, seen(0.7f));
    Input::Feed(Input::Pointer::Release, seen(0.7f));
    Yard::Pass(Yard::Step);
    const auto* bola = FindFirst<BolaView>();
    ASSERT_TRUE(bola);
    for (int i = 0; i < 150 && !bola->IsBaked(); ++i) Yard::Pass(Yard::Step);
    const auto members = bola->BoundMembers();
    // Without members this stays null and the assertion below reports it, instead of reading past
    // an empty list.
    auto* person = members.empty() ? nullptr : dynamic_cast<RagdollBindable*>(members[0].get());
    ASSERT_TRUE(person && person->IsBound());

    // Heights are compared along the axis the rope winds round rather than straight up, so a bent
    // body is judged by its own slant.
    const Vec3 along = bola->Sim()->Wrap()->surface.axis;
    float body = -Infinity, rope = -Infinity;
    for (const Triangle& one : SkinOf({person})) body = std::max(body, Dot(one.a, along));
    for (std::size_t i = 0; i < bola->Owner().Get<LineRenderer>()->points.size(); ++i)
      rope = std::max(rope, Dot(bola->RopePointWorld(static_cast<int>(i)), along));
    // The rope may reach at most 5 cm past the body's farthest skin along the axis; rings above a
    // hidden head would be beyond that.
    EXPECT_LT(rope, body + 0.05f);
    EXPECT_LT(Gaps(*bola, {person}).farthest, 0.185f);  // still loose
  }
}

// ---- Down a slope and into the air -------------------------------------------------------------------------

TEST(BoundPerson, KeepsTheRopeOnWhileItRollsAndIsThrown) {
  Yard yard;
  auto& root = *new SceneObject("Level");
  root.Add<Level>().wrapFxV2 = true;
  auto& slope = *new SceneObject("Slope", &root);
  // The slab is 1 m thick and tilted by 40 degrees, so its surface lies 0.5 / cos 40 = 0.653 m
  // above its middle. That brings it to y = 0 at z = -1, right under the person's feet.
  slope.SetPose({0, -0.65f, -1}, Euler(-40, 0, 0));  // toward the camera
  slope.Add<BoxCollider>().SetSize({6, 1, 12});
  auto& person =
      *Instantiate(*Assets::Template("People/Man"), {0, 0, -1}, Euler(0, 180, 0), &root).Get<RagdollBindable>();
  auto& launcher = root.Add<BolaLauncher>();
  launcher.config = Assets::Load<BolaConfig>("Tuning/Bola");
  launcher.SetTargets({&person});
  Yard::Pass(0.1f);
  const BolaView& bola = *launcher.Launch(std::vector<Vec2>{{340, 930}, {740, 930}});
  for (int i = 0; i < 200 && !bola.IsBaked(); ++i) Yard::Pass(Yard::Step);
  ASSERT_TRUE(person.IsBound());

  // Turning about the shared centre of mass keeps the spin from adding a shift of its own to the
  // given velocity.
  const auto push = [&](Vec3 velocity, Vec3 spin) {
    person.ApplyClusterRigidField(velocity, spin, person.ClusterCenterOfMass());
  };
  const Vec3 start = person.ClusterCenterOfMass();
  // Rounds last 0.3 s. The shove down the slope comes after the first, and by the sixth the person
  // has had 1.2 s to roll more than 1 m toward the camera; only then is it thrown up.
  for (int i = 0; i < 8; ++i) {
    if (i == 1) push({0, 0, -3}, {-8, 0, 0});
    if (i == 5) {
      EXPECT_LT(person.ClusterCenterOfMass().z, start.z - 1) << "it rolls";
      push({2, 6, 1}, {6, 2, -5});
    }
    Yard::Pass(0.3f);
    const Gaps gaps(bola, {&person});
    EXPECT_GT(gaps.deepest, -SoftAndClothed) << i;
    EXPECT_LT(gaps.farthest, HandsBreadth) << i;
  }
}

// ---- Again, as they tumble ---------------------------------------------------------------------------------

TEST(BoundPerson, IsHuggedByALaterRopeThatMeetsItTumbling) {
  for (const Vec3 turn : {Vec3(0, 0, 40), Vec3(40, 20, 0), Vec3(-50, 60, 10), Vec3(0, 0, 180)}) {
    SCOPED_TRACE(ToText(turn));
    Yard yard;
    auto& root = *new SceneObject("Level");
    root.Add<Level>().wrapFxV2 = true;
    auto& person = *Instantiate(*Assets::Template("People/Man"), {}, Euler(0, 180, 0), &root).Get<RagdollBindable>();
    auto& launcher = root.Add<BolaLauncher>();
    launcher.config = Assets::Load<BolaConfig>("Tuning/Bola");
    launcher.SetTargets({&person});
    const auto parts = person.controller->Parts();
    // Throws across the trunk as it is seen at that moment and returns the finished rope, or null
    // if it vanished or wasn't done in 200 steps.
    const auto bind = [&](float slant, Vec3 spin) -> const BolaView* {
      const auto seen = [&](RagdollBindable::PartId part) {
        return Vec2(yard.camera->WorldToScreen(person.controller->Part(part)->body->Position()));
      };
      const Vec2 at = seen(RagdollBindable::PartId::Hips),
                 trunk = glm::normalize(seen(RagdollBindable::PartId::Head) - at);
      // (trunk.y, -trunk.x) is at right angles to the trunk on the screen, and slant tips the
      // stroke along it. For an upright trunk (0, 1) and a slant of 0.7 the half stroke is (220,
      // 154).
      const Vec2 half = (Vec2(trunk.y, -trunk.x) + trunk * slant) * 220.0f;
      // The Ref turns empty if the bola is removed, so the loops below ask it again each time
      // before using it.
      const Ref<BolaView> bola = launcher.Launch(std::vector<Vec2>{at - half, at + half});
      while (bola && bola->Sim()->State() == Sim::BolaState::Flight) Yard::Pass(Yard::Step);
      // Given once the flight is over, so the body tumbles while the rope winds. A spin of (7, 6,
      // 4) adds a velocity of (1.4, 1.2, 0.8); the first bind passes zero for both.
      person.ApplyClusterRigidField(spin * 0.2f, spin, person.ClusterCenterOfMass());
      for (int i = 0; i < 200 && bola && !bola->IsBaked(); ++i) Yard::Pass(Yard::Step);
      return bola && bola->IsBaked() ? bola.get() : nullptr;
    };
    Yard::Pass(0.1f);
    ASSERT_TRUE(bind(0, {}));

    // Read before the loop, which moves the hips themselves; reading them inside would shift the
    // parts that come after.
    const Vec3 hips = person.ClusterAnchorBody()->Position();
    for (const auto& part : parts) {  // into the air
      Rigidbody& body = *part.body;
      // Turns the whole body about its hips and sets those at 1.2 m. With a half turn about z, a
      // part that was 0.5 m above the hips ends up at 1.2 - 0.5 = 0.7 m. Position and rotation
      // need the same turn, or the joints would be torn.
      body.SetPose(Vec3(0, 1.2f, 0) + Euler(turn) * (body.Position() - hips), Euler(turn) * body.Rotation());
      body.SetVelocity(Up * 2.0f);
      body.SetAngularVelocity(Zero);
    }
    const BolaView* later = bind(0.7f, {7, 6, 4});
    ASSERT_TRUE(later);
    for (int i = 0; i < 6; ++i) {
      Yard::Pass(0.2f);
      // Half as much again as for a calm person, 0.18 m, checked over the 1.2 s after the second
      // bind.
      EXPECT_LT(Gaps(*later, {&person}).farthest, HandsBreadth * 1.5f) << i;
    }
  }
}

// A stroke across the eyes, also where a fruit or a bomb stands for the head; a level may use any numbers.
TEST(BoundPerson, IsCaughtByTheHeadWhateverItIs) {
  // The last two rows give no rope points and no turns at all; the throw still has to bind.
  const struct {
    const char* who;
    int ropePoints = 33;
    float turns = 4;
  } cases[] = {{"Man"}, {"FoodHead"}, {"BombHead"}, {"Man", 0}, {"Man", 33, 0}};
  for (const auto& [who, ropePoints, turns] : cases) {
    Yard yard;
    Assets::SetRoot(Assets::ShippedRoot());
    const SceneObject& somebody =
        Instantiate(*Assets::Template(std::string("People/") + who), Zero, AngleAxis(180, Up));
    auto& person = *somebody.Get<RagdollBindable>();
    auto& root = *new SceneObject("Level");
    root.Add<Level>().wrapFxV2 = true;
    auto& launcher = root.Add<BolaLauncher>();
    // Starts from the defaults in the code and not from the tuning file that the tests above load.
    auto config = std::make_shared<BolaConfig>();
    config->ropePointCount = ropePoints;
    config->maxTurnsPerSide = turns;
    config->fullBodyWrap = false;
    launcher.config = config;
    launcher.SetTargets({&person});
    Yard::Pass(0.3f);
    const Vec3 eyes = yard.camera->WorldToScreen({0, 1.65f, 0});
    // Level with the eyes and 200 to either side, so it is the head that is in the way and hardly
    // anything else.
    launcher.Launch(std::vector<Vec2>{{eyes.x - 200, eyes.y}, {eyes.x + 200, eyes.y}});
    Yard::Pass(2.5f);
    EXPECT_TRUE(person.IsBound()) << who << " " << ropePoints << " " << turns;
  }
}

}  // namespace
}  // namespace Doduva::Bola
