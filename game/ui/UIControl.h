// The panels that tell a level is cleared or lost, and the curtain between two levels.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Animator;
}

namespace Doduva {

class GameManager;
class Iris;
class UserInput;

class UIControl : public Component {
 public:
  Ref<UserInput> userInput;
  Ref<Animator> levelCompleteAnimation;  // each on its panel
  Ref<Animator> levelFailedAnimation;
  Ref<Iris> curtain;
  FIELDS(userInput, levelCompleteAnimation, levelFailedAnimation, curtain)

  void Initialize(GameManager& gameManager);  // touches go to it from now on
  void ShowLevelComplete(float seconds);      // plays the panel's animation; then the curtain is shut
  void ShutCurtain();                         // at once
  void ShowLevelFailed();
  void SetActiveLevelComplete(bool active);  // without the panel one sees what comes next
  void SetActiveLevelFailed(bool active);
};

}  // namespace Doduva
