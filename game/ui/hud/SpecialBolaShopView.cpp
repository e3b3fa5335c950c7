/*
 * Builds the shop's scene objects once and afterwards only rewrites their colours, texts, sizes
 * and visibility from the state it is handed. Build hangs two wide buttons, five cards and two
 * arrows on one bar, so moving or hiding the bar takes them all along. The Apply methods may run
 * every frame: where a width depends on text, SetText tells whether the text has changed, and only
 * then is it measured and laid out again. Rules on scale, alpha, prices and which action can be
 * tapped come from SpecialBolaHudMath; this code turns them into widgets. Build has to run before
 * any other method, as they use the references it fills.
 */
#include "game/ui/hud/SpecialBolaShopView.h"

#include "game/ui/hud/UiSpriteFactory.h"

namespace Doduva::UI {

using Rules = SpecialBolaHudMath;
using Action = SpecialBolaShopAction;
using Colors = HudColors;

namespace {
constexpr float SideMargin = 90, WideHeight = Rules::ShopWideHeight;
constexpr float CardDiameter = Rules::ShopCardDiameter, CardGap = 24, CardRing = 7, CardIcon = 112, CardShadowDrop = 9;
constexpr float QuietRing = 0.55f, TapAlpha = 0.5f;
constexpr float BadgeHeight = 56, BadgeMinWidth = 76, BadgePadding = 40, BadgeLock = 36;
constexpr float PriceHeight = 56, PriceMinWidth = 120, PriceIcon = 42, PriceIconX = 9, PriceTextLeft = 51,
                PricePadding = 44 + PriceIcon;
// The object that takes the tap is larger than the disc drawn in it: (122 - 104) / 2 leaves 9
// units around the disc.
constexpr float ArrowSize = 122, ArrowDiameter = 104, ArrowRing = 7, ArrowDimAlpha = 0.42f;
constexpr float ChipHeight = 62, ChipIcon = 46, ChipLeft = 10, ChipTextLeft = 64, ChipRight = 22, ChipGap = 22;
constexpr float AdIcon = 62, AdGap = 22, AdTopY = 28, AdBottomY = -19, AdLineHeight = 56;
constexpr Color QuietLabel = Hex(0xdce2ff);

// Spans the parent's width at a fixed height above its lower edge. Place is given one anchor and a
// width of 0; moving the right anchor to 1 afterwards is what gives the area its width.
UiRect& StretchAcross(UiRect& area, float y, float height) {
  area.Place({0, 0}, {0.5f, 0}, {0, y}, {0, height});
  area.anchorMax = {1, 0};
  return area;
}
}  // namespace

// ---- Built once ----------------------------------------------------------------------------------------

void SpecialBolaShopView::Build(SceneObject& root, const HudWidgets& widgets, const std::shared_ptr<Sprite>& movie) {
  // It hangs from the middle of the lower edge at no offset yet; ApplyLayout sets the real
  // position.
  bar_ = &HudWidgets::NewRect("ShopBar", root)
              .Place({0.5f, 0}, {0.5f, 0}, {}, {Rules::ReferenceWidth - 2 * SideMargin, Rules::ShopBarHeight});
  BuildWideButton(false, widgets, movie);
  BuildWideButton(true, widgets, movie);
  for (const int slot : {0, 4, 1, 3, 2}) BuildCard(slot, widgets);  // the middle one lies on top
  BuildArrow(-1, widgets);
  BuildArrow(1, widgets);
}

// Builds every part a card may need, badge, padlock, price and name, whatever element it will
// show. ApplyShopCard later switches the parts on and off and sets the horizontal place, so all
// cards start on top of each other in the middle.
void SpecialBolaShopView::BuildCard(int slot, const HudWidgets& widgets) {
  Card& card = cards_[static_cast<std::size_t>(slot)];
  card.rect = &HudWidgets::NewRect(fmt::format("ShopCard{}", slot), bar_->Owner())
                   .Place({0.5f, 0}, {0.5f, 0.5f}, {0, Rules::ShopCardRowCenterY}, Vec2(CardDiameter));
  SceneObject& object = card.rect->Owner();
  card.group = &object.Add<CanvasGroup>();
  card.disc = HudWidgets::AddDisc(object, CardDiameter, CardRing, CardIcon, CardShadowDrop);

  // A square to begin with, which is also the size ApplyBadge gives a badge without text.
  card.badge = &HudWidgets::Center(HudWidgets::NewRect("Ammo", object), Vec2(BadgeHeight), {145, 14});
  HudWidgets::AddPillLayers(card.badge->Owner(), Colors::Ink, Colors::White, Colors::Ink);
  card.badgeText = &widgets.NewText("Value", card.badge->Owner(), 33, Colors::Cream);
  card.badgeText->Area().Stretch();
  card.badgeLock = &HudWidgets::NewImage("Lock", card.badge->Owner(), UiSpriteFactory::Padlock(128), Colors::Cream);
  card.badgeLock->Area().Place(Vec2(0.5f), Vec2(0.5f), {}, Vec2(BadgeLock));

  // The pill is centred 16 below the card's upper edge; being 56 high, it sticks out 28 - 16 = 12
  // above it.
  card.price =
      &HudWidgets::NewRect("Price", object).Place({0.5f, 1}, Vec2(0.5f), {0, -16}, {PriceMinWidth, PriceHeight});
  SceneObject& price = card.price->Owner();
  HudWidgets::AddPillLayers(price, Colors::Ink, Colors::White, Colors::PriceGold);
  HudWidgets::NewImage("Icon", price, UiSpriteFactory::EnemyFaceCross(128, true))
      .Area()
      .Place({0, 0.5f}, {0, 0.5f}, {PriceIconX, 0}, Vec2(PriceIcon));
  // The text area begins at 51, where the icon ends: 9 + 42.
  card.priceText = &widgets.NewText("Value", price, 36, Colors::PriceInk);
  card.priceText->Area().Stretch(PriceTextLeft);

  card.label = &widgets.NewText("Label", object, 34, Colors::White, TextAlign::UpperCenter);
  card.label->Area().Place({0.5f, 0}, {0.5f, 1}, {0, -Rules::ShopCardNameGap}, {230, Rules::ShopCardLabelHeight});
  HudWidgets::AddOutline(*card.label, Colors::Ink, 3);
  card.button = &HudWidgets::MakeQuietButton(object);
}

// A negative direction is the left arrow and anything else the right one, the same split as in
// ArrowOf. The disc is a child of its own because it is smaller than the area that takes the tap.
void SpecialBolaShopView::BuildArrow(int direction, const HudWidgets& widgets) {
  const float side = direction < 0 ? 0.0f : 1.0f;
  SceneObject& object = HudWidgets::NewRect(direction < 0 ? "ShopArrowLeft" : "ShopArrowRight", bar_->Owner())
                            .Place({side, 0}, {side, 0.5f}, {0, Rules::ShopCardRowCenterY}, Vec2(ArrowSize))
                            .Owner();
  SceneObject& disc =
      HudWidgets::NewRect("Disc", object).Place(Vec2(0.5f), Vec2(0.5f), {}, Vec2(ArrowDiameter)).Owner();
  HudWidgets::AddDisc(disc, ArrowDiameter, ArrowRing, 0).fill->color = Colors::Ink;
  Text& glyph = widgets.NewText("Glyph", disc, 53, Colors::White);
  glyph.text = std::string(1, direction < 0 ? '<' : '>');
  glyph.Area().Stretch();
  // The order follows the fields of Arrow: object, group, button.
  ArrowOf(direction) = {&object, &object.Add<CanvasGroup>(), &HudWidgets::MakeQuietButton(object)};
}

// Both buttons are built with all three contents: a label, a price chip and an advert cluster.
// ApplyShopButton picks what is seen, so a button can change its action without being rebuilt. The
// secondary one lies at the bottom of the bar and the primary one a row above it.
void SpecialBolaShopView::BuildWideButton(bool primary, const HudWidgets& widgets,
                                          const std::shared_ptr<Sprite>& movie) {
  WideButton& button = ButtonOf(primary);
  const float y = primary ? WideHeight + Rules::ShopRowGap : 0;
  button.rect =
      &StretchAcross(HudWidgets::NewRect(primary ? "ShopPrimary" : "ShopSecondary", bar_->Owner()), y, WideHeight);
  button.rect->pivot = Vec2(0.5f);  // about which it shakes
  // Moving the pivot from the lower edge to the middle would drop the button by half its height;
  // this makes up for it. With a height of 100, the pivot goes to y + 50 and the lower edge stays
  // at y.
  button.rect->position.y += WideHeight / 2;
  SceneObject& object = button.rect->Owner();
  button.group = &object.Add<CanvasGroup>();
  button.layers = HudWidgets::AddPillLayers(object, Colors::Ink, Colors::White, Colors::Ink);
  button.label = &widgets.NewText("Label", object, 56, Colors::White);
  // Anchored in the middle with its pivot at the left, and no width yet. LayoutWideButton counts
  // on this when it sets the left edge as an offset from the button's middle; the price chip is
  // placed alike.
  button.label->Area().Place(Vec2(0.5f), {0, 0.5f}, {}, {0, WideHeight});

  button.price.rect = &HudWidgets::NewRect("PriceChip", object).Place(Vec2(0.5f), {0, 0.5f}, {}, {0, ChipHeight});
  SceneObject& chip = button.price.rect->Owner();
  HudWidgets::AddPillLayers(chip, Colors::PriceInk, Colors::PriceGold, Colors::PriceGold);
  HudWidgets::NewImage("Icon", chip, UiSpriteFactory::EnemyFaceCross(128, true))
      .Area()
      .Place({0, 0.5f}, {0, 0.5f}, {ChipLeft, 0}, Vec2(ChipIcon));
  button.price.text = &widgets.NewText("Value", chip, 40, Colors::PriceInk, TextAlign::MiddleLeft);
  button.price.text->Area().Place({0, 0.5f}, {0, 0.5f}, {ChipTextLeft, 0}, {0, ChipHeight});

  AdLabel& ad = button.ad;
  ad.rect = &HudWidgets::NewRect("Ad", object).Stretch();
  ad.icon = &HudWidgets::NewImage("AdIcon", ad.rect->Owner(), movie);
  ad.icon->keepAspect = true;
  ad.icon->Area().Place(Vec2(0.5f), {0, 0.5f}, {}, Vec2(AdIcon));
  ad.top = &widgets.NewText("AdTop", ad.rect->Owner(), 30, Colors::White);
  // This line never changes afterwards, so only a new lower line calls for another layout of the
  // cluster.
  ad.top->text = Rules::SpreadLetters("WATCH AD");
  ad.bottom = &widgets.NewText("AdBottom", ad.rect->Owner(), 50, Colors::White);
  for (Text* line : {ad.top.get(), ad.bottom.get()}) line->Area().Place(Vec2(0.5f), Vec2(0.5f), {}, {0, AdLineHeight});
  button.button = &HudWidgets::MakeButton(object);
}

void SpecialBolaShopView::ApplyLayout(float bannerReserve, float centerX) {
  bar_->position = {centerX, Rules::ShopBarBottomY(bannerReserve)};
}

// ---- Cards ---------------------------------------------------------------------------------------------

void SpecialBolaShopView::SetShopArrowsVisible(bool visible) {
  for (const Arrow& arrow : {left_, right_}) arrow.object->SetActive(visible);
}

void SpecialBolaShopView::ApplyShopArrows(bool leftEnabled, bool rightEnabled) {
  for (const auto& [arrow, isEnabled] : {std::pair{&left_, leftEnabled}, {&right_, rightEnabled}}) {
    arrow->button->interactable = isEnabled;
    arrow->group->alpha = isEnabled ? 1 : ArrowDimAlpha;
  }
}

// Draws one slot from its state. The place, scale and alpha follow the visual position, which
// moves during a slide, while the selected look and the tap follow the slot's fixed offset. An
// empty slot, or one without an element, is hidden and keeps its old contents.
void SpecialBolaShopView::ApplyShopCard(int slot, const SpecialBolaShopCardState& state, const Element* element,
                                        const ElementPicture& pictures, float visualPosition,
                                        bool suppressUnlimitedBadge, bool showLabel) {
  const Card& card = cards_[static_cast<std::size_t>(slot)];
  const bool isShown = state.present && element;
  card.rect->Owner().SetActive(isShown);
  if (!isShown) return;
  card.rect->position.x = visualPosition * Rules::ShopCarouselSlotWidth(CardDiameter, CardGap);
  // The two scales multiply, so the pop of an offered card comes on top of its size in the
  // carousel.
  const float scale = Rules::ShopCarouselScale(visualPosition) * state.scale;
  card.rect->Owner().SetLocalScale({scale, scale, 1});
  card.group->alpha = Rules::ShopCarouselAlpha(visualPosition);
  // A card faded to an alpha of 0.5 or less no longer stops taps, so it can't take them from what
  // lies beneath.
  card.group->blocksTaps = card.group->alpha > TapAlpha;

  const ElementPicture::Colors colors = ElementPicture::ColorsOf(element, state.locked);
  // A locked element shows slate in place of its own colours; the padlock, price and name colour
  // further down follow the same flag.
  card.disc.fill->color = state.locked ? Colors::LockedSlate : colors.main;
  card.disc.shadow->color = state.locked ? Colors::LockedSlateShadow : colors.shadow;
  card.disc.ring->color.a = state.selected ? 1 : QuietRing;
  card.disc.SetDiameter(Rules::TileRingDiameter(CardDiameter, state.selected));
  pictures.ShowIcon(*card.disc.icon, element, state.locked, colors.icon);
  ApplyBadge(card, state, suppressUnlimitedBadge);

  card.price->Owner().SetActive(state.locked);
  // The width is measured only when the text has changed. The padding is 44 + 42 = 86, so a text
  // 50 wide gives 136, while one of 34 or less stays at the minimum of 120.
  if (HudWidgets::SetText(*card.priceText, Rules::FormatShopPrice(state.price, false)))
    card.price->size.x = std::max(PriceMinWidth, card.priceText->PreferredWidth() + PricePadding);
  card.label->Owner().SetActive(showLabel);
  HudWidgets::SetText(*card.label, ElementPicture::ResolveName(element));
  card.label->color = state.locked ? Colors::LockedName : Colors::White;
  // Goes by the resting offset, not the visual position, so a card's tap doesn't switch on or off
  // halfway through a slide.
  card.button->interactable = Rules::ShopCardTappable(state.carouselOffset);
}

// Shows a padlock, a count or nothing. The padlock goes with an empty text, which makes the switch
// between lock and count a change of text and so brings about the new width below.
void SpecialBolaShopView::ApplyBadge(const Card& card, const SpecialBolaShopCardState& state, bool suppressUnlimited) {
  using Kind = SpecialBolaBadgeKind;
  const Kind kind = Rules::ResolveShopCardBadgeKind(state, suppressUnlimited);
  card.badge->Owner().SetActive(kind != Kind::None);
  card.badgeLock->SetEnabled(kind == Kind::Locked);
  card.badgeText->SetEnabled(kind != Kind::Locked);
  const std::string text = kind == Kind::Locked ? "" : Rules::FormatAmmoBadge(state.count, state.unlimited, false);
  if (!HudWidgets::SetText(*card.badgeText, text)) return;
  // No text gives a width equal to the height, 56. Otherwise a text 50 wide gives 90, and one of
  // 36 or less stays at the minimum of 76.
  card.badge->size.x =
      text.empty() ? BadgeHeight : std::max(BadgeMinWidth, card.badgeText->PreferredWidth() + BadgePadding);
}

// ---- Wide buttons --------------------------------------------------------------------------------------

void SpecialBolaShopView::ApplyShopButton(bool primary, Action action, const Element* element, int amount,
                                          bool affordable) {
  const WideButton& button = ButtonOf(primary);
  button.rect->Owner().SetActive(action != Action::None);
  if (action == Action::None) return;

  const bool isAd = action == Action::Watch, isBright = isAd || action == Action::Equip;
  const bool isQuiet = action == Action::Unlimited || action == Action::UnlimitedOwned;
  const ElementPicture::Colors colors = ElementPicture::ColorsOf(element);
  const Color ink = element ? colors.icon : Colors::Ink;
  // Watch and Equip fill the button with the element's main colour and write in its icon colour;
  // the others keep a dark fill with light text.
  button.layers.fill->color = isBright ? colors.main : Colors::Ink;
  button.label->color = isBright ? ink : isQuiet ? QuietLabel : Colors::White;
  button.ad.icon->color = button.ad.top->color = button.ad.bottom->color = ink;
  button.group->alpha = Rules::ShopButtonAlpha(action, affordable);
  button.button->interactable = Rules::ShopButtonInteractable(action, affordable);

  button.label->Owner().SetActive(!isAd);
  button.ad.rect->Owner().SetActive(isAd);
  button.price.rect->Owner().SetActive(Rules::ShopButtonShowsPrice(action));
  button.price.text->color = Rules::ShopPriceShortage(action, affordable) ? Colors::PriceShortInk : Colors::PriceInk;
  if (isAd) {
    // Leaving early keeps the hidden label, its price and their layout as they were. If the same
    // action comes back after an advert, SetText finds no change and the old layout still fits.
    if (HudWidgets::SetText(*button.ad.bottom, fmt::format("+{} AMMO", amount))) LayoutAdCluster(button.ad);
    return;
  }

  const auto label = [&]() -> std::string {
    switch (action) {
      case Action::Unlock:
        return "UNLOCK " + ElementPicture::ResolveName(element);
      case Action::Unlimited:
        return "UNLOCK ∞ " + ElementPicture::ResolveName(element);
      case Action::UnlimitedOwned:
        return "∞ UNLIMITED";
      case Action::Equip:
        return "EQUIP";
      default:
        // None and Watch have already returned, so in the cases above this is what remains for
        // Later.
        return "LATER";
    }
  };
  const bool showsPrice = Rules::ShopButtonShowsPrice(action);
  // Both texts are written before the results are combined; calling SetText inside the condition
  // would skip the price whenever the label was new.
  const bool isNewLabel = HudWidgets::SetText(*button.label, label());
  const bool isNewPrice =
      HudWidgets::SetText(*button.price.text, showsPrice ? Rules::FormatShopPrice(amount, true) : "");
  if (isNewLabel || isNewPrice) LayoutWideButton(button, showsPrice);
}

// Label and price stand together in the middle.
void SpecialBolaShopView::LayoutWideButton(const WideButton& button, bool showPrice) {
  // With a label 300 wide and a price text of 100, the chip is 100 + 64 + 22 = 186 wide. The group
  // starts at -(300 + 186 + 22) / 2 = -254, the chip at 68, and it ends at 254, so both sides
  // match. Without a price the label alone runs from -150 to 150.
  const float label = button.label->PreferredWidth();
  const float price = showPrice ? button.price.text->PreferredWidth() + ChipTextLeft + ChipRight : 0;
  const float start = -(label + (showPrice ? price + ChipGap : 0)) / 2;
  button.label->Area().size.x = label;
  button.label->Area().position.x = start;
  button.price.rect->size.x = price;
  button.price.rect->position.x = start + label + ChipGap;
}

void SpecialBolaShopView::LayoutAdCluster(const AdLabel& ad) {
  // The wider line sets the width of the text column, and both lines are centred in it. At 250
  // wide, the icon starts at -(250 + 62 + 22) / 2 = -167, the column's middle is at 42 and its
  // right end at 167.
  const float lines = std::max(ad.top->PreferredWidth(), ad.bottom->PreferredWidth());
  const float start = -(lines + AdIcon + AdGap) / 2, middle = start + AdIcon + AdGap + lines / 2;
  ad.icon->Area().position.x = start;
  ad.top->Area().position = {middle, AdTopY};
  ad.bottom->Area().position = {middle, AdBottomY};
}

// Sets the angle outright and doesn't add to the last one, so whoever shakes the button must
// finish with 0 to leave it straight. It turns about the middle, thanks to the pivot set in
// BuildWideButton.
void SpecialBolaShopView::ApplyShopButtonShake(bool primary, float angleDeg) {
  ButtonOf(primary).rect->Owner().SetLocalRotation(Euler(0, 0, angleDeg));
}

}  // namespace Doduva::UI
