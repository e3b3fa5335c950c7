// What a text measures, and the quads that it is made of.
#include <gtest/gtest.h>

#include "engine/canvas/Glyphs.h"
#include "tests/engine/canvas/CanvasScene.h"

namespace Engine {
namespace {

class TextTest : public CanvasScene {
 protected:
  Text& MakeText(std::string content, float size = 50) {
    Text& text = Make("Text").Add<Text>();
    text.text = std::move(content);
    text.size = size;
    return text;
  }
  static UiMesh MeshOf(Text& text) {
    UiMesh mesh;
    // Builds the quads directly. No frame is drawn, and these tests never open the graphics.
    text.Build(mesh);
    return mesh;
  }
};

TEST_F(TextTest, WidthIsKnownAtOnceAndTheSameOnEveryScreen) {
  Text& text = MakeText("12");
  const float width = text.PreferredWidth();
  EXPECT_GT(width, 20);
  text.SetText("1212");
  EXPECT_NEAR(text.PreferredWidth(), 2 * width, 0.01f);
  text.SetText("1212\n12");
  // The widest line counts, so a shorter second line changes nothing.
  EXPECT_NEAR(text.PreferredWidth(), 2 * width, 0.01f);
  SetScreen({333, 700});
  // Widths are in canvas units and don't depend on how many pixels the screen has.
  EXPECT_NEAR(text.PreferredWidth(), 2 * width, 0.01f);
  text.SetText("");
  EXPECT_EQ(text.PreferredWidth(), 0);
}

TEST_F(TextTest, OneQuadForEveryDrawnLetterInReadingOrder) {
  Text& text = MakeText("試し 撃ち\n∞+<>戻");
  const UiMesh mesh = MeshOf(text);
  ASSERT_EQ(mesh.vertices.size(), 9u * 4);  // the blank has none
  ASSERT_EQ(mesh.triangles.size(), 9u * 6);
  for (std::size_t i = 4; i < mesh.vertices.size(); i += 4) {
    // Four letters stand before the line break, so only the fifth quad starts further left than
    // the one before it.
    const bool newLine = i == 4 * 4;
    EXPECT_EQ(mesh.vertices[i].position.x < mesh.vertices[i - 4].position.x, newLine) << i / 4;
  }
  EXPECT_LT(mesh.vertices[4 * 4].position.y, mesh.vertices[0].position.y);
}

TEST_F(TextTest, AlignmentPutsItInItsRectangle) {
  Text& text = MakeText("HH");
  // The rectangle lies around its pivot, from -200 to 200 across and from -100 to 100 upwards.
  text.Area().size = {400, 200};
  for (const TextAlign align : {TextAlign::UpperLeft, TextAlign::MiddleCenter, TextAlign::LowerRight}) {
    text.align = align;
    const UiMesh mesh = MeshOf(text);
    const float left = mesh.vertices.front().position.x, right = mesh.vertices.back().position.x,
                height = mesh.vertices.front().position.y;
    const int side = align == TextAlign::UpperLeft ? -1 : align == TextAlign::LowerRight ? 1 : 0;
    // For the middle, left and right must cancel out. At the sides the outer edge must be near
    // -200 or 200; the 6 units allow for the gap between a letter and its edge.
    EXPECT_NEAR(side == 0 ? left + right : side < 0 ? left : right, 200.0f * static_cast<float>(side), 6);
    EXPECT_EQ(height > 30, side < 0);
    EXPECT_EQ(height<-60, side> 0);
  }
}

TEST_F(TextTest, WrappedLinesBreakAtBlanksAndBetweenJapaneseLetters) {
  Text& text = MakeText("");
  text.wrap = true;
  const auto linesOf = [&](const char* content, float lettersWide) {
    text.SetText("一二三四五六七八九十");
    // The units of this test come from the font itself: the width of one full-width letter, and
    // below it the height of one line. The number of lines is then the wrapped height divided by
    // that line height.
    const float letter = text.PreferredWidth() / 10;
    text.SetText("一");
    const float line = text.PreferredHeight();
    text.SetText(content);
    text.Area().size = {letter * lettersWide, 500};
    return RoundToInt(text.PreferredHeight() / line);
  };
  // The extra 0.2 of a letter keeps rounding from pushing the third letter onto the next line.
  EXPECT_EQ(linesOf("一二三四五六", 3.2f), 2);
  EXPECT_EQ(linesOf("一二三。五六", 3.2f), 3);   // the full stop begins no line: 一二 / 三。五 / 六
  EXPECT_EQ(linesOf("one two three", 3.2f), 3);  // half as wide
  EXPECT_EQ(linesOf("indivisible", 3.2f), 1);    // runs over
  // The empty line between the two breaks counts as a line of its own.
  EXPECT_EQ(linesOf("a\n\nb", 3.2f), 3);
}

TEST_F(TextTest, LettersAreDrawnAtTheSizeThatTheScreenShows) {
  Text& text = MakeText("W", 64);
  const auto paperShare = [&] {
    const UiMesh mesh = MeshOf(text);
    const Texture& paper = *text.DrawnTexture();
    // The height of the letter's place on the paper in texels: opposite corners of its quad, times
    // the paper's height.
    return (mesh.vertices[2].uv.y - mesh.vertices[0].uv.y) * static_cast<float>(paper.height);
  };
  const float full = paperShare();
  SetScreen({540, 960});
  // Half the pixels for the same units, so the letter is drawn half as high, give or take rounding
  // to whole texels.
  EXPECT_NEAR(paperShare(), full / 2, 1.5f);
  text.Owner().SetLocalScale(2);
  // Twice the scale on half the screen shows the letter at its first size again, and it is drawn
  // anew for that.
  EXPECT_NEAR(paperShare(), full, full * 0.25f);
}

TEST_F(TextTest, ManyLettersMoveNoneThatStandsAlready) {
  Text& text = MakeText("W", 100);
  const UiMesh before = MeshOf(text);
  // In texels, because a share of the paper changes when the paper grows while the letter's place
  // on it should not.
  const Vec2 corner = before.vertices[0].uv * Vec2(text.DrawnTexture()->width, text.DrawnTexture()->height);
  std::string kanji;
  // These 80 letters lie between U+4000 and U+4FFF, so their first UTF-8 byte is E4 throughout.
  // The other two carry six bits each: U+4E00 becomes E4 B8 80.
  for (char32_t letter = 0x4E00; letter < 0x4E00 + 80; ++letter)
    kanji += {char(0xE4), char(0x80 | (letter >> 6 & 63)), char(0x80 | (letter & 63))};
  const int moves = Font::Inside::moves;
  MeshOf(MakeText(kanji, 100));
  EXPECT_GT(Font::Inside::moves, moves);  // a larger paper; earlier shares of it are wrong now
  // Built again, because the shares in the mesh from before belong to the smaller paper.
  const UiMesh after = MeshOf(text);
  EXPECT_EQ(after.vertices[0].uv * Vec2(text.DrawnTexture()->width, text.DrawnTexture()->height), corner);
}

TEST_F(TextTest, BrokenBytesAreShownNotFollowed) {
  // Letters of one, two, three and four bytes.
  EXPECT_EQ(Letters("aé戻\U0001F600"), U"aé戻\U0001F600");
  // The first two bytes of a letter of three: together they become a single replacement letter.
  EXPECT_EQ(Letters("\xE6\x88"), U"\uFFFD");
  // Written in two pieces, because in one the a would be read as a further hex digit. The decoder
  // must not swallow it either: it ends the broken letter and is kept.
  EXPECT_EQ(Letters("\xE6"
                    "a"),
            U"\uFFFDa");
}

}  // namespace
}  // namespace Engine
