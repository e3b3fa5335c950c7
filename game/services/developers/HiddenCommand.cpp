/*
 * A tap counts once, when eligibleForClick turns true; returning null leaves the pointer to
 * others.
 */
#include "game/services/developers/HiddenCommand.h"

#include "engine/picture/Graphics.h"

namespace Pelko {

COMPONENT(HiddenCommand);

SceneObject* HiddenCommand::PointerTarget(const PointerEvent& event) {
  const bool wasDown = std::exchange(down_, event.eligibleForClick);
  if (!wasDown && down_ && !password.empty()) Tap(event.position);
  return nullptr;
}

void HiddenCommand::Tap(Vec2 pixels) {
  const Vec2 cell = glm::floor(pixels * 3.0f / Graphics::ScreenSize());
  const bool isInside = cell.x >= 0 && cell.x <= 2 && cell.y >= 0 && cell.y <= 2;
  if (!isInside) return;  // nor is a point that isn't a number
  // Dropping the oldest digit keeps the word at the code's length, so wrong taps need no reset.
  word_.erase(0, 1);
  // The upper right cell (2, 2) gives '9'.
  word_ += static_cast<char>('1' + static_cast<int>(cell.x) + 3 * static_cast<int>(cell.y));
  if (word_ == password && onMatch) onMatch();
}

}  // namespace Pelko
