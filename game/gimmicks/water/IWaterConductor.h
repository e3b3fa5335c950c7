// Links somebody ashore to the water: an angler through the fish on his hook.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class IWaterConductor {
 public:
  virtual ~IWaterConductor() = default;
  virtual Bola::RagdollBindable* ConductedBody(const Bounds& water) = 0;  // null when it reaches nobody from there
};

}  // namespace Doduva
