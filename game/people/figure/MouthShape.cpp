/*
 * Builds a mouth out of four thin sheets that lie over one another on an ellipsoid: the opening,
 * the tongue, the lower teeth and the upper teeth. Each sheet is spanned between two height curves
 * worked out from one set of lip numbers. The resting mouth gives the mesh, and each further set
 * is built in the same way and stored as its difference from rest. That works because every set
 * yields the same vertices in the same order.
 */
#include "game/people/figure/MouthShape.h"

#include "engine/picture/MeshMaker.h"

namespace Doduva::ActiveRagdoll {

ASSET(MouthShape);

namespace {

using Lips = MouthShape::Lips;

// A sheet has 17 × 4 = 68 vertices whatever the lips do, closed ones included. Blend shapes are
// subtracted index by index, so these counts mustn't depend on the lips.
constexpr int Columns = 16, Rows = 3;

const MeshMakerOf<MouthShape> maker("Mouth");

// Heights of the lips' edges at a place across the mouth, -1..1.
float Bow(const Lips& lips, float across) { return std::pow(std::max(1.0f - across * across, 0.0f), lips.full); }
// The whole rise from middle to corner equals `corners`, but the 0.35 shares it out: with 0.02 the
// middle sinks by 0.007 and the corners rise by 0.013.
float Middle(const Lips& lips, float across) { return lips.height + lips.corners * (across * across - 0.35f); }
float Upper(const Lips& lips, float across) { return Middle(lips, across) + lips.up * Bow(lips, across); }
float Lower(const Lips& lips, float across) { return Middle(lips, across) - lips.down * Bow(lips, across); }
// Long teeth stop at the lower lip, so they never hang out of the mouth. The two curves below end
// at this edge in turn.
float TeethEnd(const Lips& lips, float across) {
  return std::max(Upper(lips, across) - lips.teeth, Lower(lips, across));
}
float LowerTeethEnd(const Lips& lips, float across) {
  return std::min(Lower(lips, across) + lips.lowerTeeth, TeethEnd(lips, across));
}
float TongueEnd(const Lips& lips, float across) {
  // The root reaches 0 at about 0.67 of the way to a corner, which leaves the tongue narrower than
  // the mouth.
  const float round = std::sqrt(std::max(1.0f - across * across * 2.2f, 0.0f));
  return std::min(Lower(lips, across) + lips.tongue * round, TeethEnd(lips, across));
}

}  // namespace

// On the head, and a little above it; from the mouth's own place.
Vec3 MouthShape::OnHead(float x, float y, float above) const {
  const Vec2 flat = Vec2(x + at.x, y + at.y) / Vec2(head);
  // The floor of 0.02 keeps the root real for places beyond the head's outline.
  const float depth = std::sqrt(std::max(1.0f - Dot(flat, flat), 0.02f));
  const Vec3 point = Vec3(flat, depth) * head, normal = Normalize(Vec3(flat, depth) / head);
  return point + normal * above - at;
}

// Between two curves from corner to corner. Closed, it is nothing.
void MouthShape::AddSheet(Mesh& mesh, const Lips& lips, Color color, float above, float (*low)(const Lips&, float),
                          float (*high)(const Lips&, float)) const {
  const auto first = static_cast<std::uint32_t>(mesh.positions.size());
  // Only the opening grows by half a line on each side, so closed lips still show as a line. The
  // other sheets shrink instead; when closed, their top would fall below their bottom, and the max
  // below flattens them to no height.
  const bool isOpening = low == Lower && high == Upper;
  for (int column = 0; column <= Columns; ++column) {
    const float turn = (static_cast<float>(column) / Columns - 0.5f) * Pi,
                across = std::sin(turn);  // closer at the corners
    const float lip = isOpening ? 0.5f * line * std::cos(turn) : -0.12f * line;
    const float x = across * (0.5f * lips.width + (isOpening ? 0.5f * line : -0.1f * line));
    const float bottom = low(lips, across) - lip, top = std::max(high(lips, across) + lip, bottom);
    for (int row = 0; row <= Rows; ++row) {
      const float y = LerpUnclamped(bottom, top, static_cast<float>(row) / Rows);
      const Vec3 point = OnHead(x, y, above);
      mesh.positions.push_back(point);
      mesh.normals.push_back(Normalize((point + at) / (head * head)));
      mesh.colors.push_back(color);
      mesh.uvs.push_back({across, y});
    }
  }
  for (std::uint32_t column = 0; column < Columns; ++column)
    for (std::uint32_t row = 0; row < Rows; ++row) {
      // Vertices run up a column before the next begins, so b is a's neighbour one column on.
      const std::uint32_t a = first + column * (Rows + 1) + row, b = a + Rows + 1;
      mesh.triangles.insert(mesh.triangles.end(), {a, b, b + 1, a, b + 1, a + 1});
    }
}

Mesh MouthShape::Form(const Lips& lips) const {
  Mesh mesh;
  // Each sheet lies a little further off the head than the one before, so teeth cover the tongue
  // and all of them cover the opening.
  AddSheet(mesh, lips, inside, 0.0015f, Lower, Upper);
  AddSheet(mesh, lips, tongueColor, 0.0025f, Lower, TongueEnd);
  AddSheet(mesh, lips, toothColor, 0.003f, Lower, LowerTeethEnd);
  AddSheet(mesh, lips, toothColor, 0.0035f, TeethEnd, Upper);
  return mesh;
}

Mesh MouthShape::BuildMesh() const {
  Mesh mesh = Form(rest);
  for (const Lips& lips : shapes) {
    const Mesh changed = Form(lips);
    Mesh::BlendShape shape{lips.name, changed.positions, changed.normals};
    for (std::size_t i = 0; i < shape.moves.size(); ++i) {
      shape.moves[i] -= mesh.positions[i];
      shape.normals[i] -= mesh.normals[i];
    }
    mesh.blendShapes.push_back(std::move(shape));
  }
  return mesh;
}

}  // namespace Doduva::ActiveRagdoll
