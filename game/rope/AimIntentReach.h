// Can the spinning bola still come to a target? Its weights sweep a disk, which flies straight on.
#pragma once

#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola::Sim {

class AimIntentReach {
 public:
  static bool CanReach(Vec3 center, Vec3 flightDir, Vec3 spinAxis, float spinRadius, float remaining,
                       const CylinderSurface& target, float ropeRadius);
  // Nearest the disk comes to the target's axis within the remaining flight, in metres.
  static float SweptDistance(Vec3 center, Vec3 flightDir, Vec3 spinAxis, float spinRadius, float remaining,
                             const CylinderSurface& target);
  // The same for one point; flightDir and spinAxis are unit vectors.
  static float MinOverFlight(Vec3 point, Vec3 center, Vec3 flightDir, Vec3 spinAxis, float spinRadius, float remaining);
  static float DistanceToDisk(Vec3 point, Vec3 center, Vec3 axis, float radius);
};

}  // namespace Doduva::Bola::Sim
