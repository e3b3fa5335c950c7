// A water rampage that follows from forces: people somersault on puddles and are shoved by the jet, the bearer is
// thrown about.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::Bola {

class WaterRampageArmAProfile : public Asset {
 public:
  // ---- Whoever slips
  float tripFlipSpeed = 8;            // rad/s backward
  float tripLiftSpeed = 3;            // m/s
  float tripCarryOver = 0.3f;         // share of the way's speed that is kept
  float tripMaxAngularVelocity = 20;  // rad/s that the limbs may reach,
  float tripRaiseSeconds = 1.5f;      // for so long

  // ---- Whoever is in the jet
  float pushAccelNear = 60;       // m/s² at the mouth,
  float pushFarScale = 0.25f;     // times this at the end
  float pushMaxSpeed = 6;         // m/s
  float pushLiftRatio = 0.25f;    // share of the push that goes up
  float pushLiftMaxSpeed = 1.5f;  // m/s

  // ---- The bearer, pushed by the head in pulses
  float thrustAccel = 26;  // m/s²
  float strongScale = 1.6f;
  Vec2 strongSeconds{0.15f, 0.4f};  // from, to
  float weakScale = 0.3f;
  Vec2 weakSeconds{0.2f, 0.5f};
  float gyrationRadius = 0.45f;          // m; smaller: the body turns more
  float maxSpin = 14;                    // rad/s
  float rampageMaxAngularVelocity = 20;  // rad/s that the limbs may reach meanwhile
  float maxHorizontalSpeed = 7;          // m/s
  float leashRadius = 1.5f;              // m from the start, beyond which a spring pulls back
  float leashStiffness = 40;             // 1/s²
  float leashDamping = 6;                // 1/s
  float hopCeiling = 1.2f;               // m above the start
  FIELDS(tripFlipSpeed, tripLiftSpeed, tripCarryOver, tripMaxAngularVelocity, tripRaiseSeconds, pushAccelNear,
         pushFarScale, pushMaxSpeed, pushLiftRatio, pushLiftMaxSpeed, thrustAccel, strongScale, strongSeconds,
         weakScale, weakSeconds, gyrationRadius, maxSpin, rampageMaxAngularVelocity, maxHorizontalSpeed, leashRadius,
         leashStiffness, leashDamping, hopCeiling)
};

}  // namespace Doduva::Bola
