/*
 * Writes one continuous line of vertices into a fixed buffer: loose nodes, the coil through the
 * hit, then loose nodes again. Without a wrap, the rope's nodes are copied as they are. Each Build
 * starts from zero and overwrites the previous line, and vertices beyond the buffer's capacity are
 * dropped.
 */
#include "game/rope/RopeRenderPathBuilder.h"

#include <algorithm>
#include <cmath>

#include "game/rope/BolaSimulation.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

RopeRenderPathBuilder::RopeRenderPathBuilder(float sampleThetaDeg)
    : buffer(MaxVertices),
      vertexSide_(MaxVertices, -1),
      vertexS_(MaxVertices),
      sampleTheta_(sampleThetaDeg * DegToRad) {}

int RopeRenderPathBuilder::Build(const BolaSimulation& simulation) { return Build(simulation, simulation.LaidRope()); }

int RopeRenderPathBuilder::Build(const BolaSimulation& simulation, std::array<float, 2> laidRope) {
  laid = laidRope;
  count_ = tailACount = coilCount = tailBCount = 0;
  const RopeState& rope = simulation.Rope();
  if (!simulation.Wrap()) {
    for (const Vec3& point : rope.cur) AddLoose(point);
    return count_;
  }

  const float coilBegin = simulation.SHit() - laid[WrapPath::SideA];
  const float coilEnd = simulation.SHit() + laid[WrapPath::SideB];
  // Nodes whose arc coordinate falls within the coil are skipped here and in the last loop, since
  // the coil's samples replace them.
  for (int i = 0; i < rope.count && rope.arcCoord[i] < coilBegin; ++i) AddLoose(rope.cur[i]);
  tailACount = count_;
  // Side A runs from its far end to the hit and side B away from it, which keeps the vertices in
  // rope order.
  AddCoil(simulation, WrapPath::SideA, true);
  AddCoil(simulation, WrapPath::SideB, false);
  coilCount = count_ - tailACount;
  for (int i = 0; i < rope.count; ++i)
    if (rope.arcCoord[i] > coilEnd) AddLoose(rope.cur[i]);
  tailBCount = count_ - tailACount - coilCount;
  return count_;
}

void RopeRenderPathBuilder::AddLoose(Vec3 point) {
  if (count_ == MaxVertices) return;
  vertexSide_[count_] = -1;
  buffer[count_++] = point;
}

void RopeRenderPathBuilder::AddCoil(const BolaSimulation& simulation, int side, bool towardHit) {
  const WrapPath& wrap = *simulation.Wrap();
  const float end = laid[side];
  if (!(end > 1e-5f)) return;
  const float step = std::max(wrap.cordPerRadian[side] * sampleTheta_, 1e-4f);
  const int samples = CeilToInt(end / step);
  // The two sides meet at the hit, which belongs to the first.
  for (int i = towardHit ? 0 : 1; i <= samples && count_ < MaxVertices; ++i) {
    // The last step is shortened to land on the end: 0.1 m in steps of 0.03 m gives 0, 0.03, 0.06,
    // 0.09 and 0.1.
    const float along = std::min(step * static_cast<float>(i), end);
    const float s = towardHit ? end - along : along;
    vertexSide_[count_] = side;
    vertexS_[count_] = s;
    buffer[count_++] = wrap.Eval(side, s);
  }
}

int RopeRenderPathBuilder::VertexSide(int i) const { return i >= 0 && i < MaxVertices ? vertexSide_[i] : -1; }

// Meaningful only where VertexSide isn't −1, because AddLoose leaves the old value in place.
float RopeRenderPathBuilder::VertexS(int i) const { return i >= 0 && i < MaxVertices ? vertexS_[i] : 0.0f; }

}  // namespace Doduva::Bola::Sim
