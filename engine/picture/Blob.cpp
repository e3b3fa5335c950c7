#include <algorithm>

#include "engine/picture/Shapes.h"

namespace Engine::Shapes {

namespace {

// How far a skin is, and the way away from it.
struct Near {
  float distance = Infinity;
  Vec3 slope{};
};

Near DistanceTo(const BlobPart& part, Vec3 point) {
  const Vec3 p = Vec3(part.toLocal * Vec4(point, 1.0f)) - part.from, limb = part.to - part.from;
  const float length = Dot(limb, limb);
  const float share = length > 0.0f ? Clamp01(Dot(p, limb) / length) : 0.0f;
  const Vec3 out = p - limb * share;
  const float distance = Length(out);
  const Vec3 slope = glm::transpose(glm::mat3(part.toLocal)) * (out * (part.leastScale / std::max(distance, 1e-6f)));
  return {(distance - LerpUnclamped(part.fromRadius, part.toRadius, share)) * part.leastScale, slope};
}

Near Melted(const Near& a, const Near& b, float melt) {
  if (a.distance == Infinity) return b;
  const float near = std::max(melt - std::abs(a.distance - b.distance), 0.0f), share = near / (2.0f * melt);
  const Near &first = a.distance < b.distance ? a : b, &second = a.distance < b.distance ? b : a;
  return {first.distance - near * near / (4.0f * melt), glm::mix(first.slope, second.slope, share)};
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
          value = Melted({value, {}}, DistanceTo(part, Place({x, y, z})), blob.melt).distance;
        }
  }

  Near At(Vec3 point) const {
    Near all;
    for (std::size_t i = 0; i < blob.parts.size(); ++i)
      if (reach[i].Contains(point)) all = Melted(all, DistanceTo(blob.parts[i], point), blob.melt);
    all.slope = Normalize(all.slope);
    return all;
  }
};

// The colour of what is nearest, and the bones of what is near.
void Dress(Mesh& mesh, const Blob& blob, Vec3 point) {
  struct Share { int bone; float weight; };
  static thread_local std::vector<float> distances;
  static thread_local std::vector<Share> bones;
  distances.clear();
  bones.clear();
  for (const BlobPart& part : blob.parts) distances.push_back(DistanceTo(part, point).distance);
  const float least = *std::min_element(distances.begin(), distances.end());
  Color color{0, 0, 0, 0};
  float sum = 0;
  for (std::size_t i = 0; i < distances.size(); ++i) {
    const float weight = std::exp((least - distances[i]) / (blob.melt * 0.35f));
    if (weight < 0.01f) continue;
    color = color + blob.parts[i].color * weight;
    sum += weight;
    if (blob.parts[i].bone < 0) continue;
    const auto same = std::find_if(bones.begin(), bones.end(), [&](const Share& share) { return share.bone == blob.parts[i].bone; });
    if (same == bones.end()) bones.push_back({blob.parts[i].bone, weight});
    else same->weight = std::max(same->weight, weight);
  }
  mesh.colors.push_back(color * (1.0f / sum));
  if (bones.empty()) return;
  std::sort(bones.begin(), bones.end(), [](const Share& a, const Share& b) { return a.weight > b.weight; });
  bones.resize(4);
  const float whole = bones[0].weight + bones[1].weight + bones[2].weight + bones[3].weight;
  Mesh::BoneWeights weights;
  for (std::size_t i = 0; i < 4; ++i) {
    weights.bones[i] = bones[i].bone;
    weights.weights[i] = bones[i].weight / whole;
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
        const Near near = field.At(point);
        point -= near.slope * Clamp(near.distance, -blob.cell, blob.cell);
        vertices[field.Index(cell)] = static_cast<int>(mesh.positions.size());
        mesh.positions.push_back(point);
        mesh.normals.push_back(near.slope);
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
