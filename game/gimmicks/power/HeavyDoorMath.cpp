#include "game/gimmicks/power/HeavyDoorMath.h"

#include "engine/base/Maths.h"

namespace Doduva {

namespace {

constexpr float UpSpeed = 5;  // rad/s as it passes the upright

// Falls for so long, but no further than that; gives angle and time.
struct Fall {
  float radians = Pi / 2, seconds = 0;
  Fall(float longest, float landing) {
    constexpr float step = 1 / 480.0f, weight = 45;  // s, rad/s²
    float speed = UpSpeed;
    while (seconds < longest && radians < landing) {
      speed += std::sin(radians - Pi / 2) * weight * step;
      radians += speed * step;
      seconds += step;
    }
    radians = std::min(radians, landing);
  }
};

float Landing(float degrees) { return Clamp(degrees, 90.0f, 270.0f) * DegToRad; }

}  // namespace

float HeavyDoorMath::LandingDeg(float hingeHeight, float reach, float thickness) {
  constexpr float unknown = 200;
  if (hingeHeight <= 0 || reach <= 0) return unknown;
  if (thickness >= hingeHeight) return 180;
  const float edge = std::hypot(thickness, reach);
  if (edge <= hingeHeight) return 270;
  const float below = std::asin(hingeHeight / edge) - std::atan2(thickness, reach);
  return 180 + Clamp(below / DegToRad, 0.0f, 90.0f);
}

float HeavyDoorMath::LandSeconds(float landingDeg) { return RaiseSeconds + Fall(2, Landing(landingDeg)).seconds; }

float HeavyDoorMath::AngleDeg(float seconds, float landingDeg) {
  if (seconds <= 0) return 0;
  if (seconds < RaiseSeconds) {       // eased between the speeds of the fling and of the fall
    constexpr float flingSpeed = 10;  // rad/s
    const float u = seconds / RaiseSeconds;
    const float radians = u * u * (3 - 2 * u) * Pi / 2 + u * (u - 1) * (u - 1) * RaiseSeconds * flingSpeed +
                          u * u * (u - 1) * RaiseSeconds * UpSpeed;
    return radians / DegToRad;
  }
  const float landed = seconds - LandSeconds(landingDeg), landing = Landing(landingDeg);
  if (landed < 0) return Fall(seconds - RaiseSeconds, landing).radians / DegToRad;
  constexpr float bounceDeg = 7, peak = 0.58f;  // of the curve below
  const float v = std::min(landed / SettleSeconds, 1.0f);
  return landing / DegToRad - (1 - v) * std::sin(Pi * v) * bounceDeg / peak;
}

}  // namespace Doduva
