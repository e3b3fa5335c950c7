/*
 * Keeps a renderer's materials and named overrides, and turns meshes and sprites into entries of a
 * DrawList. Overrides lie in a short list of pairs, where slot -1 stands for all slots. SetBlock
 * keeps no more than one block a slot and no empty ones, so a search may stop at its first match.
 * A sprite passes its texture on through that same list before it adds its corners.
 */
#include "engine/picture/Renderer.h"

#include "engine/picture/DrawList.h"

namespace Engine {

COMPONENT(MeshRenderer);
COMPONENT(SpriteRenderer);

void Renderer::SetMaterial(std::shared_ptr<Material> material) {
  if (materials.empty())
    materials.push_back(std::move(material));
  else
    materials.front() = std::move(material);
}

// The copy is remembered, so later calls return the same one. If another material has come into
// the first slot since, own_ no longer matches and a new copy is made. Null when there is no first
// material.
std::shared_ptr<Material> Renderer::OwnMaterial() {
  const std::shared_ptr<Material> first = FirstMaterial();
  if (!first || (own_ && own_ == first)) return first;
  own_ = first->Copy();
  SetMaterial(own_);
  return own_;
}

// The pointer leads into blocks_, so don't hold it across SetBlock; Block gives a copy.
const PropertyBlock* Renderer::BlockOrNull(int slot) const {
  for (const auto& [of, block] : blocks_)
    if (of == slot) return &block;
  return nullptr;
}

PropertyBlock Renderer::Block(int slot) const {
  const PropertyBlock* block = BlockOrNull(slot);
  return block ? *block : PropertyBlock{};
}

void Renderer::SetBlock(PropertyBlock block, int slot) {
  std::erase_if(blocks_, [&](const auto& entry) { return entry.first == slot && block.IsEmpty(); });
  if (block.IsEmpty()) return;
  for (auto& [of, present] : blocks_)
    if (of == slot) {
      present = std::move(block);
      return;
    }
  blocks_.emplace_back(slot, std::move(block));
}

Bounds MeshRenderer::WorldBounds() const {
  if (!mesh) return {Owner().Position(), {}};
  return mesh->bounds.Moved(Owner().LocalToWorld());
}

void MeshRenderer::Gather(DrawList& picture) {
  if (mesh) picture.AddMesh(*this, *mesh, Owner().LocalToWorld());
}

// ---- Sprites -----------------------------------------------------------------------------------

namespace {
Vec3 SpriteHalf(const SpriteRenderer& sprite) {
  if (!sprite.texture) return {0.5f, 0.5f, 0};
  // 200 pixels at 100 a unit give a half width of 200 * 0.005 = 1.
  return Vec3(sprite.texture->width, sprite.texture->height, 0) * (0.5f / sprite.pixelsPerUnit);
}
}  // namespace

Bounds SpriteRenderer::WorldBounds() const { return Bounds{{}, SpriteHalf(*this)}.Moved(Owner().LocalToWorld()); }

void SpriteRenderer::Gather(DrawList& picture) {
  static const auto plain = std::make_shared<Material>("Sprites/Default");
  if (materials.empty()) materials = {plain};
  const PropertyBlock* present = BlockOrNull(-1);
  const MaterialValue* shown = present ? present->Find("_BaseMap") : nullptr;
  // Rebuilt only when the texture differs from the one held. Starting from Block() keeps the other
  // overrides, which a fresh block would drop.
  if (texture && (!shown || !(*shown == MaterialValue(texture)))) {
    PropertyBlock block = Block();
    block.SetTexture("_BaseMap", texture);
    SetBlock(std::move(block));
  }
  const Vec3 half = SpriteHalf(*this);
  const Mat4& pose = Owner().LocalToWorld();
  const Vec3 normal = -Owner().Forward();
  std::uint32_t corners[4];
  for (int i = 0; i < 4; ++i) {
    // The bits of i give (0,0), (1,0), (0,1) and (1,1), which serve as texture coordinates and,
    // stretched to -1..1, as corners.
    const Vec2 share{i & 1, i >> 1};
    corners[i] = picture.AddVertex(Vec3(pose * Vec4((Vec3(share, 0) * 2.0f - Vec3(1, 1, 0)) * half, 1.0f)), normal,
                                   share, color);
  }
  picture.AddTriangle(corners[0], corners[2], corners[1]);
  picture.AddTriangle(corners[1], corners[2], corners[3]);
  picture.AddShape(*this, Owner().Position());
}

}  // namespace Engine
