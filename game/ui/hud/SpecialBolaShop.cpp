/*
 * Runs the shop and the single-element offer during a visit to the try-out range, turning player
 * progress into card and button states for the view and taps into purchases, refills or an offer
 * choice. ApplyShop drives it: while the range is open it advances the clocks and writes cards and
 * buttons anew each frame, so tap handlers change state and leave redrawing to the next frame.
 * offered_ decides between the two modes and takes precedence over center_. An offer is opened by
 * BeginOfferSession, answered through SelectOffer, and its answer held in offerChoice_ until
 * consumed.
 */
#include "game/ui/hud/SpecialBolaShop.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ammo/BolaAmmoMath.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/telemetry/TnEvents.h"
#include "game/services/SystemService.h"
#include "game/throw/BolaConfig.h"
#include "game/ui/hud/SpecialBolaHud.h"
#include "game/ui/range/ShootingRangeController.h"

namespace Doduva::UI {

using Ammo = Bola::BolaAmmoRuntime;
using Bola::BolaAmmoMath;
using Rules = SpecialBolaHudMath;
using Action = SpecialBolaShopAction;

void SpecialBolaShop::WireButtons() {
  SpecialBolaShopView& view = hud_.view.shop;
  // Only the two neighbours of the middle card step the carousel, by the same offset as the arrow
  // on their side.
  for (const int offset : {-1, 1}) {
    view.CardClicked(Rules::ShopCarouselCenterSlot + offset).Add(&hud_, [this, offset] { StepCarousel(offset); });
    view.ArrowClicked(offset).Add(&hud_, [this, offset] { StepCarousel(offset); });
  }
  view.ButtonClicked(true).Add(&hud_, [this] { OnShopPrimaryClick(); });
  view.ButtonClicked(false).Add(&hud_, [this] { OnShopSecondaryClick(); });
}

// Without an offer, center_ has to be a valid index into the catalog, since nothing is checked
// here.
SpecialBolaShop::Element SpecialBolaShop::Selected() const {
  return offered_ ? offered_ : hud_.Catalog()[static_cast<std::size_t>(center_)];
}
int SpecialBolaShop::CardCount() const {
  return Rules::ShopCardCount(offered_ != nullptr, static_cast<int>(hud_.Catalog().size()));
}

int SpecialBolaShop::IndexOf(Kind kind) const {
  const auto& catalog = hud_.Catalog();
  const auto found =
      std::find_if(catalog.begin(), catalog.end(), [&](const Element& element) { return element->kind == kind; });
  return found == catalog.end() ? 0 : static_cast<int>(found - catalog.begin());
}

// ---- Shown ---------------------------------------------------------------------------------------------

void SpecialBolaShop::ApplyShop(bool inRange) {
  hud_.view.shop.ApplyShop(inRange);
  // The exchange stores this frame's state and yields the last one, so Enter runs only on the
  // first frame in range. It must come before the early return, or leaving would go unnoticed and
  // the next visit would keep the old card and clock.
  const bool isNew = !std::exchange(wasInRange_, inRange);
  if (!inRange) return;
  if (isNew) Enter();
  visitSeconds_ += Time::RealDelta();
  carouselProgress_ = Rules::StepShopCarouselProgress(carouselProgress_, Time::RealDelta());
  ApplyCards();
  ApplyButtons();
}

void SpecialBolaShop::Enter() {
  // A pinned element goes before the armed one. The pin is dropped below even when an offer
  // ignores it, so it counts for one visit.
  center_ = offered_ ? 0 : IndexOf(pinned_.value_or(Ammo::ArmedKind()));
  pinned_.reset();
  carouselProgress_ = 1;
  visitSeconds_ = 0;
  ApplyRangeElement();
  auto* service = Main::SystemService();
  // Taps on an offer lead to Equip or Later and not to an advert, so only the shop loads one.
  if (!offered_ && service) service->LoadRewarded();
}

void SpecialBolaShop::ApplyCards() {
  SpecialBolaShopView& view = hud_.view.shop;
  const PlayData& progress = hud_.Progress();
  const float shift = Rules::ShopCarouselShiftNow(carouselShift_, carouselProgress_);
  for (int slot = 0; slot < SpecialBolaShopView::ShopCardSlots; ++slot) {
    SpecialBolaShopCardState card;
    card.carouselOffset = slot - Rules::ShopCarouselCenterSlot;
    const int index = Rules::ShopCarouselCardIndex(center_, card.carouselOffset, CardCount());
    // A negative index leaves the slot empty. An offered element is used without a catalog lookup,
    // and further down it counts as not locked whatever the progress says.
    const Element element = index < 0 ? nullptr : offered_ ? offered_ : hud_.Catalog()[static_cast<std::size_t>(index)];
    if (element) {
      card.present = true;
      card.kind = element->kind;
      card.count = Ammo::GetCount(progress, card.kind);
      card.unlimited = Ammo::ResolveUnlimited(progress, card.kind);
      card.locked = !offered_ && !Ammo::IsUnlocked(progress, card.kind);
      card.price = element->unlockCost;
      card.selected = card.carouselOffset == 0;
      if (offered_) card.scale = Rules::OfferCardScale(visitSeconds_);
    }
    // The shift moves all cards together while they slide: a card at offset 1 with a shift of
    // -0.25 is drawn at 0.75 places from the middle.
    view.ApplyShopCard(slot, card, element.get(), hud_.view.pictures, static_cast<float>(card.carouselOffset) + shift,
                       hud_.IsEquipMode(), !offered_);
  }
  view.SetShopArrowsVisible(!offered_);
  view.ApplyShopArrows(CardCount() > 1, CardCount() > 1);
}

void SpecialBolaShop::ApplyButtons() {
  SpecialBolaShopView& view = hud_.view.shop;
  const Element element = Selected();
  if (offered_) {  // who still taps at the cleared level chooses nothing
    // None makes the view hide both buttons until visitSeconds_ reaches the pop time; Enter sets
    // that clock back to 0.
    const bool canChoose = visitSeconds_ >= Rules::OfferCardPopSeconds;
    for (const bool primary : {true, false})
      view.ApplyShopButton(primary, canChoose ? Rules::ResolveOfferAction(primary) : Action::None, element.get(), 0,
                           true);
    return;
  }
  const PlayData& progress = hud_.Progress();
  const int balance = Ammo::GetBalance(progress);
  const bool isLocked = !Ammo::IsUnlocked(progress, element->kind),
             isUnlimited = Ammo::ResolveUnlimited(progress, element->kind);
  const Action action = Rules::ResolvePrimaryAction(isLocked, isUnlimited);
  // For Watch the last argument says whether an advert can be watched, not whether the balance
  // suffices.
  if (action == Action::Watch)
    view.ApplyShopButton(true, action, element.get(), Ammo::ResolveRewardGrant(*hud_.config, progress),
                         hud_.CanWatch());
  else
    view.ApplyShopButton(true, action, element.get(), element->unlockCost,
                         BolaAmmoMath::CanAfford(balance, element->unlockCost));
  view.ApplyShopButton(false, Rules::ResolveSecondaryAction(isLocked, isUnlimited, element->unlimitedCost),
                       element.get(), element->unlimitedCost, BolaAmmoMath::CanAfford(balance, element->unlimitedCost));
}

// ---- Taps ----------------------------------------------------------------------------------------------

void SpecialBolaShop::StepCarousel(int direction) {
  if (direction == 0 || CardCount() <= 1) return;
  hud_.Play(hud_.config->shopSwitchSe, hud_.config->shopSwitchSeVolume);
  // The new shift starts from where the cards stand now, so a tap during a slide carries on from
  // there. Progress may only be set to 0 afterwards, as the current shift is worked out from it.
  carouselShift_ =
      Rules::ShopCarouselNextStartShift(Rules::ShopCarouselShiftNow(carouselShift_, carouselProgress_), direction);
  carouselProgress_ = 0;
  center_ = Rules::ShopCarouselStep(center_, CardCount(), direction);
  ApplyRangeElement();
}

void SpecialBolaShop::OnShopPrimaryClick() {
  if (offered_) {
    SelectOffer(Action::Equip);
    return;
  }
  const Element element = Selected();
  PlayData& progress = hud_.Progress();
  // The case is decided again from progress, not from the action last drawn. Unlocked with limited
  // shots refills, unlocked and unlimited does nothing, and a locked one goes on to the purchase.
  if (Ammo::IsUnlocked(progress, element->kind)) {
    if (!Ammo::ResolveUnlimited(progress, element->kind)) hud_.Refill(element->kind);
    return;
  }
  // Read before the purchase, so that the event carries the balance from before paying.
  const int balance = Ammo::GetBalance(progress);
  // A refused purchase ends here: nothing is saved or reported, and the flag tells the motion
  // which button was tapped.
  if (!Ammo::TryPurchaseUnlock(*hud_.config, progress, *element)) return hud_.motion.RejectPurchase(true);
  progress.Save();
  TnEvents::SendBolaUnlock(element->kind, element->unlockCost, balance);
  hud_.Play(hud_.config->purchaseSe, hud_.config->purchaseSeVolume);
}

void SpecialBolaShop::OnShopSecondaryClick() {
  if (offered_) {
    SelectOffer(Action::Later);
    return;
  }
  const Element element = Selected();
  PlayData& progress = hud_.Progress();
  const int balance = Ammo::GetBalance(progress);
  if (!Ammo::TryPurchaseUnlimited(progress, *element)) return hud_.motion.RejectPurchase(false);
  progress.Save();
  TnEvents::SendBolaUnlimited(element->kind, element->unlimitedCost, balance);
  hud_.Play(hud_.config->purchaseSe, hud_.config->purchaseSeVolume);
}

// A locked one may be tried out, too.
void SpecialBolaShop::ApplyRangeElement() const {
  if (auto* range = hud_.FindRange()) range->ShowElement(Selected());
}

// ---- An offer ------------------------------------------------------------------------------------------

void SpecialBolaShop::BeginOfferSession(Element element) {
  offered_ = std::move(element);
  offerChoice_ = 0;
  // Makes the next ApplyShop in range run Enter again, which restarts the pop clock and shows the
  // new element even if the range is already open.
  wasInRange_ = false;
}

// An unread choice is dropped as well, so it has to be consumed before this call.
void SpecialBolaShop::EndOfferSession() { BeginOfferSession(nullptr); }

bool SpecialBolaShop::SelectOffer(Action action) {
  // The first choice holds: a second tap is turned away until the choice has been consumed or a
  // new session begins.
  if (!offered_ || offerChoice_ != 0) return false;
  offerChoice_ = Rules::OfferChoiceOf(action);
  if (auto* range = hud_.FindRange()) range->RequestExit();
  return true;
}

bool SpecialBolaShop::SwitchOfferElement(Element element) {
  // wasInRange_ is true once ApplyShop has entered this session. The visit clock runs on, so the
  // new element doesn't pop in afresh; its card and buttons follow at the next ApplyShop.
  if (!element || !offered_ || !wasInRange_) return false;
  offered_ = std::move(element);
  ApplyRangeElement();
  return true;
}

}  // namespace Doduva::UI
