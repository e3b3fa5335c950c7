/*
 * Hands the values of the asset to the tornado's shaders, by name, through a property block.
 * Values are limited only on the way out, so the asset keeps what was typed in.
 */
#include "game/elements/wind/WindTornadoWrithe.h"

#include "engine/picture/Material.h"

namespace Doduva::Bola {

ASSET(WindTornadoWrithe);

void WindTornadoWrithe::WriteTo(PropertyBlock& block) const {
  // Scales the bending of the spine and the writhing of the surface alike: at 0.5 the usual 1.6
  // and 0.5 become 0.8 and 0.25. Eddies and whirls don't depend on it.
  const float strength = std::max(writheStrength, 0.0f);
  // The lower limits keep periods, blend and size above zero.
  const std::pair<const char*, float> values[] = {
      {"_GustPeriod", std::max(gustPeriod, 0.5f)},
      {"_GustDepth", Clamp01(gustDepth)},
      {"_CurlAmp", strength * spineCurlAmp},
      {"_CurlFreq", spineCurlFreq},
      {"_CurlSpeed", curlSpeed},
      {"_WritheAmp", strength * surfaceWritheAmp},
      {"_WritheFreq", surfaceWritheFreq},
      {"_VanishWrithe", vanishWrithe},
      {"_CalmFloor", Clamp01(calmFloor)},
      {"_CalmTop", calmTop},
      {"_CalmBlend", std::max(calmBlend, 0.01f)},
      {"_EddyDetail", std::max(eddyDetail, 1.0f)},
      {"_EddyAmp", eddyAmp},
      {"_EddySpeed", eddySpeed},
      {"_VortexOrbit", vortexOrbit},
      {"_VortexPeriod", std::max(vortexPeriod, 0.5f)},
      {"_VortexRadius", vortexRadius},
      {"_VortexSize", std::max(vortexSize, 0.05f)},
      {"_VortexSwirl", vortexSwirl},
      {"_VortexDensity", vortexDensity},
      {"_VortexLift", vortexLift},
  };
  for (const auto& [name, value] : values) block.SetFloat(name, value);
}

}  // namespace Doduva::Bola
