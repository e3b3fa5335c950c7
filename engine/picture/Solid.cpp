/*
 * Turns a distance function into triangles by the method known as surface nets. Lattice measures
 * distances at the corners of cells, going from blocks to their parts so that space far from the
 * surface costs little. Surface then puts a vertex into each cell that the surface cuts, and joins
 * the four cells round a cut edge by a quad. All vertices must be there before the first quad,
 * because quads look up their neighbours' indices.
 */
#include "engine/picture/Solid.h"

#include <stdexcept>

namespace Engine::Shapes {

namespace {

constexpr int BlockCells = 4;  // along each side of a block, which is looked into only when the surface comes near it,
constexpr int PartCells = 2;   // as is each of its parts

// Distances at the corners of cells. Far from the surface only the side is known.
struct Lattice {
  // Only a reference, so the solid must outlive the lattice.
  const Solid& solid;
  Vec3 low{};
  glm::ivec3 blocks{}, size{};  // size in corners
  // NaN where nothing was measured. As NaN < 0 is false, such corners count as outside.
  std::vector<float> values;
  std::vector<glm::ivec3> near;  // parts of blocks that the surface may pass

  explicit Lattice(const Solid& from) : solid(from) {
    constexpr float Most = 30'000'000;  // corners
    const float side = solid.cell * BlockCells;
    const Vec3 cells = solid.box.Size() / solid.cell;
    // Written as a negation so that NaN fails too, as from an empty box with a cell of 0. The
    // limit per side, 300,000 cells, also catches long boxes whose product is small because they
    // are flat.
    if (!(cells.x * cells.y * cells.z < Most && std::max({cells.x, cells.y, cells.z}) < Most / 100))
      throw std::runtime_error("cell: too small for something so large");
    // Rounded up to whole blocks and centred: with cells of 0.02, a side of 0.2 takes 2.5 blocks
    // of 0.08, so 3, which stick out by 0.02 at both ends.
    blocks = glm::max(glm::ivec3(glm::ceil(solid.box.Size() / side)), glm::ivec3(1));
    size = blocks * BlockCells + 1;
    low = solid.box.center - Vec3(blocks) * (side * 0.5f);
    values.assign(static_cast<std::size_t>(size.x) * size.y * size.z, NaN);
    // Tests a cube by the distance at its middle. A block of 4 cells of 0.02 has a half side of
    // 0.04 and is kept when the surface is nearer than about 0.09.
    const auto isNear = [&](glm::ivec3 from, int cells) {
      const float half = solid.cell * static_cast<float>(cells) * 0.5f;
      return std::abs(solid.distance(Place(from) + half)) < half * 1.733f * 1.3f;  // half its diagonal, and some doubt
    };
    for (int z = 0; z < blocks.z; ++z)
      for (int y = 0; y < blocks.y; ++y)
        for (int x = 0; x < blocks.x; ++x) {
          const glm::ivec3 block = glm::ivec3(x, y, z) * BlockCells;
          if (!isNear(block, BlockCells)) continue;
          // The three bits of part choose the half along x, y and z: 5 is (1, 0, 1), which starts
          // 2 cells along x and z.
          for (int part = 0; part < 8; ++part)
            if (const glm::ivec3 from = block + glm::ivec3(part & 1, part >> 1 & 1, part >> 2) * PartCells;
                isNear(from, PartCells))
              near.push_back(from);
        }
    for (const glm::ivec3 part : near) Measure(part);
  }

  void Measure(glm::ivec3 from) {
    for (int z = 0; z <= PartCells; ++z)
      for (int y = 0; y <= PartCells; ++y)
        for (int x = 0; x <= PartCells; ++x) {
          float& value = values[Index(from + glm::ivec3(x, y, z))];
          // Neighbouring parts share corners, and the distance may be costly, so a corner that has
          // its value is skipped.
          if (std::isnan(value)) value = solid.distance(Place(from + glm::ivec3(x, y, z)));
        }
  }

  std::size_t Index(glm::ivec3 at) const { return (static_cast<std::size_t>(at.z) * size.y + at.y) * size.x + at.x; }
  Vec3 Place(glm::ivec3 at) const { return low + Vec3(at) * solid.cell; }
  float At(glm::ivec3 at) const { return values[Index(at)]; }
};

// Four samples at the corners of a tetrahedron give the gradient, where differences along each
// axis would take six. The corners sum to zero, so the distance at the point itself cancels out.
Vec3 SlopeAt(const Solid& solid, Vec3 point) {
  const float step = solid.cell * 0.1f;
  Vec3 slope{};
  for (const Vec3 corner : {Vec3(1, -1, -1), Vec3(-1, -1, 1), Vec3(-1, 1, -1), Vec3(1, 1, 1)})
    slope += corner * solid.distance(point + corner * step);
  return slope / (4.0f * step);
}

// In the middle of the places where the surface cuts the cell's edges, and roughly the way off it; false when it
// doesn't.
bool FindCrossing(const Lattice& lattice, glm::ivec3 cell, Vec3& point, Vec3& slope) {
  float values[8];
  int inside = 0;
  for (int corner = 0; corner < 8; ++corner) {
    values[corner] = lattice.At(cell + glm::ivec3(corner & 1, corner >> 1 & 1, corner >> 2));
    inside += values[corner] < 0.0f;
  }
  if (inside == 0 || inside == 8) return false;
  Vec3 sum{};
  int crossings = 0;
  for (int corner = 0; corner < 8; ++corner)
    for (int axis = 0; axis < 3; ++axis) {
      // Setting the axis bit leads to the far end of an edge. Where it is set already, other
      // equals corner, so each of the 12 edges is seen once.
      const int other = corner | 1 << axis;
      if (other == corner || (values[corner] < 0) == (values[other] < 0)) continue;
      Vec3 at{corner & 1, corner >> 1 & 1, corner >> 2};
      // Where a straight line between both values crosses 0: 0.01 and -0.03 give 0.25. The signs
      // differ, so the divisor isn't 0.
      at[axis] = values[corner] / (values[corner] - values[other]);
      sum += at;
      ++crossings;
    }
  // Along each axis, the mean difference over the cell's four edges divided by their length.
  slope = Vec3{};
  for (int corner = 0; corner < 8; ++corner)
    slope +=
        (Vec3(corner & 1, corner >> 1 & 1, corner >> 2) * 2.0f - 1.0f) * (values[corner] * 0.25f / lattice.solid.cell);
  point = lattice.Place(cell) + sum * (lattice.solid.cell / static_cast<float>(crossings));
  return true;
}

}  // namespace

// One vertex in every cell that the surface passes, one quad round every edge that it cuts.
Mesh Surface(const Solid& solid) {
  Mesh mesh;
  const Lattice lattice(solid);
  // The vertex of each cell, filed under the cell's lowest corner; -1 for none.
  std::vector<int> vertices(lattice.values.size(), -1);
  const auto eachCell = [&](auto&& visit) {
    for (const glm::ivec3 part : lattice.near)
      for (int i = 0; i < PartCells * PartCells * PartCells; ++i)
        visit(part + glm::ivec3(i % PartCells, i / PartCells % PartCells, i / PartCells / PartCells));
  };
  eachCell([&](glm::ivec3 cell) {
    Vec3 point, slope;
    if (!FindCrossing(lattice, cell, point, slope)) return;
    for (int i = 0; i < 2; ++i) {  // onto the surface itself
      const float distance = solid.withSlope ? solid.withSlope(point, slope) : solid.distance(point);
      // A Newton step: with a slope of length 1 and a distance of 0.005, the point moves back by
      // 0.005. The lower bound of 0.1 and the clamp to one cell keep a faint slope from throwing
      // it far off.
      point -= slope * Clamp(distance / std::max(LengthSquared(slope), 0.1f), -solid.cell, solid.cell);
    }
    if (!solid.withSlope) slope = SlopeAt(solid, point);
    vertices[lattice.Index(cell)] = static_cast<int>(mesh.positions.size());
    mesh.positions.push_back(point);
    mesh.normals.push_back(DirectionOr(slope, Up));
  });
  constexpr glm::ivec3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  eachCell([&](glm::ivec3 at) {
    for (int axis = 0; axis < 3; ++axis) {
      const glm::ivec3 u = axes[(axis + 1) % 3], v = axes[(axis + 2) % 3];
      const bool here = lattice.At(at) < 0, there = lattice.At(at + axes[axis]) < 0;
      // Edges on the lattice's lower faces lack some of the four cells round them, and at - u or
      // at - v would be a negative index.
      if (here == there || Dot(Vec3(at), Vec3(u)) < 1 || Dot(Vec3(at), Vec3(v)) < 1) continue;
      int quad[4] = {vertices[lattice.Index(at - u - v)], vertices[lattice.Index(at - v)], vertices[lattice.Index(at)],
                     vertices[lattice.Index(at - u)]};
      if (std::min({quad[0], quad[1], quad[2], quad[3]}) < 0) continue;
      // The ring runs counter-clockwise seen from the far end of the edge, which is right when
      // that end is outside. Otherwise it is turned round.
      if (there) std::swap(quad[1], quad[3]);
      const auto corner = [&](int i) { return mesh.positions[static_cast<std::size_t>(quad[i])]; };
      const int first =
          Distance(corner(0), corner(2)) <= Distance(corner(1), corner(3)) ? 0 : 1;  // along the shorter diagonal
      // Starting one corner later moves the cut from 0-2 to 1-3 and keeps the winding.
      for (const int i : {0, 1, 2, 0, 2, 3})
        mesh.triangles.push_back(static_cast<std::uint32_t>(quad[(i + first) % 4]));
    }
  });
  return mesh;
}

}  // namespace Engine::Shapes
