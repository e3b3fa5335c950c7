// What an explosion does to those bound with it: their rope burns, and they fly apart.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class BindableProp;
class BindCluster;
class IClusterBindMember;

class BindExplosionUtil {
 public:
  // m/s away from the centre and up, the same for all but the carrier. Without a bundle only its own rope burns.
  // Flight: what the bundle was thrown at already, which the frozen in it still lack.
  static void ReleaseAndScatter(BindableProp* self, BindCluster* cluster, Vec3 center, float speed, float upSpeed,
                                Vec3 flight = {});
  static void Scatter(IClusterBindMember& member, Vec3 center, float speed, float upSpeed, Vec3 flight = {});
  static void DestroyAttachedCoils(BindableProp* prop);
  static void Vanish(SceneObject& thing);             // nothing is left of what blew up, and nobody stays tied to it
  static Vec3 LevelWayFrom(Vec3 center, Vec3 point);  // unit; by chance for what is right above or below
};

}  // namespace Doduva::Bola
