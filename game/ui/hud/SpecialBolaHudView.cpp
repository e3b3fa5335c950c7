/*
 * Builds the widgets of the special bolas' HUD once and afterwards only writes state into them.
 * Build must come first, since the other methods use the pointers it fills; ApplyLayout then gives
 * the parts their places, which depend on the banner, the top inset and the canvas width. The
 * Apply methods take finished decisions and turn them into visibility, text, colour and size.
 * Pills grow with their text, so a text is written before its width is measured. The last currency
 * text is remembered, to find the digits that changed.
 */
#include "game/ui/hud/SpecialBolaHudView.h"

#include "game/ui/hud/CaptureCountPopEffect.h"
#include "game/ui/hud/SpecialBolaHudMath.h"
#include "game/ui/hud/StrokeFromButton.h"
#include "game/ui/hud/UiSpriteFactory.h"

namespace Doduva::UI {

using Rules = SpecialBolaHudMath;
using Colors = HudColors;

namespace {
// Room around the number: a pill of the least width leaves 330 − 96 − 40 = 194 for it.
constexpr float PillMinWidth = 330;
constexpr float CaptureIconSize = 112, CaptureIconX = 16, CaptureTextLeft = 96, CaptureTextRight = 40;
constexpr float ChipRing = 198, ChipRingWidth = 9.5f, ChipIcon = 122, ChipGlow = 244;
constexpr float AmmoPillHeight = 66, AmmoPillMinWidth = 94, AmmoPillPadding = 44;
constexpr float WatchPillHeight = 122, WatchPillGap = 70, DimAlpha = Rules::ShopButtonDimAlpha;
constexpr float RoundButton = Rules::StoreButtonDiameter, RoundButtonRing = 8, RoundButtonIcon = 84;
}  // namespace

// ---- Built once ----------------------------------------------------------------------------------------

void SpecialBolaHudView::Build(SceneObject& parent, std::shared_ptr<Font> font, const Pictures& given, int tileCount) {
  // A second call changes nothing, so the pointers and the children stay those of the first.
  if (IsBuilt()) return;
  widgets_.font = std::move(font);
  pictures.normalIcon = given.normal;
  pictures.normalIconV2 = given.normalV2;
  root_ = &HudWidgets::NewRect("HudRoot", parent).Stretch();
  // What is built first lies behind, as with the drawer and the chip below, so the order of these
  // calls matters.
  drawer.BuildScrim(root_->Owner());
  BuildCapturePill();
  BuildChip(tileCount);
  BuildStoreButton();
  BuildWatchPill(given.movie);
  BuildBackPill(given.back);
  offer.Build(root_->Owner(), widgets_);
  shop.Build(root_->Owner(), widgets_, given.movie);
}

void SpecialBolaHudView::BuildCapturePill() {
  capturePill_ = &HudWidgets::NewRect("CapturePill", root_->Owner());
  capturePill_->size = {PillMinWidth, PillHeight};
  SceneObject& pill = capturePill_->Owner();
  HudWidgets::AddPillLayers(pill, Colors::Ink, Colors::White, Colors::Ink);

  captureIcon_ = &HudWidgets::NewImage("Icon", pill, UiSpriteFactory::EnemyFaceCross(256, false));
  // Centred 16 from the pill's left edge, the icon of 112 sticks out by 40 and ends at 72, short
  // of the number's room at 96.
  captureIcon_->Area().Place({0, 0.5f}, {0.5f, 0.5f}, {CaptureIconX, 0}, Vec2(CaptureIconSize));
  captureText_ = &widgets_.NewText("Value", pill, 66, Colors::Cream, TextAlign::MiddleRight);
  // Held at the pill's right edge, so LayoutCaptureText has to give it a negative x.
  captureText_->Area().Place({1, 0.5f}, {1, 0.5f}, {}, {});
  capturePop_ = &captureText_->Owner().Add<CaptureCountPopEffect>();
  HudWidgets::AddOutline(*captureText_, Colors::Ink, 5);
  LayoutCaptureText(PillMinWidth, 0);
}

// The drawer lies behind the chip, which a tap on the drawer therefore doesn't reach.
void SpecialBolaHudView::BuildChip(int tileCount) {
  // The cluster is exactly as large as the ring. Its lower left corner is what ApplyLayout moves,
  // and drawer and chip go with it.
  chipCluster_ = &HudWidgets::NewRect("ChipCluster", root_->Owner()).Place({0, 0}, {0, 0}, {}, Vec2(ChipRing));
  drawer.Build(chipCluster_->Owner(), widgets_, tileCount);

  SceneObject& chip = HudWidgets::NewRect("Chip", chipCluster_->Owner()).Stretch().Owner();
  // Added before the disc, so that of its 244 just a rim of 23 shows around the ring of 198.
  chipGlow_ = &HudWidgets::NewImage("Glow", chip, UiSpriteFactory::Circle(256), Hex(0xffffff, 0.3f));
  HudWidgets::Center(chipGlow_->Area(), Vec2(ChipGlow), Vec2(ChipRing / 2));
  chip_ = HudWidgets::AddDisc(chip, ChipRing, ChipRingWidth, ChipIcon);

  ammoPill_ = &HudWidgets::Center(HudWidgets::NewRect("AmmoPill", chip), {AmmoPillMinWidth, AmmoPillHeight}, {178, 26});
  // The fill is kept because WriteAmmoPill recolours it; the pill's other layers keep their
  // colours.
  ammoFill_ = HudWidgets::AddPillLayers(ammoPill_->Owner(), Colors::Ink, Colors::White, Colors::Ink).fill;
  ammoText_ = &widgets_.NewText("Value", ammoPill_->Owner(), 40, Colors::Cream);
  ammoText_->Area().Stretch();
  chipButton_ = &HudWidgets::MakeButton(chip);
  chipStroke_ = &chip.Add<StrokeFromButton>();
}

void SpecialBolaHudView::BuildStoreButton() {
  // Held at its right edge and middle height: x is the slide's, written by ApplyStore, and y the
  // layout's.
  storeRect_ = &HudWidgets::NewRect("StoreButton", root_->Owner()).Place({1, 0}, {1, 0.5f}, {}, Vec2(RoundButton));
  const auto disc = HudWidgets::AddDisc(storeRect_->Owner(), RoundButton, RoundButtonRing, RoundButtonIcon);
  disc.fill->color = Colors::StorePanel;
  disc.icon->sprite = UiSpriteFactory::Cart(192);
  storeGroup_ = &storeRect_->Owner().Add<CanvasGroup>();
  storeButton_ = &HudWidgets::MakeQuietButton(storeRect_->Owner());
}

void SpecialBolaHudView::BuildWatchPill(const Picture& movie) {
  // It has no width until ApplyWatch has measured the first text.
  watchPill_ = &HudWidgets::NewRect("WatchPill", root_->Owner()).Place({0, 0}, {0, 0}, {}, {0, WatchPillHeight});
  SceneObject& pill = watchPill_->Owner();
  watchLayers_ = HudWidgets::AddPillLayers(pill, Colors::Ink, Colors::White, Colors::Ink);
  watchIcon_ = &HudWidgets::NewImage("Icon", pill, movie);
  watchIcon_->keepAspect = true;
  watchIcon_->Area().Place({0, 0.5f}, {0, 0.5f}, {24, 0}, Vec2(56));
  watchText_ = &widgets_.NewText("Label", pill, 44, Colors::White);
  // These are the same insets that WatchPillWidth adds to the text, so the label gets just the
  // width it asked for.
  watchText_->Area().Stretch(Rules::WatchPillTextLeft, 0, Rules::WatchPillRightPadding, 0);
  watchButton_ = &HudWidgets::MakeButton(pill);
}

void SpecialBolaHudView::BuildBackPill(const Picture& back) {
  backPill_ = &HudWidgets::NewRect("BackPill", root_->Owner()).Place({0, 1}, {0, 1}, {}, {BackPillWidth, PillHeight});
  SceneObject& pill = backPill_->Owner();
  HudWidgets::AddPillLayers(pill, Colors::Ink, Colors::White, Colors::Ink);
  Image& icon = HudWidgets::NewImage("Icon", pill, back);
  icon.keepAspect = true;
  icon.Area().Place({0, 0.5f}, {0, 0.5f}, {32, 0}, Vec2(56));
  Text& label = widgets_.NewText("Label", pill, 46, Colors::Cream);
  label.text = "BACK";
  label.Area().Stretch(96, 0, 24, 0);
  backButton_ = &HudWidgets::MakeButton(pill);
}

// ---- Where things stand --------------------------------------------------------------------------------

void SpecialBolaHudView::ApplyLayout(float bannerReserve, float topInset) {
  bannerReserve_ = bannerReserve;
  topInset_ = topInset;
  const float chipY = Rules::ChipClusterBottomY(bannerReserve);
  chipCluster_->position = {Rules::ChipClusterLeftX, chipY};
  watchPill_->position = {Rules::ChipClusterLeftX, chipY + ChipRing + WatchPillGap};
  storeRect_->position.y = chipY + ChipRing / 2;
  backPill_->position = {Rules::BackPillLeftX, Rules::PillTopY(topInset)};
  // Must be set before LayoutCapturePill, which reads it in the range. A canvas 1080 wide gives 0,
  // one of 2000 gives 460.
  shopCenterX_ = Rules::ShopCenterX(root_->Size().x);
  shop.ApplyLayout(bannerReserve, shopCenterX_);
  offer.ApplyLayout(bannerReserve, shopCenterX_);
  LayoutCapturePill();
}

void SpecialBolaHudView::ApplyCapturePlacement(bool rangeSession) {
  // Called with the same value again it does nothing; only a change between range and level moves
  // the pill.
  if (std::exchange(captureInRange_, rangeSession) != rangeSession) LayoutCapturePill();
}

void SpecialBolaHudView::LayoutCapturePill() {
  // Place sets the size too, so the width that ApplyCapture fitted to the number is handed back to
  // it. In the range the pill is held at its middle and grows to both sides; elsewhere its left
  // edge stays put.
  const Vec2 size = capturePill_->size;
  if (captureInRange_)
    capturePill_->Place({0.5f, 0}, {0.5f, 0},
                        {shopCenterX_ + Rules::CapturePillRangeCenterX, Rules::CapturePillRangeBottomY(bannerReserve_)},
                        size);
  else
    capturePill_->Place({0, 1}, {0, 1}, {Rules::CapturePillLeftX, Rules::PillTopY(topInset_)}, size);
}

// ---- The currency --------------------------------------------------------------------------------------

int SpecialBolaHudView::ApplyCapture(bool visible, int value) {
  capturePill_->Owner().SetActive(visible);
  if (!visible) return 0;
  const std::string text = Rules::FormatCount(value);
  // Texts are compared, not values: two large numbers shortened to the same millions count as
  // unchanged.
  if (text == captureCache_) return 0;
  const std::string previous = std::exchange(captureCache_, text);
  captureText_->text = text;
  const float textWidth = captureText_->PreferredWidth();
  capturePill_->size.x = std::max(PillMinWidth, textWidth + CaptureTextLeft + CaptureTextRight);
  LayoutCaptureText(capturePill_->size.x, textWidth);
  return Rules::ChangedGlyphMaskFromRight(previous, text);
}

// The number stands in the middle of the room beside the icon.
void SpecialBolaHudView::LayoutCaptureText(float pillWidth, float textWidth) {
  // A text 100 wide in the least pill leaves 94 of the 194 free, so its right edge goes to −(40 +
  // 47) = −87. One 250 wide makes the pill 386, fills the room and ends at −40.
  const float room = pillWidth - CaptureTextLeft - CaptureTextRight;
  captureText_->Area().size = {textWidth, PillHeight};
  captureText_->Area().position.x = -(CaptureTextRight + std::max(room - textWidth, 0.0f) / 2);
}

void SpecialBolaHudView::ResetCapture() {
  // An empty memory means that no number was written since the last reset. Otherwise forgetting it
  // makes the next ApplyCapture write and measure again, even for the same number.
  if (captureCache_.empty()) return;
  captureCache_.clear();
  ApplyCapturePop(0, 1);
}

void SpecialBolaHudView::ApplyCapturePop(int maskFromRight, float progress) {
  if (maskFromRight == 0)
    capturePop_->Clear();
  else
    capturePop_->SetPop(maskFromRight, Rules::CapturePopOffset(progress) * Rules::CapturePopHeightPx,
                        Rules::CapturePopColorBlend(progress), Colors::PriceGold);
  // The icon swells as a whole, however few letters hop. Without a mask it returns to 1, whatever
  // the progress.
  const float scale = maskFromRight == 0 ? 1 : Rules::CapturePopIconScale(progress);
  captureIcon_->Owner().SetLocalScale({scale, scale, 1});
}

// ---- The armed bola ------------------------------------------------------------------------------------

void SpecialBolaHudView::ApplyChip(bool visible, const Element* element, bool armed, int count, bool unlimited) {
  chipCluster_->Owner().SetActive(visible);
  if (!visible) return;
  // No element stands for the plain bola, which is never empty. A special one with unlimited shots
  // isn't either, even at a count of 0.
  const bool isEmpty = element && count < 1 && !unlimited;
  const ElementPicture::Colors colors = ElementPicture::ColorsOf(element, isEmpty);
  chip_.fill->color = colors.main;
  chip_.shadow->color = colors.shadow;
  pictures.ShowIcon(*chip_.icon, element, isEmpty, colors.icon);
  chipGlow_->SetEnabled(armed && !isEmpty);

  const bool showsShots = Rules::ChipAmmoBadgeVisible(!element, unlimited);
  ammoPill_->Owner().SetActive(showsShots);
  // Unlimited shots have hidden the pill already, hence the false. In the short form 150 shots
  // read "99+"; none read "+", on the element's colour.
  if (showsShots) WriteAmmoPill(Rules::FormatAmmoBadge(count, false, true), isEmpty ? element : nullptr);
}

void SpecialBolaHudView::WriteAmmoPill(std::string text, const Element* colored) {
  // Measured again only when SetText reports a change. A text 20 wide keeps the least width of 94,
  // one 60 wide makes it 104.
  if (HudWidgets::SetText(*ammoText_, std::move(text)))
    ammoPill_->size.x = std::max(AmmoPillMinWidth, ammoText_->PreferredWidth() + AmmoPillPadding);
  ammoFill_->color = colored ? ElementPicture::ColorsOf(colored).main : Colors::Ink;
  ammoText_->color = colored ? Colors::Ink : Colors::Cream;
}

// Must follow ApplyChip, which decides on the pill and its text by the count and would overwrite
// this. It also shows the pill where unlimited shots had hidden it.
void SpecialBolaHudView::ApplyNews(const Element& element) {
  ammoPill_->Owner().SetActive(true);
  WriteAmmoPill("NEW", &element);
}

void SpecialBolaHudView::SetDrawnOverChip(bool on) { chipStroke_->SetEnabled(on); }

// Turns the picture alone; the ring, the glow and the ammo pill stand still.
void SpecialBolaHudView::ApplyChipSpin(float degrees) { chip_.icon->Owner().SetLocalRotation(Euler(0, 0, degrees)); }

void SpecialBolaHudView::ApplyWatch(bool visible, bool interactable, const Element* element, int grant) {
  watchPill_->Owner().SetActive(visible);
  if (!visible) return;
  // A label 250 wide gives a pill of 250 + 100 + 34 = 384.
  if (HudWidgets::SetText(*watchText_, fmt::format("WATCH +{}", grant)))
    watchPill_->size.x = Rules::WatchPillWidth(watchText_->PreferredWidth());
  watchButton_->interactable = interactable;
  // Dimmed through the colour's alpha, which border, label and icon share; the fill stays as it
  // is.
  const Color main = ElementPicture::ColorsOf(element).main.WithAlpha(interactable ? 1 : DimAlpha);
  watchLayers_.border->color = watchText_->color = watchIcon_->color = main;
}

void SpecialBolaHudView::ApplyStore(bool visible, float slideOffsetX, bool interactable) {
  storeRect_->Owner().SetActive(visible);
  storeButton_->interactable = interactable;
  // The group dims all layers of the button together, so it can be seen sliding before it can be
  // tapped.
  storeGroup_->alpha = interactable ? 1 : DimAlpha;
  // Offset 0 leaves the right edge 36 inside the screen. The full slide of 198 puts it 162
  // outside, and the button's left edge 12 beyond the border.
  storeRect_->position.x = slideOffsetX - Rules::StoreButtonRightMargin;
}

}  // namespace Doduva::UI
