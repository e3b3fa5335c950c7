/*
 * Connects the touch input to the game manager, and restarts or switches the two end panels on and
 * off. Playing an animation and switching its panel are separate calls, and a reference that isn't
 * set makes its call do nothing.
 */
#include "game/ui/UIControl.h"

#include "engine/animation/Animator.h"
#include "game/flow/GameManager.h"

namespace Doduva {

COMPONENT(UIControl);

void UIControl::Initialize(GameManager& gameManager) {
  if (userInput) userInput->receiver = &gameManager;
}

void UIControl::ShowLevelComplete() {
  if (levelCompleteAnimation) levelCompleteAnimation->Restart();
}
void UIControl::ShowLevelFailed() {
  if (levelFailedAnimation) levelFailedAnimation->Restart();
}
void UIControl::SetActiveLevelComplete(bool active) {
  if (levelCompleteAnimation) levelCompleteAnimation->Owner().SetActive(active);
}
void UIControl::SetActiveLevelFailed(bool active) {
  if (levelFailedAnimation) levelFailedAnimation->Owner().SetActive(active);
}

}  // namespace Doduva
