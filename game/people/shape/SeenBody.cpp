/*
 * Turns the visible meshes of a person into points, sorted by ragdoll part, and tells where a
 * point of the world lies against them. The constructor does the slow work once: it poses each
 * mesh as it stands now and stores its points in the space of the bone that carries them. After
 * that only the bones move: Follow takes over their poses, and Nearest searches with those. So
 * Follow has to run before the first Nearest and again whenever the person has moved.
 */
#include "game/people/shape/SeenBody.h"

#include "engine/core/SceneObject.h"
#include "engine/picture/Renderer.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/figure/SuitVisualRetarget.h"

namespace Doduva::Bola {

using ActiveRagdoll::SuitVisualRetarget;

namespace {

struct Sampled {
  SceneObject* bone;
  std::vector<Vec3> points;  // in its space
};

// Position and rotation only, so a scaled bone leaves the stored points in world lengths.
void AddPoint(Sampled& part, Vec3 world) {
  part.points.push_back(Pose{part.bone->Position(), part.bone->Rotation()}.ToLocal(world));
}

// The nearest part at or above a bone.
Sampled* PartOf(std::vector<Sampled>& parts, const SceneObject* bone) {
  for (; bone; bone = bone->Parent())
    for (Sampled& part : parts)
      if (part.bone == bone) return &part;
  return nullptr;
}

void AddSkin(std::vector<Sampled>& parts, SkinnedMeshRenderer& skin) {
  const Mesh& mesh = *skin.mesh;
  std::vector<Mat4> matrices;
  skin.SkinMatrices(matrices);
  std::vector<Sampled*> partOf;
  // Looked up once for each bone, so that the vertices needn't climb the parents. The pointers
  // hold because parts doesn't grow in here.
  for (const auto& bone : skin.Bones()) partOf.push_back(PartOf(parts, bone.get()));
  // The loops below index by vertex and by bone without further checks.
  if (mesh.boneWeights.size() != mesh.positions.size() || partOf.size() < mesh.boneNames.size()) return;

  // Weights of 0.5 and 0.5 give the point to both parts, 0.8 and 0.2 only to the first.
  constexpr float Holds = 0.35f;  // where two parts meet both have the point
  std::vector<Vec3> points(mesh.positions.size());
  for (std::size_t i = 0; i < points.size(); ++i) {
    const Mesh::BoneWeights& hold = mesh.boneWeights[i];
    Mat4 matrix(0.0f);
    for (int k = 0; k < 4; ++k) matrix += matrices[static_cast<std::size_t>(hold.bones[k])] * hold.weights[k];
    points[i] = Vec3(matrix * Vec4(mesh.positions[i], 1));
  }
  const auto add = [&](std::size_t vertex, Vec3 point) {
    const Mesh::BoneWeights& hold = mesh.boneWeights[vertex];
    for (int k = 0; k < 4; ++k)
      if (Sampled* part = partOf[static_cast<std::size_t>(hold.bones[k])]; part && hold.weights[k] >= Holds)
        AddPoint(*part, point);
  };
  for (std::size_t i = 0; i < points.size(); ++i) add(i, points[i]);
  for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {  // and amid large triangles
    const Vec3 a = points[mesh.triangles[i]], b = points[mesh.triangles[i + 1]], c = points[mesh.triangles[i + 2]];
    constexpr float Large = 0.04f;  // m
    // The middle goes to whichever parts hold the first corner.
    if (Distance(a, b) > Large || Distance(b, c) > Large) add(mesh.triangles[i], (a + b + c) / 3.0f);
  }
}

}  // namespace

SeenBody::SeenBody(const RagdollBindable& person) {
  if (!person.HasParts()) return;
  auto* suit = SuitVisualRetarget::FindBodyRetarget(&person);
  std::vector<Sampled> parts;
  for (const ActiveRagdoll::RagdollPart& part : person.controller->Parts()) {
    SceneObject* worn = suit ? suit->FindSuitBoneFor(part.physBone.get()) : nullptr;
    // A bone of the suit goes before the physical one, since the suit is what is seen.
    if (SceneObject* bone = worn ? worn : part.physBone.get()) parts.push_back({bone, {}});
  }
  const auto* face = person.Owner().InChildren<Face>();
  for (MeshRenderer* shown : person.Owner().AllInChildren<MeshRenderer>()) {
    if (!shown->mesh || !shown->IsVisible()) continue;
    const bool isFace = face && shown->Owner().IsBelow(face->Owner());
    if (auto* skin = dynamic_cast<SkinnedMeshRenderer*>(shown)) {
      if (!isFace) AddSkin(parts, *skin);
      continue;
    }
    constexpr float Thin = 0.02f;  // m: glasses, lashes, brows
    // Extents are half sizes, so anything under 4 cm along its thinnest axis is left out.
    const Vec3 half = shown->WorldBounds().extents;
    Sampled* part = PartOf(parts, &shown->Owner());
    if (!part || std::min({half.x, half.y, half.z}) < Thin || (isFace && !shown->Owner().Name().ends_with("_Ball")))
      continue;
    for (const Vec3 point : shown->mesh->positions) AddPoint(*part, shown->Owner().PointToWorld(point));
  }
  for (const Sampled& part : parts)
    if (ClothesMap clothes(part.points); !clothes.IsEmpty()) parts_.push_back({part.bone, std::move(clothes), {}});
}

void SeenBody::Follow() {
  for (Part& part : parts_)
    if (part.bone) {
      // A part whose bone is gone keeps its last pose, and Nearest passes over it.
      part.pose = {part.bone->Position(), part.bone->Rotation()};
      part.center = part.pose.ToWorld(part.clothes.Center());
    }
}

ClothesMap::Place SeenBody::Nearest(Vec3 point, ClothesMap::Place nearest) {
  nearest_.Find(parts_.size(), [&](std::size_t i) {
    const Part& part = parts_[i];
    // With the center 1 m away and a radius of 0.3 m, 0.7 m remain: no use once 0.5 m is known.
    if (!part.bone || Distance(point, part.center) - part.clothes.Radius() >= nearest.above) return false;
    const ClothesMap::Place place = part.clothes.Find(part.pose.ToLocal(point));
    if (place.above >= nearest.above) return false;
    nearest = {place.above, part.pose.rotation * place.out};
    return true;
  });
  return nearest;
}

}  // namespace Doduva::Bola
