/*
 * Rebuilds a flat-shaded mesh with fewer triangles. Optimize rounds positions and normals, merges
 * equal vertices, and joins triangles into Bands across common edges. Each band then drops its
 * spikes and its corners on nearly straight runs, and is triangulated anew. The order matters:
 * joining compares vertex indices, not positions, so neighbours must share their vertices by then.
 */
#include "game/services/util/MeshOptimizer.h"

#include <set>
#include <stdexcept>

#include "engine/core/Log.h"
#include "engine/picture/Shapes.h"

namespace Pelko {
namespace {

constexpr int MostCorners = 100, MostBands = 99, MostPasses = 99;

// With the normal in the key, a flat-shaded cube keeps 24 vertices for its 8 places. The numbers
// must match exactly, which is why they are rounded first.
std::array<float, 6> KeyOf(const Mesh& mesh, std::size_t vertex) {
  const Vec3 p = mesh.positions[vertex], n = mesh.normals[vertex];
  return {p.x, p.y, p.z, n.x, n.y, n.z};
}

// At first places only marks vertices as used (0) or not (-1), then it holds their new indices: if
// 1 of 0 to 3 is unused, it ends as 0, -1, 1, 2. Moving down in place overwrites nothing still
// needed, because used never passes i.
void DropUnusedVertices(Mesh& mesh) {
  std::vector<int> places(mesh.positions.size(), -1);
  for (const std::uint32_t vertex : mesh.triangles) places[vertex] = 0;
  int used = 0;
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (places[i] < 0) continue;
    mesh.positions[static_cast<std::size_t>(used)] = mesh.positions[i];
    mesh.normals[static_cast<std::size_t>(used)] = mesh.normals[i];
    places[i] = used++;
  }
  mesh.positions.resize(static_cast<std::size_t>(used));
  mesh.normals.resize(static_cast<std::size_t>(used));
  for (std::uint32_t& vertex : mesh.triangles) vertex = static_cast<std::uint32_t>(places[vertex]);
}

}  // namespace

Mesh MeshOptimizer::Optimize(const Mesh& source, float parallelThreshold, int precisionBits) {
  // KeyOf reads a normal for each position, so the counts must match.
  if (source.normals.size() != source.positions.size())
    throw std::invalid_argument("a mesh without normals has no flat faces to find");
  Mesh mesh;
  mesh.positions = source.positions;
  mesh.normals = source.normals;
  mesh.triangles = source.triangles;
  QuantizeNumbers(mesh.positions, precisionBits);
  QuantizeNumbers(mesh.normals, precisionBits);
  MergeVertices(mesh);
  Log::Info(fmt::format("MergeVertices: {} -> {}", source.positions.size(), mesh.positions.size()));
  DumpMesh(mesh);

  std::vector<Band> bands = CreateBands(mesh);
  for (const Band& band : bands) Log::Info(band.ToText(mesh.positions));
  // The bands have their own copies of the indices, so this list can be filled anew. The positions
  // must keep their order until the last band is done.
  mesh.triangles.clear();
  for (Band& band : bands) {
    // This goes before RemoveRedundant, which can't clear spikes: a turn straight back has a
    // cosine of -1, far below a threshold near 1.
    band.Simplify();
    Log::Info(band.ToText(mesh.positions));
    band.RemoveRedundant(mesh.positions, parallelThreshold);
    Log::Info(band.ToText(mesh.positions));
    band.Triangulate(mesh.positions, mesh.triangles);
  }
  // Corners that the bands lost may now belong to no triangle.
  DropUnusedVertices(mesh);
  mesh.RecomputeBounds();
  return mesh;
}

float MeshOptimizer::QuantizeNumber(float x, int precision) {
  const auto scale = static_cast<float>(precision);
  // With a precision of 4, 0.3 becomes 1.2, rounds to 1 and gives 0.25.
  return std::round(x * scale) / scale;
}

void MeshOptimizer::QuantizeNumbers(std::vector<Vec3>& numbers, int precisionBits) {
  // 30 is the highest shift whose result still fits a 32-bit int.
  const int precision = 1 << Clamp(precisionBits, 0, 30);
  for (Vec3& v : numbers)
    v = {QuantizeNumber(v.x, precision), QuantizeNumber(v.y, precision), QuantizeNumber(v.z, precision)};
}

void MeshOptimizer::MergeVertices(Mesh& mesh) {
  std::map<std::array<float, 6>, std::uint32_t> places;
  std::vector<std::uint32_t> merged;
  Mesh distinct;
  for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
    // The map's size before the insertion is the new index, which matches the order of the
    // push_backs below: keys A, B, A give merged 0, 1, 0.
    const auto [place, isNew] = places.try_emplace(KeyOf(mesh, i), static_cast<std::uint32_t>(places.size()));
    merged.push_back(place->second);
    if (!isNew) continue;
    distinct.positions.push_back(mesh.positions[i]);
    distinct.normals.push_back(mesh.normals[i]);
  }
  mesh.positions = std::move(distinct.positions);
  mesh.normals = std::move(distinct.normals);
  for (std::uint32_t& vertex : mesh.triangles) vertex = merged[vertex];
}

void MeshOptimizer::Count(const Mesh& mesh) {
  std::set<std::array<float, 3>> positions;
  std::set<std::array<float, 6>> keys;
  for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
    const auto key = KeyOf(mesh, i);
    positions.insert({key[0], key[1], key[2]});
    keys.insert(key);
  }
  // A flat-shaded cube of 24 vertices logs 24 8 24.
  Log::Info(fmt::format("Count: {} {} {}", mesh.positions.size(), positions.size(), keys.size()));
}

void MeshOptimizer::DumpMesh(const Mesh& mesh) {
  std::string text = fmt::format("[Vertices {}]\n", mesh.positions.size());
  for (std::size_t i = 0; i < mesh.positions.size(); ++i)
    text += fmt::format("\t{}\t{}\n", i, Engine::ToText(mesh.positions[i]));
  Log::Info(text);
  const auto& triangles = mesh.triangles;
  text = fmt::format("[Triangles {}]\n", triangles.size());
  for (std::size_t i = 0; i + 2 < triangles.size(); i += 3)
    text += fmt::format("\t{}\t{} {} {}\n", i, triangles[i], triangles[i + 1], triangles[i + 2]);
  Log::Info(text);
}

// Vertices of different faces differ in their normals, so only triangles of one face share an edge.
std::vector<MeshOptimizer::Band> MeshOptimizer::CreateBands(const Mesh& mesh) {
  std::vector<Band> bands;
  for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    const auto corner = [&](std::size_t which) { return static_cast<int>(mesh.triangles[i + which]); };
    bands.push_back(Band({corner(0), corner(1), corner(2)}));
  }
  bool merged = true;
  // Passes repeat until one joins nothing, because a band that has grown may now border on one
  // that didn't fit it earlier in the pass.
  for (int pass = 1; merged; ++pass) {
    merged = false;
    for (std::size_t i = 0; i < bands.size(); ++i) {
      // With 100 bands left the walk gets to 99 and throws; with 99 it ends before that.
      if (i == MostBands) throw std::length_error("BAKANA D");
      int compared = 0;
      for (std::size_t j = i + 1; j < bands.size();) {
        // Joined bands count too, so the first of 100 triangles makes 99 comparisons at most, and
        // one more triangle can throw.
        if (++compared > MostBands) throw std::length_error("BAKANA E");
        if (bands[i].TryMerge(bands[j])) {
          // The next band moves into place j, so j stays.
          bands.erase(bands.begin() + static_cast<std::ptrdiff_t>(j));
          merged = true;
        } else {
          ++j;
        }
      }
    }
    if (merged && pass == MostPasses) throw std::length_error("BAKANA C");
  }
  return bands;
}

// Neighbours with the same winding run along their common edge in opposite directions, so i to i +
// 1 here must be j to j - 1 there. [0, 1, 2] and [2, 1, 3] meet at 1 to 2 and become [0, 1, 3, 2].
// Only the first common edge is opened; a further one stays in the outline as a way there and
// back, which Simplify removes.
bool MeshOptimizer::Band::TryMerge(const Band& other) {
  const std::size_t count = indices_.size(), otherCount = other.indices_.size();
  for (std::size_t i = 0; i < count; ++i) {
    if (i == MostCorners) throw std::length_error("BAKANA 1");
    for (std::size_t j = 0; j < otherCount; ++j) {
      if (j == MostCorners) throw std::length_error("BAKANA 2");
      if (indices_[i] != other.indices_[j] ||
          indices_[(i + 1) % count] != other.indices_[(j + otherCount - 1) % otherCount])
        continue;
      std::vector<int> between;  // the other's corners but for the two that both have
      for (std::size_t k = 1; k + 1 < otherCount; ++k) between.push_back(other.indices_[(j + k) % otherCount]);
      indices_.insert(indices_.begin() + static_cast<std::ptrdiff_t>(i) + 1, between.begin(), between.end());
      return true;
    }
  }
  return false;
}

void MeshOptimizer::Band::Simplify() {
  std::vector<int> kept;
  for (const int corner : indices_) {
    if (!kept.empty() && kept.back() == corner) continue;
    // kept works as a stack: 0, 1, 2, 1, 3 loses the 2 when 1 comes again, and ends as 0, 1, 3.
    if (kept.size() > 1 && kept[kept.size() - 2] == corner)
      kept.pop_back();
    else
      kept.push_back(corner);
  }
  // The same where the end meets the beginning.
  std::size_t first = 0, end = kept.size();
  // The three cases are a repeated corner, a spike whose tip is the first corner, and one whose
  // tip is the last: 5, 0, 1, 2, 0 and 0, 1, 2, 0, 5 both become 0, 1, 2. An outline of two
  // corners shrinks to nothing.
  while (end - first > 1) {
    if (kept[first] == kept[end - 1])
      --end;
    else if (kept[first + 1] == kept[end - 1])
      ++first, --end;
    else if (kept[first] == kept[end - 2])
      end -= 2;
    else
      break;
  }
  indices_.assign(kept.begin() + static_cast<std::ptrdiff_t>(first), kept.begin() + static_cast<std::ptrdiff_t>(end));
}

void MeshOptimizer::Band::RemoveRedundant(const std::vector<Vec3>& positions, float parallelThreshold) {
  std::size_t at = 0, kept = 0;
  // Each corner is judged once at most, against the neighbours it has by then. After a removal the
  // next corner stands at the same place, and the walk ends when as many were kept as are left, or
  // only two remain.
  while (indices_.size() > 2 && kept < indices_.size()) {
    const std::size_t count = indices_.size();
    const auto position = [&](std::size_t corner) {
      return positions[static_cast<std::size_t>(indices_[corner % count])];
    };
    const Vec3 before = position(at) - position(at + count - 1), after = position(at + 1) - position(at);
    // Comparing cosines without a division lets an edge of length 0 through: 0 > 0 is false, and
    // the corner stays. Edges (1, 0, 0) and (2, 0, 0) with a threshold of 0.99 give 2 > 1.98, and
    // the corner goes.
    if (Dot(before, after) > parallelThreshold * Length(before) * Length(after)) {
      indices_.erase(indices_.begin() + static_cast<std::ptrdiff_t>(at));
      at %= indices_.size();
    } else {
      at = (at + 1) % count;
      ++kept;
    }
  }
}

// Of the whole polygon: any three of its corners may lie on a line.
Vec3 MeshOptimizer::Band::Normal(const std::vector<Vec3>& positions) const {
  Vec3 area{};
  const auto position = [&](std::size_t corner) { return positions[static_cast<std::size_t>(indices_[corner])]; };
  // The cross products of a fan from corner 0 add up to twice the area. Triangles that turn the
  // other way subtract, so hollow outlines come out right too.
  for (std::size_t i = 2; i < indices_.size(); ++i)
    area += Cross(position(i - 1) - position(0), position(i) - position(0));
  return DirectionOr(area, Up);
}

void MeshOptimizer::Band::Triangulate(const std::vector<Vec3>& positions, std::vector<std::uint32_t>& triangles) const {
  const Vec3 normal = Normal(positions);
  // Up is no help when the normal lies close to it, as their cross product would vanish, hence
  // Right. x, y and normal are right-handed, so the outline stays counter-clockwise in the plane:
  // a normal of (0, 0, 1) gives x (1, 0, 0) and y (0, 1, 0).
  const Vec3 x = Normalize(Cross(std::abs(normal.y) < 0.9f ? Up : Right, normal)), y = Cross(normal, x);
  std::vector<Vec2> flat;
  for (const int corner : indices_) {
    const Vec3 position = positions[static_cast<std::size_t>(corner)];
    flat.push_back({Dot(position, x), Dot(position, y)});
  }
  // The result counts corners of the flat outline; indices_ turns them back into vertices of the
  // mesh.
  for (const int corner : Shapes::Triangulate(flat))
    triangles.push_back(static_cast<std::uint32_t>(indices_[static_cast<std::size_t>(corner)]));
}

std::string MeshOptimizer::Band::ToText() const { return fmt::format("[{}]", fmt::join(indices_, ", ")); }

std::string MeshOptimizer::Band::ToText(const std::vector<Vec3>& positions) const {
  std::string text = fmt::format("[Band n={}]\n", Engine::ToText(Normal(positions)));
  for (const int corner : indices_)
    text += fmt::format("\t{}\t{}\n", corner, Engine::ToText(positions[static_cast<std::size_t>(corner)]));
  return text;
}

}  // namespace Pelko
