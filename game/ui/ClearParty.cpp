/*
 * Turns the signs of an animation clip into a cheer, confetti or stars. Both effects are shown
 * through the game manager's effect control; without a manager or control they yield null, which
 * callers must expect. The cheer doesn't depend on that.
 */
#include "game/ui/ClearParty.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/flow/GameManager.h"
#include "game/flow/Main.h"
#include "game/levels/EffectControl.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva {

COMPONENT(ClearParty);

namespace {
constexpr float OutsideScreen = 0.04f;  // share of its width that the confetti starts beyond the edge
constexpr float ConfettiLean = 38;      // degrees from upright, to the middle

SceneObject* ShowEffect(std::string_view name, Vec3 position) {
  const GameManager* manager = Main::GameManager();
  return manager && manager->effectControl ? manager->effectControl->SetWorld(name, position) : nullptr;
}
}  // namespace

void ClearParty::OnClipSign(std::string_view name) {
  if (name == "Cheer") Cheer();
  if (name == "Confetti") ShootConfetti();
  if (name == "Stars") ScatterStars();
}

void ClearParty::Cheer() { SeManager::Instance().PlayVaried(cheers, 1, 0.96f, 1.06f); }

void ClearParty::ShootConfetti() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Vec2 screen = Graphics::ScreenSize();
  for (const float side : {-1.0f, 1.0f}) {
    // Side −1 gives 0.5 − 0.54 = −0.04 of the width and side 1 gives 1.04, so both shots start
    // just outside the picture.
    const Vec2 share{0.5f + side * (0.5f + OutsideScreen), confettiHeight};
    SceneObject* effect = ShowEffect("ConfettiEffect", camera->ScreenToWorld({share * screen, confettiDepth}));
    // The camera's rotation comes first, so the lean is one within the picture however the camera
    // is turned.
    if (effect) effect->SetRotation(camera->Owner().Rotation() * Euler(0, 0, side * ConfettiLean));
  }
}

void ClearParty::ScatterStars() {
  SceneObject* level = LevelFx::Root();
  if (!level) return;
  for (Bola::IBindable* target : level->AllInChildren<Bola::IBindable>()) {
    if (!target->IsBound()) continue;
    const Bola::Sim::CylinderSurface body = target->GetHitSurface();
    // Halfway along the body's own axis, so the stars also sit on the middle of somebody who lies.
    ShowEffect("HitMagicalStars_Rainbow", body.AxisPointAt(body.height * 0.5f));
  }
}

}  // namespace Doduva
