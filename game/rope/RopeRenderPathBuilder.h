// The line along which a thrown rope is drawn: its own points where it is loose, a finer coil where it winds
// round the target.
#pragma once

#include <array>
#include <vector>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

class BolaSimulation;

class RopeRenderPathBuilder {
 public:
  static constexpr int MaxVertices = 1024;

  std::vector<Engine::Vec3> buffer;                   // always MaxVertices long; what lies beyond the last build is old
  int tailACount = 0, coilCount = 0, tailBCount = 0;  // of the last build, in this order; all 0 for a loose rope
  std::array<float, 2> laid{};                        // m of each side's rope that was drawn as coil

  explicit RopeRenderPathBuilder(float sampleThetaDeg);                    // between neighbours on the coil
  int Build(const BolaSimulation& simulation);                             // the number of vertices
  int Build(const BolaSimulation& simulation, std::array<float, 2> laid);  // with so much of it on the coil

  int VertexSide(int i) const;  // of the wrap, 0 or 1 on the coil; −1 on the loose rope
  float VertexS(int i) const;   // on the coil: metres along that side from the hit

 private:
  void AddLoose(Engine::Vec3 point);
  void AddCoil(const BolaSimulation& simulation, int side, bool towardHit);

  std::vector<int> vertexSide_;
  std::vector<float> vertexS_;
  float sampleTheta_;  // radians
  int count_ = 0;
};

}  // namespace Doduva::Bola::Sim
