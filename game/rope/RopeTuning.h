// The rope itself, loose or bound. Damping is the share of the velocity kept in 0.01 s.
#pragma once

#include "engine/base/FieldList.h"

namespace Doduva::Bola::Sim {

struct RopeTuning {
  float ropeRadius = 0.015f;  // m
  int verletIterations = 8;   // twice as many while wrapping
  int verletSubsteps = 2;
  float damping = 0.96f;
  float gravityFree = 9.81f;       // m/s², on loose rope
  float boundTailDamping = 0.95f;  // of its loose ends once it is bound
  FIELDS(ropeRadius, verletIterations, verletSubsteps, damping, gravityFree, boundTailDamping)
};

}  // namespace Doduva::Bola::Sim
