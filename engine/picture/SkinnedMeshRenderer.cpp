/*
 * Deforms a mesh by its blend shapes first and its bones second, then draws it, bakes it into a
 * plain mesh or measures its box in the world. Gather, Bake and WorldBounds take the same path:
 * Shaped gives the mesh with the shapes mixed in, and SkinMatrices gives one matrix per bind pose
 * from bones that were looked up by name. They share matrices_ as scratch space, and each refills
 * it before reading. Shaped and ReachOf keep their results and go by the mesh's version, so they
 * notice only changes that raise it.
 */
#include "engine/picture/DrawList.h"
#include "engine/picture/MeshThin.h"
#include "engine/picture/Renderer.h"

namespace Engine {

COMPONENT(SkinnedMeshRenderer);

// For every bone the outermost points of what follows it, as the mesh has them: a box round them fits any pose.
struct Mesh::Reach {
  struct OfBone {
    int bone;
    std::vector<Vec3> points;
  };
  std::vector<OfBone> bones;
  int version = -1;
};

namespace {

// Sorts the vertices by the bones they follow, then keeps for each bone only those farthest out in
// 26 directions. The result stays with the mesh until its version differs.
const Mesh::Reach& ReachOf(const Mesh& mesh) {
  Mesh::Reach& reach = mesh.reach.Get();
  if (reach.version == mesh.version) return reach;
  reach.version = mesh.version;
  reach.bones.clear();
  static const std::vector<Vec3> directions = [] {
    std::vector<Vec3> all;
    // The 27 steps cover every mix of -1, 0 and 1 on three axes. Number 13 is (0, 0, 0), which has
    // no direction and can't be normalized.
    for (int i = 0; i < 27; ++i)
      if (i != 13) all.push_back(glm::normalize(Vec3(i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1)));
    return all;
  }();
  std::vector<std::vector<Vec3>> followers(mesh.bindPoses.size());
  for (std::size_t i = 0; i < mesh.positions.size() && i < mesh.boneWeights.size(); ++i)
    for (int k = 0; k < 4; ++k) {
      const auto bone = static_cast<std::size_t>(mesh.boneWeights[i].bones[k]);
      // When weights sum to 1, a vertex follows two bones at most, as three would need more than
      // 1.05.
      if (mesh.boneWeights[i].weights[k] > 0.35f && bone < followers.size())
        followers[bone].push_back(mesh.positions[i]);
    }
  for (std::size_t bone = 0; bone < followers.size(); ++bone) {
    if (followers[bone].empty()) continue;
    Mesh::Reach::OfBone one{static_cast<int>(bone), {}};
    for (const Vec3& direction : directions) {
      const Vec3 farthest =
          *std::max_element(followers[bone].begin(), followers[bone].end(),
                            [&](const Vec3& a, const Vec3& b) { return Dot(a, direction) < Dot(b, direction); });
      // A point that sticks out is often the farthest in several directions, but is kept once.
      if (std::find(one.points.begin(), one.points.end(), farthest) == one.points.end()) one.points.push_back(farthest);
    }
    reach.bones.push_back(std::move(one));
  }
  return reach;
}

}  // namespace

void SkinnedMeshRenderer::SetMesh(std::shared_ptr<Mesh> value) {
  // The bones found so far stay when both meshes name the same ones in the same order; otherwise
  // Bones looks them up again.
  if (!mesh || !value || mesh->boneNames != value->boneNames) bones.clear();
  mesh = std::move(value);
}

float SkinnedMeshRenderer::BlendWeight(int shape) const {
  return shape >= 0 && shape < static_cast<int>(blendWeights.size()) ? blendWeights[static_cast<std::size_t>(shape)]
                                                                     : 0.0f;
}

void SkinnedMeshRenderer::SetBlendWeight(int shape, float weight) {
  if (shape < 0 || !mesh || shape >= static_cast<int>(mesh->blendShapes.size())) return;
  // The list grows only as far as needed: setting shape 5 first makes six weights, the five before
  // it 0. BlendWeight reads shapes beyond the end as 0.
  if (blendWeights.size() <= static_cast<std::size_t>(shape)) blendWeights.resize(static_cast<std::size_t>(shape) + 1);
  blendWeights[static_cast<std::size_t>(shape)] = weight;
}

const std::vector<Ref<SceneObject>>& SkinnedMeshRenderer::Bones() {
  // An equal count means that the lookup was done. A bone that isn't found still takes its place
  // in the list, so that indices keep matching boneNames.
  if (!mesh || bones.size() == mesh->boneNames.size()) return bones;
  bones.clear();
  const SceneObject& top = root ? *root : Owner();
  for (const std::string& name : mesh->boneNames) bones.push_back(top.Descendant(name));
  return bones;
}

void SkinnedMeshRenderer::SkinMatrices(std::vector<Mat4>& into) {
  into.clear();
  if (!mesh) return;
  const auto& present = Bones();
  for (std::size_t i = 0; i < mesh->bindPoses.size(); ++i) {
    const SceneObject* bone = i < present.size() ? present[i].get() : nullptr;
    // Read from the right: the bind pose takes a vertex from the mesh to the bone's space, and the
    // bone takes it to the world. Without its bone a vertex moves with the renderer itself.
    into.push_back(bone ? bone->LocalToWorld() * mesh->bindPoses[i] : Owner().LocalToWorld());
  }
}

// Needs a mesh. With all weights at 0 it returns the mesh itself and makes no copy.
const Mesh& SkinnedMeshRenderer::Shaped() {
  const std::span<const float> weights(blendWeights.data(), std::min(blendWeights.size(), mesh->blendShapes.size()));
  if (std::all_of(weights.begin(), weights.end(), [](float weight) { return weight == 0.0f; })) return *mesh;
  const bool isFresh = !shaped_ || shapedFrom_ != mesh.get() || shapedVersion_ != mesh->version;
  if (!isFresh && std::equal(weights.begin(), weights.end(), shapedWeights_.begin(), shapedWeights_.end()))
    return *shaped_;
  // A full copy is made only for another mesh or version. When just the weights differ, the copy
  // is reused and only what the shapes move is written again.
  if (isFresh) shaped_ = std::make_unique<Mesh>(*mesh);
  shapedFrom_ = mesh.get();
  shapedVersion_ = mesh->version;
  shapedWeights_.assign(weights.begin(), weights.end());
  // Starts from the unshaped mesh each time, since the moves below are added on and would
  // otherwise pile up from call to call.
  shaped_->positions = mesh->positions;
  shaped_->normals = mesh->normals;
  for (std::size_t shape = 0; shape < weights.size(); ++shape) {
    // Weights are percentages: at 50, a move of 0.02 adds 0.01. Shapes add up independently of
    // each other.
    const float share = weights[shape] * 0.01f;
    if (share == 0.0f) continue;
    const Mesh::BlendShape& blend = mesh->blendShapes[shape];
    for (std::size_t i = 0; i < blend.moves.size(); ++i) shaped_->positions[i] += blend.moves[i] * share;
    for (std::size_t i = 0; i < blend.normals.size() && i < shaped_->normals.size(); ++i)
      shaped_->normals[i] += blend.normals[i] * share;
  }
  for (Vec3& normal : shaped_->normals) normal = DirectionOr(normal, Engine::Up);
  shaped_->RecomputeBounds();
  shaped_->Changed();
  SharePlainer(*mesh, *shaped_);
  return *shaped_;
}

Bounds SkinnedMeshRenderer::WorldBounds() const {
  if (!mesh) return {Owner().Position(), {}};
  auto& self = const_cast<SkinnedMeshRenderer&>(*this);  // bones and shapes are looked up on first use
  const Mesh& shown = self.Shaped();
  if (shown.bindPoses.empty()) return shown.bounds.Moved(Owner().LocalToWorld());
  self.SkinMatrices(self.matrices_);
  Vec3 low(Infinity), high(-Infinity);
  // Each point moves with its one bone, without blending, so the cost goes by the number of bones
  // and not of vertices.
  for (const auto& bone : ReachOf(shown).bones)
    for (const Vec3& point : bone.points) {
      const Vec3 at = Vec3(matrices_[static_cast<std::size_t>(bone.bone)] * Vec4(point, 1.0f));
      low = glm::min(low, at);
      high = glm::max(high, at);
    }
  // Low stays above high when no bone has a point; the box is then an empty one at the owner's
  // position.
  return low.x <= high.x ? Bounds::FromMinMax(low, high) : Bounds{Owner().Position(), {}};
}

void SkinnedMeshRenderer::Bake(Mesh& into, BakeFor purpose) {
  if (!mesh) return into.Clear();
  const Mesh& shown = Shaped();
  into.positions = shown.positions;  // one by one: a face's blend shapes are large
  into.normals = shown.normals;
  into.uvs = shown.uvs;
  into.colors = shown.colors;
  into.triangles = shown.triangles;
  into.parts = shown.parts;
  into.boneWeights.clear();
  into.boneNames.clear();
  into.bindPoses.clear();
  into.blendShapes.clear();
  if (!shown.bindPoses.empty()) {
    SkinMatrices(matrices_);
    // OwnSpace takes off the owner's whole transform. Otherwise only its position and rotation go,
    // so that its scale stays in the vertices.
    const Mat4 space = purpose == BakeFor::OwnSpace ? Owner().WorldToLocal()
                                                    : glm::mat4_cast(Inverse(Owner().Rotation())) *
                                                          glm::translate(Mat4(1.0f), -Owner().Position());
    for (Mat4& matrix : matrices_) matrix = space * matrix;
    // Needs boneWeights for every position, with bone indices below the number of bind poses.
    for (std::size_t i = 0; i < shown.positions.size(); ++i) {
      // The weights must sum to 1: the fourth component is dropped without dividing by it, so a
      // sum of 0.9 would pull the vertex towards the origin.
      Mat4 pose(0.0f);
      for (int k = 0; k < 4; ++k)
        pose += matrices_[static_cast<std::size_t>(shown.boneWeights[i].bones[k])] * shown.boneWeights[i].weights[k];
      into.positions[i] = Vec3(pose * Vec4(shown.positions[i], 1.0f));
      // The inverse transpose keeps normals upright on stretched surfaces: under a scale of (2, 1,
      // 1), (1, 1, 0) turns into (0.5, 1, 0) before it is normalized.
      if (i < into.normals.size())
        into.normals[i] = Normalize(glm::transpose(glm::inverse(glm::mat3(pose))) * shown.normals[i]);
    }
  } else if (purpose == BakeFor::ScaleOne) {
    // Without bones the vertices are in the owner's space already, so only the scale is left to
    // apply.
    for (Vec3& position : into.positions) position *= Owner().Scale();
  }
  into.RecomputeBounds();
  into.Changed();
}

void SkinnedMeshRenderer::Gather(DrawList& picture) {
  if (!mesh) return;
  const Mesh& shown = Shaped();
  if (shown.bindPoses.empty()) return picture.AddMesh(*this, shown, Owner().LocalToWorld());
  SkinMatrices(matrices_);
  // There is a first matrix, as meshes without bind poses have left above.
  picture.AddSkinned(*this, shown, matrices_, Vec3(matrices_[0] * Vec4(shown.bounds.center, 1.0f)));
}

}  // namespace Engine
