/*
 * Reads and sets the one clock that World::Frame moves on; nothing here advances game time itself.
 */
#include "engine/core/Time.h"

#include <chrono>

#include "engine/core/Scheduler.h"

namespace Engine {

float Time::Now() { return static_cast<float>(TheClock().Now()); }
float Time::Delta() { return InStep() ? TheClock().runningStep : TheClock().delta; }
float Time::RealNow() { return static_cast<float>(TheClock().real); }
float Time::RealDelta() { return TheClock().realDelta; }
float Time::Step() { return TheClock().step; }
void Time::SetStep(float seconds) { TheClock().step = Clamp(seconds, 0.001f, 0.05f); }
float Time::Scale() { return TheClock().scale; }
// Zero, negative and NaN scales all fail the comparison and become 0, which stops game time.
void Time::SetScale(float scale) { TheClock().scale = scale > 0 ? scale : 0; }
float Time::LongestFrame() { return 0.1f; }
long Time::Frame() { return TheClock().frame; }
bool Time::InStep() { return TheClock().inStep; }

double Time::RealSinceStart() {
  using Steady = std::chrono::steady_clock;
  // Set by the first call, which therefore returns about 0; later calls count from it.
  static const Steady::time_point start = Steady::now();
  return std::chrono::duration<double>(Steady::now() - start).count();
}

}  // namespace Engine
