// How a magnet pulls. It brings a body to a speed toward itself, however heavy that is, and never changes it by more
// than its strength allows.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class MagnetPullMath {
 public:
  static bool Reached(Vec3 magnetCenter, Vec3 position, float stickRadius);

  // m/s to add in a step of so many seconds. desiredSpeed: m/s toward the magnet; accel: m/s² at most.
  static Vec3 PullDeltaV(Vec3 magnetCenter, Vec3 position, Vec3 velocity, float desiredSpeed, float accel, float dt);
  static float ArriveSpeed(float distance, float maxSpeed, float accel);  // from which it can still stop there
  // The same for what shall come to rest there and doesn't fall meanwhile.
  static Vec3 ArriveDeltaV(Vec3 magnetCenter, Vec3 position, Vec3 velocity, float maxSpeed, float accel, float dt,
                           Vec3 gravity);

  static float NextScreamDelay(float interval, float jitter, float random01);  // s

  // ---- Things turn on their way: the magnet takes them by the side that is near it, and by a spot of their own
  static Vec3 TumblePullPoint(Vec3 centerOfMass, Vec3 nearestSurface, float nearFaceBlend, Vec3 magnetization);
  static float TumbleWeight(float magnetY, float bottomY, float band);  // 0..1; a magnet below only pulls
  static Vec3 MagnetizationOffset(Vec3 extents, int seed, float scale);
  static float SignedHash(int seed, int axis);  // −1..1, the same for the same thing
};

}  // namespace Doduva::Bola
