// The shop at the lower edge of the try-out range: a carousel of elements above two wide buttons. After a clear it
// shows the one element that is offered.
#pragma once

#include <array>
#include <string>

#include "game/Names.h"
#include "game/ui/hud/ElementPicture.h"
#include "game/ui/hud/HudWidgets.h"
#include "game/ui/hud/SpecialBolaHudMath.h"

namespace Doduva::UI {

class SpecialBolaShopView {
 public:
  using Element = Bola::BolaElementDefinition;
  static constexpr int ShopCardSlots = SpecialBolaHudMath::ShopCarouselSlotCount;

  void Build(SceneObject& root, const HudWidgets& widgets, const std::shared_ptr<Sprite>& movie);
  void ApplyLayout(float bannerReserve, float centerX);

  Event<>& CardClicked(int slot) { return cards_[static_cast<std::size_t>(slot)].button->Clicked; }
  Event<>& ArrowClicked(int direction) { return ArrowOf(direction).button->Clicked; }
  Event<>& ButtonClicked(bool primary) { return ButtonOf(primary).button->Clicked; }

  void ApplyShop(bool visible) { bar_->Owner().SetActive(visible); }
  void SetShopArrowsVisible(bool visible);
  void ApplyShopArrows(bool leftEnabled, bool rightEnabled);

  // Its visual position is in places from the middle one, also between two.
  void ApplyShopCard(int slot, const SpecialBolaShopCardState& state, const Element* element,
                     const ElementPicture& pictures, float visualPosition, bool suppressUnlimitedBadge, bool showLabel);
  // The amount is a price, or the shots for an advert.
  void ApplyShopButton(bool primary, SpecialBolaShopAction action, const Element* element, int amount, bool affordable);
  void ApplyShopButtonShake(bool primary, float angleDeg);

 private:
  struct Card {
    Ref<UiRect> rect, badge, price;
    Ref<CanvasGroup> group;
    HudWidgets::Disc disc;
    Ref<Image> badgeLock;
    Ref<Text> badgeText, priceText, label;
    Ref<Button> button;
  };
  struct Arrow {
    Ref<SceneObject> object;
    Ref<CanvasGroup> group;
    Ref<Button> button;
  };
  struct PriceChip {
    Ref<UiRect> rect;
    Ref<Text> text;
  };
  struct AdLabel {  // an icon and two lines
    Ref<UiRect> rect;
    Ref<Image> icon;
    Ref<Text> top, bottom;
  };
  struct WideButton {
    Ref<UiRect> rect;
    HudWidgets::Pill layers;
    Ref<Text> label;
    PriceChip price;
    AdLabel ad;
    Ref<Button> button;
    Ref<CanvasGroup> group;
  };
  void BuildCard(int slot, const HudWidgets& widgets);
  void BuildArrow(int direction, const HudWidgets& widgets);
  void BuildWideButton(bool primary, const HudWidgets& widgets, const std::shared_ptr<Sprite>& movie);
  static void ApplyBadge(const Card& card, const SpecialBolaShopCardState& state, bool suppressUnlimited);
  static void LayoutWideButton(const WideButton& button, bool showPrice);
  static void LayoutAdCluster(const AdLabel& ad);

  Arrow& ArrowOf(int direction) { return direction < 0 ? left_ : right_; }
  WideButton& ButtonOf(bool primary) { return primary ? primary_ : secondary_; }

  Ref<UiRect> bar_;
  std::array<Card, ShopCardSlots> cards_;
  Arrow left_, right_;
  WideButton primary_, secondary_;
};

}  // namespace Doduva::UI
