// What is seen of scene objects.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/picture/Material.h"
#include "engine/picture/Mesh.h"

namespace Engine {

class DrawList;

// Bits of a renderer's layer mask.
namespace RenderLayer {
inline constexpr unsigned Default = 1;
inline constexpr unsigned Undimmed = 2;  // shines through the dim
inline constexpr unsigned Outlined = 4;
}  // namespace RenderLayer

// The base of them all. Its kind is its class: Get<MeshRenderer>() and so on.
class Renderer : public Component {
 public:
  std::vector<std::shared_ptr<Material>>
      materials;  // shared, one a slot; replacing one never changes the asset; none: a plain one
  bool castShadows = true;
  bool receiveShadows = true;
  bool forceOff = false;  // posed but not drawn
  unsigned renderLayers = RenderLayer::Default;
  int sortingOrder = 0;
  std::shared_ptr<Material> disguise;  // drawn in place of materials and overrides, which stay and may change meanwhile
  unsigned disguisedSlots = ~0u;       // a bit for each slot
  FIELDS(materials, castShadows, receiveShadows, forceOff, renderLayers, sortingOrder)

  const std::vector<std::shared_ptr<Material>>& Materials() const { return materials; }
  void SetMaterials(std::vector<std::shared_ptr<Material>> list) { materials = std::move(list); }
  std::shared_ptr<Material> FirstMaterial() const { return materials.empty() ? nullptr : materials.front(); }
  void SetMaterial(std::shared_ptr<Material> material);  // of the first slot
  std::shared_ptr<Material> OwnMaterial();               // its own copy of the first one, made on first request

  // Overrides by name, over the materials: for all slots, or for one.
  PropertyBlock Block(int slot = -1) const;
  void SetBlock(PropertyBlock block, int slot = -1);  // an empty one removes the overrides
  const PropertyBlock* BlockOrNull(int slot) const;

  virtual Bounds WorldBounds() const { return {}; }  // of what it shows now, on screen or off
  bool IsVisible() const { return IsActiveAndEnabled() && !forceOff; }

  virtual void Gather(DrawList& /*picture*/) {
  }  // puts what it shows into the next picture; only asked while it is in sight

 private:
  std::vector<std::pair<int, PropertyBlock>> blocks_;
  std::shared_ptr<Material> own_;
};

class MeshRenderer : public Renderer {
 public:
  std::shared_ptr<Mesh> mesh;
  FIELDS_AFTER(Renderer, mesh)
  Bounds WorldBounds() const override;
  void Gather(DrawList& picture) override;
};

// Follows the scene objects that are its bones, whoever moved them last.
class SkinnedMeshRenderer final : public MeshRenderer {
 public:
  Ref<SceneObject> root;                // its bones are found by name below it; its own object unless set
  std::vector<Ref<SceneObject>> bones;  // one for each of the mesh's bone names; found by themselves when empty
  std::vector<float> blendWeights;      // of the mesh's shapes; may pass 100
  FIELDS_AFTER(MeshRenderer, root, bones, blendWeights)

  void SetMesh(std::shared_ptr<Mesh> mesh);
  float BlendWeight(int shape) const;
  void SetBlendWeight(int shape, float weight);
  const std::vector<Ref<SceneObject>>& Bones();  // looked up on first use
  Bounds WorldBounds() const override;
  void SkinMatrices(std::vector<Mat4>& into);  // from mesh space to the world, one a bone
  // Its present pose as a mesh: in the renderer's own space, or at world size for an object of scale 1.
  enum class BakeFor { OwnSpace, ScaleOne };
  void Bake(Mesh& into, BakeFor purpose = BakeFor::OwnSpace);
  void Gather(DrawList& picture) override;

 private:
  const Mesh& Shaped();  // the mesh with its blend shapes
  std::unique_ptr<Mesh> shaped_;
  std::vector<float> shapedWeights_;
  const Mesh* shapedFrom_ = nullptr;
  int shapedVersion_ = 0;
  std::vector<Mat4> matrices_;
};

enum class LineTexture : int { Stretch, Tile };

class LineRenderer final : public Renderer {
 public:
  std::vector<Vec3> points;  // none: invisible
  bool worldSpace = true;
  bool closed = false;
  float width = 1;   // m, times the curve
  Curve widthCurve;  // over the line's length, 1 when not set
  Color startColor, endColor;
  Gradient gradient;  // instead of the two colours, when it has keys
  LineTexture texture = LineTexture::Stretch;
  int cornerVertices = 0, capVertices = 0;
  FIELDS_AFTER(Renderer, points, worldSpace, closed, width, widthCurve, startColor, endColor, gradient, texture,
               cornerVertices, capVertices)

  void SetPoints(const Vec3* first, int count) { points.assign(first, first + count); }
  void SetWidths(float start, float end);
  void SetColors(Color start, Color end) {
    startColor = start;
    endColor = end;
  }
  Bounds WorldBounds() const override;
  void Gather(DrawList& picture) override;
};

class TrailRenderer final : public Renderer {
 public:
  float seconds = 0.5f;  // of game time that a point stays
  float startWidth = 0.1f, endWidth = 0;
  float leastDistance = 0.05f;  // m between points
  Gradient gradient;
  bool emitting = true;
  LineTexture texture = LineTexture::Stretch;
  FIELDS_AFTER(Renderer, seconds, startWidth, endWidth, leastDistance, gradient, emitting, texture)

  void Clear() { trail.clear(); }
  Bounds WorldBounds() const override;
  void Gather(DrawList& picture) override;
  void OnEnable() override { Clear(); }
  struct Point {
    Vec3 position;
    float time;
  };
  std::vector<Point> trail;  // oldest first
};

// A picture that stands in the world and faces along its object's −z.
class SpriteRenderer final : public Renderer {
 public:
  std::shared_ptr<Texture> texture;
  Color color;
  float pixelsPerUnit = 100;
  FIELDS_AFTER(Renderer, texture, color, pixelsPerUnit)
  Bounds WorldBounds() const override;
  void Gather(DrawList& picture) override;
};

}  // namespace Engine
