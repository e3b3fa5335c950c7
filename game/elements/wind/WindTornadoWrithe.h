// How a tornado sways, swells and swirls. Its shaders have the same values unless one is set.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Engine {
class PropertyBlock;
}

namespace Doduva::Bola {

class WindTornadoWrithe : public Asset {
 public:
  float gustPeriod = 3.5f;     // s from one swell to the next
  float gustDepth = 0.6f;      // 0..1
  float writheStrength = 1;    // of spine and surface
  float spineCurlAmp = 1.6f;   // m that it bends sideways; its foot stays
  float spineCurlFreq = 1.6f;  // bends from foot to top
  float curlSpeed = 0.45f;
  float surfaceWritheAmp = 0.5f;  // of its thickness
  float surfaceWritheFreq = 2.4f;
  float vanishWrithe = 1.5f;  // more at the end
  float calmFloor = 0.35f;    // 0..1 that remains of all that where people hang,
  float calmTop = 3.5f;       // up to here, m,
  float calmBlend = 1.5f;     // over so many
  float eddyDetail = 3;       // eddies a turn
  float eddyAmp = 0.35f, eddySpeed = 0.3f;
  // Three whirls that wander through the dust at its foot; lengths are shares of the dust's radius
  float vortexOrbit = 1.3f;   // rad/s
  float vortexPeriod = 3.2f;  // s that one lives
  float vortexRadius = 0.5f, vortexSize = 0.26f;
  float vortexSwirl = 5;  // radians
  float vortexDensity = 0.35f, vortexLift = 0.6f;
  FIELDS(gustPeriod, gustDepth, writheStrength, spineCurlAmp, spineCurlFreq, curlSpeed, surfaceWritheAmp,
         surfaceWritheFreq, vanishWrithe, calmFloor, calmTop, calmBlend, eddyDetail, eddyAmp, eddySpeed, vortexOrbit,
         vortexPeriod, vortexRadius, vortexSize, vortexSwirl, vortexDensity, vortexLift)

  void WriteTo(PropertyBlock& block) const;
};

}  // namespace Doduva::Bola
