/*
 * Works out y anew from baseY on enabling and in each late frame, so the inset never adds up.
 */
#include "game/ui/hud/TopSafeAreaOffsetter.h"

#include "game/ui/hud/SafeAreaMath.h"

namespace Doduva::UI {

COMPONENT(TopSafeAreaOffsetter);

void TopSafeAreaOffsetter::OnCreate() {
  if (captureBaseYOnAwake) baseY = Owner().Get<UiRect>()->position.y;
}

void TopSafeAreaOffsetter::Apply() {
  Owner().Get<UiRect>()->position.y = ResolveY(baseY, SafeAreaMath::TopInsetCanvasPx());
}

}  // namespace Doduva::UI
