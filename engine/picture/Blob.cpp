#include <algorithm>

#include "engine/picture/Shapes.h"

namespace Engine::Shapes {

namespace {

float DistanceTo(const BlobPart& part, Vec3 point) {
  const Vec3 p = Vec3(part.toLocal * Vec4(point, 1.0f)) - part.from, limb = part.to - part.from;
  const float length = Dot(limb, limb);
  const float share = length > 0.0f ? Clamp01(Dot(p, limb) / length) : 0.0f;
  return (Length(p - limb * share) - LerpUnclamped(part.fromRadius, part.toRadius, share)) * part.leastScale;
}

float Melted(float a, float b, float melt) {
  const float near = std::max(melt - std::abs(a - b), 0.0f);
  return std::min(a, b) - near * near / (4.0f * melt);
}

Bounds BoundsOf(const BlobPart& part) {
  const float radius = std::max(part.fromRadius, part.toRadius);
  Bounds box{part.from, Vec3(radius)};
  box.Include(Bounds{part.to, Vec3(radius)});
  return box.Moved(glm::inverse(part.toLocal));
}

// Distances to the melted skin at the corners of a grid; far outside it only says so.
struct Field {
  const Blob& blob;
  Vec3 low{};
  glm::ivec3 size{};
  std::vector<float> values;
  std::vector<Bounds> reach;  // where each part matters

  explicit Field(const Blob& from) : blob(from) {
    Bounds all;
    for (const BlobPart& part : blob.parts) {
      Bounds box = BoundsOf(part);
      box.extents += Vec3(blob.melt + 2.0f * blob.cell);
      if (reach.empty()) all = box;
      all.Include(box);
      reach.push_back(box);
    }
    low = all.Min();
    size = glm::ivec3(glm::ceil(all.Size() / blob.cell)) + 1;
    values.assign(static_cast<std::size_t>(size.x) * size.y * size.z, Infinity);
    for (std::size_t i = 0; i < blob.parts.size(); ++i) Put(blob.parts[i], reach[i]);
  }

  std::size_t Index(glm::ivec3 at) const { return (static_cast<std::size_t>(at.z) * size.y + at.y) * size.x + at.x; }
  Vec3 Place(glm::ivec3 at) const { return low + Vec3(at) * blob.cell; }

  void Put(const BlobPart& part, const Bounds& box) {
    const glm::ivec3 from = glm::max(glm::ivec3((box.Min() - low) / blob.cell), glm::ivec3(0));
    const glm::ivec3 to = glm::min(glm::ivec3((box.Max() - low) / blob.cell) + 1, size - 1);
    for (int z = from.z; z <= to.z; ++z)
      for (int y = from.y; y <= to.y; ++y)
        for (int x = from.x; x <= to.x; ++x) {
          float& value = values[Index({x, y, z})];
          const float distance = DistanceTo(part, Place({x, y, z}));
          value = value == Infinity ? distance : Melted(value, distance, blob.melt);
        }
  }

  float At(Vec3 point) const {
    float value = Infinity;
    for (std::size_t i = 0; i < blob.parts.size(); ++i)
      if (reach[i].Contains(point)) {
        const float distance = DistanceTo(blob.parts[i], point);
        value = value == Infinity ? distance : Melted(value, distance, blob.melt);
      }
    return value == Infinity ? blob.cell * 4.0f : value;
  }

  Vec3 Slope(Vec3 point) const {
    const float step = blob.cell * 0.25f;
    constexpr Vec3 corners[] = {{1, -1, -1}, {-1, -1, 1}, {-1, 1, -1}, {1, 1, 1}};
    Vec3 slope{};
    for (const Vec3& corner : corners) slope += corner * At(point + corner * step);
    return Normalize(slope);
  }
};

// The colour of what is nearest, and the bones of what is near.
void Dress(Mesh& mesh, const Blob& blob, Vec3 point) {
  struct Near { int bone; float weight; };
  std::array<Near, 4> best{};
  std::vector<float> distances;
  float least = Infinity;
  for (const BlobPart& part : blob.parts) {
    distances.push_back(DistanceTo(part, point));
    least = std::min(least, distances.back());
  }
  Color color{0, 0, 0, 0};
  float colorSum = 0;
  std::map<int, float> bones;
  for (std::size_t i = 0; i < distances.size(); ++i) {
    const float weight = std::exp((least - distances[i]) / (blob.melt * 0.35f));
    color = color + blob.parts[i].color * weight;
    colorSum += weight;
    float& bone = bones[blob.parts[i].bone];
    bone = std::max(bone, weight);
  }
  mesh.colors.push_back(color * (1.0f / colorSum));
  if (bones.begin()->first < 0 && bones.size() == 1) return;
  for (const auto& [bone, weight] : bones)
    if (bone >= 0 && weight > best[3].weight) {
      best[3] = {bone, weight};
      std::sort(best.begin(), best.end(), [](const Near& a, const Near& b) { return a.weight > b.weight; });
    }
  const float sum = best[0].weight + best[1].weight + best[2].weight + best[3].weight;
  Mesh::BoneWeights weights;
  for (int i = 0; i < 4; ++i) {
    weights.bones[i] = best[i].bone;
    weights.weights[i] = sum > 0 ? best[i].weight / sum : (i == 0 ? 1.0f : 0.0f);
  }
  mesh.boneWeights.push_back(weights);
}

}  // namespace

// One vertex in every cell that the skin passes through, one quad round every edge that it cuts.
Mesh Skin(const Blob& blob) {
  Mesh mesh;
  if (blob.parts.empty()) return mesh;
  const Field field(blob);
  const glm::ivec3 size = field.size;
  std::vector<int> vertices(field.values.size(), -1);
  constexpr glm::ivec3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  for (int z = 0; z + 1 < size.z; ++z)
    for (int y = 0; y + 1 < size.y; ++y)
      for (int x = 0; x + 1 < size.x; ++x) {
        const glm::ivec3 cell{x, y, z};
        float values[8];
        int inside = 0;
        for (int corner = 0; corner < 8; ++corner) {
          values[corner] = field.values[field.Index(cell + glm::ivec3(corner & 1, corner >> 1 & 1, corner >> 2))];
          inside += values[corner] < 0.0f;
        }
        if (inside == 0 || inside == 8) continue;
        Vec3 sum{};
        int crossings = 0;
        for (int corner = 0; corner < 8; ++corner)
          for (int axis = 0; axis < 3; ++axis) {
            const int other = corner | 1 << axis;
            if (other == corner || (values[corner] < 0) == (values[other] < 0)) continue;
            Vec3 at{corner & 1, corner >> 1 & 1, corner >> 2};
            at[axis] = std::isfinite(values[other]) && std::isfinite(values[corner]) ? values[corner] / (values[corner] - values[other]) : 0.5f;
            sum += at;
            ++crossings;
          }
        Vec3 point = field.Place(cell) + sum / static_cast<float>(crossings) * blob.cell;
        const Vec3 slope = field.Slope(point);
        point -= slope * Clamp(field.At(point), -blob.cell, blob.cell);
        vertices[field.Index(cell)] = static_cast<int>(mesh.positions.size());
        mesh.positions.push_back(point);
        mesh.normals.push_back(slope);
        mesh.uvs.push_back({point.x, point.y});
        Dress(mesh, blob, point);
      }
  for (int z = 1; z + 1 < size.z; ++z)
    for (int y = 1; y + 1 < size.y; ++y)
      for (int x = 1; x + 1 < size.x; ++x) {
        const glm::ivec3 at{x, y, z};
        for (int axis = 0; axis < 3; ++axis) {
          const bool here = field.values[field.Index(at)] < 0, there = field.values[field.Index(at + axes[axis])] < 0;
          if (here == there) continue;
          const glm::ivec3 u = axes[(axis + 1) % 3], v = axes[(axis + 2) % 3];
          int quad[4] = {vertices[field.Index(at - u - v)], vertices[field.Index(at - v)], vertices[field.Index(at)],
                         vertices[field.Index(at - u)]};
          if (there) std::swap(quad[1], quad[3]);
          for (const int corner : {0, 1, 2, 0, 2, 3}) mesh.triangles.push_back(static_cast<std::uint32_t>(quad[corner]));
        }
      }
  return mesh;
}

}  // namespace Engine::Shapes
