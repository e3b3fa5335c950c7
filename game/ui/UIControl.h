// The panels that tell a level is cleared or lost.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Animator;
}

namespace Doduva {

class GameManager;
class UserInput;

class UIControl : public Component {
 public:
  Ref<UserInput> userInput;
  Ref<Animator> levelCompleteAnimation;  // each on its panel
  Ref<Animator> levelFailedAnimation;
  FIELDS(userInput, levelCompleteAnimation, levelFailedAnimation)

  void Initialize(GameManager& gameManager);  // touches go to it from now on
  void ShowLevelComplete();                   // plays the panel's animation
  void ShowLevelFailed();
  void SetActiveLevelComplete(bool active);
  void SetActiveLevelFailed(bool active);
};

}  // namespace Doduva
