// The throw is meant for the people and things over which the stroke was drawn: the rope passes other people by while
// it can still reach one of those, and never takes anybody off the screen.
#pragma once

#include <limits>
#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/rope/AimIntentRole.h"

namespace Engine {
class Camera;
}

namespace Doduva::Bola {

namespace Sim {
class BolaSimulation;
}
class IBindable;

class BolaAimIntent {
 public:
  struct ShotRecord {      // of one target, at the throw
    bool isEnemy = false;  // a person that counts, or a thing under the stroke
    bool wrappable = false;
    bool onScreen = false;
    bool lineOverlap = false;  // the stroke went over it
    bool reachable = false;
    float lineDistancePx = std::numeric_limits<float>::max();
  };

  // Gives everybody a role in the throw and returns the number of those aimed at.
  static int Apply(Sim::BolaSimulation& simulation, std::span<const Ref<IBindable>> targets,
                   std::span<const Vec2> stroke, const Camera& camera, float lineMarginNorm, float onScreenMin);
  static std::vector<Sim::AimIntentRole> ResolveRoles(std::span<const ShotRecord> records);
  static bool IsTargetEnemy(const IBindable* target);
  static bool IsLooseThing(const IBindable* target);  // that isn't bound yet, and no pillar

 private:
  static ShotRecord Record(const Sim::BolaSimulation& simulation, IBindable* target, int id,
                           std::span<const Vec2> stroke, const Camera& camera, float marginPx, float onScreenMin);
};

}  // namespace Doduva::Bola
