// The engine's own: log lines on their way to the listeners.
#pragma once

namespace Engine::LogLines {

void Deliver();
void Reset();

}  // namespace Engine::LogLines
