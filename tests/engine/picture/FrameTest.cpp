// What a frame shows: sides, order, light and layers, as pixels.
#include "tests/engine/picture/PictureScene.h"

using namespace Engine;

namespace {

const Color Red{1, 0, 0}, Green{0, 1, 0};

TEST_F(PictureTest, TrianglesShowTheSideOfTheirCrossProduct) {
  auto& quad = Show(Mesh::Quad(), {}, Plain(Green));
  quad.Owner().SetLocalScale(4);
  Graphics::DrawFrame();
  EXPECT_GT(Middle().y, 200);
}

}  // namespace
