// In levels that have one, the rope flies past pillars and bound targets that stand before the one that the stroke
// points at.
#pragma once

#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Camera;
}

namespace Doduva::Bola {

namespace Sim {
class BolaSimulation;
struct CylinderSurface;
}  // namespace Sim
class IBindable;

class BolaAimPassThrough : public Component {
 public:
  float aimMarginNorm = 0.02f;  // share of the screen's height that the stroke may pass beside a target
  FIELDS(aimMarginNorm)

  struct Candidate {            // a target as the player sees it
    Vec2 screenA{}, screenB{};  // ends of its axis, pixels
    float screenRadius = 0;     // pixels
    float depth = 0;            // m from the camera, along the flight
    bool aimable = false;
    bool yieldable = false;  // may be passed
  };

  // Returns the place of the target aimed at, or −1.
  int Apply(Sim::BolaSimulation& simulation, std::span<const Ref<IBindable>> targets, std::span<const Vec2> stroke,
            const Camera& camera, Vec3 flightDirection) const;

  static int ResolveAimedIndex(std::span<const Vec2> stroke, std::span<const Candidate> candidates, float marginPx);
  static std::vector<int> CollectPassThrough(std::span<const Candidate> candidates, int aimedIndex);

 private:
  static std::vector<Candidate> BuildCandidates(std::span<const Ref<IBindable>> targets, const Camera& camera,
                                                Vec3 flightDirection);
};

}  // namespace Doduva::Bola
