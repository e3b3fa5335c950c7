/*
 * Looks up the six speech shapes of a mouth's mesh by name, then writes weights to them by index;
 * Apply has to find every one before SetVisemeWeights moves anything.
 */
#include "game/people/face/lips/LipSyncMouthBinding.h"

#include <fmt/format.h>

#include "engine/picture/Renderer.h"

namespace Doduva {

std::string LipSyncMouthBinding::Apply(SkinnedMeshRenderer* mouth) {
  constexpr const char* names[] = {"viseme_a", "viseme_i", "viseme_u", "viseme_e", "viseme_o", "viseme_sil"};
  std::string missing;
  for (std::size_t i = 0; i < shapes_.size(); ++i) {
    shapes_[i] = mouth && mouth->mesh ? mouth->mesh->BlendShapeIndex(names[i]) : -1;
    if (shapes_[i] < 0) missing += fmt::format(" {}", names[i]);
  }
  // One missing shape unbinds the mouth, so SetBlendWeight never gets an index of -1.
  mouth_ = missing.empty() ? mouth : nullptr;
  return missing.empty() ? "" : "拡張メッシュに口形が足りない:" + missing;
}

void LipSyncMouthBinding::SetVisemeWeights(const LipSyncWeights& weights) {
  if (!mouth_) return;
  for (std::size_t i = 0; i < shapes_.size(); ++i) mouth_->SetBlendWeight(shapes_[i], weights[i]);
}

}  // namespace Doduva
