// A lane of a street, in the space of its TrafficSpawner. Metres; z runs along the street.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva {

struct TrafficLane {
  float x = 0;                     // its middle
  float direction = 1;             // cars drive toward +z, or toward −z if it is below 0
  float spawnZ = 0, despawnZ = 0;  // where they come from, and where they go
  float stopLineZ = 0;
  FIELDS(x, direction, spawnZ, despawnZ, stopLineZ)

  float Ahead(float z, float ofZ) const { return direction >= 0 ? z - ofZ : ofZ - z; }  // m along the lane
};

}  // namespace Doduva
