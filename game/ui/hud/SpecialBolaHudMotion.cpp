/*
 * Advances the HUD's animations by the seconds given and pushes the resulting angles, offsets and
 * masks into the view. The maths turns a progress into a value; here live just the progresses
 * between calls. For the chip, the digits and the buttons 1 means at rest, while the drawer's runs
 * from 0, closed, to 1, open, and back. Nothing moves unless the update methods are called again
 * and again.
 */
#include "game/ui/hud/SpecialBolaHudMotion.h"

#include "game/ui/hud/SpecialBolaHudView.h"

namespace Doduva::UI {

using Rules = SpecialBolaHudMath;

// ---- The drawer ----------------------------------------------------------------------------------------

void SpecialBolaHudMotion::UpdateDrawerVisual(SpecialBolaHudState state, bool storeAvailable, bool storeOpen,
                                              float seconds) {
  if (state == SpecialBolaHudState::Hidden || state == SpecialBolaHudState::RangeSession) return ResetDrawer();
  const bool isOpen = state == SpecialBolaHudState::SheetOpen;
  // True just in the call in which the drawer changes direction. A chip at rest starts its turn at
  // 0; one caught midway starts from the carried progress, so that it doesn't jump.
  if (std::exchange(wasOpen_, isOpen) != isOpen) {
    chipSpinClosing_ = !isOpen;
    chipSpinProgress_ = chipSpinProgress_ < 1 ? Rules::DrawerChipSpinCarryProgress(chipSpinProgress_) : 0;
    if (isOpen) view_.drawer.ResetDrawerScroll();
  }
  drawerProgress_ = Rules::StepDrawerProgress(drawerProgress_, isOpen, seconds);
  chipSpinProgress_ = Rules::Step(chipSpinProgress_, seconds, Rules::DrawerSpinDuration);

  const bool isVisible = Rules::ResolveDrawerPhase(drawerProgress_, isOpen) != SpecialBolaDrawerPhase::Closed;
  view_.drawer.SetDrawerVisible(isVisible);
  view_.drawer.SetScrimInteractable(isOpen);
  if (isVisible) view_.drawer.ApplyDrawerProgress(drawerProgress_);
  view_.ApplyChipSpin(Rules::DrawerChipSpinDegrees(chipSpinProgress_, chipSpinClosing_));
  view_.ApplyStore(Rules::StoreButtonVisible(state, drawerProgress_, storeAvailable),
                   Rules::StoreButtonSlideOffsetX(drawerProgress_), storeOpen);
}

void SpecialBolaHudMotion::ResetDrawer() {
  drawerProgress_ = 0;
  chipSpinProgress_ = 1;
  // With this cleared, a drawer found open after a reset counts as a change and spins the chip
  // again.
  wasOpen_ = chipSpinClosing_ = false;
  view_.drawer.SetDrawerVisible(false);
  view_.ApplyChipSpin(0);
  view_.ApplyStore(false, Rules::StoreButtonSlideDistance, false);
}

// ---- The currency --------------------------------------------------------------------------------------

void SpecialBolaHudMotion::PopCapture(int maskFromRight) {
  if (maskFromRight == 0) return;
  capturePopMask_ = maskFromRight;
  capturePopProgress_ = 0;
}

void SpecialBolaHudMotion::UpdateCapturePop(float seconds) {
  if (capturePopMask_ == 0) return;
  capturePopProgress_ = Rules::Step(capturePopProgress_, seconds, Rules::CapturePopDuration);
  // Cleared before the view is told, so the last call passes 0, which removes the hop and puts the
  // icon back to its size.
  if (capturePopProgress_ >= 1) capturePopMask_ = 0;
  view_.ApplyCapturePop(capturePopMask_, capturePopProgress_);
}

// The view forgets its text as well, so the next number has no previous one to differ from and
// doesn't hop.
void SpecialBolaHudMotion::SuppressCapturePop() {
  capturePopMask_ = 0;
  capturePopProgress_ = 1;
  view_.ResetCapture();
}

// ---- Buttons that can't be paid ------------------------------------------------------------------------

void SpecialBolaHudMotion::RejectPurchase(bool primary) {
  // Straightens both buttons first: the update turns just the one last rejected, and the other
  // would stay tilted if it was still shaking.
  ResetShopShake();
  shopShakeProgress_ = 0;
  shopShakePrimary_ = primary;
  PopCapture(Rules::AllGlyphMask(view_.CaptureGlyphCount()));
}

void SpecialBolaHudMotion::UpdateShopShake(float seconds) {
  if (shopShakeProgress_ >= 1) return;
  shopShakeProgress_ = Rules::Step(shopShakeProgress_, seconds, Rules::ShopShakeDuration);
  view_.shop.ApplyShopButtonShake(shopShakePrimary_, Rules::ShopShakeAngle(shopShakeProgress_));
}

void SpecialBolaHudMotion::ResetShopShake() {
  shopShakeProgress_ = 1;
  for (const bool primary : {true, false}) view_.shop.ApplyShopButtonShake(primary, 0);
}

}  // namespace Doduva::UI
