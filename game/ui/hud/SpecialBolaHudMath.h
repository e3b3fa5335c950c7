// Every decision and every number of the special bolas' HUD that needs no scene. Lengths are canvas units, times real
// seconds, shares and progresses 0..1.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva::UI {

enum class SpecialBolaHudState : int {
  Hidden = 0,
  Normal = 1,       // a plain bola is in the hand
  Armed = 2,        // a special one
  ArmedEmpty = 3,   // a special one without shots: it can be refilled
  SheetOpen = 4,    // the drawer is open
  RangeSession = 5  // the shop of the try-out range
};
enum class SpecialBolaDrawerPhase : int { Closed = 0, Opening = 1, Open = 2, Closing = 3 };
enum class SpecialBolaBadgeKind : int { None = 0, Unlimited = 1, Count = 2, Refill = 3, Locked = 4 };
enum class SpecialBolaShopAction : int {  // of a wide button
  None = 0,                               // it is hidden
  Watch = 1,                              // an advert, for shots
  Unlock = 2,
  Unlimited = 3,
  UnlimitedOwned = 4,  // nothing left to buy
  Equip = 5,           // takes what is offered after a clear
  Later = 6
};

struct SpecialBolaTileState {  // in the drawer
  Bola::BolaElementKind kind = Bola::BolaElementKind::None;
  int count = 0;  // shots
  bool unlimited = false;
  bool armed = false;
  bool locked = false;
  bool hidden = false;    // left out of the drawer
  bool isNormal = false;  // the plain bola
};

struct SpecialBolaShopCardState {
  Bola::BolaElementKind kind = Bola::BolaElementKind::None;
  int count = 0;  // shots
  bool unlimited = false;
  bool locked = false;
  bool selected = false;
  int price = 0;           // to unlock it
  bool present = false;    // there is an element in this place
  int carouselOffset = 0;  // places from the middle one, −2..2
  float scale = 1;         // larger than its place is
};

class SpecialBolaHudMath {
 public:
  using State = SpecialBolaHudState;
  using Action = SpecialBolaShopAction;
  using Badge = SpecialBolaBadgeKind;

  // ---- The whole
  static constexpr float ReferenceWidth = 1080;  // of the canvas
  static constexpr float DefaultBannerReserveCanvasPx = 138, MinBannerReserveCanvasPx = 100,
                         MaxBannerReserveCanvasPx = 200, MaxEditorBannerReserveCanvasPx = 400;
  static constexpr float BannerDp = 50;                   // its height on the device
  static constexpr float EditorStubBannerScreenPx = 168;  // that of a stand-in on a desk

  static State ResolveHudState(bool gateEnabled, bool captureSuppressed, bool levelPlaying, bool rangeSession,
                               bool sheetOpen, bool armed, bool armedEmpty);
  static float BannerReserveCanvasPx(float screenWidthPx, float dpi);  // kept free at the lower edge for a banner
  static float BannerReserveCanvasPxFromScreenBanner(float screenWidthPx,
                                                     float bannerScreenPx = EditorStubBannerScreenPx);

  // ---- Where things stand
  static constexpr float RetryTopYDefault = -100, RetryTopYWithHud = -219;
  static constexpr float ChipBottomMargin = 172, ChipClusterLeftX = 39;
  static constexpr float PillTopMargin = 155, CapturePillLeftX = 39, BackPillLeftX = 36;
  static constexpr float WideShopWidth = 1900;  // with this it has room beside the targets
  static constexpr float CapturePillShopGap = 44, CapturePillRangeCenterX = 20;
  static constexpr float WatchPillTextLeft = 100, WatchPillRightPadding = 34;

  static constexpr float RetryTopY(bool hudVisible) { return hudVisible ? RetryTopYWithHud : RetryTopYDefault; }
  // From the middle. On wide screens the shop stands at the right, with the range's targets beside it.
  static constexpr float ShopCenterX(float canvasWidth) {
    return canvasWidth < WideShopWidth ? 0 : (canvasWidth - ReferenceWidth) / 2;
  }
  static constexpr float ShopBarBottomY(float reserve) { return reserve + ShopBottomMargin; }
  static constexpr float ChipClusterBottomY(float reserve) { return reserve + ChipBottomMargin; }
  static constexpr float CapturePillRangeBottomY(float reserve) {
    return ShopBarBottomY(reserve) + ShopBarHeight + CapturePillShopGap;
  }
  static constexpr float PillTopY(float topInset) { return -(topInset + PillTopMargin); }
  static constexpr float WatchPillWidth(float textWidth) {
    return std::max(0.0f, textWidth) + WatchPillTextLeft + WatchPillRightPadding;
  }

  static constexpr bool CapturePillVisible(bool ammoGate, bool offerActive) { return ammoGate && !offerActive; }
  static constexpr bool OfferBackVisible(bool rangeSession, bool offerActive) { return rangeSession && !offerActive; }
  static constexpr bool WatchInteractable(int liveBolas, bool drawing, bool refillRunning, bool rewardUnavailable) {
    return liveBolas <= 0 && !drawing && !refillRunning && !rewardUnavailable;
  }

  // ---- Texts and badges
  static constexpr int CountAbbreviateThreshold = 10'000'000, CountMillion = 1'000'000, CountBillion = 1'000'000'000;
  static constexpr int CompactAmmoBadgeLimit = 99;

  static std::string FormatCount(int value);  // "1,234,567", "12.3M"
  static std::string FormatAmmoBadge(int count, bool unlimited,
                                     bool compact);  // "∞", "+" for none, "99+" where space is short
  static std::string FormatShopPrice(int amount, bool isSigned) {
    return fmt::format("{}{}", isSigned ? "-" : "", FormatCount(amount));
  }
  static std::string SpreadLetters(std::string_view text);  // "W A T C H  A D"

  // Letters as bits, the last one first.
  static int AllGlyphMask(int glyphCount);
  static int ChangedGlyphMaskFromRight(std::string_view previous,
                                       std::string_view current);  // 0 without a previous text

  static Badge ResolveBadgeKind(const SpecialBolaTileState& tile, bool suppressUnlimited = false);
  static Badge ResolveShopCardBadgeKind(const SpecialBolaShopCardState& card, bool suppressUnlimited = false);
  static constexpr bool ChipAmmoBadgeVisible(bool isNormal, bool unlimited) { return !isNormal && !unlimited; }

  // ---- The drawer beside the armed bola
  static constexpr float DrawerOpenDuration = 0.2f, DrawerCloseDuration = 0.15f, DrawerSpinDuration = 0.3f;
  static constexpr float MaxDrawerAnimDeltaTime = 0.05f;  // a longer frame moves nothing further
  static constexpr float DrawerStaggerFraction = 0.15f;   // of its progress, from one tile to the next
  static constexpr int DrawerMaxStaggeredSlots = 4;
  static constexpr float DrawerGap = 36, DrawerCushionHeight = 195, DrawerCushionClosedWidth = 210,
                         DrawerCushionRightGap = 24;
  static constexpr float DrawerViewportRightInset = 50;
  static constexpr float DrawerScrimMaxAlpha = 0.58f, DrawerCushionFadeInFraction = 0.35f,
                         MinScrollThumbFraction = 0.12f;
  static constexpr float TileRingInset = 14, TileArmedRingOutset = 16;
  static constexpr float StoreButtonDiameter = 150, StoreButtonRightMargin = 36, StoreButtonSlideShadowMargin = 12;
  static constexpr float DrawerCushionOpenWidth =
      ReferenceWidth - ChipClusterLeftX - StoreButtonDiameter - StoreButtonRightMargin - DrawerCushionRightGap;
  static constexpr float StoreButtonSlideDistance =
      StoreButtonDiameter + StoreButtonRightMargin + StoreButtonSlideShadowMargin;

  static float EaseOutCubic(float share);
  static float Step(float progress, float seconds, float duration);  // toward 1, in real time
  static float StepDrawerProgress(float progress, bool open, float seconds);
  static SpecialBolaDrawerPhase ResolveDrawerPhase(float progress, bool open);
  static float DrawerTileProgress(float progress, int slot, int slotCount);
  static float DrawerScrimAlpha(float progress) { return Clamp01(progress) * DrawerScrimMaxAlpha; }
  static float DrawerCushionAlpha(float progress) { return Clamp01(Clamp01(progress) / DrawerCushionFadeInFraction); }
  static float DrawerCushionWidth(float progress, float contentWidth);  // no longer than its tiles need
  static constexpr float DrawerViewportWidth(float clusterWidth) {
    return std::max(0.0f, DrawerCushionOpenWidth - clusterWidth / 2 - DrawerViewportRightInset);
  }
  static float DrawerContentTileCenterX(int slot, float clusterWidth, float tileDiameter, float gap);
  static float DrawerContentWidth(int slotCount, float clusterWidth, float tileDiameter, float gap);
  static float ScrollThumbFraction(float viewportWidth, float contentWidth);
  static float ScrollThumbOffsetX(float normalized, float trackWidth, float thumbWidth);
  static constexpr float TileRingDiameter(float base, bool armed) { return armed ? base + TileArmedRingOutset : base; }

  // Its place in the drawer, from the chip on; −1: it lies on the chip, or is hidden.
  static int DrawerSlot(int tileIndex, int armedTileIndex, bool selfHidden = false, int hiddenBefore = 0);
  static constexpr bool TileHiddenInEquipMode(bool equipMode, bool acquired, bool previewGranted) {
    return equipMode && !acquired && !previewGranted;
  }

  // The chip's picture turns round once whenever the drawer opens or closes.
  static float DrawerChipSpinDegrees(float spinProgress, bool closing);
  static float DrawerChipSpinCarryProgress(float progress);  // where the way back begins, without a jump
  static float StoreButtonSlideOffsetX(float drawerProgress);
  static constexpr bool StoreButtonVisible(State state, float drawerProgress, bool storeAvailable) {
    return storeAvailable && state != State::Hidden && state != State::RangeSession && drawerProgress > 0;
  }

  // ---- The shop
  static constexpr float ShopBottomMargin = 55, ShopRowGap = 26, ShopCardDiameter = 170, ShopCardNameGap = 24,
                         ShopCardLabelHeight = 34;
  static constexpr float ShopWideHeight = 122, ShopCardRowCenterY = 430, ShopBarHeight = 527;
  static constexpr float ShopButtonDimAlpha = 0.45f;
  static constexpr int OfferCardCount = 1;
  static constexpr float OfferCardSize = 1.45f, OfferCardPopSeconds = 0.45f, OfferCardBeat = 0.035f;
  static constexpr const char* OfferTitleText = "NEW BOLA!";

  static Action ResolvePrimaryAction(bool locked, bool unlimited);
  static Action ResolveSecondaryAction(bool locked, bool unlimited, int unlimitedCost);
  static float OfferCardScale(float seconds);  // since the offer began: it pops up and goes on beating
  static constexpr Action ResolveOfferAction(bool primary) { return primary ? Action::Equip : Action::Later; }
  static constexpr int OfferChoiceOf(Action action) {
    return action == Action::Equip ? 1 : action == Action::Later ? 2 : 0;
  }
  static constexpr bool ShopButtonShowsPrice(Action action) {
    return action == Action::Unlock || action == Action::Unlimited;
  }
  static constexpr bool ShopPriceShortage(Action action, bool affordable) {
    return ShopButtonShowsPrice(action) && !affordable;
  }
  static bool ShopButtonInteractable(Action action, bool affordable);  // who can't pay may still tap, and is told
  static float ShopButtonAlpha(Action action, bool affordable);

  // ---- Its carousel: five places, of which the middle one is chosen
  static constexpr int ShopCarouselSlotCount = 5, ShopCarouselCenterSlot = 2;
  static constexpr float ShopCarouselStepDuration = 0.18f, ShopCarouselMaxShift = 2, ShopCardSideScale = 0.8f;

  static constexpr int ShopCardCount(bool offerActive, int catalogCount) {
    return offerActive ? OfferCardCount : std::max(catalogCount, 0);
  }
  static constexpr bool ShopCardTappable(int offset) { return offset == -1 || offset == 1; }
  static int Wrap(int value, int count);  // into 0..count − 1
  static int ShopCarouselStep(int center, int cardCount, int direction);
  static int ShopCarouselCardIndex(int center, int offset, int cardCount);  // −1: an empty place; no card shows twice
  static float StepShopCarouselProgress(float progress, float seconds) {
    return Step(progress, seconds, ShopCarouselStepDuration);
  }
  static float ShopCarouselShiftNow(float shift, float progress) { return shift * (1 - EaseOutCubic(progress)); }
  static float ShopCarouselNextStartShift(float shiftNow,
                                          int direction);  // a new step keeps what is left of the last one
  static constexpr float ShopCarouselSlotWidth(float cardDiameter, float gap) {
    return cardDiameter * (1 + ShopCardSideScale) / 2 + gap;
  }
  static float ShopCarouselScale(float visualPosition);
  static float ShopCarouselAlpha(float visualPosition);

  // ---- What tells the player something
  static constexpr float ShopShakeDuration = 0.3f, ShopShakeAngleDeg = 2.5f, ShopShakeCycles = 3;
  static constexpr float CapturePopDuration = 0.25f, CapturePopHeightPx = 12, CapturePopIconScaleMax = 1.15f,
                         CapturePopPeak = 0.35f;

  static float ShopShakeAngle(float progress);    // degrees, of a button that can't be paid
  static float CapturePopOffset(float progress);  // share of its height that a changed digit has hopped
  static float CapturePopColorBlend(float progress);
  static float CapturePopIconScale(float progress);
};

}  // namespace Doduva::UI
