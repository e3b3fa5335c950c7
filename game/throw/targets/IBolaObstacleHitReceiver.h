// What happens to a loose body that a flying bola strikes without binding it: found on the body's object or above it.
// A class answers with the one OnBolaObstacleHit whose facts it needs.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaView;

class IBolaObstacleHitReceiver {
 public:
  struct Strike {
    Vec3 point{};
    Vec3 direction{};                          // unit, of the bola's flight
    BolaElementDefinition* element = nullptr;  // null: a plain bola
    float speed = 0;                           // m/s, of the bola
    BolaView* bola = nullptr;
  };

  virtual ~IBolaObstacleHitReceiver() = default;
  virtual void OnBolaObstacleHit(Vec3 /*point*/, Vec3 /*direction*/) {}
  virtual void OnBolaObstacleHit(const Strike& strike) { OnBolaObstacleHit(strike.point, strike.direction); }

  virtual bool OwnsObstacleImpulse() const { return false; }  // it moves its body itself
  virtual bool DropsBolaAtFoot() const { return false; }      // the bola doesn't fly back off it
  // An obstacle though it is a bind target too; heard only while BolaBindableBlockers counts one.
  virtual bool BlocksBolaEvenIfBindable() const { return false; }
};

}  // namespace Doduva::Bola
