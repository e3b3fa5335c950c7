// What moves on the special bolas' HUD, in real time: the drawer slides, the chip turns, changed digits hop, and a
// button shakes its head when it can't be paid.
#pragma once

#include "game/Names.h"
#include "game/ui/hud/SpecialBolaHudMath.h"

namespace Doduva::UI {

class SpecialBolaHudView;

class SpecialBolaHudMotion {
 public:
  explicit SpecialBolaHudMotion(SpecialBolaHudView& view) : view_(view) {}

  void UpdateDrawerVisual(SpecialBolaHudState state, bool storeAvailable, bool storeOpen, float seconds);
  void ResetDrawer();  // closed at once

  void PopCapture(int maskFromRight);  // these letters; none: the last hop goes on
  void UpdateCapturePop(float seconds);
  void SuppressCapturePop();

  void RejectPurchase(bool primary);  // and the whole currency hops
  void UpdateShopShake(float seconds);
  void ResetShopShake();

 private:
  SpecialBolaHudView& view_;
  float drawerProgress_ = 0;    // 1: open
  float chipSpinProgress_ = 1;  // 1: it rests
  bool chipSpinClosing_ = false, wasOpen_ = false;
  int capturePopMask_ = 0;
  float capturePopProgress_ = 1;
  float shopShakeProgress_ = 1;
  bool shopShakePrimary_ = false;
};

}  // namespace Doduva::UI
