// Flat shapes that face the viewer, drawn anew every frame. Its object stands below another one and goes with it.
#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class Material;
class Mesh;
class MeshRenderer;
}  // namespace Engine

namespace Doduva::Bola {

class FacingMesh {
 public:
  FacingMesh(const char* name, SceneObject& parent, std::shared_ptr<Material> material, bool undimmed, int order = 0);

  Vec3 right{1, 0, 0}, up{0, 1, 0}, toCamera{0, 0, -1};  // since Begin
  Vec3 DirectionToEye(Vec3 from) const;

  void Begin();
  std::uint32_t Add(Vec3 position, Color color, Vec2 uv = {0.5f, 0.5f});  // a corner in the world; gives its number
  void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);
  void AddQuad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {  // in the order round it
    AddTriangle(a, b, c);
    AddTriangle(a, c, d);
  }
  void AddDisc(Vec3 center, float radius, Color middle, Color edge);
  void AddRing(Vec3 center, float inner, float outer, Color inside, Color outside);
  void End(float lift = 0);  // m toward the camera; without a triangle nothing shows

 private:
  std::shared_ptr<Mesh> mesh_;
  Ref<MeshRenderer> renderer_;
  Vec3 eye_{};
  bool hasEye_ = false;
};

}  // namespace Doduva::Bola
