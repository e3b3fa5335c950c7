/*
 * Checks surfaces that are built from distance functions, and what is derived from meshes: halves,
 * thinned versions, shadow casters and plainer versions for far away. Most expected values come
 * from geometry, such as the area of a sphere or the length of a circle, so the tests don't depend
 * on how many triangles a method makes. Ball() supplies the unit sphere that is split and thinned,
 * and AreaOf() does much of the measuring. The tests of casters and plainer versions also check
 * that these are dropped once Changed() is called.
 */
#include "engine/picture/Solid.h"

#include <gtest/gtest.h>

#include "engine/picture/MeshSplit.h"
#include "engine/picture/MeshThin.h"

namespace Engine {
namespace {

// Half the length of the cross product is a triangle's area whichever way it is turned, so flipped
// triangles aren't noticed here.
float AreaOf(const Mesh& mesh) {
  float area = 0;
  for (std::size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const Vec3 a = mesh.positions[mesh.triangles[i]], b = mesh.positions[mesh.triangles[i + 1]],
               c = mesh.positions[mesh.triangles[i + 2]];
    area += Length(Cross(b - a, c - a)) / 2;
  }
  return area;
}

// The function gives the distance to the unit sphere, negative inside. The box reaches 1.2 to each
// side, so the whole surface lies within it; cell sets how finely it is sampled.
Mesh Ball(float cell = 0.1f) {
  return Shapes::Surface({[](Vec3 point) { return Length(point) - 1; }, {{}, Vec3(1.2f)}, cell});
}

TEST(SolidTest, ItsSurfaceIsClosedAndLooksOutwards) {
  const Mesh ball = Ball();
  // Counts directed edges. In a closed surface that is turned one way throughout, each occurs once
  // and its reverse exists too. The keys are indices, so neighbours have to share vertices and not
  // just positions.
  std::map<std::pair<std::uint32_t, std::uint32_t>, int> edges;
  for (std::size_t i = 0; i < ball.triangles.size(); i += 3)
    for (std::size_t k = 0; k < 3; ++k) ++edges[{ball.triangles[i + k], ball.triangles[i + (k + 1) % 3]}];
  for (const auto& [edge, count] : edges) {
    ASSERT_EQ(count, 1);
    ASSERT_TRUE(edges.contains({edge.second, edge.first}));
  }
  for (std::size_t i = 0; i < ball.positions.size(); ++i) {
    EXPECT_NEAR(Length(ball.positions[i]), 1, 1e-3f);
    EXPECT_GT(Dot(ball.normals[i], ball.positions[i]), 0.999f);
  }
  // One triangle is enough to tell outside from inside, as the edges have already shown that
  // neighbours are turned alike.
  const std::uint32_t* first = ball.triangles.data();
  const Vec3 a = ball.positions[first[0]], b = ball.positions[first[1]], c = ball.positions[first[2]];
  EXPECT_GT(Dot(Cross(b - a, c - a), a), 0);
  EXPECT_NEAR(AreaOf(ball), 4 * Pi, 0.1f);
}

// A small thing far from the middle of a large box must not be missed.
TEST(SolidTest, FindsSmallThings) {
  const Vec3 place{0.83f, -0.61f, 0.42f};
  const Mesh pea = Shapes::Surface({[&](Vec3 point) { return Distance(point, place) - 0.06f; }, {{}, Vec3(1)}, 0.03f});
  // The radius of 0.06 is just two cells. The expected area is 4 * Pi * 0.06², about 0.045.
  EXPECT_NEAR(AreaOf(pea), 4 * Pi * 0.0036f, 0.005f);
}

TEST(SolidTest, TheHalvesOfASplitMeshMeetAtTheLine) {
  const Mesh ball = Ball();
  // The function's sign decides the side, and its zero is the line of the cut: here the height
  // above y = 0.33.
  const MeshSplit split(ball, [&](std::uint32_t vertex, std::size_t) { return ball.positions[vertex].y - 0.33f; });
  EXPECT_NEAR(AreaOf(split.below) + AreaOf(split.above), AreaOf(ball), 1e-3f);
  // A cap of the unit sphere has the area 2 * Pi * height, and its height is 1 - 0.33 = 0.67.
  EXPECT_NEAR(AreaOf(split.above), 2 * Pi * 0.67f, 0.05f);
  for (const Vec3& position : split.below.positions) EXPECT_LT(position.y, 0.3301f);
  for (const Vec3& position : split.above.positions) EXPECT_GT(position.y, 0.3299f);
  float round = 0;
  // The seam holds pairs of vertices of below. Together they have to go once round the circle of
  // radius sqrt(1 - 0.33²) = 0.944, which is about 5.93 long.
  for (const auto& [a, b] : split.seam) {
    EXPECT_NEAR(split.below.positions[a].y, 0.33f, 1e-4f);
    round += Distance(split.below.positions[a], split.below.positions[b]);
  }
  EXPECT_NEAR(round, 2 * Pi * std::sqrt(1 - 0.33f * 0.33f), 0.05f);
}

TEST(SolidTest, AThinnedSurfaceKeepsItsShapeAndBorder) {
  const Mesh ball = Ball(0.05f);
  Mesh half =
      MeshSplit(ball, [&](std::uint32_t vertex, std::size_t) { return ball.positions[vertex].y - 0.33f; }).above;
  const std::size_t before = half.triangles.size();
  // Divides the list in two without cutting a triangle apart: 3003 entries give 3003 / 2 / 3 * 3 =
  // 1500 for the first part and 1503 for the second. Thin() then has to keep the two parts
  // adjoining and complete.
  half.parts = {{0, static_cast<int>(before) / 2 / 3 * 3, "Left"},
                {static_cast<int>(before) / 2 / 3 * 3, static_cast<int>(before - before / 2 / 3 * 3), "Right"}};
  const float area = AreaOf(half);
  Thin(half, 0.01f);
  EXPECT_LT(half.triangles.size(), before / 2);
  EXPECT_EQ(half.parts[1].first, half.parts[0].count);
  EXPECT_EQ(static_cast<std::size_t>(half.parts[1].first + half.parts[1].count), half.triangles.size());
  EXPECT_NEAR(AreaOf(half), area, area * 0.02f);
  std::map<std::pair<std::uint32_t, std::uint32_t>, int> edges;
  for (std::size_t i = 0; i < half.triangles.size(); i += 3) {
    Vec3 middle{};
    for (std::size_t k = 0; k < 3; ++k) {
      ++edges[{half.triangles[i + k], half.triangles[i + (k + 1) % 3]}];
      middle += half.positions[half.triangles[i + k]] / 3.0f;
    }
    // The middle of a triangle sinks below the sphere as the triangle grows, so this limits how
    // coarse the thinning may get.
    EXPECT_NEAR(Length(middle), 1, 0.03f);
  }
  float border = 0;
  for (const auto& [edge, count] : edges) {
    ASSERT_EQ(count, 1);
    // An edge without its reverse is on the border. The only border allowed is the cut at y =
    // 0.33, and it has to keep its length.
    if (edges.contains({edge.second, edge.first})) continue;
    EXPECT_NEAR(half.positions[edge.first].y, 0.33f, 1e-3f) << "a hole";
    border += Distance(half.positions[edge.first], half.positions[edge.second]);
  }
  EXPECT_NEAR(border, 2 * Pi * std::sqrt(1 - 0.33f * 0.33f), 0.05f);
}

TEST(SolidTest, AShadowIsThrownByAPlainerMeshUntilTheShapeChanges) {
  Mesh post;
  post.Read(R"({"shapes": [{"cylinder": 0.3, "height": 1, "round": 0.05, "steps": 4, "sides": 40}]})");
  const Mesh& caster = CasterOf(post);
  EXPECT_LT(caster.triangles.size(), post.triangles.size() / 2);
  Mesh measured = caster;
  measured.RecomputeBounds();
  EXPECT_LT(Distance(measured.bounds.Size(), post.bounds.Size()), 0.03f);

  const Mesh copy = post;  // may be bent before it is drawn
  // A copy doesn't take the plainer caster along: it throws its own shadow, so changing its points
  // can't leave it with an outdated one.
  EXPECT_EQ(&CasterOf(copy), &copy);
  for (Vec3& position : post.positions) position *= 2.0f;
  // Changed() has to follow the new positions; after it the mesh casts its own shadow again.
  post.Changed();
  EXPECT_EQ(&CasterOf(post), &post);
}

TEST(SolidTest, NoShadowFallsOnTheSkinThatThrowsIt) {
  constexpr float Radius = 0.5f, Body = 0.2f;
  Mesh ring;
  ring.Read(R"({"ring": [0.5, 0.2], "sides": 60})");
  const auto highest = [&](const Mesh& mesh) {  // m above the true ring, in the middles of triangles
    float height = -1;
    for (std::size_t i = 0; i < mesh.triangles.size(); i += 3) {
      Vec3 middle{};
      for (std::size_t k = 0; k < 3; ++k) middle += mesh.positions[mesh.triangles[i + k]] / 3.0f;
      // The distance from the circle of radius 0.5 in the xz plane, less the ring's thickness. The
      // point (0.7, 0, 0) gives 0.2 - 0.2 = 0.
      height = std::max(height, Length(Vec2(Length(Vec2(middle.x, middle.z)) - Radius, middle.y)) - Body);
    }
    return height;
  };
  EXPECT_LT(CasterOf(ring).triangles.size(), ring.triangles.size() * 3 / 4);
  // The caster may rise at most 3 mm above the drawn skin, or it would shade the surface it stands
  // for.
  EXPECT_LT(highest(CasterOf(ring)), highest(ring) + 0.003f);
}

TEST(SolidTest, WhatIsFarAwayHasFewerTrianglesOfTheSameColours) {
  Mesh post;
  post.Read(R"({"shapes": [
    {"cylinder": 0.1, "height": 1, "round": 0.03, "sides": 40, "color": "#ffffff"},
    {"cylinder": 0.105, "height": 0.2, "round": 0, "sides": 40, "color": "#ff0000"}]})");
  const auto red = [&](const std::vector<std::uint32_t>& triangles) {  // m²
    float area = 0;
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
      const Vec3 a = post.positions[triangles[i]], b = post.positions[triangles[i + 1]],
                 c = post.positions[triangles[i + 2]];
      // The first corner decides the colour. Plainer versions hold only triangles, whose indices
      // refer to the vertices of post itself.
      if (post.colors[triangles[i]].g < 0.5f) area += Length(Cross(b - a, c - a)) / 2;
    }
    return area;
  };
  // A copy, so the list outlives the call of Changed() below.
  const auto all = PlainerOf(post);
  ASSERT_GT(all.size(), 2u);
  EXPECT_LT(all.back().triangles.size(), post.triangles.size() / 3);
  for (const PlainerMesh& plainer : all) EXPECT_NEAR(red(plainer.triangles), red(post.triangles), 0.01f);
  post.Changed();
  EXPECT_TRUE(PlainerOf(post).empty());
}

TEST(SolidTest, ALegWithFewerTrianglesStillBendsAtItsKnee) {
  Mesh leg;
  for (int ring = 0; ring <= 20; ++ring)
    for (int side = 0; side < 12; ++side) {
      const float angle = static_cast<float>(side) * Pi / 6, height = static_cast<float>(ring) * 0.05f;
      leg.positions.push_back({std::cos(angle) * 0.06f, height, std::sin(angle) * 0.06f});
      // The weight passes from bone 0 to bone 1 between 0.4 and 0.6 m: at 0.45 the upper bone has
      // 0.25.
      const float upper = Clamp01((height - 0.4f) / 0.2f);
      leg.boneWeights.push_back({{0, 1, 0, 0}, {1 - upper, upper, 0, 0}});
      if (ring == 0) continue;
      // The remainder closes the ring, so side 12 is side 0 again.
      const auto at = [&](int ring, int side) { return static_cast<std::uint32_t>(ring * 12 + side % 12); };
      for (const std::uint32_t corner : {at(ring - 1, side), at(ring, side), at(ring, side + 1), at(ring - 1, side),
                                         at(ring, side + 1), at(ring - 1, side + 1)})
        leg.triangles.push_back(corner);
    }
  leg.RecomputeBounds();
  leg.RecomputeNormals();
  MakePlainer(leg);
  const auto& plainest = PlainerOf(leg).back().triangles;
  EXPECT_LT(plainest.size(), leg.triangles.size() / 3);
  for (std::size_t i = 0; i < plainest.size(); ++i) {
    // The next corner of the same triangle, wrapping at its end: for i = 5 that is 5 - 2 + 0 = 3.
    const float from = leg.positions[plainest[i]].y, to = leg.positions[plainest[i - i % 3 + (i + 1) % 3]].y;
    // Such an edge would span the whole zone of the bend and stay straight when the knee bends.
    EXPECT_FALSE(std::min(from, to) < 0.3f && std::max(from, to) > 0.7f) << "from shin to thigh";
  }
}

}  // namespace
}  // namespace Engine
