// The game's own layers, named before the first template is read.

#include "engine/core/Layers.h"

namespace {

const bool named = [] {
  using Engine::Layers::SetName;
  SetName(8, "Ragdoll");  // people; the other two keep stacked or crowded ones apart
  SetName(9, "RagdollB");
  SetName(10, "RagdollC");
  SetName(11, "Debris");  // loose pieces that a flying bola passes through
  return true;
}();

}  // namespace
