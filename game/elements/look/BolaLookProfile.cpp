/*
 * Declares the look profiles of the elements as assets and turns a profile's settings into the
 * line drawn while dragging.
 */
#include "game/elements/look/BolaLookProfile.h"

#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/wind/BolaWindLookProfile.h"

namespace Doduva::Bola {

ASSET(BolaPlainLookProfile);
ASSET(BolaElectricLookProfile);
ASSET(BolaFireLookProfile);
ASSET(BolaIceLookProfile);
ASSET(BolaMagnetLookProfile);
ASSET(BolaWaterLookProfile);
ASSET(BolaWindLookProfile);

StrokeLine BolaLookProfile::Line() const {
  // Without a material of their own the end balls take that of the weights, which may be unset
  // too.
  const auto& ball = dragEndBallMaterial ? dragEndBallMaterial : weightMaterial;
  // A ball scale of 0 means no balls, so wanted ones get at least 0.001.
  return {.material = previewLineMaterial,
          .widthScale = previewLineWidthScale,
          .tiled = previewLineTiled,
          .ballScale = dragEndBalls ? std::max(dragEndBallScale, 0.001f) : 0,
          .balls = {ball, ball}};
}

}  // namespace Doduva::Bola
