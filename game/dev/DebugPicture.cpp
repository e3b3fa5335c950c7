/*
 * Gathers all shapes of a frame in a single coloured mesh that is drawn without regard to depth.
 * Begin makes the object or empties the mesh, so it must come before any shape. Box is built from
 * Line, and Line and Ball place a stock mesh by a matrix and pass it to Add.
 */
#include "game/dev/DebugPicture.h"

#include "engine/core/SceneObject.h"
#include "engine/picture/Renderer.h"

namespace Doduva {

// The name counts only when the object is made; later calls just clear the mesh that the renderer
// shares.
void DebugPicture::Begin(const std::string& name) {
  if (!object_) {
    object_ = new SceneObject(name);
    auto material = std::make_shared<Material>("Unlit");
    material->blend = Blend::Transparent;
    material->depthTest = DepthTest::Always;
    auto& renderer = object_->Add<MeshRenderer>();
    renderer.mesh = mesh_ = std::make_shared<Mesh>();
    renderer.castShadows = false;
    renderer.SetMaterial(std::move(material));
  }
  mesh_->Clear();
}

void DebugPicture::Remove() { Destroy(object_.get()); }

void DebugPicture::Line(Vec3 from, Vec3 to, Color color, float thickness) {
  // A line without length has no direction to turn to.
  if (SamePoint(from, to)) return;
  const Quat turn = LookRotation(to - from);
  // The columns stretch the cube: thickness sideways and upwards, the whole way along its third
  // axis. From (0,0,0) to (0,0,2) that column is (0,0,2) and the middle (0,0,1).
  Mat4 pose(glm::mat3(turn * Right * thickness, turn * Up * thickness, to - from));
  pose[3] = Vec4((from + to) * 0.5f, 1);
  Add(*Mesh::Cube(), pose, color);
}

void DebugPicture::Ball(Vec3 center, float radius, Color color) {
  Mat4 pose(radius * 2);
  // The constructor put the scale on all four diagonal places; this column sets the last one back
  // to 1.
  pose[3] = Vec4(center, 1);
  Add(*Mesh::Sphere(), pose, color);
}

void DebugPicture::Box(const Bounds& box, Color color) {
  const Vec3 low = box.Min(), size = box.Size();
  // Four parallel edges for each axis make the twelve of the box. For axis 0 along is x, across y
  // and up z. Where the box is flat, Line drops the edges without length.
  for (int axis = 0; axis < 3; ++axis) {
    Vec3 along{}, across{}, up{};
    along[axis] = size[axis];
    across[(axis + 1) % 3] = size[(axis + 1) % 3];
    up[(axis + 2) % 3] = size[(axis + 2) % 3];
    for (const Vec3 corner : {low, low + across, low + up, low + across + up}) Line(corner, corner + along, color);
  }
}

void DebugPicture::Add(const Mesh& shape, const Mat4& pose, Color color) {
  const std::size_t before = mesh_->positions.size();
  mesh_->Append(shape, pose);
  // One colour for each vertex; only those from before onwards are filled, so earlier shapes keep
  // theirs.
  mesh_->colors.resize(mesh_->positions.size());
  std::fill(mesh_->colors.begin() + static_cast<std::ptrdiff_t>(before), mesh_->colors.end(), color);
}

}  // namespace Doduva
