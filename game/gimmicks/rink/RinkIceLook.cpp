/*
 * Swaps the tiles' materials while enabled, remembers the old ones for the way back, and sends the
 * shaders the world-to-rink matrix again only when it has changed.
 */
#include "game/gimmicks/rink/RinkIceLook.h"

namespace Doduva {

COMPONENT(RinkIceLook);

void RinkIceLook::OnEnable() {
  Apply();
  PushRinkSpace();
}

int RinkIceLook::Apply() {
  // Undoing the last swap first keeps a second call from recording the ice as a tile's original
  // material.
  Restore();
  if (!tileRoot || !iceMaterial) return 0;
  for (SceneObject* tile : tileRoot->Children()) {
    auto* renderer = tile->Get<Renderer>();
    if (!renderer) continue;
    swapped_.push_back({renderer, renderer->FirstMaterial()});
    renderer->SetMaterial(iceMaterial);
  }
  return SwappedCount();
}

void RinkIceLook::Restore() {
  for (const Swapped& tile : swapped_)
    if (tile.renderer) tile.renderer->SetMaterial(tile.original);
  swapped_.clear();
}

bool RinkIceLook::PushRinkSpace() {
  const SceneObject* space = RinkSpace();
  if (!space) return false;
  const Mat4 matrix = space->WorldToLocal();
  if (pushedMatrix_ == matrix) return false;
  GlobalShader::SetMatrix(WorldToRinkProperty, matrix);
  pushedMatrix_ = matrix;
  return true;
}

}  // namespace Doduva
