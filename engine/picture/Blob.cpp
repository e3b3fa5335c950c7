/*
 * Builds one smooth mesh around a set of tapered limbs that melt into each other where they come
 * close. Skin turns the parts into a distance function within a box, lets Surface find the mesh
 * where that function crosses the surface, and then has Dress give each vertex its colour and bone
 * weights from the parts near it.
 */
#include <algorithm>

#include "engine/picture/Shapes.h"
#include "engine/picture/Solid.h"

namespace Engine::Shapes {

namespace {

float DistanceTo(const BlobPart& part, Vec3 point) {
  const Vec3 p = Vec3(part.toLocal * Vec4(point, 1.0f)) - part.from, limb = part.to - part.from;
  const float length = Dot(limb, limb);
  // A limb without length becomes a ball around its start; dividing by its length would give no
  // number.
  const float share = length > 0.0f ? Clamp01(Dot(p, limb) / length) : 0.0f;
  return (Length(p - limb * share) - LerpUnclamped(part.fromRadius, part.toRadius, share)) * part.leastScale;
}

Bounds BoundsOf(const BlobPart& part) {
  const float radius = std::max(part.fromRadius, part.toRadius);
  Bounds box{part.from, Vec3(radius)};
  box.Include(Bounds{part.to, Vec3(radius)});
  return box.Moved(glm::inverse(part.toLocal));
}

// Sinks below the lesser distance where both are within melt of each other: with melt 0.2, two
// distances of 0.1 give 0.1 - 0.04 / 0.8 = 0.05. From a difference of melt on it is the plain
// minimum. melt must be above 0.
float Melted(float a, float b, float melt) {
  if (a == Infinity) return b;
  const float near = std::max(melt - std::abs(a - b), 0.0f);
  return std::min(a, b) - near * near / (4.0f * melt);
}

// The colour of what is nearest, and the bones of what is near.
void Dress(Mesh& mesh, const Blob& blob, Vec3 point) {
  struct Share {
    int bone;
    float weight;
  };
  static thread_local std::vector<float> distances;  // meshes are made on several threads
  static thread_local std::vector<Share> bones;
  distances.clear();
  bones.clear();
  for (const BlobPart& part : blob.parts) distances.push_back(DistanceTo(part, point));
  const float least = *std::min_element(distances.begin(), distances.end());
  Color color{0, 0, 0, 0};
  float sum = 0;
  for (std::size_t i = 0; i < distances.size(); ++i) {
    // The nearest part weighs 1, so sum can't be 0 below. With melt 0.2 a part 0.07 farther off
    // weighs 1/e, about 0.37.
    const float weight = std::exp((least - distances[i]) / (blob.melt * 0.35f));
    if (weight < 0.01f) continue;
    color = color + blob.parts[i].color * weight;
    sum += weight;
    if (blob.parts[i].bone < 0) continue;
    // Several parts on one bone count once, by the strongest, so that a bone doesn't pull harder
    // for being made of more pieces.
    const auto same =
        std::find_if(bones.begin(), bones.end(), [&](const Share& share) { return share.bone == blob.parts[i].bone; });
    if (same == bones.end())
      bones.push_back({blob.parts[i].bone, weight});
    else
      same->weight = std::max(same->weight, weight);
  }
  mesh.colors.push_back(color * (1.0f / sum));
  if (bones.empty()) return;
  std::sort(bones.begin(), bones.end(), [](const Share& a, const Share& b) { return a.weight > b.weight; });
  // Drops the weakest beyond four, or fills up with bone 0 at weight 0.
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

Mesh Skin(const Blob& blob) {
  if (blob.parts.empty()) return {};
  std::vector<Bounds> reach;  // where each part matters
  Solid solid;
  solid.cell = blob.cell;
  for (const BlobPart& part : blob.parts) {
    Bounds box = BoundsOf(part);
    box.extents += Vec3(blob.cell);
    if (reach.empty()) solid.box = box;
    solid.box.Include(box);
    // At the surface a part farther off than melt changes nothing, so beyond this box it can be
    // skipped.
    box.extents += Vec3(blob.melt + blob.cell);
    reach.push_back(box);
  }
  solid.distance = [&](Vec3 point) {
    float distance = Infinity, farther = Infinity;
    for (std::size_t i = 0; i < blob.parts.size(); ++i) {
      if (reach[i].Contains(point))
        distance = Melted(distance, DistanceTo(blob.parts[i], point), blob.melt);
      else if (distance == Infinity)
        farther = std::min(farther, Distance(reach[i].ClosestPoint(point), point));
    }
    // Out of everyone's reach an estimate will do, as long as it stays above 0 and lets no surface
    // appear.
    return distance == Infinity ? farther + blob.melt + blob.cell : distance;
  };
  Mesh mesh = Surface(solid);
  for (const Vec3& position : mesh.positions) {
    mesh.uvs.push_back({position.x, position.y});
    Dress(mesh, blob, position);
  }
  return mesh;
}

}  // namespace Engine::Shapes
