/*
 * Holds the HUD's rules and curves as functions without state: the same input gives the same
 * result, and nothing in the scene is touched. Most inputs are clamped or have a fallback, so
 * callers may pass raw progress and counts. The drawer functions build on each other:
 * StepDrawerProgress moves one progress value, and the widths, tile delays and spin are all
 * derived from it through EaseOutCubic. Slots and carousel cards use -1 for "not shown".
 */
#include "game/ui/hud/SpecialBolaHudMath.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Tween.h"

namespace Doduva::UI {

// ---- The whole -----------------------------------------------------------------------------------------

SpecialBolaHudState SpecialBolaHudMath::ResolveHudState(bool gateEnabled, bool captureSuppressed, bool levelPlaying,
                                                        bool rangeSession, bool sheetOpen, bool armed,
                                                        bool armedEmpty) {
  // The order is the priority. The range comes before the check for a playing level, so its HUD
  // shows even when no level is being played.
  if (captureSuppressed || !gateEnabled) return State::Hidden;
  if (rangeSession) return State::RangeSession;
  if (!levelPlaying) return State::Hidden;
  if (sheetOpen) return State::SheetOpen;
  if (armed) return armedEmpty ? State::ArmedEmpty : State::Armed;
  return State::Normal;
}

float SpecialBolaHudMath::BannerReserveCanvasPx(float screenWidthPx, float dpi) {
  constexpr float DotsPerInchOfDp = 160;
  // A screen of 1080 pixels at 480 dpi is 1080 * 160 / 480 = 360 dp wide, so one dp takes
  // ReferenceWidth / 360 canvas units.
  const float widthDp = screenWidthPx > 0 && dpi > 0 ? screenWidthPx * DotsPerInchOfDp / dpi : 0;
  if (!(widthDp > 0)) return DefaultBannerReserveCanvasPx;
  return std::clamp(BannerDp * ReferenceWidth / widthDp, MinBannerReserveCanvasPx, MaxBannerReserveCanvasPx);
}

float SpecialBolaHudMath::BannerReserveCanvasPxFromScreenBanner(float screenWidthPx, float bannerScreenPx) {
  // Written as a negation so that NaN ends up at the default too.
  if (!(screenWidthPx > 0 && bannerScreenPx > 0)) return DefaultBannerReserveCanvasPx;
  return std::clamp(bannerScreenPx * ReferenceWidth / screenWidthPx, MinBannerReserveCanvasPx,
                    MaxEditorBannerReserveCanvasPx);
}

// ---- Texts and badges ------------------------------------------------------------------------------------

namespace {
std::string FormatAbbreviated(int value, int unit, char suffix) {
  // Cuts off instead of rounding, so it doesn't promise more than there is: 12,390,000 with a unit
  // of 1,000,000 gives 12 and 390,000 / 100,000 = 3, hence "12.3M". From 100 units on the tenth is
  // dropped.
  const int whole = value / unit, tenth = value % unit / (unit / 10);
  return whole > 99 ? fmt::format("{}{}", whole, suffix) : fmt::format("{}.{}{}", whole, tenth, suffix);
}
constexpr int MostGlyphs = 31;  // of a mask
}  // namespace

std::string SpecialBolaHudMath::FormatCount(int value) {
  value = std::max(value, 0);
  // Largest limit first, as each later branch relies on the value being smaller. Groups after the
  // first are padded to three digits: 1005 becomes "1,005".
  if (value >= CountBillion) return FormatAbbreviated(value, CountBillion, 'B');
  if (value >= CountAbbreviateThreshold) return FormatAbbreviated(value, CountMillion, 'M');
  if (value >= CountMillion)
    return fmt::format("{},{:03},{:03}", value / CountMillion, value / 1000 % 1000, value % 1000);
  return value >= 1000 ? fmt::format("{},{:03}", value / 1000, value % 1000) : std::to_string(value);
}

std::string SpecialBolaHudMath::FormatAmmoBadge(int count, bool unlimited, bool compact) {
  if (unlimited) return "∞";
  if (count < 1) return "+";
  // The limit itself still shows as a number; one more turns into the limit with a "+".
  return compact && count > CompactAmmoBadgeLimit ? fmt::format("{}+", CompactAmmoBadgeLimit) : std::to_string(count);
}

// Puts one space between letters and two between words: "AB CD" becomes "A B  C D". Spaces at
// either end vanish and several in a row count as one. It goes byte by byte, so the text must be
// ASCII.
std::string SpecialBolaHudMath::SpreadLetters(std::string_view text) {
  std::string spread;
  bool newWord = false;
  for (const char letter : text) {
    newWord |= letter == ' ';
    if (letter == ' ') continue;
    if (!spread.empty()) spread += newWord ? "  " : " ";
    spread += letter;
    newWord = false;
  }
  return spread;
}

int SpecialBolaHudMath::AllGlyphMask(int glyphCount) {
  // Three glyphs give ~0u >> 29 = 7. Below 1 the shift would be by 32 or more, which is undefined;
  // the cap of 31 keeps the sign bit clear.
  return glyphCount < 1 ? 0 : static_cast<int>(~0u >> (32 - std::min(glyphCount, MostGlyphs)));
}

// Bit 0 is the last glyph, so numbers are compared by place even when they grow: "119" to "120"
// gives 3, "99" to "100" gives 7. Without a previous text nothing counts as changed.
int SpecialBolaHudMath::ChangedGlyphMaskFromRight(std::string_view previous, std::string_view current) {
  if (previous.empty()) return 0;
  int mask = 0;
  for (std::size_t i = 0; i < std::min<std::size_t>(current.size(), MostGlyphs); ++i)
    if (i >= previous.size() || previous[previous.size() - 1 - i] != current[current.size() - 1 - i]) mask |= 1 << i;
  return mask;
}

SpecialBolaBadgeKind SpecialBolaHudMath::ResolveBadgeKind(const SpecialBolaTileState& tile, bool suppressUnlimited) {
  // Locked beats unlimited, and the plain bola counts as unlimited.
  if (tile.locked) return Badge::Locked;
  if (tile.unlimited || tile.isNormal) return suppressUnlimited ? Badge::None : Badge::Unlimited;
  return tile.count < 1 ? Badge::Refill : Badge::Count;
}

SpecialBolaBadgeKind SpecialBolaHudMath::ResolveShopCardBadgeKind(const SpecialBolaShopCardState& card,
                                                                  bool suppressUnlimited) {
  if (!card.present) return Badge::None;
  if (card.locked) return Badge::Locked;
  if (card.unlimited) return suppressUnlimited ? Badge::None : Badge::Unlimited;
  return Badge::Count;
}

// ---- The drawer ------------------------------------------------------------------------------------------

float SpecialBolaHudMath::EaseOutCubic(float share) { return Eased(Ease::OutCubic, Clamp01(share)); }

float SpecialBolaHudMath::Step(float progress, float seconds, float duration) {
  // A long frame counts as MaxDrawerAnimDeltaTime at most, so a hitch can't skip the whole slide.
  return Clamp01(progress + std::clamp(seconds, 0.0f, MaxDrawerAnimDeltaTime) / duration);
}

float SpecialBolaHudMath::StepDrawerProgress(float progress, bool open, float seconds) {
  // Closing steps the mirrored value: from 0.75, a quarter of the closing time gives 1 - (0.25 +
  // 0.25) = 0.5. Turning round halfway therefore goes on from the same place.
  return open ? Step(progress, seconds, DrawerOpenDuration) : 1 - Step(1 - progress, seconds, DrawerCloseDuration);
}

SpecialBolaDrawerPhase SpecialBolaHudMath::ResolveDrawerPhase(float progress, bool open) {
  using Phase = SpecialBolaDrawerPhase;
  // Comparing with exactly 1 and 0 works because the steps are clamped to these ends.
  if (open) return progress >= 1 ? Phase::Open : Phase::Opening;
  return progress <= 0 ? Phase::Closed : Phase::Closing;
}

float SpecialBolaHudMath::DrawerTileProgress(float progress, int slot, int slotCount) {
  if (slot < 0) return 0;
  if (slotCount <= 1) return Clamp01(progress);
  const int last = std::min(slotCount, DrawerMaxStaggeredSlots) - 1;  // later ones move with it
  // Each slot starts later, and all take the same span. With a fraction of 0.1 and four staggered
  // slots the span is 0.7: slot 0 runs from 0 to 0.7, slot 3 from 0.3 to 1. The fraction times the
  // last slot must stay below 1.
  const float span = 1 - DrawerStaggerFraction * static_cast<float>(last);
  return Clamp01((progress - DrawerStaggerFraction * static_cast<float>(std::min(slot, last))) / span);
}

float SpecialBolaHudMath::DrawerCushionWidth(float progress, float contentWidth) {
  return Lerp(DrawerCushionClosedWidth, std::min(DrawerCushionOpenWidth, contentWidth), EaseOutCubic(progress));
}

float SpecialBolaHudMath::DrawerContentTileCenterX(int slot, float clusterWidth, float tileDiameter, float gap) {
  // From the chip's middle: with a chip of 198, tiles of 135 and a gap of 20, slot 0 is at 99 + 20
  // + 67.5 = 186.5 and slot 1 at 341.5.
  return slot < 0 ? 0 : clusterWidth / 2 + gap + tileDiameter / 2 + (tileDiameter + gap) * static_cast<float>(slot);
}

float SpecialBolaHudMath::DrawerContentWidth(int slotCount, float clusterWidth, float tileDiameter, float gap) {
  return slotCount < 1
             ? 0
             : DrawerContentTileCenterX(slotCount - 1, clusterWidth, tileDiameter, gap) + tileDiameter / 2 + gap;
}

float SpecialBolaHudMath::ScrollThumbFraction(float viewportWidth, float contentWidth) {
  if (viewportWidth >= contentWidth || viewportWidth <= 0) return 1;
  // The floor keeps the thumb visible for very long content. Above, an empty viewport gives 1 and
  // the division isn't reached.
  return std::max(MinScrollThumbFraction, viewportWidth / contentWidth);
}

float SpecialBolaHudMath::ScrollThumbOffsetX(float normalized, float trackWidth, float thumbWidth) {
  // The thumb travels only over what it leaves free: at 0.5, a thumb of 150 in a track of 300 is
  // moved by 75.
  return Clamp01(normalized) * std::max(trackWidth - thumbWidth, 0.0f);
}

int SpecialBolaHudMath::DrawerSlot(int tileIndex, int armedTileIndex, bool selfHidden, int hiddenBefore) {
  if (tileIndex < 0 || selfHidden || tileIndex == armedTileIndex) return -1;
  const bool isAfterArmed = armedTileIndex >= 0 && tileIndex > armedTileIndex;
  // The armed tile sits in the chip, so later ones move up. With tile 2 armed and tile 1 hidden,
  // tile 3 gets 3 - 1 - 1 = 1, right after tile 0.
  return std::max(tileIndex - (isAfterArmed ? 1 : 0) - hiddenBefore, 0);
}

float SpecialBolaHudMath::DrawerChipSpinDegrees(float spinProgress, bool closing) {
  return (closing ? 360.0f : -360.0f) * EaseOutCubic(spinProgress);
}
// Solves EaseOutCubic(x) = 1 - EaseOutCubic(progress) for x, so a reversed spin starts at the
// angle already reached. At 0.5 the opening spin is at -315 degrees; the result, about 0.043, puts
// the closing spin at 45, which is the same angle.
float SpecialBolaHudMath::DrawerChipSpinCarryProgress(float progress) { return 1 - std::cbrt(EaseOutCubic(progress)); }

float SpecialBolaHudMath::StoreButtonSlideOffsetX(float drawerProgress) {
  return StoreButtonSlideDistance * (1 - EaseOutCubic(drawerProgress));
}

// ---- The shop --------------------------------------------------------------------------------------------

SpecialBolaShopAction SpecialBolaHudMath::ResolvePrimaryAction(bool locked, bool unlimited) {
  if (locked) return Action::Unlock;
  return unlimited ? Action::UnlimitedOwned : Action::Watch;
}

SpecialBolaShopAction SpecialBolaHudMath::ResolveSecondaryAction(bool locked, bool unlimited, int unlimitedCost) {
  // A cost below 1 means that unlimited use isn't on sale.
  return locked || unlimited || unlimitedCost < 1 ? Action::None : Action::Unlimited;
}

bool SpecialBolaHudMath::ShopButtonInteractable(Action action, bool affordable) {
  if (action == Action::None || action == Action::UnlimitedOwned) return false;
  // Only Watch depends on affordable; Unlock and Unlimited can be pressed without it.
  return action != Action::Watch || affordable;
}

float SpecialBolaHudMath::ShopButtonAlpha(Action action, bool affordable) {
  return action == Action::UnlimitedOwned || (action == Action::Watch && !affordable) ? ShopButtonDimAlpha : 1;
}

// ---- Its carousel ----------------------------------------------------------------------------------------

int SpecialBolaHudMath::Wrap(int value, int count) { return (value % count + count) % count; }

int SpecialBolaHudMath::ShopCarouselStep(int center, int cardCount, int direction) {
  return cardCount < 1 ? 0 : Wrap(center + (direction < 0 ? -1 : 1), cardCount);
}

int SpecialBolaHudMath::ShopCarouselCardIndex(int center, int offset, int cardCount) {
  // Half of the other cards to each side, so that no card shows twice: four cards reach 1 step,
  // five reach 2 if the centre slot allows it.
  const int reach = std::min((cardCount - 1) / 2, ShopCarouselCenterSlot);
  return cardCount < 1 || std::abs(offset) > reach ? -1 : Wrap(center + offset, cardCount);
}

float SpecialBolaHudMath::ShopCarouselNextStartShift(float shiftNow, int direction) {
  // Adds one card to the shift that is still running, so a quick second tap goes on smoothly; the
  // clamp stops many taps from piling up.
  return std::clamp(shiftNow + (direction < 0 ? -1.0f : 1.0f), -ShopCarouselMaxShift, ShopCarouselMaxShift);
}

float SpecialBolaHudMath::OfferCardScale(float seconds) {
  const float beat = 1 + OfferCardBeat * std::sin(2 * Pi * seconds);
  // OutBack overshoots its end before it settles, on top of a beat that repeats every second.
  return OfferCardSize * beat * Eased(Ease::OutBack, Clamp01(seconds / OfferCardPopSeconds));
}

float SpecialBolaHudMath::ShopCarouselScale(float visualPosition) {
  return 1 - (1 - ShopCardSideScale) * std::min(std::abs(visualPosition), 1.0f);
}
// Full up to one card from the centre, gone at two: a card at 1.5 has 0.5.
float SpecialBolaHudMath::ShopCarouselAlpha(float visualPosition) { return Clamp01(2 - std::abs(visualPosition)); }

// ---- What tells the player something ---------------------------------------------------------------------

float SpecialBolaHudMath::ShopShakeAngle(float progress) {
  const float share = Clamp01(progress);
  // The swing dies down evenly and ends at exactly 0, so nothing stays tilted.
  return share >= 1 ? 0 : (1 - share) * std::sin(share * 2 * Pi * ShopShakeCycles) * ShopShakeAngleDeg;
}

float SpecialBolaHudMath::CapturePopOffset(float progress) {
  const float share = Clamp01(progress);
  if (share <= CapturePopPeak) return EaseOutCubic(share / CapturePopPeak);
  // Rises fast to 1 at the peak, then falls ever faster. With a peak at 0.4, a progress of 0.7 is
  // half the fall and gives 1 - 0.25 = 0.75. The peak must lie between 0 and 1, both excluded.
  const float fall = (share - CapturePopPeak) / (1 - CapturePopPeak);
  return 1 - fall * fall;
}

float SpecialBolaHudMath::CapturePopColorBlend(float progress) { return 1 - Clamp01(progress) * Clamp01(progress); }
float SpecialBolaHudMath::CapturePopIconScale(float progress) {
  return 1 + (CapturePopIconScaleMax - 1) * CapturePopOffset(progress);
}

}  // namespace Doduva::UI
