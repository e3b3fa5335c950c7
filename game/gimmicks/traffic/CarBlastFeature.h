// Where CarBlastAnyBola is on, any bola sends a car flying. It stays in the picture and rises clear of the road.
#pragma once

#include "game/gimmicks/traffic/CarBlastMath.h"
#include "game/levels/FeatureKeys.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva {

class CarBlastFeature : public Feature<LevelFeatureKeys::CarBlastAnyBola> {
 public:
  static CarLaunch Launch(Rigidbody& car, Vec3 hitPoint, Vec3 direction, const CarBlastConfig& config);
  static CarBlastMath::Box BoxOf(const Rigidbody& car);  // round all that can be touched of it
  static void LiftClearOfGround(Rigidbody& car);
};

}  // namespace Doduva
