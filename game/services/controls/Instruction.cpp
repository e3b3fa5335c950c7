/*
 * Moves and fades a finger image along a repeating stroke, stepped from outside.
 */
#include "game/services/controls/Instruction.h"

namespace Pelko::HyperCasual {

COMPONENT(Instruction);  // waits for a level with a lesson

void Instruction::Show() {
  if (root) root->SetActive(true);
  time_ = 0;
  // Puts the finger back at its start at once, not a step later.
  ManualUpdate(0);
}

void Instruction::Hide() {
  if (root) root->SetActive(false);
}

void Instruction::ManualUpdate(float deltaTime) {
  if (!root || !root->IsActive() || !fingerImage || moveDuration <= 0) return;
  time_ += deltaTime;
  // Runs from 1 down to 0: halfway, 0.5 gives 75% of the way and alpha 0.25.
  const float left = 1 - Repeat(time_ / moveDuration, 1);
  fingerImage->Area().position = Lerp(start, end, 1 - left * left);
  fingerImage->SetColor(fingerImage->color.WithAlpha(left * left));
}

}  // namespace Pelko::HyperCasual
