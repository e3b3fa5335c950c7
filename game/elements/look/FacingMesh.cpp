/*
 * Builds shapes that face the camera into one mesh that is refilled each frame. Begin empties it
 * and takes the main camera's axes, the Add methods append corners in world space, and End moves
 * those corners into the object's own space and shows the renderer if there is a triangle. Corner
 * numbers hold only until the next Begin, and End belongs once after each Begin because it
 * converts the positions in place.
 */
#include "game/elements/look/FacingMesh.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

namespace {
constexpr int RoundSegments = 20;
}

FacingMesh::FacingMesh(const char* name, SceneObject& parent, std::shared_ptr<Material> material, bool undimmed,
                       int order)
    : mesh_(std::make_shared<Mesh>()) {
  auto& renderer = (new SceneObject(name, &parent))->Add<MeshRenderer>();
  renderer.mesh = mesh_;
  renderer.castShadows = renderer.receiveShadows = false;
  renderer.sortingOrder = order;
  if (undimmed) renderer.renderLayers |= RenderLayer::Undimmed;
  renderer.SetMaterial(std::move(material));
  renderer.SetEnabled(false);
  renderer_ = &renderer;
}

// The shared toCamera steps in when there is no camera, or when the point is within 0.1 mm of the
// eye (1e-8 is the squared length) and has no usable direction.
Vec3 FacingMesh::DirectionToEye(Vec3 from) const {
  return hasEye_ && LengthSquared(eye_ - from) > 1e-8f ? Normalize(eye_ - from) : toCamera;
}

void FacingMesh::Begin() {
  mesh_->Clear();
  const Camera* camera = Camera::Main();
  hasEye_ = camera != nullptr;
  // Without a camera the axes keep their last values, so shapes can still be built.
  if (!camera) return;
  const SceneObject& eye = camera->Owner();
  eye_ = eye.Position();
  right = eye.Right();
  up = eye.Up();
  toCamera = -eye.Forward();
}

std::uint32_t FacingMesh::Add(Vec3 position, Color color, Vec2 uv) {
  mesh_->positions.push_back(position);
  mesh_->colors.push_back(color);
  mesh_->uvs.push_back(uv);
  return static_cast<std::uint32_t>(mesh_->positions.size()) - 1;
}

void FacingMesh::AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
  mesh_->triangles.insert(mesh_->triangles.end(), {a, b, c});
}

void FacingMesh::AddDisc(Vec3 center, float radius, Color middle, Color edge) {
  // With an inner radius of 0 one triangle of each quad has no area, and the other forms a slice
  // of the disc.
  AddRing(center, 0, radius, middle, edge);
}

void FacingMesh::AddRing(Vec3 center, float inner, float outer, Color inside, Color outside) {
  std::uint32_t before = 0;
  // The end is included: 21 spokes, 18 degrees apart, bound 20 quads, and the last spoke lies on
  // the first to close the ring.
  for (int i = 0; i <= RoundSegments; ++i) {
    const float angle = 2 * Pi * static_cast<float>(i) / RoundSegments;
    const Vec3 out = right * std::cos(angle) + up * std::sin(angle);
    const std::uint32_t at = Add(center + out * inner, inside);
    Add(center + out * outer, outside);
    if (i > 0) AddQuad(before, before + 1, at + 1, at);
    before = at;
  }
}

void FacingMesh::End(float lift) {
  if (!renderer_) return;
  renderer_->SetEnabled(!mesh_->triangles.empty());
  for (Vec3& position : mesh_->positions) position = renderer_->Owner().PointToLocal(position + toCamera * lift);
  mesh_->normals.assign(mesh_->positions.size(), toCamera);
  mesh_->RecomputeBounds();
  mesh_->Changed();
}

}  // namespace Doduva::Bola
