// How one part of a bound person swings while it struggles.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/people/body/RagdollPartId.h"

namespace Doduva::Bola {

struct StrugglePartSpec {
  ActiveRagdoll::RagdollPartId id = ActiveRagdoll::RagdollPartId::Hips;
  Vec3 localAxis{};       // of the swing, in the space of the part's parent body
  bool isHead = false;    // swings as far as heads do, not as limbs do
  float ampScale = 1;     // times that
  float phaseOffset = 0;  // rad
};

}  // namespace Doduva::Bola
