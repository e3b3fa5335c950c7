/*
 * Builds the offer's title, name and rays once, then places them and updates them on demand. Build
 * must run first, since the other two methods use the widgets that it stores. ApplyLayout only
 * moves things, while Apply shows or hides them and fills in the element's name and colour.
 */
#include "game/ui/hud/BolaOfferView.h"

#include "engine/core/Time.h"
#include "game/ui/LetterPop.h"
#include "game/ui/hud/SpecialBolaHudMath.h"
#include "game/ui/hud/UiSpriteFactory.h"

namespace Doduva::UI {

using Rules = SpecialBolaHudMath;
using Colors = HudColors;

namespace {
constexpr float TitleWidth = 900, NameSize = 64, NameHeight = 74, TitleSize = 120;
constexpr float RaysSize = 900, RaysTurn = 16;  // degrees a second
constexpr int RaysPixels = 256, RayCount = 12;
}  // namespace

void BolaOfferView::Build(SceneObject& root, const HudWidgets& widgets) {
  rays_ = &HudWidgets::NewImage("OfferRays", root, UiSpriteFactory::Rays(RaysPixels, RayCount));
  rays_->Area().Place({0.5f, 0}, {0.5f, 0.5f}, {}, Vec2(RaysSize));
  title_ = &HudWidgets::NewRect("OfferTitle", root).Place({0.5f, 0}, {0.5f, 0}, {}, {TitleWidth, Height});
  // Both lines are placed from the bottom of the title's area: the name takes 0 to 74, the title
  // the 134 units from there up to Height.
  const auto line = [&](std::string name, float size, float y, float height) {
    Text& text = widgets.NewText(std::move(name), title_->Owner(), size, Colors::White);
    text.Area().Place({0.5f, 0}, {0.5f, 0}, {0, y}, {TitleWidth, height});
    return &text;
  };
  name_ = line("Name", NameSize, 0, NameHeight);
  Text& title = *line("Title", TitleSize, NameHeight, Height - NameHeight);
  title.text = Rules::OfferTitleText;
  // Added before the outlines below, so that they are drawn around letters that have already been
  // moved.
  auto& letters = title.Owner().Add<LetterPop>();
  letters.colors = {Colors::PriceGold, Colors::Cream};
  letters.bow = 24;
  for (Text* text : {name_.get(), &title}) HudWidgets::AddOutline(*text, Colors::Ink, 7);
  // Hidden until an offer is applied.
  Apply(false, nullptr);
}

void BolaOfferView::ApplyLayout(float bannerReserve, float shopCenterX) {
  // The rays are centred on the row of cards, so they follow the shop when the banner's reserve
  // changes.
  rays_->Area().position = {shopCenterX, Rules::ShopBarBottomY(bannerReserve) + Rules::ShopCardRowCenterY};
  title_->position = {shopCenterX, Rules::CapturePillRangeBottomY(bannerReserve)};
}

void BolaOfferView::Apply(bool visible, const Element* element) {
  title_->Owner().SetActive(visible);
  rays_->Owner().SetActive(visible);
  if (!visible) return;
  HudWidgets::SetText(*name_, ElementPicture::ResolveName(element));
  name_->color = ElementPicture::ColorsOf(element).main;
  // The angle comes from the clock and not from a sum, so no state is kept, but the rays turn only
  // as often as this is called: after 5 s they stand 80 degrees further.
  rays_->Owner().SetLocalRotation(Euler(0, 0, Time::RealNow() * RaysTurn));
}

}  // namespace Doduva::UI
