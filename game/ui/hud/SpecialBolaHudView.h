// What the player sees of special bolas while a level is played: the armed one at the lower left with its shots, the
// pill that refills it, the way into the shop, and the currency. Drawer and shop are views of their own.
//
// It is built once, in code, and shows what it is told; the controller keeps the time.
#pragma once

#include <memory>
#include <string>

#include "game/Names.h"
#include "game/ui/hud/BolaOfferView.h"
#include "game/ui/hud/ElementPicture.h"
#include "game/ui/hud/HudWidgets.h"
#include "game/ui/hud/SpecialBolaDrawerView.h"
#include "game/ui/hud/SpecialBolaShopView.h"

namespace Doduva::UI {

class CaptureCountPopEffect;
class StrokeFromButton;

class SpecialBolaHudView {
 public:
  using Element = Bola::BolaElementDefinition;
  using Picture = std::shared_ptr<Sprite>;
  static constexpr float PillHeight = 128, BackPillWidth = 300;
  struct Pictures {
    Picture normal, normalV2;  // the plain bola: white, and in colours of its own
    Picture back, movie;
  };

  void Build(SceneObject& parent, std::shared_ptr<Font> font, const Pictures& pictures, int tileCount);
  bool IsBuilt() const { return root_ != nullptr; }

  SpecialBolaDrawerView drawer;
  SpecialBolaShopView shop;
  BolaOfferView offer;
  ElementPicture pictures;

  Event<>& ChipClicked() { return chipButton_->Clicked; }
  Event<>& StoreClicked() { return storeButton_->Clicked; }
  Event<>& WatchClicked() { return watchButton_->Clicked; }
  Event<>& BackClicked() { return backButton_->Clicked; }

  void SetRootActive(bool on) { root_->Owner().SetActive(on); }
  void ApplyLayout(float bannerReserve, float topInset);  // canvas units that stay free at the lower and the upper edge
  void ApplyCapturePlacement(bool rangeSession);          // above the shop there, else at the upper left

  // The letters that have changed, as bits from the right; none when it wasn't shown before.
  int ApplyCapture(bool visible, int value);
  void ResetCapture();  // the next count appears without a hop
  int CaptureGlyphCount() const { return static_cast<int>(captureCache_.size()); }
  void ApplyCapturePop(int maskFromRight, float progress);

  void ApplyChip(bool visible, const Element* element, bool armed, int count, bool unlimited);
  void ApplyNews(const Element& element);  // it lies in the drawer; over the shots, until the chip is applied again
  void SetDrawnOverChip(bool on);          // a stroke may begin there
  void ApplyChipSpin(float degrees);
  void ApplyWatch(bool visible, bool interactable, const Element* element, int grant);
  void ApplyStore(bool visible, float slideOffsetX, bool interactable);
  void ApplyBack(bool visible) { backPill_->Owner().SetActive(visible); }

 private:
  void BuildCapturePill();
  void BuildChip(int tileCount);
  void BuildStoreButton();
  void BuildWatchPill(const Picture& movie);
  void BuildBackPill(const Picture& back);
  void LayoutCapturePill();
  void WriteAmmoPill(std::string text, const Element* colored);  // in its colours; null: dark
  void LayoutCaptureText(float pillWidth, float textWidth);

  HudWidgets widgets_;
  Ref<UiRect> root_;
  float bannerReserve_ = 0, topInset_ = 0, shopCenterX_ = 0;

  Ref<UiRect> capturePill_;
  Ref<Image> captureIcon_;
  Ref<Text> captureText_;
  Ref<CaptureCountPopEffect> capturePop_;
  std::string captureCache_;  // the count that is shown
  bool captureInRange_ = false;

  Ref<UiRect> chipCluster_, ammoPill_;
  HudWidgets::Disc chip_;
  Ref<Image> chipGlow_, ammoFill_;
  Ref<Text> ammoText_;
  Ref<Button> chipButton_;
  Ref<StrokeFromButton> chipStroke_;

  Ref<UiRect> watchPill_;
  HudWidgets::Pill watchLayers_;
  Ref<Image> watchIcon_;
  Ref<Text> watchText_;
  Ref<Button> watchButton_;

  Ref<UiRect> storeRect_, backPill_;
  Ref<CanvasGroup> storeGroup_;
  Ref<Button> storeButton_, backButton_;
};

}  // namespace Doduva::UI
