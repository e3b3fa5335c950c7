// The engine's own: the tweens that run.
#pragma once

namespace Engine::TweenList {

void Move();  // all of them, by this frame's time
void Clear();

}  // namespace Engine::TweenList
