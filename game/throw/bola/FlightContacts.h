// What a flying bola strikes besides its targets: loose bodies, walls and floors.
//
// Its middle is swept over the way of each physics step, once against bodies and once, much thinner so that it doesn't
// catch on every edge, against scenery.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Collider;
class SceneObject;
}  // namespace Engine

namespace Doduva::Bola {

namespace Sim {
class BolaSimulation;
}
class BolaView;

class FlightContacts {
 public:
  static void Sweep(BolaView& bola, Sim::BolaSimulation& rope, Vec3 from, Vec3 to);
  static bool IsEnvBounceSurface(const Collider* collider);  // scenery that can be seen, or says so
  static bool IsOfTarget(const SceneObject& object);  // which the rope itself wraps or turns down; not one switched off

 private:
  static void TryObstacleHit(BolaView& bola, Sim::BolaSimulation& rope, Vec3 from, Vec3 to);
  static void TryEnvHit(const BolaView& bola, Sim::BolaSimulation& rope, Vec3 from, Vec3 to);
};

}  // namespace Doduva::Bola
