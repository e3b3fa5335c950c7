// Two parts of a person that pass through each other.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"
#include "game/people/body/RagdollPartId.h"

namespace Doduva::ActiveRagdoll {

struct PartPair {
  RagdollPartId a = RagdollPartId::Hips;
  RagdollPartId b = RagdollPartId::Hips;
  FIELDS(a, b)
};

}  // namespace Doduva::ActiveRagdoll
