// What renderers show and how large it is: skins, lines, trails.
#include "engine/core/Time.h"
#include "engine/picture/Ribbon.h"
#include "tests/engine/picture/PictureScene.h"

using namespace Engine;

namespace {

class RendererTest : public ::testing::Test {
 protected:
  // The comma makes the reset come first; an object made before it would belong to the world that
  // is being cleared.
  RendererTest() : object((World::Reset(), *new SceneObject("Object"))) {}
  ~RendererTest() override { World::Reset(); }
  SceneObject& object;
};

// A pole of 2 m with a bone at its foot and one at its middle.
std::shared_ptr<Mesh> Pole() {
  // The upper cylinder spans y = 1 to 2, and its morph "Long" spans 1 to 3, so full weight lifts
  // the top by 1 m.
  auto mesh = std::make_shared<Mesh>();
  mesh->Read(R"({"bones": {"Foot": {}, "Knee": {"at": [0, 1, 0]}}, "shapes": [
    {"cylinder": 0.1, "height": 1, "at": [0, 0.5, 0], "bone": "Foot"}, {"cylinder": 0.1, "height": 1, "at": [0, 1.5, 0], "bone": "Knee",
     "morphs": {"Long": {"height": 2, "at": [0, 2, 0]}}}]})");
  return mesh;
}

TEST_F(RendererTest, SkinsFollowTheirBones) {
  // The objects bear the names of the mesh's bones, which is how the skin finds them below its own
  // object.
  auto& foot = *new SceneObject("Foot", &object);
  auto& knee = *new SceneObject("Knee", &foot);
  knee.SetLocalPosition(Up);
  auto& skin = object.Add<SkinnedMeshRenderer>();
  skin.mesh = Pole();
  object.SetPosition({5, 0, 0});
  EXPECT_LT(Distance(skin.WorldBounds().Max(), Vec3(5.1f, 2, 0.1f)), 0.02f);
  knee.SetLocalRotation(Euler(0, 0, -90));  // the upper half points to +x
  // The knee stands at (5, 1, 0). Its half now reaches 1 m along x to 6, and its radius reaches up
  // to y = 1.1.
  EXPECT_LT(Distance(skin.WorldBounds().Max(), Vec3(6, 1.1f, 0.1f)), 0.02f);
  object.SetLocalScale(2);
  // Doubling applies to what is measured from the object: 5 + 2 * 1 = 7 and 2 * 1.1 = 2.2.
  EXPECT_LT(Distance(skin.WorldBounds().Max(), Vec3(7, 2.2f, 0.2f)), 0.04f);

  Mesh baked;
  // Baking leaves out the object's position of 5 in both cases. The default also takes out its
  // scale, so the pole measures 1 to the side; ScaleOne keeps the scale in the points, which gives
  // 2.
  skin.Bake(baked);
  EXPECT_LT(Distance(baked.bounds.Max(), Vec3(1, 1.1f, 0.1f)), 0.02f);
  skin.Bake(baked, SkinnedMeshRenderer::BakeFor::ScaleOne);
  EXPECT_LT(Distance(baked.bounds.Max(), Vec3(2, 2.2f, 0.2f)), 0.04f);
}

TEST_F(RendererTest, BlendShapesMayPassTheirFullWeight) {
  new SceneObject("Knee", new SceneObject("Foot", &object));
  object.Descendant("Knee")->SetLocalPosition(Up);
  auto& skin = object.Add<SkinnedMeshRenderer>();
  skin.mesh = Pole();
  // Weights are percentages and aren't held at 100: the top rises from 2 by 1.5 * 1 m to 3.5.
  skin.SetBlendWeight(skin.mesh->BlendShapeIndex("Long"), 150);
  EXPECT_NEAR(skin.WorldBounds().Max().y, 3.5f, 0.01f);
  const auto bones = skin.Bones();
  // This is another mesh object with equal bones, so both the bones that were found and the weight
  // that was set have to survive the exchange.
  skin.SetMesh(Pole());  // the same bones
  EXPECT_EQ(skin.bones, bones);
  EXPECT_EQ(skin.BlendWeight(0), 150);
}

TEST_F(RendererTest, LinesKnowTheirSpaceAndWidth) {
  auto& line = object.Add<LineRenderer>();
  object.SetPosition({0, 3, 0});
  const Vec3 points[] = {{0, 0, 0}, {4, 0, 0}};
  line.SetPoints(points, 2);
  line.SetWidths(0.2f, 1);
  // The bounds grow by half of the greater width, here 0.5, on every side. The object's height of
  // 3 doesn't count until worldSpace is off.
  EXPECT_LT(Distance(line.WorldBounds().Max(), Vec3(4.5f, 0.5f, 0.5f)), 1e-4f);
  line.worldSpace = false;
  EXPECT_LT(Distance(line.WorldBounds().Max(), Vec3(4.5f, 3.5f, 0.5f)), 1e-4f);
}

TEST_F(RendererTest, TrailsGrowAndFadeInGameTime) {
  auto& trail = object.Add<TrailRenderer>();
  trail.seconds = 0.5f;
  for (int i = 0; i < 20; ++i) {
    object.SetPosition({static_cast<float>(i) * 0.1f, 0, 0});
    World::Frame(0.05f);
  }
  // After 20 frames the object is at x = 1.9. Half a second is 10 frames of 0.1 m, so the oldest
  // point left lies near 0.9.
  EXPECT_NEAR(trail.WorldBounds().Min().x, 0.9f, 0.2f);
  // With the scale at 0 frames go by but game time doesn't, so the points mustn't age.
  Time::SetScale(0);
  for (int i = 0; i < 20; ++i) World::Frame(0.05f);
  EXPECT_GT(trail.trail.size(), 7u);
  Time::SetScale(1);
  // Without new points the trail can run out: 12 frames of 0.05 s make 0.6 s, more than the 0.5 s
  // a point lives.
  trail.emitting = false;
  for (int i = 0; i < 12; ++i) World::Frame(0.05f);
  EXPECT_TRUE(trail.trail.empty());
}

TEST_F(RendererTest, ATrailRunsInArcsBetweenFewPoints) {
  auto& trail = object.Add<TrailRenderer>();
  // Without width the bounds show the middle line alone. The points lie on a circle of radius 1,
  // and those at -30 and 30 degrees have x = 0.866. Straight pieces would stop there; only an arc
  // reaches 1.
  trail.startWidth = trail.endWidth = 0;
  for (const float angle : {-90.0f, -30.0f, 30.0f, 90.0f}) {
    object.SetPosition(AngleAxis(angle, Up) * Right);
    World::Frame(0.02f);
  }
  EXPECT_NEAR(trail.WorldBounds().Max().x, 1, 0.02f);
}

// There and back in a hairpin, seen from the front and more and more from its side.
TEST(Streak, TurnsInItsOwnWidthWithoutFoldingOver) {
  constexpr float Width = 0.12f;
  constexpr Vec3 Eye{0, 0, -6};
  // Twice the signed area of a triangle in the xy plane, which the eye on the z axis faces. The
  // sign tells which way round it is seen.
  const auto cross = [](Vec3 a, Vec3 b, Vec3 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); };
  for (const float radius : {0.005f, 0.02f, 0.05f, 0.1f})
    for (const float tilt : {0.0f, 60.0f, 89.0f}) {
      std::vector<RibbonPoint> path;
      const auto put = [&](float x, float y) { path.push_back({AngleAxis(tilt, Right) * Vec3(x, y, 0), Width}); };
      // The path comes in along y = -radius, turns through a half circle in steps of 10 degrees
      // and leaves along y = radius. For the small radii the ribbon is far wider than the bend,
      // which is what makes it prone to fold.
      for (int i = 6; i > 0; --i) put(static_cast<float>(i) * -0.06f, -radius);
      for (int i = -9; i <= 9; ++i)
        put(radius * std::cos(static_cast<float>(i) * Pi / 18), radius * std::sin(static_cast<float>(i) * Pi / 18));
      for (int i = 1; i <= 6; ++i) put(static_cast<float>(i) * -0.06f, radius);

      const std::vector<StreakSection> sections = LayStreak(path, Eye, Up);
      std::vector<std::array<Vec3, 3>> triangles;
      float area = 0, flipped = 0;
      for (std::size_t i = 0; i < sections.size(); ++i) {
        const StreakSection& now = sections[i];
        const Vec3 middle = path[now.point].position;
        // However the sections are laid in the bend, neither edge may leave the path's point by
        // more than half the width.
        ASSERT_LE(std::max(Distance(middle, now.left), Distance(middle, now.right)), Width * 0.5f + 1e-5f);
        if (i == 0) continue;
        const StreakSection& last = sections[i - 1];
        const Vec3 before = path[last.point].position;
        // Two neighbouring sections span two quads, one on each side of the middle line, and each
        // is cut into two triangles with the same winding.
        for (const auto& [a, b, c] : {std::array{last.left, before, now.left},
                                      {now.left, before, middle},
                                      {before, last.right, middle},
                                      {middle, last.right, now.right}}) {
          triangles.push_back({a, b, c});
          area += std::abs(cross(a, b, c));
          flipped += std::max(-cross(a, b, c), 0.0f);
        }
      }
      // Which winding counts as the front doesn't matter, only that nearly everything shares it,
      // so the smaller share is taken as flipped.
      flipped = std::min(flipped, area - flipped);
      EXPECT_LT(flipped, area * 0.01f) << radius << " m at " << tilt;
      if (tilt > 0) continue;  // the way back lies behind the way there

      // Counts the places of a fine grid that lie in at least one and in at least two triangles.
      // The strict comparisons leave out places on an edge, so neighbours that merely touch don't
      // count as overlapping. Up to 2 % may be covered twice.
      int once = 0, twice = 0;
      for (float x = -0.4f; x < 0.2f; x += 0.0037f)
        for (float y = -0.2f; y < 0.2f; y += 0.0037f) {
          const Vec3 at{x, y, 0};
          const auto over = std::count_if(triangles.begin(), triangles.end(), [&](const auto& t) {
            const float a = cross(t[0], t[1], at), b = cross(t[1], t[2], at), c = cross(t[2], t[0], at);
            return (a > 0 && b > 0 && c > 0) || (a < 0 && b < 0 && c < 0);
          });
          once += over > 0;
          twice += over > 1;
        }
      EXPECT_LT(twice, once / 50) << "shines twice at " << radius << " m";
    }
}

TEST_F(RendererTest, OwnMaterialsAndBlocksLeaveTheSharedOneAlone) {
  auto& renderer = object.Add<MeshRenderer>();
  const auto shared = std::make_shared<Material>("Lit");
  renderer.materials = {shared, shared};
  // The first call puts a copy into slot 0, and later calls return that same copy. Slot 1 keeps
  // the shared material although both slots began with it.
  const auto own = renderer.OwnMaterial();
  EXPECT_NE(own, shared);
  EXPECT_EQ(renderer.OwnMaterial(), own);
  EXPECT_EQ(renderer.materials[1], shared);
  // This is a copy, so the change takes effect only through SetBlock().
  PropertyBlock block = renderer.Block(1);
  block.SetFloat("_Smoothness", 1);
  renderer.SetBlock(block, 1);
  EXPECT_TRUE(renderer.Block(1).Has("_Smoothness"));
  EXPECT_TRUE(renderer.Block().IsEmpty());
  // Setting an empty block removes the slot's block altogether, so the renderer has none to
  // report.
  renderer.SetBlock({}, 1);
  EXPECT_EQ(renderer.BlockOrNull(1), nullptr);
}

TEST_F(PictureTest, ALineShowsItsColoursFromEndToEnd) {
  auto& line = Make("Line").Add<LineRenderer>();
  line.worldSpace = false;
  line.width = 1;
  line.SetColors({1, 0, 0}, {0, 1, 0});
  // 51 points from x = -2 to 2, evenly spaced, so the middle pixel sees red and green in equal
  // parts.
  for (int i = 0; i <= 50; ++i) line.points.push_back({static_cast<float>(i) * 0.08f - 2, 0, 0});
  Graphics::DrawFrame();
  EXPECT_GT(Pixel(12, 32).x, 230);
  EXPECT_GT(Pixel(51, 32).y, 230);
  EXPECT_NEAR(Middle().x, Middle().y, 12);
  line.points.clear();
  Graphics::DrawFrame();
  EXPECT_EQ(Middle(), glm::ivec3(0, 0, 0));
}

}  // namespace
