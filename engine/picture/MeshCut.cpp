/*
 * Splits a mesh along a plane into two meshes and fills the openings. Cut runs a Half for each
 * side, the second with the normal reversed, so that a Half always keeps what lies on its positive
 * side. TakePart clips the triangles and gathers the cut edges in rim_; Close must follow once
 * after all parts, as it uses those edges up to build the caps.
 */
#include <map>

#include "engine/picture/Mesh.h"
#include "engine/picture/Shapes.h"

namespace Engine {

namespace {

struct Corner {
  Vec3 position{}, normal{0, 1, 0};
  Vec2 uv{};
  Color color;
};

// Missing lists get defaults, so both halves carry normals, uvs and colours even if the source had
// none.
Corner CornerOf(const Mesh& mesh, std::uint32_t index) {
  return {mesh.positions[index], mesh.normals.empty() ? Up : mesh.normals[index],
          mesh.uvs.empty() ? Vec2{} : mesh.uvs[index], mesh.colors.empty() ? Color() : mesh.colors[index]};
}

Corner Between(const Corner& a, const Corner& b, float share) {
  // The blend of two unit normals is shorter than 1, hence the Normalize.
  return {glm::mix(a.position, b.position, share), Normalize(glm::mix(a.normal, b.normal, share)),
          glm::mix(a.uv, b.uv, share), Lerp(a.color, b.color, share)};
}

std::uint32_t Add(Mesh& mesh, const Corner& corner) {
  mesh.positions.push_back(corner.position);
  mesh.normals.push_back(corner.normal);
  mesh.uvs.push_back(corner.uv);
  mesh.colors.push_back(corner.color);
  return static_cast<std::uint32_t>(mesh.positions.size()) - 1;
}

// One half, with the line along which it was cut.
class Half {
 public:
  // Clears the target at once, so it must not be the source mesh. In places_, −1 marks a source
  // vertex that hasn't been copied yet.
  Half(const Mesh& from, Vec3 point, Vec3 normal, Mesh& into)
      : from_(from), point_(point), normal_(normal), mesh_(into), places_(from.positions.size(), -1) {
    mesh_.Clear();
  }

  void TakePart(const Mesh::Part& part) {
    const int first = static_cast<int>(mesh_.triangles.size());
    for (int i = part.first; i + 2 < part.first + part.count; i += 3)
      Take(&from_.triangles[static_cast<std::size_t>(i)]);
    // Added even when no triangle was kept, so that part numbers still match the source's.
    mesh_.parts.push_back({first, static_cast<int>(mesh_.triangles.size()) - first, part.name});
  }

  void Close() {
    const int first = static_cast<int>(mesh_.triangles.size());
    // Up serves to find a direction in the plane unless the normal nearly runs along it, where the
    // cross product would shrink towards zero.
    const Vec3 x = Normalize(Cross(std::abs(normal_.y) < 0.9f ? Up : Right, normal_)), y = Cross(x, normal_);
    for (const auto& loop : Loops()) {
      std::vector<Vec2> flat;
      for (const Vec3& position : loop) flat.push_back({Dot(position - point_, x), Dot(position - point_, y)});
      const auto start = static_cast<std::uint32_t>(mesh_.positions.size());
      // The cap gets vertices of its own, as its normal points out of the half. The flat
      // coordinates double as uvs.
      for (std::size_t i = 0; i < loop.size(); ++i) Add(mesh_, {loop[i], -normal_, flat[i], Color()});
      for (const int corner : Shapes::Triangulate(flat))
        mesh_.triangles.push_back(start + static_cast<std::uint32_t>(corner));
    }
    mesh_.parts.push_back({first, static_cast<int>(mesh_.triangles.size()) - first, "Cut"});
    mesh_.RecomputeBounds();
    mesh_.Changed();
  }

 private:
  using Key = std::array<int, 3>;
  // Rounds to steps of 0.00001 so that points that differ by float noise still match: 0.1234567
  // becomes 12346.
  static Key KeyOf(Vec3 position) {
    const glm::ivec3 p(glm::round(position * 1e5f));
    return {p.x, p.y, p.z};
  }
  float Height(std::uint32_t index) const { return Dot(from_.positions[index] - point_, normal_); }
  // Copies a vertex at its first use and then returns the same index, so triangles go on sharing
  // it.
  std::uint32_t Whole(std::uint32_t index) {
    if (places_[index] < 0) places_[index] = static_cast<int>(Add(mesh_, CornerOf(from_, index)));
    return static_cast<std::uint32_t>(places_[index]);
  }

  // Walks the three edges and collects kept corners and crossings in order. One corner above the
  // plane gives 3 points, two give 4, which is the most there can be.
  void Take(const std::uint32_t* corners) {
    std::uint32_t kept[4];
    Vec3 cut[2];
    int count = 0, cuts = 0;
    for (int i = 0; i < 3; ++i) {
      const std::uint32_t a = corners[i], b = corners[(i + 1) % 3];
      const float heightA = Height(a), heightB = Height(b);
      if (heightA >= 0) kept[count++] = Whole(a);
      if ((heightA >= 0) == (heightB >= 0)) continue;
      // Always from the lower one, so that neighbours meet in the same point.
      const bool rises = heightA < heightB;
      const Corner low = CornerOf(from_, rises ? a : b), high = CornerOf(from_, rises ? b : a);
      // The share of the way from the lower to the higher corner: heights −1 and 3 give −1 / (−1 −
      // 3) = 0.25.
      const Corner middle =
          Between(low, high, std::min(heightA, heightB) / (std::min(heightA, heightB) - std::max(heightA, heightB)));
      cut[rises ? 1 : 0] = middle.position;  // the way out of this half comes first
      ++cuts;
      kept[count++] = Add(mesh_, middle);
    }
    // A fan from the first point: 4 points give (0, 1, 2) and (0, 2, 3), fewer than 3 give
    // nothing.
    for (int i = 2; i < count; ++i) mesh_.triangles.insert(mesh_.triangles.end(), {kept[0], kept[i - 1], kept[i]});
    // Stored against the triangle's own direction, since the cap lies on the other side of that
    // edge. A triangle that only touches the plane with a corner has two equal cuts and no edge.
    if (cuts == 2 && KeyOf(cut[0]) != KeyOf(cut[1])) rim_.emplace(KeyOf(cut[1]), std::pair(cut[1], cut[0]));
  }

  // The cut triangles' edges, joined to rings that run round the hole so that it can be filled.
  std::vector<std::vector<Vec3>> Loops() {
    std::vector<std::vector<Vec3>> loops;
    while (!rim_.empty()) {
      std::vector<Vec3> loop;
      for (auto edge = rim_.begin(); edge != rim_.end();) {
        loop.push_back(edge->second.first);
        // Taken before the erase, which invalidates the iterator. Each edge is removed once used,
        // so the search ends.
        const Key next = KeyOf(edge->second.second);
        rim_.erase(edge);
        edge = rim_.find(next);
      }
      if (loop.size() > 2) loops.push_back(std::move(loop));
    }
    return loops;
  }

  const Mesh& from_;
  Vec3 point_, normal_;
  Mesh& mesh_;
  std::vector<int> places_;
  std::multimap<Key, std::pair<Vec3, Vec3>> rim_;
};

}  // namespace

void Mesh::Cut(Vec3 point, Vec3 normal, Mesh& above, Mesh& below) const {
  // A mesh without parts is cut as one unnamed part of all its triangles.
  const std::vector<Part> all = parts.empty() ? std::vector<Part>{{0, static_cast<int>(triangles.size()), {}}} : parts;
  for (const bool isAbove : {true, false}) {
    Half half(*this, point, isAbove ? normal : -normal, isAbove ? above : below);
    for (const Part& part : all) half.TakePart(part);
    half.Close();
  }
}

}  // namespace Engine
