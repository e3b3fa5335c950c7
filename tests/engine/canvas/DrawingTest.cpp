// What a canvas looks like, read back from the picture.
#include <gtest/gtest.h>

#include "tests/engine/canvas/CanvasScene.h"

namespace Engine {
namespace {

constexpr Color Red{1, 0, 0}, Green{0, 1, 0}, Blue{0, 0, 1};

class DrawingTest : public CanvasScene {
 protected:
  DrawingTest() {
    // Replaces the size that CanvasScene has set, before the graphics open. The canvas keeps its
    // 1080 × 1920 units.
    SetScreen({108, 192});  // ten units a pixel
    Graphics::Open(true);
    if (!Graphics::IsOpen()) return;
    // Being made first, the black ground lies under the other images and is the canvas's child 0.
    // A test that wants to see a lower canvas has to switch it off.
    MakeImage(Color::Black, {0, 0}, {1080, 1920});
  }
  ~DrawingTest() override {
    World::Reset();
    Graphics::Close();
  }

  Image& MakeImage(Color color, Vec2 corner, Vec2 size, SceneObject* parent = nullptr) {
    Image& image = Make("Image", parent).Add<Image>();
    image.color = color;
    // Anchors and pivot are zero, so the corner is the lower left one, measured from the parent's
    // lower left.
    image.Area().Place({0, 0}, {0, 0}, corner, size);
    return image;
  }
  void Draw() {
    Frame();
    Graphics::DrawFrame();
    pixels_ = Graphics::ReadPixels();
  }
  std::string At(int x, int y) const {  // from the lower left, as #rrggbb
    // Rows are stored from the top, hence 191 - y, with four bytes a pixel. At(0, 0) starts at
    // byte 191 * 108 * 4 = 82512.
    const std::uint8_t* pixel = &pixels_[(static_cast<std::size_t>(191 - y) * 108 + static_cast<std::size_t>(x)) * 4];
    return fmt::format("#{:02x}{:02x}{:02x}", pixel[0], pixel[1], pixel[2]);
  }
  int CountBright() const {
    int count = 0;
    // Looks at the red byte only: white and red count, pure green and blue do not.
    for (std::size_t i = 0; i < pixels_.size(); i += 4) count += pixels_[i] > 128;
    return count;
  }
  // A square with a frame of one pixel in another colour.
  static std::shared_ptr<Sprite> Framed(int size, Color frame, Color inside) {
    auto texture = std::make_shared<Texture>(size, size);
    // The smallest distance to the four sides is zero exactly on the outermost ring.
    for (int y = 0; y < size; ++y)
      for (int x = 0; x < size; ++x)
        texture->Set(x, y, std::min({x, y, size - 1 - x, size - 1 - y}) == 0 ? frame : inside);
    // Without smoothing the colours stay unmixed when stretched, so pixels can be compared
    // exactly.
    texture->smooth = false;
    texture->Changed();
    // A border of one texel on each side, matching the ring. With the scale set below it covers
    // one pixel of this screen.
    auto sprite = Sprite::Of(texture, Vec4(1));
    sprite->pixelsPerUnit = 10;
    return sprite;
  }

 private:
  std::vector<std::uint8_t> pixels_;
};

TEST_F(DrawingTest, LaterChildrenLieOnTopAndGroupsFadeWhatIsBelow) {
  Image& red = MakeImage(Red, {100, 100}, {400, 400});
  CanvasGroup& group = red.Owner().Add<CanvasGroup>();
  MakeImage(Green, {0, 0}, {200, 400}, &red.Owner());
  // Overlaps the green child but is a sibling of the red image, so the group on the red one does
  // not fade it.
  MakeImage(Blue, {100, 100}, {200, 100});
  Draw();
  EXPECT_EQ(At(45, 45), "#ff0000");
  EXPECT_EQ(At(15, 45), "#00ff00");
  EXPECT_EQ(At(15, 15), "#0000ff");
  EXPECT_EQ(At(9, 45), "#000000");
  group.alpha = 0.4f;
  Draw();
  EXPECT_EQ(At(45, 45), "#660000");
  // Green is 0.4 * 255 = 102, or 66 in hex. The red below it is 0.4 and is let through by 1 - 0.4,
  // which makes 0.24 * 255 = 61, or 3d.
  EXPECT_EQ(At(15, 45), "#3d6600");  // the child over its parent, both faded
  EXPECT_EQ(At(15, 15), "#0000ff");
}

TEST_F(DrawingTest, CanvasesLieInTheirOrderAndMasksCut) {
  Canvas& under = (new SceneObject("Under"))->Add<Canvas>();
  under.sortingOrder = -1;
  MakeImage(Green, {0, 0}, {1080, 1920}, &under.Owner());
  // Hides the black ground, which would otherwise cover the canvas below.
  canvas.Owner().Children()[0]->SetActive(false);
  SceneObject& window = Make("Window");
  window.Add<RectMask>();
  window.Get<UiRect>()->Place({0, 0}, {0, 0}, {200, 200}, {300, 300});
  // Runs from unit 100 to 1100, while its window spans only 200 to 500. Pixels 15 and 55 in its
  // row would be red without the mask.
  MakeImage(Red, {-100, 100}, {1000, 100}, &window);
  Draw();
  EXPECT_EQ(At(25, 35), "#ff0000");
  EXPECT_EQ(At(15, 35), "#00ff00");
  EXPECT_EQ(At(55, 35), "#00ff00");
}

TEST_F(DrawingTest, BordersOfANineSliceKeepTheirSize) {
  Image& image = MakeImage(Color::White, {100, 100}, {400, 200});
  // Plainly stretched, each of the five texels would be eight pixels wide and pixel 11 would still
  // be red. Sliced, the border stays one pixel wide and only the middle grows.
  image.sprite = Framed(5, Red, Green);
  image.fill = Image::Fill::Sliced;
  Draw();
  EXPECT_EQ(At(10, 20), "#ff0000");
  EXPECT_EQ(At(11, 20), "#00ff00");
  EXPECT_EQ(At(48, 20), "#00ff00");
  EXPECT_EQ(At(49, 20), "#ff0000");
  EXPECT_EQ(At(30, 29), "#ff0000");
}

TEST_F(DrawingTest, FillsAndKeptAspect) {
  Image& image = MakeImage(Color::White, {0, 0}, {400, 200});
  // Square and of one colour, so green shows just where the image is filled. With its aspect kept
  // it shrinks to 200 × 200 units and stays at the left, where the pivot is: pixels 0 to 19.
  image.sprite = Framed(4, Green, Green);
  const struct {
    Image::Fill fill;
    float amount;
    bool keepAspect;
    const char* inside;
  } cases[] = {// left end, right end, upper right of the centre, lower left of the centre
               {Image::Fill::Simple, 1, false, "1111"},        {Image::Fill::Simple, 1, true, "1001"},
               {Image::Fill::Horizontal, 0.5f, false, "1001"}, {Image::Fill::Radial, 0.25f, false, "0010"},
               {Image::Fill::Radial, 0.75f, false, "0111"},    {Image::Fill::Radial, 0, false, "0000"}};
  for (const auto& [fill, amount, keepAspect, inside] : cases) {
    image.fill = fill;
    image.fillAmount = amount;
    image.keepAspect = keepAspect;
    Draw();
    std::string found;
    // The image's centre is at pixel (20, 10), so the four points lie in four different quarters.
    // The radial fill starts at the top and runs clockwise: 0.75 reaches the upper right, lower
    // right and lower left, and leaves the left end at (1, 11) bare.
    for (const auto& [x, y] : {std::pair{1, 11}, {38, 9}, {22, 15}, {18, 5}})
      found += At(x, y) == "#00ff00" ? '1' : '0';
    EXPECT_EQ(found, inside) << ToText(fill) << " " << amount;
  }
}

// Lifts every letter by as much as it is told.
class Lift : public MeshEffect {
 public:
  float by = 0;
  std::size_t seen = 0;
  void Change(UiMesh& mesh) override {
    // The count on arrival tells what the effects before this one have done to the mesh.
    seen = mesh.vertices.size();
    for (UiVertex& vertex : mesh.vertices) vertex.position.y += by;
  }
};

TEST_F(DrawingTest, TextsPassThroughTheirEffectsInOrder) {
  Text& text = Make("Text").Add<Text>();
  text.text = "HH";
  text.size = 400;
  Lift& before = text.Owner().Add<Lift>();
  Outline& outline = text.Owner().Add<Outline>();
  outline.color = Red;
  outline.distance = Vec2(30);
  Lift& after = text.Owner().Add<Lift>();
  Draw();
  EXPECT_EQ(before.seen, 2u * 4);
  // The outline turns each letter into nine, eight shifted copies and the letter itself, and the
  // second Lift comes after it.
  EXPECT_EQ(after.seen, 2u * 4 * 9);
  const int bright = CountBright();
  EXPECT_GT(bright, 300);

  before.by = 10000;
  Draw();
  EXPECT_EQ(CountBright(), bright);  // nobody has said that the effect changed
  // The mesh is kept between frames, so a change inside an effect shows only after this call.
  // 10000 units lift the text far off the canvas.
  text.MarkDirty();
  Draw();
  EXPECT_EQ(CountBright(), 0);
  before.by = 0;
  // A new text is noticed without MarkDirty, and the rebuild takes up the new lift as well.
  text.text = "H";
  Draw();
  EXPECT_NEAR(CountBright(), bright / 2, bright / 8);
  outline.SetEnabled(false);
  Draw();
  // Switching the outline off rebuilds the mesh without its copies: one letter, four vertices.
  EXPECT_EQ(after.seen, 4u);
}

TEST_F(DrawingTest, ManySizesAtOnceFindRoomInTheSameFrame) {
  SceneObject& column = Make("Column");
  for (int i = 0; i < 40; ++i) {
    Text& text = Make("Text", &column).Add<Text>();
    text.text = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    text.size = 400.0f + static_cast<float>(i);
    text.color = Red;
    // Far above the canvas, 1920 units high: these letters need room on the paper but add nothing
    // to the bright pixels.
    text.Area().Place({0, 0}, {0, 0}, {0, 5000}, {10, 10});
  }
  Text& last = Make("Last").Add<Text>();  // its letters may stand where others stood before
  last.text = "I";
  last.size = 1500;
  Draw();
  const int bright = CountBright();
  EXPECT_GT(bright, 300);
  Draw();
  // The same count in the second frame shows that the first was already complete, although room
  // had to be found for so many letters.
  EXPECT_EQ(CountBright(), bright);
}

}  // namespace
}  // namespace Engine
