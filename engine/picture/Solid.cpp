#include "engine/picture/Solid.h"

namespace Engine::Shapes {

namespace {

constexpr int BlockCells = 4;  // along each side of a block, which is looked into only when the surface comes near it

// Distances at the corners of cells. Far from the surface only the side is known.
struct Lattice {
  const Solid& solid;
  Vec3 low{};
  glm::ivec3 blocks{}, size{};  // size in corners
  std::vector<float> values;
  std::vector<glm::ivec3> near;  // blocks that the surface may pass

  explicit Lattice(const Solid& from) : solid(from) {
    const float side = solid.cell * BlockCells;
    blocks = glm::max(glm::ivec3(glm::ceil(solid.box.Size() / side)), glm::ivec3(1));
    size = blocks * BlockCells + 1;
    low = solid.box.center - Vec3(blocks) * (side * 0.5f);
    values.assign(static_cast<std::size_t>(size.x) * size.y * size.z, NaN);
    const float reach = side * 0.87f * 1.35f;  // its half diagonal, and some doubt
    for (int z = 0; z < blocks.z; ++z)
      for (int y = 0; y < blocks.y; ++y)
        for (int x = 0; x < blocks.x; ++x)
          if (std::abs(solid.distance(low + (Vec3(x, y, z) + 0.5f) * side)) < reach) near.push_back({x, y, z});
    for (const glm::ivec3 block : near) Measure(block * BlockCells);
  }

  void Measure(glm::ivec3 from) {
    for (int z = 0; z <= BlockCells; ++z)
      for (int y = 0; y <= BlockCells; ++y)
        for (int x = 0; x <= BlockCells; ++x) {
          float& value = values[Index(from + glm::ivec3(x, y, z))];
          if (std::isnan(value)) value = solid.distance(Place(from + glm::ivec3(x, y, z)));
        }
  }

  std::size_t Index(glm::ivec3 at) const { return (static_cast<std::size_t>(at.z) * size.y + at.y) * size.x + at.x; }
  Vec3 Place(glm::ivec3 at) const { return low + Vec3(at) * solid.cell; }
  float At(glm::ivec3 at) const { return values[Index(at)]; }
};

Vec3 SlopeAt(const Solid& solid, Vec3 point) {
  const float step = solid.cell * 0.1f;
  Vec3 slope{};
  for (const Vec3 corner : {Vec3(1, -1, -1), Vec3(-1, -1, 1), Vec3(-1, 1, -1), Vec3(1, 1, 1)}) slope += corner * solid.distance(point + corner * step);
  return slope / (4.0f * step);
}

// In the middle of the places where the surface cuts the cell's edges; false when it doesn't.
bool FindCrossing(const Lattice& lattice, glm::ivec3 cell, Vec3& point) {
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
      const int other = corner | 1 << axis;
      if (other == corner || (values[corner] < 0) == (values[other] < 0)) continue;
      Vec3 at{corner & 1, corner >> 1 & 1, corner >> 2};
      at[axis] = values[corner] / (values[corner] - values[other]);
      sum += at;
      ++crossings;
    }
  point = lattice.Place(cell) + sum * (lattice.solid.cell / static_cast<float>(crossings));
  return true;
}

}  // namespace

// One vertex in every cell that the surface passes, one quad round every edge that it cuts.
Mesh Surface(const Solid& solid) {
  Mesh mesh;
  const Lattice lattice(solid);
  std::vector<int> vertices(lattice.values.size(), -1);
  const auto eachCell = [&](auto&& visit) {
    for (const glm::ivec3 block : lattice.near)
      for (int i = 0; i < BlockCells * BlockCells * BlockCells; ++i)
        visit(block * BlockCells + glm::ivec3(i % BlockCells, i / BlockCells % BlockCells, i / BlockCells / BlockCells));
  };
  eachCell([&](glm::ivec3 cell) {
    Vec3 point;
    if (!FindCrossing(lattice, cell, point)) return;
    Vec3 slope = SlopeAt(solid, point);
    for (int i = 0; i < 2; ++i) {  // onto the surface itself
      const float off = solid.distance(point) / std::max(LengthSquared(slope), 0.1f);
      point -= slope * Clamp(off, -solid.cell, solid.cell);
    }
    slope = SlopeAt(solid, point);
    vertices[lattice.Index(cell)] = static_cast<int>(mesh.positions.size());
    mesh.positions.push_back(point);
    mesh.normals.push_back(DirectionOr(slope, Up));
  });
  constexpr glm::ivec3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  eachCell([&](glm::ivec3 at) {
    for (int axis = 0; axis < 3; ++axis) {
      const glm::ivec3 u = axes[(axis + 1) % 3], v = axes[(axis + 2) % 3];
      const bool here = lattice.At(at) < 0, there = lattice.At(at + axes[axis]) < 0;
      if (here == there || Dot(Vec3(at), Vec3(u)) < 1 || Dot(Vec3(at), Vec3(v)) < 1) continue;
      int quad[4] = {vertices[lattice.Index(at - u - v)], vertices[lattice.Index(at - v)], vertices[lattice.Index(at)], vertices[lattice.Index(at - u)]};
      if (std::min({quad[0], quad[1], quad[2], quad[3]}) < 0) continue;
      if (there) std::swap(quad[1], quad[3]);
      const auto corner = [&](int i) { return mesh.positions[static_cast<std::size_t>(quad[i])]; };
      const int first = Distance(corner(0), corner(2)) <= Distance(corner(1), corner(3)) ? 0 : 1;  // along the shorter diagonal
      for (const int i : {0, 1, 2, 0, 2, 3}) mesh.triangles.push_back(static_cast<std::uint32_t>(quad[(i + first) % 4]));
    }
  });
  return mesh;
}

}  // namespace Engine::Shapes
