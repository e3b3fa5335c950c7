#include "game/dev/RagdollDebugDrawer.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::ActiveRagdoll::Debugging {

COMPONENT(RagdollDebugDrawer);

namespace {
constexpr Color Green{0, 1, 0}, Magenta{1, 0, 1}, Red{1, 0, 0}, Yellow{1, 0.83f, 0.0012f}, Cyan{0, 1, 1},
    ClearCyan{0, 1, 1, 0.35f};
}

void RagdollDebugDrawer::OnLateFrame() {
  if (!controller || controller->Parts().empty()) return;
  if (!picture_) {
    picture_ = new SceneObject("RagdollDebug");
    auto material = std::make_shared<Material>("Unlit");
    material->blend = Blend::Transparent;
    material->depthTest = DepthTest::Always;  // through skin and clothes
    auto& renderer = picture_->Add<MeshRenderer>();
    renderer.mesh = mesh_ = std::make_shared<Mesh>();
    renderer.castShadows = false;
    renderer.SetMaterial(std::move(material));
  }
  mesh_->Clear();
  DrawParts();
  DrawEffectors();
}

void RagdollDebugDrawer::OnDisable() { Destroy(picture_.get()); }

void RagdollDebugDrawer::DrawParts() {
  for (const RagdollPart& part : controller->Parts()) {
    if (!part.parent) continue;
    Line(part.animBone->Position(), part.animParentBone->Position(), Green);
    Line(part.physBone->Position(), part.parent->physBone->Position(), Magenta);
    if (part.lastErrorDeg > errorHighlightDeg) Ball(part.physBone->Position(), 0.03f, Red);
  }
}

void RagdollDebugDrawer::DrawEffectors() {
  for (const RagdollEffector& effector : controller->Effectors()) {
    if (effector.weight < 0.01f || !effector.controlPoint) continue;
    const Vec3 point = effector.controlPoint->Position(), target = effector.lastResolvedTarget;
    Ball(point, 0.035f, Yellow);
    Ball(target, 0.05f, ClearCyan);
    Line(point, target, Cyan);
  }
}

void RagdollDebugDrawer::Line(Vec3 from, Vec3 to, Color color) {
  constexpr float Thickness = 0.006f;  // m
  if (SamePoint(from, to)) return;
  const Quat turn = LookRotation(to - from);
  Mat4 pose(glm::mat3(turn * Right * Thickness, turn * Up * Thickness, to - from));
  pose[3] = Vec4((from + to) * 0.5f, 1);
  Add(*Mesh::Cube(), pose, color);
}

void RagdollDebugDrawer::Ball(Vec3 centre, float radius, Color color) {
  Mat4 pose(radius * 2);
  pose[3] = Vec4(centre, 1);
  Add(*Mesh::Sphere(), pose, color);
}

void RagdollDebugDrawer::Add(const Mesh& shape, const Mat4& pose, Color color) {
  const std::size_t before = mesh_->positions.size();
  mesh_->Append(shape, pose);
  mesh_->colors.resize(mesh_->positions.size());
  std::fill(mesh_->colors.begin() + static_cast<std::ptrdiff_t>(before), mesh_->colors.end(), color);
}

}  // namespace Doduva::ActiveRagdoll::Debugging
