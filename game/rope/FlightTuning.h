// How a thrown rope flies.
#pragma once

#include "engine/base/FieldList.h"

namespace Doduva::Bola::Sim {

struct FlightTuning {
  float flightSpeed = 12;        // m/s
  float spinTipSpeed = 14;       // of the weights, as long as half the cord is within the cap
  float spinRadiusCap = 1.2f;    // longer cords spin no slower than this radius would
  float straightenRate = 0.12f;  // share of the way that the rope is drawn straight, a step
  float straightenRampTime = 0.25f;
  float maxFlightDistance = 25;  // m
  FIELDS(flightSpeed, spinTipSpeed, spinRadiusCap, straightenRate, straightenRampTime, maxFlightDistance)
};

}  // namespace Doduva::Bola::Sim
