// How a tornado rises out of the dust, and how it thins to a rope and breaks up.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct WindTornadoLookState {
  float Reveal = 1;   // share of the funnel that shows, from the ground up
  float Width = 1;    // of its thickness
  float Erosion = 0;  // how far it has broken up
  float Skirt = 1;    // size of the dust round its foot
  float Writhe = 0;   // beyond the usual
};

class WindTornadoLookMath {
 public:
  static constexpr float CoreWidth = 0.12f;  // at first
  static constexpr float RopeWidth = 0.22f;  // at last
  static constexpr float DefaultVanishSeconds = 0.7f;
  static constexpr float QuickSkirtFrom = 0.4f, QuickRevealFrom = 0.5f, QuickWidthFrom = 0.35f;

  static float Ease(float x) { return SmoothStep01(x); }
  static WindTornadoLookState Appear(float elapsed, float seconds);
  static WindTornadoLookState AppearQuick(float elapsed, float seconds);  // small, but there from the first frame
  static WindTornadoLookState Vanish(float elapsed, float seconds);
  static float LiftHeight(float overrideHeight, float fallback) {
    return overrideHeight > 0 ? overrideHeight : fallback;
  }

  // ---- The spin of a bundle in its middle, rad/s
  // What to add to it in dt; the bias, rad/s², makes up for what brakes it.
  static float ClusterSpinStep(float measured, float target, float gain, float maxStepPerSec, float dt,
                               float biasPerSec);
  static float ClusterSpinBias(float bias, float measured, float target, float ki, float maxBias, float dt);
  // The fastest at which that pull, m/s², keeps it together.
  static float ClusterSpinCap(float holdAccel, float rmsRadius, float safety);

  // ---- What flew in it
  // Along the orbit that a piece has been on, outward and up.
  static Vec3 DebrisReleaseVelocity(Vec3 localPosition, float angularSpeed, float outwardSpeed, float upSpeed);
};

}  // namespace Doduva::Bola
