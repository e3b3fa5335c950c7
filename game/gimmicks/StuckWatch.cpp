/*
 * Adds up the time in which somebody covers less ground than the least speed asks for, and starts
 * again from 0 once he is fast enough.
 */
#include "game/gimmicks/StuckWatch.h"

#include "engine/core/Time.h"

namespace Doduva {

void StuckWatch::Begin() {
  begunAt_ = Time::Now();
  slowSeconds_ = 0;
}

bool StuckWatch::IsStuck(Vec3 at, float leastSpeed, float patience) {
  constexpr float Turning = 0.3f;  // s
  const float dt = Time::Delta();
  if (dt <= 0) return false;
  // last_ starts at infinity, so the very first call never counts as slow.
  const bool isSlow = Distance(Flat(at), std::exchange(last_, Flat(at))) < leastSpeed * dt;
  slowSeconds_ = isSlow && Time::Now() - begunAt_ > Turning ? slowSeconds_ + dt : 0;
  return slowSeconds_ > patience;
}

}  // namespace Doduva
