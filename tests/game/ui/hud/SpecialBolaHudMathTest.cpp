// The HUD's rules: its states, what it writes, and how it moves.
#include <gtest/gtest.h>

#include "game/ui/hud/SpecialBolaHudMath.h"

namespace Doduva::UI {
namespace {

using Rules = SpecialBolaHudMath;
using State = SpecialBolaHudState;

// Each row leaves the lower ranks switched on, to show that the higher one wins: captured before
// range, range before a level that isn't being played, then the open sheet, then the armed kind
// with or without ammunition.
TEST(SpecialBolaHudMathTest, StatesByRank) {
  // gate, captured, playing, range, sheet, armed, empty
  EXPECT_EQ(Rules::ResolveHudState(true, true, true, true, true, true, true), State::Hidden);
  EXPECT_EQ(Rules::ResolveHudState(true, false, false, true, true, true, true), State::RangeSession)
      << "over a cleared level, too";
  EXPECT_EQ(Rules::ResolveHudState(true, false, false, false, true, true, true), State::Hidden);
  EXPECT_EQ(Rules::ResolveHudState(true, false, true, false, true, true, true), State::SheetOpen);
  EXPECT_EQ(Rules::ResolveHudState(true, false, true, false, false, true, true), State::ArmedEmpty);
  EXPECT_EQ(Rules::ResolveHudState(true, false, true, false, false, true, false), State::Armed);
}

TEST(SpecialBolaHudMathTest, CountsFitTheirPills) {
  // Full digits go up to 9,999,999; above that come millions with one decimal, which is gone by
  // 123M. Values are cut, not rounded: 999,999,999 stays 999M and doesn't become 1000M. A negative
  // count shows as 0, and the largest int still fits.
  for (const auto& [value, text] : {std::pair{-5, "0"},
                                    {999, "999"},
                                    {1005, "1,005"},
                                    {1234067, "1,234,067"},
                                    {9999999, "9,999,999"},
                                    {10000000, "10.0M"},
                                    {12345678, "12.3M"},
                                    {123456789, "123M"},
                                    {999999999, "999M"},
                                    {1000000000, "1.0B"},
                                    {2147483647, "2.1B"}})
    EXPECT_EQ(Rules::FormatCount(value), text);
  EXPECT_EQ(Rules::FormatShopPrice(1200, true), "-1,200");
  EXPECT_EQ(Rules::FormatAmmoBadge(0, false, true), "+");
  EXPECT_EQ(Rules::FormatAmmoBadge(99, false, true), "99");
  // The plus stands for more than 99 and appears only when the last argument is true; without it
  // the same 100 is written out.
  EXPECT_EQ(Rules::FormatAmmoBadge(100, false, true), "99+");
  EXPECT_EQ(Rules::FormatAmmoBadge(100, false, false), "100");
  EXPECT_EQ(Rules::FormatAmmoBadge(5, true, true), "∞");
  // One space goes between letters and two between words. Spaces at the ends are dropped and a run
  // of them counts as one gap.
  EXPECT_EQ(Rules::SpreadLetters("  WATCH   AD "), "W A T C H  A D");
}

TEST(SpecialBolaHudMathTest, OnlyChangedDigitsHop) {
  // Bit 0 is the rightmost glyph. From 9 to 10 the last digit changes and a new one appears to its
  // left, which gives 0b11; from 1,234 to 1,235 only the last changes. A text that was empty
  // before gives 0, so a first showing doesn't hop.
  EXPECT_EQ(Rules::ChangedGlyphMaskFromRight("9", "10"), 0b11);
  EXPECT_EQ(Rules::ChangedGlyphMaskFromRight("1,234", "1,235"), 0b1);
  EXPECT_EQ(Rules::ChangedGlyphMaskFromRight("", "5"), 0);
  EXPECT_EQ(Rules::AllGlyphMask(3), 0b111);
  // The mask stops at 31 bits, which keeps an int from turning negative.
  EXPECT_EQ(Rules::AllGlyphMask(40), 0x7fffffff);
  EXPECT_EQ(Rules::AllGlyphMask(0), 0);
}

TEST(SpecialBolaHudMathTest, TheDrawerPacksItsTiles) {
  // Tile 3 moves up one place for tile 1, which lies on the chip, and one more for the last
  // argument, so 3 - 1 - 1 = 1. A result of -1 means no place in the drawer.
  EXPECT_EQ(Rules::DrawerSlot(3, 1, false, 1), 1);
  EXPECT_EQ(Rules::DrawerSlot(1, 1), -1) << "it lies on the chip";
  EXPECT_EQ(Rules::DrawerSlot(2, -1, true, 0), -1);
  EXPECT_EQ(Rules::DrawerSlot(0, -1, false, 2), 0);
  EXPECT_FLOAT_EQ(Rules::DrawerContentWidth(2, 198, 135, 36), 477);
  // Tiles start one after another: at 0.15 the second of two hasn't moved yet, but at 1 all have
  // arrived.
  EXPECT_FLOAT_EQ(Rules::DrawerTileProgress(0.15f, 1, 2), 0);
  EXPECT_FLOAT_EQ(Rules::DrawerTileProgress(1, 1, 2), 1);
  EXPECT_FLOAT_EQ(Rules::DrawerTileProgress(0.7f, 6, 7), Rules::DrawerTileProgress(0.7f, 3, 7))
      << "the later ones come together";
  // A frame of a whole second moves the drawer by only 0.25, so opening can't be skipped by a
  // hitch. Closing stops at 0.
  EXPECT_FLOAT_EQ(Rules::StepDrawerProgress(0, true, 1), 0.25f) << "a long frame";
  EXPECT_FLOAT_EQ(Rules::StepDrawerProgress(0.2f, false, 1), 0);
  // The two angles differ by one full turn, so the chip looks the same at the moment of turning
  // back and doesn't jump.
  for (const float spun : {0.0f, 0.2f, 0.9f})  // where it stands when the drawer turns back, from either side
    EXPECT_NEAR(Rules::DrawerChipSpinDegrees(spun, false),
                Rules::DrawerChipSpinDegrees(Rules::DrawerChipSpinCarryProgress(spun), true) - 360, 0.01f);
}

TEST(SpecialBolaHudMathTest, NoCardShowsTwice) {
  // With an even number of cards the outermost places on both sides would hold the same card, so
  // they stay empty: 2 cards show 1 and 4 show 3. From five cards on all five places are filled.
  for (const auto& [cards, shown] : {std::pair{0, 0}, {1, 1}, {2, 1}, {3, 3}, {4, 3}, {5, 5}, {9, 5}}) {
    int present = 0;
    for (int offset = -2; offset <= 2; ++offset) present += Rules::ShopCarouselCardIndex(0, offset, cards) >= 0;
    EXPECT_EQ(present, shown) << cards;
  }
  // Places wrap round the ring: two to the left of card 0 among 5 is card 3, and one step back
  // from 0 among 6 is 5.
  EXPECT_EQ(Rules::ShopCarouselCardIndex(0, -2, 5), 3);
  EXPECT_EQ(Rules::ShopCarouselStep(0, 6, -1), 5);
  // The 1.6 still to go and one step more would make 2.6, but the shift is held at 2.
  EXPECT_FLOAT_EQ(Rules::ShopCarouselNextStartShift(1.6f, 1), 2) << "two quick steps";
}

TEST(SpecialBolaHudMathTest, RoomForTheBanner) {
  EXPECT_FLOAT_EQ(Rules::BannerReserveCanvasPx(1080, 480), 150);
  // A third of the density above would give 50 in proportion, yet 100 is kept free. A density of 0
  // gives 138, the same as an unknown banner height below.
  EXPECT_FLOAT_EQ(Rules::BannerReserveCanvasPx(1080, 160), 100);
  EXPECT_FLOAT_EQ(Rules::BannerReserveCanvasPx(1080, 0), 138);
  EXPECT_FLOAT_EQ(Rules::BannerReserveCanvasPxFromScreenBanner(720), 252);
  EXPECT_FLOAT_EQ(Rules::BannerReserveCanvasPxFromScreenBanner(0), 138);
}

}  // namespace
}  // namespace Doduva::UI
