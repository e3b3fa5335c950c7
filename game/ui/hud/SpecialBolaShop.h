// The HUD's side of a visit to the try-out range. Either the player looks round the shop, where every element can be
// thrown and some be bought; or one element is offered after a clear, to be taken now or later.
#pragma once

#include <memory>
#include <optional>

#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/ui/hud/SpecialBolaHudMath.h"

namespace Doduva::Bola {
class BolaElementDefinition;
}

namespace Doduva::UI {

class SpecialBolaHud;

class SpecialBolaShop {
 public:
  using Kind = Bola::BolaElementKind;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;

  explicit SpecialBolaShop(SpecialBolaHud& hud) : hud_(hud) {}
  void WireButtons();
  void ApplyShop(bool inRange);                     // every frame
  void PinSelection(Kind kind) { pinned_ = kind; }  // in front at the next visit

  void StepCarousel(int direction);
  void OnShopPrimaryClick();
  void OnShopSecondaryClick();

  // ---- An offer, for BolaOfferController
  void BeginOfferSession(Element element);
  void EndOfferSession();
  const Element& Offered() const { return offered_; }                  // null: none
  int ConsumeOfferChoice() { return std::exchange(offerChoice_, 0); }  // 1: equip, 2: later, 0: none yet
  bool SelectOffer(SpecialBolaShopAction action);  // ends the visit; false: nothing is offered, or it was chosen before
  bool SwitchOfferElement(Element element);        // another one in its place; false: nothing is offered

 private:
  void Enter();
  void ApplyCards();
  void ApplyButtons();
  Element Selected() const;
  int CardCount() const;
  int IndexOf(Kind kind) const;  // 0 for what isn't there
  void ApplyRangeElement() const;

  SpecialBolaHud& hud_;
  bool wasInRange_ = false;
  std::optional<Kind> pinned_;
  int center_ = 0;              // the card in front
  float carouselProgress_ = 1;  // 1: it rests
  float carouselShift_ = 0;     // places from which the last step came
  float visitSeconds_ = 0;      // in real time
  Element offered_;
  int offerChoice_ = 0;
};

}  // namespace Doduva::UI
