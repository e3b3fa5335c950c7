// Masks cut out of pictures.
#include <gtest/gtest.h>

#include "game/people/head/MaskMeshMath.h"
#include "game/people/head/MaskMeshSet.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::ActiveRagdoll {
namespace {

using Math = MaskMeshMath;

int Kept(const Math::Occupancy& cells) { return static_cast<int>(std::ranges::count(cells, true)); }

TEST(MaskMesh, KeepsEveryCellWithAPixelThatIsOpaqueEnough) {
  constexpr int width = 100, height = 50;
  std::vector<std::uint8_t> pixels(width * height * 4);
  // Reads the pixels anew at each call, so every change below is seen. The fourth byte of a pixel
  // is its alpha, and 64 is the least that counts.
  const auto cells = [&] { return Math::BuildOccupancy(pixels, width, height, 24, 24, 64); };
  EXPECT_EQ(Kept(cells()), 0);
  pixels[4 * (3 * width + 99) + 3] = 63;
  EXPECT_EQ(Kept(cells()), 0);
  pixels[4 * (3 * width + 99) + 3] = 64;  // the second row of cells begins with the third row of pixels
  EXPECT_EQ(Kept(cells()), 1);
  // Pixel column 99 falls into cell 99 × 24 / 100 = 23 and pixel row 3 into cell 3 × 24 / 50 = 1,
  // both rounded down; cells are stored row by row.
  EXPECT_TRUE(cells()[24 + 23]);
  EXPECT_EQ(Kept(Math::BuildOccupancy({}, width, height, 24, 24, 64)), 0);
}

TEST(MaskMesh, DropsSpecks) {
  Math::Occupancy cells{1, 0, 1, 1,  //
                        0, 1, 0, 0,  //
                        0, 0, 0, 1};
  EXPECT_EQ(Math::PruneIslands(cells, 4, 3, 1), 0);
  // The three single cells go. The pair at the top right is joined by an edge and just large
  // enough to stay.
  EXPECT_EQ(Math::PruneIslands(cells, 4, 3, 2), 3) << "corners don't join";
  EXPECT_EQ(Kept(cells), 2);
}

TEST(MaskMesh, IsASolidWithoutGaps) {
  const Math::Occupancy one{0, 0, 0, 0, 1, 0, 0, 0, 0};
  const Math::MaskMeshData cell = Math::BuildMeshData(one, 3, 3, 0.3f, 0.3f, 0.4f, 0.02f, 1);
  EXPECT_EQ(cell.frontVertexCount, 4);
  EXPECT_EQ(cell.backVertexCount, 4);
  EXPECT_EQ(cell.boundaryEdgeCount, 4);
  // Front and back have 4 corners each. Each of the 4 edges gets a wall with 4 vertices of its
  // own, 16 together, and 2 triangles, 8 together.
  EXPECT_EQ(cell.vertices.size(), 4 + 4 + 16u);
  EXPECT_EQ(cell.triangles.size(), 3 * (2 + 2 + 8u));

  // Every face looks away from its middle, so none is inside out; together they enclose its volume.
  const Math::Occupancy ring{1, 1, 1, 1, 0, 1, 1, 1, 1};
  // A radius of 100 makes the mask almost flat, so its volume is simply 8 cells × 0.1 × 0.1 ×
  // 0.02. The hole in the middle needs inner walls too.
  const Math::MaskMeshData mask = Math::BuildMeshData(ring, 3, 3, 0.3f, 0.3f, 100, 0.02f, 0);
  float volume = 0;
  for (std::size_t i = 0; i < mask.triangles.size(); i += 3) {
    const auto corner = [&](std::size_t k) { return mask.vertices[static_cast<std::size_t>(mask.triangles[i + k])]; };
    volume += Dot(corner(0), Cross(corner(1), corner(2))) / 6;
  }
  EXPECT_NEAR(volume, 8 * 0.1f * 0.1f * 0.02f, 1e-5f);
}

TEST(MaskMesh, BendsBackAroundTheHead) {
  EXPECT_LT(Distance(Math::CurvePoint(0, 0, 0.4f), Zero), 1e-5f);
  // On a ball of radius 0.4, √(0.4² − 0.24²) = 0.32, which is 0.08 behind the front. The normal
  // there is (0.24, 0.32) / 0.4 = (0.6, 0.8).
  EXPECT_NEAR(Math::CurvePoint(0.24f, 0, 0.4f).z, -0.08f, 1e-5f);
  EXPECT_LT(Distance(Math::CurveNormal(0.24f, 0, 0.4f), {0.6f, 0, 0.8f}), 1e-4f);
  // Beyond the radius the root would be of a negative number; the depth stays just short of 0.4
  // instead.
  EXPECT_NEAR(Math::CurvePoint(3, 0, 0.4f).z, -0.382f, 1e-3f) << "wider than the ball";
}

TEST(MaskMesh, IsMadeFromAPictureOfASet) {
  const NewWorld world;
  const auto mask = Assets::Load<Mesh>("Meshes/People/DinosaurMask");
  ASSERT_TRUE(mask);
  EXPECT_GT(mask->positions.size(), 400u);
  EXPECT_EQ(mask->normals.size(), mask->positions.size());
  const auto set = Assets::Load<MaskMeshSet>("People/Masks/All");
  EXPECT_EQ(set->IndexOfTexture(set->entries[0].texture.get()), 0);
  EXPECT_EQ(set->IndexOfTexture(nullptr), -1);
  EXPECT_FALSE(set->FindByName(""));
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
