// How the weights of a bola look: their trails in flight, their glow after the bind.
#pragma once

#include <memory>

#include "engine/base/Curve.h"
#include "engine/core/Fields.h"
#include "game/Names.h"
#include "game/throw/bola/BolaWeightEmissionWave.h"

namespace Engine {
class Material;
}

namespace Doduva::Bola {

struct WeightTuning {
  float weightScale = 0.1f;  // m, diameter
  Color weightTint;          // times the style's colour

  bool weightTrailEnabled = true;
  float weightTrailTime = 0.25f;  // until a point has faded
  float weightTrailStartWidth = 0.06f;
  float weightTrailEndWidth = 0;
  Color weightTrailColorStart{1, 1, 1, 0.8f};
  Color weightTrailColorEnd{1, 1, 1, 0};
  float weightTrailMinVertexDistance = 0.05f;
  std::shared_ptr<Material> weightTrailMaterial;  // a plain one unless set

  // ---- Glow after the bind
  bool weightEmissionEnabled = true;
  Color weightEmissionColor{3, 2.6f, 1.6f, 1};
  float weightEmissionColorBlend = 1;  // 0..1 of that colour; 0 pulses the brightness alone
  float weightEmissionMinIntensity = 0.25f;
  float weightEmissionMaxIntensity = 1;
  float weightEmissionFrequency = 3.5f;        // Hz; 0: stands still
  float weightEmissionFrequencyJitter = 0.2f;  // share that bolas differ by
  BolaWeightEmissionWave weightEmissionWave = BolaWeightEmissionWave::Sine;
  Curve weightEmissionCurve;                   // one pulse over 0..1, instead of the wave
  float weightEmissionDuration = 1.6f;         // real seconds until it has died down; 0: never
  bool weightEmissionEndColorEnabled = false;  // then it ends in the next colour, not in the material's own
  Color weightEmissionEndColor{0.6f, 0.5f, 0.3f, 1};
  FIELDS(weightScale, weightTint, weightTrailEnabled, weightTrailTime, weightTrailStartWidth, weightTrailEndWidth,
         weightTrailColorStart, weightTrailColorEnd, weightTrailMinVertexDistance, weightTrailMaterial,
         weightEmissionEnabled, weightEmissionColor, weightEmissionColorBlend, weightEmissionMinIntensity,
         weightEmissionMaxIntensity, weightEmissionFrequency, weightEmissionFrequencyJitter, weightEmissionWave,
         weightEmissionCurve, weightEmissionDuration, weightEmissionEndColorEnabled, weightEmissionEndColor)
};

}  // namespace Doduva::Bola
