// The scene darkens while the player draws; targets don't.
#include "engine/core/Time.h"
#include "game/people/face/Face.h"
#include "game/view/aiming/DrawDimFx.h"
#include "game/view/aiming/DrawDimPass.h"
#include "tests/engine/core/NewWorld.h"
#include "tests/engine/picture/PictureScene.h"

namespace Doduva {
namespace {

struct DrawDimTest : Engine::PictureTest {
  // Frames of 0.01 s are short enough that checks 0.02 s apart can tell the end of a fade.
  static void Pass(float seconds) { NewWorld::Pass(seconds, 0.01f); }
};

TEST_F(DrawDimTest, FadesInRealTimeAndFromWhereItIs) {
  Time::SetScale(0.2f);
  DrawDimFx::SafeClear();
  auto& dim = DrawDimFx::Instance();
  dim.SetOutlineParams(true, 0.8f, Color::White, 3, 0);
  dim.SetDrawDim(true, 0.6f, Color::Black, 0.12f, 0.18f);
  Pass(0.06f);
  EXPECT_NEAR(dim.Shown().intensity01, 0.3f, 1e-3f);
  EXPECT_NEAR(dim.Shown().outlineAlpha01, 0.4f, 1e-3f);
  DrawDimFx::SafeClear();
  Pass(0.08f);
  EXPECT_TRUE(DrawDimFx::WouldEnqueue());
  Pass(0.02f);
  EXPECT_FALSE(DrawDimFx::WouldEnqueue());

  // An intensity above 1 ends at 1, and fades of zero length are complete after one frame.
  dim.SetDrawDim(true, 1.5f, Color::Black, 0, 0);
  Pass(0.01f);
  EXPECT_EQ(dim.Shown().intensity01, 1);
}

TEST_F(DrawDimTest, TargetsStayBrightWithAnEvenLineRoundThem) {
  constexpr float distance = 5;  // m from the camera: 64 pixels are 5.8 m
  auto& target = Show(Mesh::Sphere(), {0, 0, distance - 5}, Plain({0, 1, 0}));
  target.Owner().SetLocalScale(2);
  auto& wall = Show(Mesh::Quad(), {0, -1.5f, -1.5f}, Plain({1, 0, 0}));  // before its lower half
  wall.Owner().SetLocalScale({6, 2, 1});
  auto& face = Make("Face", {0, 0, 0}).Add<Face>();
  face.Owner().SetParent(&target.Owner());
  auto& eye = (new SceneObject("Eye", &face.Owner()))->Add<MeshRenderer>();
  auto& sparks = (new SceneObject("Sparks", &target.Owner()))->Add<LineRenderer>();
  sparks.Owner().SetActive(false);
  DrawDimFx::MarkBindableRenderers(&target);
  DrawDimFx::MarkOutlineRenderers(&target);
  // 7 is 111 in binary and 3 is 011: what hangs below a face and what draws lines lack the third
  // bit, which the target itself has.
  EXPECT_EQ(target.renderLayers, 7u);
  EXPECT_EQ(eye.renderLayers, 3u);
  EXPECT_EQ(sparks.renderLayers, 3u);

  // The undimmed colours have to be read first, as everything below is compared with them.
  Graphics::DrawFrame();
  const auto bright = Middle(), lit = Pixel(32, 50);
  auto& dim = DrawDimFx::Instance();
  // The width counts in pixels of a picture 1080 wide: 50.625 of those are 3 of the 64 here.
  dim.SetOutlineParams(true, 1, {0, 0, 1}, 3 * 1080.0f / 64, 0);
  dim.SetDrawDim(true, 0.7f, Color::Black, 0.01f, 0.01f);
  Pass(0.02f);
  Graphics::DrawFrame();
  EXPECT_EQ(Middle(), bright);
  EXPECT_LT(Pixel(32, 50).r, lit.r * 3 / 4);
  EXPECT_EQ(Pixel(32, 50).g, 0);               // nothing of the target shines through
  const auto LineFrom = [&](glm::ivec2 way) {  // pixels of it on the way out of the middle
    int width = 0;
    // The ball's edge lies about 11 pixels from the middle, so 20 pixels reach past the line. The
    // way down isn't tried, for the wall is there.
    for (int i = 0; i < 20; ++i) width += Pixel(32 + way.x * i, 31 + way.y * i).b > 200;
    return width;
  };
  EXPECT_NEAR(LineFrom({0, -1}), 3, 1);
  EXPECT_NEAR(LineFrom({1, 0}), 3, 1);
  EXPECT_NEAR(LineFrom({-1, 0}), 3, 1);

  DrawDimFx::SafeClear();
  Pass(0.02f);
  Graphics::DrawFrame();
  EXPECT_EQ(Pixel(32, 50), lit);
}

}  // namespace
}  // namespace Doduva
