// What a fish on a line does next, how it swims and is reeled in, and who catches what.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class RandomStream;
}

namespace Doduva {

enum class FishKind : int { Small = 0, Heavy = 1 };  // is reeled in; drags its angler into the water
enum class HookedFishPhase : int {
  Swimming = 0,
  Reeling = 1,
  Landed = 2,  // a small one
  PullOut = 3,
  DragSurface = 4,
  DiveDown = 5,
  Submerged = 6  // a heavy one
};

// Shores are lines: their normal points from land to sea, and they lie so many m along it. Angles are degrees unless
// named otherwise.
class FishingMath {
 public:
  struct PhaseSignals {
    bool FishermanBound = false, ReelDone = false, PastShore = false, DragDone = false, Submerged = false;
  };
  static HookedFishPhase NextPhase(HookedFishPhase phase, FishKind kind, PhaseSignals signals);

  // ---- Reeling, swimming, water
  static float ReelLength(float t01, float from, float to);  // m of line
  static float RestLengthFor(float rodTipToMouth) { return std::max(rodTipToMouth * 1.15f, 0.05f); }
  static Vec3 CircleSwimPoint(Vec3 center, float radius, float azimuthRad, float y);
  static Vec3 CircleSwimTangent(float azimuthRad, bool clockwise);
  static float BobOffsetY(float time, float amplitude, float frequency) {
    return std::sin(2 * Pi * frequency * time) * amplitude;
  }
  static Vec3 ClampSwimPoint(Vec3 point, Vec3 shoreNormal, float shoreDistance, float shoreClearance,
                             float waterSurfaceY, float surfaceClearance, float waterFloorY, float floorClearance);
  static Vec3 LandingSteerDirection(Vec3 position, Vec3 landingPoint, float deadZone);  // zero once it is there
  static float HorizontalDistance(Vec3 a, Vec3 b) { return FlatDistance(b, a); }
  static bool IsPastShore(Vec3 hips, Vec3 shoreNormal, float shoreDistance, float margin) {
    return Dot(hips, shoreNormal) > shoreDistance + margin;
  }
  static bool IsSubmerged(float hipsY, float surfaceY, float depth) { return hipsY < surfaceY - depth; }
  static float ShockFloatY(float fromY, float waterSurfaceY, float clearance, float t01);  // never sinks
  static Quat BellyUpRotation(Quat swimming) { return AngleAxis(180, Forward) * swimming; }

  // ---- A heavy catch, and the lane along which it drags
  struct Steering {
    Vec3 heading{0, 0, 1};
    float signedAngleDeg = 0;  // that it had still to turn
  };
  static float DivePitchDeg(float currentY, float targetY, float horizontalSpeed, float maxPitchDeg);  // + dives
  static Steering SteerHeading(Vec3 heading, Vec3 desired, float maxDegPerSec, float dt);
  static float TurnSpeedScale(float signedAngleDeg, float minScale);  // slower in bends, minScale from 90° on
  static float HeavyGateTimeout(float pullOutBudget, float dragShowSeconds, float slack) {
    return std::max(pullOutBudget, 0.0f) + std::max(dragShowSeconds, 0.0f) + std::max(slack, 0.0f);
  }
  static Vec3 EscapeLaneDir(Vec3 alongDir, Vec3 offshoreDir, float offshorePerAlong);
  static Vec3 EscapeLanePoint(Vec3 center, Vec3 laneDir, float s) { return center + laneDir * s; }
  // The weave goes by the way swum, so it has the same shape at any speed.
  static Vec3 EscapeLaneWeavePoint(Vec3 center, Vec3 laneDir, float s, float amplitude, float wavelength,
                                   float phaseArc);
  static float WeaveLateralAccel(float speed, float amplitude, float wavelength);  // m/s² that it takes
  static float EscapeLaneOffshoreAt(Vec3 laneDir, Vec3 offshoreDir, float s);      // m
  static float EscapeLaneArc(Vec3 position, Vec3 center, Vec3 alongDir) {
    return Dot(Flat(position - center), alongDir);
  }

  // ---- Who gets what. Without a generator the clock seeds one.
  static std::vector<bool> AssignCatchKinds(int spotCount, RandomStream& rng);  // true: a heavy one
  static std::vector<int> AssignSmallVariants(int spotCount, int variantCount, RandomStream* rng = nullptr);
  // Places in a pool, such that none comes again before all have.
  static std::vector<int> AssignBodyTypes(int count, int poolSize, RandomStream* rng = nullptr);
};

}  // namespace Doduva
