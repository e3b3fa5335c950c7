/*
 * Checks the scaler that makes the camera draw into a texture of its own size and can put that
 * texture into an Image on the screen. One test compares sizes on several screens, the other
 * compares pixels with and without the scaler.
 */
#include "game/services/screen/ScreenScaler.h"

#include "engine/canvas/Canvas.h"
#include "engine/services/Services.h"
#include "tests/engine/picture/PictureScene.h"

namespace Pelko {
namespace {

class ScreenScalerTest : public PictureTest {
 protected:
  void TearDown() override {
    Device::Told().screenDpi = 0;
    PictureTest::TearDown();
  }
};

TEST_F(ScreenScalerTest, KeepsItsDensityOnEveryScreen) {
  struct Case {
    int width, height;
    float dpi;
    int scaledWidth, scaledHeight;
  };
  // The first two come to 100 dots per inch: 1080 * 100 / 440 = 245.5 gives 246. The third tells
  // no density; its short side is raised to 240 and the long one grows alike, 300 * 1.2 = 360.
  for (const Case& c : {Case{1080, 2400, 440, 246, 546}, Case{720, 1280, 96, 750, 1334}, Case{200, 300, 0, 240, 360}}) {
    Graphics::SetScreenSize(c.width, c.height);
    Device::Told().screenDpi = c.dpi;
    auto& scaler = Make("Scaler").Add<ScreenScaler>();
    scaler.mainCamera = camera;
    scaler.ManualStart();
    EXPECT_EQ(scaler.ScaledWidth(), c.scaledWidth);
    EXPECT_EQ(scaler.ScaledHeight(), c.scaledHeight);
    EXPECT_EQ(camera->target->name, fmt::format("RT_{}x{}", c.scaledWidth, c.scaledHeight));
  }
}

TEST_F(ScreenScalerTest, ThePictureLooksTheSame) {
  Show(Mesh::Quad(), {-1.5f, 1.5f, 0}, Plain({0.8f, 0.2f, 0.1f})).Owner().SetLocalScale(2.0f);  // in the upper left
  Graphics::DrawFrame();
  const glm::ivec3 before = Pixel(12, 12);
  ASSERT_GT(before.x, 100);

  auto& picture = (new SceneObject("Picture", &Make("Screen").Add<Canvas>().Owner()))->Add<Image>();
  picture.Area().Stretch();
  auto& scaler = Make("Scaler").Add<ScreenScaler>();
  scaler.minVMin = 32;
  scaler.mainCamera = camera;
  scaler.blitDestination = &picture;
  scaler.ManualStart();
  World::Frame(0.02f);
  Graphics::DrawFrame();
  EXPECT_LE(glm::length(Vec3(Pixel(12, 12) - before)), 4);
  // The lower left stays black, so the copy isn't upside down.
  EXPECT_EQ(Pixel(12, 52), glm::ivec3(0));
}

}  // namespace
}  // namespace Pelko
