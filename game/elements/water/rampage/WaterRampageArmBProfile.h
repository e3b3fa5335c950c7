// A water rampage in beats: people spin on puddles like tops and are blasted away once, the bearer dashes, brakes, hops
// and turns.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::Bola {

class WaterRampageArmBProfile : public Asset {
 public:
  // ---- Whoever slips
  float tripSpinDpsMin = 900, tripSpinDpsMax = 1080;  // degrees/s, either way round
  float tripSpinDownSeconds = 0.6f;
  float tripMaxAngularVelocity = 25;  // rad/s that the limbs may reach meanwhile
  float tripDriftDamping = 8;         // 1/s: they stay on the spot
  float tripSpinMaxStep = 4;          // rad/s in one physics step

  // ---- Whoever is hit by the jet
  float blastForwardSpeed = 7, blastUpSpeed = 4;  // m/s
  float blastYawSpeed = 4;                        // rad/s, either way round

  // ---- The bearer's beats; seconds: from, to
  float dashSpeed = 8;  // m/s
  Vec2 dashSeconds{0.2f, 0.3f};
  float brakeSpeed = 0.5f;
  Vec2 brakeSeconds{0.3f, 0.5f};
  float hopSpeed = 4;  // m/s up
  Vec2 hopSeconds{0.25f, 0.3f};
  float hopCeiling = 1.2f;  // m above the start
  Vec2 reverseSeconds{0.25f, 0.35f};
  float cruiseSpeed = 0;     // m/s while it hops and turns; 0: waterJetRecoilThrustSpeed
  float beatGain = 16;       // 1/s
  float beatMaxAccel = 160;  // m/s²
  float dashSpinScale = 1.5f, brakeSpinScale = 0.3f;
  FIELDS(tripSpinDpsMin, tripSpinDpsMax, tripSpinDownSeconds, tripMaxAngularVelocity, tripDriftDamping, tripSpinMaxStep,
         blastForwardSpeed, blastUpSpeed, blastYawSpeed, dashSpeed, dashSeconds, brakeSpeed, brakeSeconds, hopSpeed,
         hopSeconds, hopCeiling, reverseSeconds, cruiseSpeed, beatGain, beatMaxAccel, dashSpinScale, brakeSpinScale)
};

}  // namespace Doduva::Bola
