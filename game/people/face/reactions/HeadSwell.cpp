/*
 * Swells a head to a multiple of its size, fast at first and then slower, and leaves it so.
 */
#include "game/people/face/reactions/HeadSwell.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

namespace Doduva {

Routine HeadSwell::To(SceneObject& head, float factor, float seconds) {
  const Ref<SceneObject> swollen(&head);  // it may go meanwhile
  float reached = 1;
  const auto grow = [&](float share) {  // whoever else swells it does so besides
    const float size = LerpUnclamped(1, factor, share);
    // Multiplies by the change since the last step: towards 2, half the time gives 1.75, and the
    // rest multiplies by 2 / 1.75.
    swollen->SetLocalScale(swollen->LocalScale() * (size / std::exchange(reached, size)));
  };
  for (float passed = 0; passed < seconds;) {
    passed += Time::Delta();
    const float left = 1 - Clamp01(passed / seconds);
    if (!swollen) co_return;
    grow(1 - left * left);
    co_await NextFrame();
  }
  if (swollen) grow(1);
}

}  // namespace Doduva
