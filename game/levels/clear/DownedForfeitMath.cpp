/*
 * Judges from the tilt of a body whether it lies, and adds up for each person the time spent lying
 * until it reaches a limit.
 */
#include "game/levels/clear/DownedForfeitMath.h"

namespace Doduva::Bola {

bool DownedForfeitMath::IsDown(Vec3 bodyAxis, float tiltDeg) {
  return LengthSquared(bodyAxis) >= 1e-8f && Angle(bodyAxis, Up) >= tiltDeg;
}

bool DownedForfeitMath::Step(State& state, bool down, bool hold, float seconds, float secondsUntilOut) {
  if (state.forfeited) return false;
  if (!state.observed) state.startedDown = down;
  state.observed = true;
  if (!down) {
    state.downSeconds = 0;
    state.startedDown = false;
    return false;
  }
  if (hold || state.startedDown) return false;
  state.downSeconds += std::max(seconds, 0.0f);
  // A limit of 0 puts somebody out on the first step that counts, as 0 >= 0 holds.
  state.forfeited = secondsUntilOut >= 0 && state.downSeconds >= secondsUntilOut;
  return state.forfeited;
}

}  // namespace Doduva::Bola
