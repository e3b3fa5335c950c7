// How a mount throws its rider off: over its head, in a somersault. He counts as bound from then on.
#pragma once

#include "engine/base/FieldList.h"
#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class RagdollMountRider;

struct RiderEjection {
  float ejectForwardSpeed = 2.6f, ejectUpSpeed = 3;  // m/s
  float ejectYawRandomDeg = 20;                      // to both sides
  float ejectTumbleDegPerSec = 120;
  FIELDS(ejectForwardSpeed, ejectUpSpeed, ejectYawRandomDeg, ejectTumbleDegPerSec)

  void Eject(RagdollMountRider* rider, Vec3 heading) const;
};

}  // namespace Doduva
