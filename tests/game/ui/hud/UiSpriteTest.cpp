// Shapes drawn by code, and the strips of the screen that notches take.
#include "game/ui/hud/CaptureCountPopEffect.h"
#include "game/ui/hud/SafeAreaMath.h"
#include "game/ui/hud/TopSafeAreaOffsetter.h"
#include "game/ui/hud/UiSpriteFactory.h"
#include "tests/engine/canvas/CanvasScene.h"

namespace Doduva::UI {
namespace {

using Sprites = UiSpriteFactory;

// Each pixel has four bytes with alpha as the last, and rows count from the bottom. In a picture
// 128 wide, (64, 0) is byte (0 * 128 + 64) * 4 + 3 = 259.
int AlphaAt(const Sprites::Picture& sprite, int x, int y) {
  const Texture& texture = *sprite->texture;
  return texture.pixels[static_cast<std::size_t>(y * texture.width + x) * 4 + 3];
}

struct UiSpriteTest : CanvasScene {};

TEST_F(UiSpriteTest, EachShapeIsDrawnOnce) {
  // Sizes are first brought into a permitted range: 4 and 8 end up as the same picture, and 1000
  // becomes 512, as the name shows.
  EXPECT_EQ(Sprites::Circle(4), Sprites::Circle(8));
  EXPECT_EQ(Sprites::Circle(1000)->name, "UiSprite_circle_512");
  EXPECT_NE(Sprites::EnemyFaceCross(64, true), Sprites::EnemyFaceCross(64, false));
  const Sprites::Picture before = Sprites::Cart(32);
  Sprites::ReleaseAll();
  EXPECT_NE(Sprites::Cart(32), before);
}

TEST_F(UiSpriteTest, TheyLookAsTheyShould) {
  // A radius of 63 gives 2 * 63 + 2 = 128 pixels, so two columns and rows between the borders are
  // left to be stretched.
  const auto pill = Sprites::RoundedRect(63);
  EXPECT_EQ(pill->Size(), Vec2(128));
  EXPECT_EQ(pill->border, Vec4(63));
  EXPECT_EQ(AlphaAt(pill, 0, 0), 0);
  EXPECT_EQ(AlphaAt(pill, 64, 0), 255);
  EXPECT_EQ(AlphaAt(Sprites::RoundedRect(63, true), 0, 0), 255) << "round at the top alone";

  const auto fade = Sprites::HorizontalFade(64);
  // Alpha grows by x / 64, so the last column has 63 / 64 * 255 = 251 and full strength is not
  // reached within the picture.
  EXPECT_EQ(std::pair(AlphaAt(fade, 0, 0), AlphaAt(fade, 63, 0)), std::pair(0, 251));

  const auto lock = Sprites::Padlock(100);
  for (const auto& [x, y, alpha] : {std::tuple(25, 30, 255), {50, 34, 0}, {50, 70, 255}, {50, 58, 0}, {5, 90, 0}})
    EXPECT_EQ(AlphaAt(lock, x, y), alpha) << x << ", " << y << ": body, keyhole, shackle, inside it, outside";

  const auto ring = Sprites::DashedCircle(64, 8, 4);
  int drawn = 0;
  for (int x = 0; x < 64; ++x)
    for (int y = 0; y < 64; ++y) drawn += AlphaAt(ring, x, y) > 127;
  // The ring lies between the radii 32 and 24, and the gaps take half of it: Pi * 448 / 2 is about
  // 704 pixels. The 30 allow for ragged edges.
  EXPECT_NEAR(drawn, Pi * (32 * 32 - 24 * 24) / 2, 30) << "half of it";
  EXPECT_GT(AlphaAt(Sprites::TriangleUp(64, 32), 32, 28), AlphaAt(Sprites::TriangleUp(64, 32), 4, 28));
}

TEST_F(UiSpriteTest, ChangedDigitsHopAndFlash) {
  auto& pop = Make("Count").Add<CaptureCountPopEffect>();
  UiMesh mesh;
  for (int digit = 0; digit < 3; ++digit) mesh.AddQuad({{}, {1, 1}}, {}, {0, 0, 0, 1});
  // The bits of the mask count from the last digit, so 0b11 means the second and third quads. The
  // first stays where it is, and black goes halfway to white, which gives 0.5.
  pop.SetPop(0b11, 12, 0.5f, {1, 1, 1, 1});
  pop.Change(mesh);
  EXPECT_EQ(mesh.vertices[0].position.y, 0);
  EXPECT_EQ(mesh.vertices[4].position.y, 12);
  EXPECT_FLOAT_EQ(mesh.vertices[8].color.g, 0.5f);
}

TEST_F(UiSpriteTest, NotchesAreMeasuredByTheScreensWidth) {
  const Vec2 screen(1440, 3200);
  // The canvas is 1080 wide, so 1440 pixels are scaled by 0.75. Above the safe area 3200 - 96 -
  // 2984 = 120 pixels are left, which makes 90, and the 96 below make 72.
  EXPECT_FLOAT_EQ(SafeAreaMath::TopInsetCanvasPx({{0, 96}, {1440, 2984}}, screen), 90);
  EXPECT_FLOAT_EQ(SafeAreaMath::BottomInsetCanvasPx({{0, 96}, {1440, 2984}}, screen), 72);
  EXPECT_EQ(SafeAreaMath::BottomInsetCanvasPx({{0, 96}, {1440, 3201}}, screen), 0) << "that can't be";

  auto& button = Make("Retry");
  button.Add<UiRect>().Place({0, 1}, {0, 1}, {0, -100}, {150, 150});
  auto& offsetter = button.Add<TopSafeAreaOffsetter>();
  Frame();
  EXPECT_EQ(button.Get<UiRect>()->position.y, -100);
  // A safe area 1830 high leaves 90 of 1920 at the top, and -219 - 90 = -309. The value set in
  // baseY replaces the -100 at which the button was placed.
  Graphics::SetSafeArea({{0, 0}, {1080, 1830}});
  offsetter.baseY = -219;
  Frame();
  EXPECT_EQ(button.Get<UiRect>()->position.y, -309);
}

}  // namespace
}  // namespace Doduva::UI
