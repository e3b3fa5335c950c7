/*
 * Grows a head to a multiple of its scale over several frames, fast at first.
 */
#include "game/people/face/HeadSwell.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

namespace Doduva {

Routine HeadSwell::To(SceneObject& head, float factor, float seconds) {
  const Ref<SceneObject> swollen(&head);  // it may go meanwhile
  const Vec3 from = head.LocalScale(), to = from * factor;
  for (float passed = 0; passed < seconds;) {
    passed += Time::Delta();
    const float left = 1 - Clamp01(passed / seconds);
    if (!swollen) co_return;
    // Eases out: at half time left is 0.5, so 1 - 0.25 = 0.75 of the growth is done.
    swollen->SetLocalScale(Lerp(from, to, 1 - left * left));
    co_await NextFrame();
  }
  if (swollen) swollen->SetLocalScale(to);
}

}  // namespace Doduva
