#include "game/ui/UIControl.h"

#include "engine/animation/Animator.h"
#include "game/flow/GameManager.h"
#include "game/ui/Iris.h"

namespace Doduva {

COMPONENT(UIControl);

void UIControl::Initialize(GameManager& gameManager) {
  if (userInput) userInput->receiver = &gameManager;
}

void UIControl::ShowLevelComplete(float seconds) {
  if (curtain) curtain->CloseWithin(seconds);
  if (levelCompleteAnimation) levelCompleteAnimation->Restart();
}
void UIControl::ShutCurtain() {
  if (curtain) curtain->CloseWithin(0);
}
void UIControl::ShowLevelFailed() {
  if (levelFailedAnimation) levelFailedAnimation->Restart();
}
void UIControl::SetActiveLevelComplete(bool active) {
  if (levelCompleteAnimation) levelCompleteAnimation->Owner().SetActive(active);
  if (curtain && !active) curtain->Open();
}
void UIControl::SetActiveLevelFailed(bool active) {
  if (levelFailedAnimation) levelFailedAnimation->Owner().SetActive(active);
}

}  // namespace Doduva
