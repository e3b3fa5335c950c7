/*
 * Checks that meshes can be simplified and broken without changing the solid that they describe.
 * Areas, volumes and open edges are measured before and after, since the triangles themselves may
 * be cut differently. Pieces from the breaker also go through the optimizer, so the two are tested
 * in a row. Breaking needs a world and a frame afterwards before its results are looked up; the
 * tests of bands need neither.
 */
#include <stdexcept>

#include <gtest/gtest.h>

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/services/util/MeshBreaker.h"
#include "game/services/util/MeshOptimizer.h"
#include "tests/engine/picture/MeshMeasures.h"

namespace Pelko {
namespace {

using Band = MeshOptimizer::Band;

// World and log are global, so both are put back afterwards for the tests that follow.
struct MeshToolsTest : testing::Test {
  MeshToolsTest() {
    World::Reset();
    Log::SetQuiet(true);
  }
  ~MeshToolsTest() override {
    Log::SetQuiet(false);
    World::Reset();
  }
};

// A flat mesh of these triangles.
Mesh Flat(std::vector<Vec3> positions, std::vector<std::uint32_t> triangles) {
  Mesh mesh;
  // Has to come before the move below, which takes the positions that are counted here.
  mesh.normals.assign(positions.size(), Forward);
  mesh.positions = std::move(positions);
  mesh.triangles = std::move(triangles);
  return mesh;
}

TEST_F(MeshToolsTest, OptimizerTurnsEachFaceIntoFewTriangles) {
  const Mesh square = Flat({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {0, 1, 2, 0, 2, 3});
  // Still two triangles, but cut along the other diagonal, from corner 3 to corner 1.
  EXPECT_EQ(MeshOptimizer::Optimize(square, 0.99f, 10).triangles, (std::vector<std::uint32_t>{3, 0, 1, 3, 1, 2}));
  const Mesh cube = MeshOptimizer::Optimize(*Mesh::Cube(), 0.99f, 10);
  // Six faces with four corners and two triangles each can't get any smaller: 6 · 4 = 24 corners
  // and 6 · 2 · 3 = 36 indices.
  EXPECT_EQ(cube.positions.size(), 24u);
  EXPECT_EQ(cube.triangles.size(), 36u);
  EXPECT_NEAR(VolumeOf(cube), 1, 1e-5f);

  // A wheel of 40 spokes is one polygon; without its hub it has 38 triangles. One spoke has no area.
  std::vector<Vec3> rim{{0, 0, 0}, {1, 0, 0}};
  std::vector<std::uint32_t> spokes{1, 1, 0};
  for (std::uint32_t i = 1; i <= 40; ++i) {
    // Corner 1 is there already, so 39 more are added, 9° apart. The last spoke closes the ring,
    // as 40 % 40 + 1 leads back to corner 1.
    if (i < 40) rim.push_back(AngleAxis(static_cast<float>(i) * 9, Forward) * Right);
    spokes.insert(spokes.end(), {0, i, i % 40 + 1});
  }
  const Mesh wheel = Flat(rim, spokes), fewer = MeshOptimizer::Optimize(wheel, 0.9999f, 20);
  EXPECT_EQ(fewer.triangles.size(), 38u * 3);
  float area = 0;
  for (std::size_t i = 0; i < fewer.triangles.size(); i += 3) {
    const auto corner = [&](std::size_t which) { return fewer.positions[fewer.triangles[i + which]]; };
    // The z of the cross product has a sign, so a triangle turned the wrong way would be
    // subtracted and the sum would fall short.
    area += Cross(corner(1) - corner(0), corner(2) - corner(0)).z / 2;
  }
  // Each of the 40 spokes has the area sin 9° / 2, together about 3.13.
  EXPECT_NEAR(area, 20 * std::sin(9 * DegToRad), 1e-3f);
}

TEST_F(MeshToolsTest, OptimizerRefusesLargeMeshes) {
  Mesh apart;
  for (std::uint32_t i = 0; i < 101; ++i) {
    const auto x = static_cast<float>(i) * 2;
    // The triangles are 1 wide and start 2 apart, so they share neither corners nor edges.
    apart.Append(Flat({{x, 0, 0}, {x + 1, 0, 0}, {x, 1, 0}}, {0, 1, 2}));
  }
  EXPECT_THROW(MeshOptimizer::Optimize(apart, 0.99f, 4), std::length_error);
}

TEST(MeshOptimizerBand, LosesRepeatedCornersAndFolds) {
  // A band is a closed ring, so its ends are neighbours too: in 5, 0, 1, 2, 0 the way goes from 0
  // to 5 and back, and 5 drops out. Folds can nest: without 6, the two 5s meet and vanish in turn.
  // 0, 1, 0, 1 encloses nothing.
  const std::pair<std::vector<int>, std::vector<int>> cases[] = {
      {{0, 0, 1, 2, 2}, {0, 1, 2}}, {{0, 1, 5, 1, 2}, {0, 1, 2}},       {{5, 0, 1, 2, 0}, {0, 1, 2}},
      {{0, 1, 2, 0, 5}, {0, 1, 2}}, {{0, 1, 5, 6, 5, 1, 2}, {0, 1, 2}}, {{0, 1, 0, 1}, {}},
  };
  for (const auto& [corners, left] : cases) {
    Band band(corners);
    band.Simplify();
    // Fewer than three corners make no triangle, so such a rest counts as empty. Where the ring
    // starts is left open; each expected corner just has to occur once.
    EXPECT_TRUE(left.empty() ? band.Indices().size() < 3 : band.Indices().size() == left.size()) << band.ToText();
    for (const int corner : left)
      EXPECT_EQ(std::count(band.Indices().begin(), band.Indices().end(), corner), 1) << band.ToText();
  }
}

MeshRenderer& NewCube() {
  auto& renderer = (new SceneObject("Cube"))->Add<MeshRenderer>();
  renderer.mesh = Mesh::Cube();
  renderer.Owner().SetLocalPose({0, 5, 0}, Euler(20, 30, 0));
  renderer.Owner().SetLocalScale({2, 1, 1});
  return renderer;
}

TEST_F(MeshToolsTest, ACubeBreaksIntoEightClosedPiecesThatFlyApart) {
  for (const bool keep : {true, false}) {
    // Pieces of the round before would be counted by FindAll. The seed is set anew as well, so
    // both rounds start from the same random numbers.
    World::Reset();
    Random::Seed(3);
    MeshRenderer& cube = NewCube();
    const Ref<SceneObject> target = &cube.Owner();
    const auto inside = std::make_shared<Material>();
    // Each of the 3 rounds of cutting doubles the pieces: 2³ = 8. The blast starts at the cube's
    // own centre.
    MeshBreaker::Break({&cube}, inside, 3, {{0, 5, 0}, 500, 5}, keep);
    World::Frame(0.02f);
    EXPECT_EQ(static_cast<bool>(target), keep);

    std::vector<MeshRenderer*> pieces;
    FindAll(pieces);
    EXPECT_EQ(pieces.size(), 8u);
    // Volumes are measured in the mesh's own space, so the sum is 1 although the cube is stretched
    // to twice its width.
    float volume = 0;
    for (const MeshRenderer* piece : pieces) {
      EXPECT_EQ(piece->FirstMaterial(), inside);
      EXPECT_EQ(OpenEdges(*piece->mesh), 0);
      volume += VolumeOf(*piece->mesh);
      const Mesh simpler = MeshOptimizer::Optimize(*piece->mesh, 0.9999f, 14);
      EXPECT_LE(simpler.triangles.size(), piece->mesh->triangles.size());
      EXPECT_LT(simpler.positions.size(), piece->mesh->positions.size());
      EXPECT_EQ(OpenEdges(simpler), 0);
      EXPECT_NEAR(VolumeOf(simpler), VolumeOf(*piece->mesh), 1e-3f);

      const auto* body = piece->Owner().Get<Rigidbody>();
      // A target that is kept gets no Rigidbody; the other pieces must have one. Their velocity
      // has to point away from the centre of the blast.
      EXPECT_EQ(body != nullptr, !keep || &piece->Owner() != target.get());
      if (!body) continue;
      EXPECT_GT(Dot(body->Velocity(), body->WorldCenterOfMass() - Vec3(0, 5, 0)), 0);
    }
    EXPECT_NEAR(volume, 1, 1e-3f);
  }
}

TEST_F(MeshToolsTest, PartsOfABrokenThingBreakToo) {
  MeshRenderer &body = NewCube(), &knob = NewCube();
  knob.Owner().SetParent(&body.Owner());
  MeshBreaker::Break({&body, &knob}, std::make_shared<Material>(), 1, {{0, 5, 0}, 500, 5}, false);
  World::Frame(0.02f);
  std::vector<MeshRenderer*> pieces;
  FindAll(pieces);
  // One round of cutting on two things makes 2 · 2 pieces, the child included.
  EXPECT_EQ(pieces.size(), 4u);
}

}  // namespace
}  // namespace Pelko
