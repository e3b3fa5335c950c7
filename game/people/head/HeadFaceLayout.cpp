/*
 * Measures items and faces by the boxes of their meshes, projected onto the up and forward
 * directions, so no vertices are visited. TryMeasure joins the reach of all meshes into one span,
 * from which the offsets of the face are solved.
 */
#include "game/people/head/HeadFaceLayout.h"

#include "engine/picture/Renderer.h"

namespace Doduva::ActiveRagdoll {

namespace {
// Half extents of a placed box, as they lie along a direction.
Vec3 ExtentsAlong(const Bounds& bounds, const Mat4& matrix, Vec3 direction) {
  // A row vector times the matrix gives the dot product with each column, so scale and rotation
  // are both included. The parts may be negative.
  return bounds.extents * (direction * glm::mat3(matrix));
}

float CenterAlong(const Bounds& bounds, const Mat4& matrix, Vec3 origin, Vec3 direction) {
  return Dot(Vec3(matrix * Vec4(bounds.center, 1)) - origin, direction);
}

// The farthest corner adds up all three parts, while an ellipsoid takes their length: parts of
// 0.03, 0.04 and 0 reach 0.07 and 0.05.
float CornerReach(const Bounds& bounds, const Mat4& matrix, Vec3 direction) {
  const Vec3 extents = glm::abs(ExtentsAlong(bounds, matrix, direction));
  return extents.x + extents.y + extents.z;
}
}  // namespace

float HeadFaceLayout::FaceScaleFactor(float itemMaxDimension, float faceSizeRatio, float entryFaceScale) {
  // An item of 0.468 m with both ratios at 1 gives 2. The lower limits keep the scale above zero.
  return std::max(itemMaxDimension, 1e-4f) / ReferenceHeadSize * std::max(faceSizeRatio, 0.01f) *
         std::max(entryFaceScale, 0.01f);
}

std::optional<HeadFaceLayout::Span> HeadFaceLayout::TryMeasure(const SceneObject* root, Vec3 origin, Vec3 up,
                                                               Vec3 forward, bool ellipsoidFront) {
  if (!root) return std::nullopt;
  Span span;
  bool found = false;
  for (const MeshRenderer* renderer : root->AllInChildren<MeshRenderer>(Search::IncludeInactive)) {
    if (!renderer->mesh) continue;
    found = true;
    const Bounds& bounds = renderer->mesh->bounds;
    const Mat4& matrix = renderer->Owner().LocalToWorld();
    const float middle = CenterAlong(bounds, matrix, origin, up), reach = CornerReach(bounds, matrix, up);
    span.upMin = std::min(span.upMin, middle - reach);
    span.upMax = std::max(span.upMax, middle + reach);
    // Rounded items fall short of their box's corners, so a face fitted to those would float
    // before them.
    span.fwdMax = std::max(span.fwdMax, ellipsoidFront ? EllipsoidSupport(bounds, matrix, origin, forward)
                                                       : CenterAlong(bounds, matrix, origin, forward) +
                                                             CornerReach(bounds, matrix, forward));
  }
  return found ? std::optional(span) : std::nullopt;
}

float HeadFaceLayout::EllipsoidSupport(const Bounds& bounds, const Mat4& matrix, Vec3 origin, Vec3 direction) {
  return CenterAlong(bounds, matrix, origin, direction) + Length(ExtentsAlong(bounds, matrix, direction));
}

}  // namespace Doduva::ActiveRagdoll
