/*
 * Keeps the own colour of each material slot of the head and lays tints over it with property
 * blocks, so that the materials stay as they are. Capture has to come first, for Show does nothing
 * without a head. The settings are held by pointer and must outlive this.
 */
#include "game/animals/eater/EatManSkin.h"

#include "engine/core/Log.h"

namespace Doduva {

void EatManSkin::Capture(Renderer* head, const EatManSkinSettings& settings) {
  if (!head || head_) return;
  head_ = head;
  settings_ = &settings;
  for (const auto& material : head->Materials()) {
    const auto isAmong = [&](const std::vector<std::string>& names) {
      return material && std::any_of(names.begin(), names.end(), [&](const std::string& name) {
               return !name.empty() && material->name.starts_with(name);
             });
    };
    // A slot without a material gets an entry too, so that index i here stays index i on the
    // renderer.
    slots_.push_back({material ? material->GetColor("_BaseColor") : Color(), isAmong(settings.spicySlotNames),
                      isAmong(settings.shadedSlotNames) ? settings.shadedSlotMul : 1});
  }
  if (std::none_of(slots_.begin(), slots_.end(), [](const Slot& slot) { return slot.spicy; }))
    Log::Warning(
        "[EatManSwallowReaction] " + head->Owner().Name() +
            ": spicySlotNames がどのマテリアルにも当たらない。EatManHeadBuilder のマテリアル名と突き合わせること",
        head);
}

void EatManSkin::Show(float red01, float soot01, float scorch01) {
  if (!head_) return;
  for (std::size_t i = 0; i < slots_.size(); ++i) {
    const Slot& slot = slots_[i];
    const auto shaded = [&](Color color) { return (color * slot.shade).WithAlpha(color.a); };
    Color color = slot.own;
    if (slot.spicy) {
      // Later layers cover earlier ones: a red01 of 1 hides the scorch wholly, 0.5 half of it, and
      // soot lies over both.
      color = Lerp(color, shaded(settings_->sootColor), scorch01);
      color = Lerp(color, shaded(settings_->spicyColor), red01);
    }
    color = Lerp(color, shaded(settings_->sootColor), soot01);
    PropertyBlock block;
    const bool isHis = soot01 <= 0 && (!slot.spicy || (red01 <= 0 && scorch01 <= 0));
    // Without a tint the block stays empty, which gives the material its own colour back.
    if (!isHis) block.SetColor("_BaseColor", color);
    head_->SetBlock(block, static_cast<int>(i));
  }
}

}  // namespace Doduva
