/*
 * Animates a banner and its glow by easing scale and alpha towards their targets. Show sets the
 * starting values and ManualUpdate moves on from the current ones, while the banner is enabled.
 */
#include "game/services/controls/LevelComplete.h"

#include "engine/core/Time.h"

namespace Pelko::HyperCasual {

COMPONENT(LevelComplete);

namespace {
// The same way in any number of steps.
float Near(float from, float to, float speed, float seconds) {
  // At speed 16, 0.1 s covers 80% of the way, and so do two steps of 0.05 s.
  return from + (to - from) * (1 - std::exp(-speed * seconds));
}
}  // namespace

void LevelComplete::Show() {
  if (!main || !back) return;
  main->SetEnabled(true);
  back->SetEnabled(animationEnabled);
  for (Image* image : {main.get(), back.get()}) {
    image->SetColor(Color());
    // Without animation ManualUpdate does nothing, so the final size must be set here.
    image->Owner().SetLocalScale(animationEnabled ? 0.0f : 1.0f);
  }
}

void LevelComplete::Hide() {
  if (main) main->SetEnabled(false);
  if (back) back->SetEnabled(false);
}

void LevelComplete::OnFrame() {
  if (autoUpdate) ManualUpdate(Time::Delta());
}

void LevelComplete::ManualUpdate(float deltaTime) {
  if (!animationEnabled || !main || !back || !main->IsEnabled()) return;
  SceneObject &banner = main->Owner(), &glow = back->Owner();
  banner.SetLocalScale(Near(banner.LocalScale().x, 1, mainScaleSpeed, deltaTime));
  glow.SetLocalScale(Near(glow.LocalScale().x, backMaxScale, backScaleSpeed, deltaTime));
  back->SetColor(Color().WithAlpha(Near(back->color.a, 0, backAlphaDecaySpeed, deltaTime)));
}

}  // namespace Pelko::HyperCasual
