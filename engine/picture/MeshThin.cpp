#include "engine/picture/MeshThin.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <tuple>

#include "engine/picture/Gl.h"

namespace Engine {

namespace {

constexpr std::uint32_t None = ~0u;

// The planes of the surface round a vertex, and how far a point lies off them.
struct Planes {
  double xx = 0, xy = 0, xz = 0, xw = 0, yy = 0, yz = 0, yw = 0, zz = 0, zw = 0, ww = 0, count = 0;

  void Add(Vec3 normal, Vec3 point) {
    const double x = normal.x, y = normal.y, z = normal.z, w = -(x * point.x + y * point.y + z * point.z);
    xx += x * x, xy += x * y, xz += x * z, xw += x * w, yy += y * y, yz += y * z, yw += y * w, zz += z * z, zw += z * w,
        ww += w * w;
    ++count;
  }
  void Add(const Planes& other) {
    xx += other.xx, xy += other.xy, xz += other.xz, xw += other.xw, yy += other.yy, yz += other.yz, yw += other.yw;
    zz += other.zz, zw += other.zw, ww += other.ww, count += other.count;
  }
  float SquaredDistance(Vec3 point) const {  // the mean
    const double x = point.x, y = point.y, z = point.z;
    const double sum =
        x * (xx * x + 2 * (xy * y + xz * z + xw)) + y * (yy * y + 2 * (yz * z + yw)) + z * (zz * z + 2 * zw) + ww;
    return static_cast<float>(std::max(sum, 0.0) / std::max(count, 1.0));
  }
};

// Merges vertices into neighbours, the cheapest first, as long as that moves the surface less than is allowed.
class Thinner {
 public:
  Thinner(Mesh& mesh, float most, float rise = Infinity) : mesh_(mesh), most_(most * most), rise_(rise) {
    const std::size_t count = mesh.positions.size();
    first_.assign(count, None);
    next_.resize(mesh.triangles.size());
    planes_.resize(count);
    waits_.resize(count);
    for (std::uint32_t corner = 0; corner < mesh.triangles.size(); ++corner) {
      next_[corner] = first_[mesh.triangles[corner]];
      first_[mesh.triangles[corner]] = corner;
    }
    for (std::uint32_t corner = 0; corner < mesh.triangles.size(); corner += 3) {
      const Vec3 point = At(mesh.triangles[corner]), normal = DirectionOr(Across(corner), Zero);
      for (std::uint32_t i = 0; i < 3; ++i) planes_[mesh.triangles[corner + i]].Add(normal, point);
    }
  }

  void Run() {
    int merged = 1;
    for (allowed_ = most_ / 4; allowed_ < most_ || merged > 0; allowed_ = std::min(allowed_ * 4, most_)) {
      merged = 0;
      for (std::uint32_t vertex = 0; vertex < waits_.size(); ++vertex) {
        if (waits_[vertex] > allowed_ || first_[vertex] == None) continue;
        const std::uint32_t into = BestPlace(vertex);
        if (into == None) continue;
        Merge(vertex, into);
        ++merged;
      }
    }
    Tidy();
  }

 private:
  Vec3 At(std::uint32_t vertex) const { return mesh_.positions[vertex]; }
  Vec3 Across(std::uint32_t corner) const {
    const std::uint32_t* corners = &mesh_.triangles[corner / 3 * 3];
    return Cross(At(corners[1]) - At(corners[0]), At(corners[2]) - At(corners[0]));
  }
  std::uint32_t Corner(std::uint32_t corner, std::uint32_t later) const {
    return mesh_.triangles[corner / 3 * 3 + (corner + later) % 3];
  }

  // What lies round a vertex, and by how many triangles each is joined to it.
  struct Neighbour {
    std::uint32_t vertex;
    int shared;
  };
  void FindNeighbours(std::uint32_t vertex, std::vector<Neighbour>& into) const {
    into.clear();
    for (std::uint32_t corner = first_[vertex]; corner != None; corner = next_[corner])
      for (const std::uint32_t later : {1u, 2u}) {
        const std::uint32_t other = Corner(corner, later);
        const auto known =
            std::find_if(into.begin(), into.end(), [&](const Neighbour& one) { return one.vertex == other; });
        if (known == into.end()) into.push_back({other, 1});
        else ++known->shared;
      }
  }

  // The cheapest of its neighbours that it can go into now. If there is none, it waits until more is allowed.
  std::uint32_t BestPlace(std::uint32_t vertex) {
    FindNeighbours(vertex, round_);
    const bool isOnBorder =
        std::any_of(round_.begin(), round_.end(), [](const Neighbour& one) { return one.shared != 2; });
    float least = allowed_;
    std::uint32_t best = None;
    waits_[vertex] = Infinity;
    for (const Neighbour& neighbour : round_) {
      if (isOnBorder && neighbour.shared != 1) continue;
      const float cost = Cost(vertex, neighbour.vertex, isOnBorder);
      if (cost > allowed_) waits_[vertex] = std::min(waits_[vertex], cost);
      else if (cost <= least && CanMerge(vertex, neighbour)) least = cost, best = neighbour.vertex;
    }
    return best;
  }

  float Cost(std::uint32_t from, std::uint32_t to, bool isOnBorder) const {
    float cost = planes_[from].SquaredDistance(At(to));
    if (cost > most_) return cost;
    if (isOnBorder) cost = std::max(cost, SquaredBend(from, to));
    if (!mesh_.boneWeights.empty()) {
      constexpr float Swing = 0.03f;  // m that a bone moves what follows it
      const Mesh::BoneWeights &a = mesh_.boneWeights[from], &b = mesh_.boneWeights[to];
      float same = 0;
      for (int i = 0; i < 4; ++i)
        for (int k = 0; k < 4; ++k)
          if (a.bones[i] == b.bones[k]) same += std::min(a.weights[i], b.weights[k]);
      cost += Square((1 - same) * Swing);
    }
    if (!mesh_.colors.empty())
      cost += LengthSquared(Vec3(Vec4(mesh_.colors[from]) - Vec4(mesh_.colors[to]))) * Square(0.02f);
    return cost;
  }
  static float Square(float value) { return value * value; }

  // How far a border moves when it runs past one of its vertices.
  float SquaredBend(std::uint32_t from, std::uint32_t to) const {
    for (const Neighbour& other : round_) {
      if (other.shared != 1 || other.vertex == to) continue;
      const Vec3 way = At(to) - At(other.vertex), there = At(from) - At(other.vertex);
      const float share = Clamp01(Dot(there, way) / std::max(LengthSquared(way), 1e-12f));
      return LengthSquared(there - way * share) * 4;
    }
    return Infinity;
  }

  bool CanMerge(std::uint32_t vertex, const Neighbour& into) {
    // Nothing may fold: the two have no more common neighbours than triangles.
    FindNeighbours(into.vertex, other_);
    int common = 0;
    for (const Neighbour& one : round_)
      common +=
          std::any_of(other_.begin(), other_.end(), [&](const Neighbour& two) { return two.vertex == one.vertex; });
    if (common != into.shared) return false;
    for (std::uint32_t corner = first_[vertex]; corner != None; corner = next_[corner]) {
      const std::uint32_t a = Corner(corner, 1), b = Corner(corner, 2);
      if (a == into.vertex || b == into.vertex) continue;
      const Vec3 now = Cross(At(a) - At(vertex), At(b) - At(vertex)),
                 then = Cross(At(a) - At(into.vertex), At(b) - At(into.vertex));
      const float size = Length(then);
      if (size < 1e-9f || Dot(now, then) < 0.5f * Length(now) * size) return false;
      if (Dot(At(into.vertex) - At(vertex), then) > rise_ * size) return false;
      if (!mesh_.normals.empty() &&
          Dot(then, mesh_.normals[a] + mesh_.normals[b] + mesh_.normals[into.vertex]) < 1.5f * size)
        return false;
    }
    return true;
  }

  void Merge(std::uint32_t vertex, std::uint32_t into) {
    FindNeighbours(vertex, changed_);
    std::uint32_t last = None;
    for (std::uint32_t corner = first_[vertex], next; corner != None; corner = next) {
      next = next_[corner];
      const std::uint32_t a = corner / 3 * 3;
      if (Corner(corner, 1) == into || Corner(corner, 2) == into) {
        for (std::uint32_t i = 0; i < 3; ++i)
          if (a + i != corner) Unlink(a + i);
        mesh_.triangles[a] = mesh_.triangles[a + 1] = mesh_.triangles[a + 2] = None;
        continue;
      }
      mesh_.triangles[corner] = into;
      next_[corner] = last;
      last = corner;
    }
    for (std::uint32_t corner = last; corner != None;) {
      const std::uint32_t next = next_[corner];
      next_[corner] = first_[into];
      first_[into] = corner;
      corner = next;
    }
    first_[vertex] = None;
    planes_[into].Add(planes_[vertex]);
    for (const Neighbour& one : changed_)
      waits_[one.vertex] = std::min(waits_[one.vertex], planes_[one.vertex].SquaredDistance(At(into)));
  }

  void Unlink(std::uint32_t corner) {
    std::uint32_t* link = &first_[mesh_.triangles[corner]];
    while (*link != corner) link = &next_[*link];
    *link = next_[corner];
  }

  // Leaves out what is gone.
  void Tidy() {
    std::vector<std::uint32_t> places(mesh_.positions.size(), None);
    std::uint32_t kept = 0;
    for (std::uint32_t vertex = 0; vertex < places.size(); ++vertex)
      if (first_[vertex] != None) places[vertex] = kept++;
    const auto keep = [&](auto& list) {
      if (list.empty()) return;
      for (std::uint32_t vertex = 0; vertex < places.size(); ++vertex)
        if (places[vertex] != None) list[places[vertex]] = list[vertex];
      list.resize(kept);
    };
    keep(mesh_.positions);
    keep(mesh_.normals);
    keep(mesh_.uvs);
    keep(mesh_.colors);
    keep(mesh_.boneWeights);
    std::vector<std::uint32_t> triangles;
    const auto take = [&](int from, int to) {
      for (int corner = from; corner < to; ++corner)
        if (const std::uint32_t vertex = mesh_.triangles[static_cast<std::size_t>(corner)]; vertex != None)
          triangles.push_back(places[vertex]);
    };
    if (mesh_.parts.empty()) take(0, static_cast<int>(mesh_.triangles.size()));
    for (Mesh::Part& part : mesh_.parts) {
      const int first = static_cast<int>(triangles.size());
      take(part.first, part.first + part.count);
      part.first = first;
      part.count = static_cast<int>(triangles.size()) - first;
    }
    mesh_.triangles = std::move(triangles);
  }

  Mesh& mesh_;
  const float most_;                  // m²
  const float rise_;                  // m that the surface may come to lie above a vertex that goes
  float allowed_ = 0;                 // m², at present
  std::vector<std::uint32_t> first_;  // corner at each vertex
  std::vector<std::uint32_t> next_;   // corner at the same vertex
  std::vector<Planes> planes_;
  std::vector<float> waits_;          // m² that must be allowed before a vertex can go
  std::vector<Neighbour> round_, other_, changed_;
};

// Vertices that only colours, normals or slots keep apart become one.
void Weld(Mesh& mesh) {
  const auto key = [&](std::uint32_t vertex) {
    const Vec3 at = mesh.positions[vertex];
    const Mesh::BoneWeights bones = mesh.boneWeights.empty() ? Mesh::BoneWeights{} : mesh.boneWeights[vertex];
    return std::tuple(at.x, at.y, at.z, std::to_array(bones.bones), std::to_array(bones.weights));
  };
  std::vector<std::uint32_t> order(mesh.positions.size()), into(order.size());
  std::iota(order.begin(), order.end(), 0u);
  std::ranges::sort(order, {}, key);
  for (std::size_t i = 0; i < order.size(); ++i)
    into[order[i]] = i > 0 && key(order[i]) == key(order[i - 1]) ? into[order[i - 1]] : order[i];
  for (std::uint32_t& vertex : mesh.triangles) vertex = into[vertex];
}

}  // namespace

void MakeCaster(const Mesh& mesh) {
  constexpr std::size_t Few = 200 * 3;
  // The copy may lie deeper than the skin that it stands for, the more so the larger it is. Where it lies higher, it
  // throws spots onto that skin.
  constexpr float Share = 0.006f, Finest = 0.015f, Coarsest = 0.03f, Rise = 0.002f;  // of the size; m
  if (mesh.triangles.size() < Few || !mesh.blendShapes.empty()) return;
  auto caster = std::make_unique<Mesh>();
  caster->name = mesh.name;
  caster->path = mesh.path;
  caster->positions = mesh.positions;
  caster->boneWeights = mesh.boneWeights;
  caster->triangles = mesh.triangles;
  Weld(*caster);
  const float most = Clamp(Length(mesh.bounds.extents) * Share, Finest, Coarsest);
  Thinner(*caster, most, Rise).Run();
  Mesh::OnDevice& device = mesh.device.Get();
  device.caster = std::move(caster);
  device.casterVersion = mesh.version;
}

const Mesh& CasterOf(const Mesh& mesh) {
  const Mesh::OnDevice& device = mesh.device.Get();
  return device.caster && device.casterVersion == mesh.version ? *device.caster : mesh;
}

void Thin(Mesh& mesh, float metres) {
  if (!mesh.blendShapes.empty() || mesh.triangles.empty()) return;
  Thinner(mesh, metres).Run();
  mesh.RecomputeBounds();
  mesh.Changed();
}

}  // namespace Engine
