// What one picture shows. Renderers put themselves into it each frame; it sorts, joins and draws.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/picture/Graphics.h"

namespace Engine {

class Material;
class Mesh;
class PropertyBlock;
class Renderer;

class DrawList {
 public:
  DrawList();
  ~DrawList();

  // From where it is seen, for what turns to the viewer.
  Vec3 eye{}, right = Right, up = Up, forward = Forward;
  float pixel = 0;  // m that one of its pixels spans at a distance of 1 m

  // ---- For renderers ---------------------------------------------------------------------------

  // All parts of a mesh with the renderer's materials. Materials beyond the last part draw that one again.
  void AddMesh(const Renderer& renderer, const Mesh& mesh, const Mat4& pose, Color tint = {});
  void AddSkinned(const Renderer& renderer, const Mesh& mesh, std::span<const Mat4> bones, Vec3 center);
  // Free shapes in the world, with the renderer's first material: first their vertices and triangles, then AddShape
  // for all since the last one.
  std::uint32_t AddVertex(Vec3 position, Vec3 normal, Vec2 uv, Color color);
  void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);
  void AddShape(const Renderer& renderer, Vec3 center);

  // ---- For the frame ---------------------------------------------------------------------------

  // In the order in which they are drawn. The copy for refraction is taken after the second.
  enum class Stage : int { Opaque, EarlyTransparent, Refracting, Transparent, Count };

  void Clear();
  // Of what is added next; its nearest point is so many metres from the viewer.
  void SetVisible(bool toCamera, bool toSun, float nearest) {
    toCamera_ = toCamera, toSun_ = toSun, nearest_ = nearest;
  }
  void Send();  // sorted, to the graphics
  void Draw(Stage stage);
  void DrawShadows();
  void DrawWith(unsigned renderLayers, const Material& material, unsigned sparedLayers);
  void DrawTransparentAgain(unsigned renderLayers);
  // From now on nothing is drawn where a solid thing of these layers is seen.
  static void Spare(unsigned layers);
  int drawCalls = 0, triangles = 0;  // since Clear
  std::vector<PictureCost> Costs() const;

 private:
  struct Item;
  struct Instance;
  struct Device;
  void Add(const Renderer& renderer, Item item, int slot);
  void AddMesh(const Renderer& renderer, const Mesh& mesh, Item item, const Instance& instance, float scale);
  void AddWhole(std::size_t firstItem, int slots, float scale);
  void ChoosePlainer();
  void NumberLooks();
  void DrawItems(const std::vector<std::uint32_t>& order, std::size_t first, std::size_t last, unsigned renderLayers,
                 const Material* instead, bool isShadow, std::uint32_t firstInstance);

  std::vector<Item> items_;
  std::vector<Instance> instances_, sorted_;
  std::vector<std::uint32_t> seen_, casting_;  // items in the order in which they are drawn
  std::vector<std::uint32_t> whole_;  // the seen ones for passes with one material for all, their slots in one piece
  std::vector<std::uint32_t> byLook_;
  std::size_t stageEnds_[static_cast<int>(Stage::Count)] = {};
  std::vector<Vec4> bones_;
  std::size_t shapeStart_ = 0;
  bool toCamera_ = true, toSun_ = true;
  float nearest_ = 0;
  std::unique_ptr<Device> device_;
};

// Sends a material's state and values for what is drawn next, with the program that suits it.
void UseMaterial(const Material& material, unsigned variant, const PropertyBlock* slotBlock = nullptr,
                 const PropertyBlock* block = nullptr, bool receiveShadows = true);

}  // namespace Engine
