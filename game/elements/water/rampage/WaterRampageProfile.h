// What both kinds of water rampage share: a thin jet that sweeps people off their feet and leaves puddles.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::Bola {

class WaterRampageProfile : public Asset {
 public:
  float jetFaintSeconds = 0.25f;        // in the jet, until somebody faints
  float tripFaintSettleSpeed = 0.4f;    // m/s of the hips, below which somebody who slipped lies still,
  float tripFaintSettleSeconds = 0.4f;  // and faints after so long,
  float tripFaintMaxSeconds = 3;        // at the latest so long after the slip
  float jetWidthScale = 0.4f;           // of the jet's effect, 0.1..1
  float jetHitRadius = 0.35f;           // m
  int maxPuddlesPerJet = 3;
  float jetSpeed = 28.5f;         // m/s, as the effect's water
  float jetGravityScale = 0.45f;  // likewise
  FIELDS(jetFaintSeconds, tripFaintSettleSpeed, tripFaintSettleSeconds, tripFaintMaxSeconds, jetWidthScale,
         jetHitRadius, maxPuddlesPerJet, jetSpeed, jetGravityScale)
};

}  // namespace Doduva::Bola
