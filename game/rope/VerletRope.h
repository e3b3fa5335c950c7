// Moves the points of any rope of the game: gravity and drag, then the pull between neighbours.
// Dampings are the share of a point's last displacement that it keeps in a step.
#pragma once

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using Engine::Vec3;
class RopeState;
struct CylinderSurface;

class VerletRope {
 public:
  static void Integrate(RopeState& rope, float dt, Vec3 gravity, float damping);
  static void Integrate(RopeState& rope, float dt, Vec3 gravity, float endDamping, float ropeDamping);
  static void Integrate(RopeState& rope, float dt, Vec3 gravity, float firstDamping, float lastDamping,
                        float ropeDamping);

  // Brings neighbours back to their distance. The mass of both ends is relative to the points between;
  // below 1 the compression scale lets the rope bunch up.
  static void SolveDistanceConstraints(RopeState& rope, int iterations);
  static void SolveDistanceConstraints(RopeState& rope, int iterations, float endMass, float compressionScale = 1.0f);

  // The damping for one step length that does the same as the given one does for another.
  static float ScaleDamping(float damping, float subDt, float referenceSubDt);
  // With new step / old step the points keep their speed when the step length changes.
  static void RescaleImplicitVelocity(RopeState& rope, float factor);

  // Out of the body at its base radius. What is pushed gains speed outward.
  static void PushOutOfCylinder(RopeState& rope, const CylinderSurface& body, float ropeRadius);
};

}  // namespace Doduva::Bola::Sim
