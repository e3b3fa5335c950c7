/*
 * Paints a person's skinned meshes with one material out of a set and gives the eyelids a darker
 * or lighter tint of the same colour. Everything goes through Apply, which runs on creation and
 * again whenever a colour is selected. The applied index and material are filled in only after the
 * painting has worked, so until then they read as −1 and null.
 */
#include "game/people/figure/RagdollBodyColor.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/picture/Renderer.h"
#include "game/RoundList.h"
#include "game/people/figure/RagdollBodyColorSet.h"
#include "game/people/figure/RagdollColorEffectTargets.h"
#include "game/people/head/RagdollHeadFood.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(RagdollBodyColor);
ASSET(RagdollBodyColorSet);

std::shared_ptr<Material> RagdollBodyColorSet::Get(int index) const {
  const auto* color = RoundAt(variants, index);
  return color ? *color : nullptr;
}

void RagdollBodyColor::Warn(std::string_view text) const {
  Log::Warning(fmt::format("[RagdollBodyColor] {}: {}", Owner().Name(), text), this);
}

void RagdollBodyColor::SelectColor(int index) {
  // The mode changes along with the index, or Apply would draw at random or leave the person
  // alone.
  selectMode = SelectMode::Index;
  colorIndex = index;
  Apply();
}

void RagdollBodyColor::Apply() {
  appliedIndex_ = -1;
  appliedMaterial_ = nullptr;
  const int count = colorSet ? colorSet->Count() : 0;
  // Keeping the own colour and having no colours to choose from are both ordinary cases, so they
  // end without a warning.
  if (selectMode == SelectMode::Keep || count == 0) return;
  const auto* controller = Owner().Get<ActiveRagdollController>();
  const SceneObject* body = controller ? controller->PhysicsRoot() : nullptr;
  if (!body) return Warn("ActiveRagdollController / physicsRoot が無く色を変えられない");

  // Any index is brought into range: with 5 colours, 5 becomes 0 and −1 becomes 4.
  const int index = RoundIndex(selectMode == SelectMode::Index ? colorIndex : Random::Range(0, count), count);
  const std::shared_ptr<Material> material = colorSet->Get(index);
  if (!material) return Warn(fmt::format("色プールの {} 番が空", index));
  if (!Paint(*body, material)) return Warn("physicsRoot 配下に SkinnedMeshRenderer が無い");
  if (tintEyelids) TintEyelids(*material);
  appliedIndex_ = index;
  appliedMaterial_ = material;
}

// Its skin, but not the skin of its lips.
bool RagdollBodyColor::Paint(const SceneObject& body, const std::shared_ptr<Material>& material) const {
  const SceneObject* face = RagdollHeadFood::FindFaceRoot(&body);
  bool painted = false;
  for (SkinnedMeshRenderer* skin : body.AllInChildren<SkinnedMeshRenderer>(Search::IncludeInactive)) {
    if (face && skin->Owner().IsBelow(*face)) continue;
    // Every slot gets the same material and the number of slots stays: three remain three, and a
    // skin without any gets one.
    skin->SetMaterials(std::vector(std::max<std::size_t>(skin->Materials().size(), 1), material));
    painted = true;
  }
  return painted;
}

void RagdollBodyColor::TintEyelids(const Material& material) const {
  Color tint = material.Has("_BaseColor") ? material.GetColor("_BaseColor")
               : material.Has("_Color")   ? material.GetColor("_Color")
                                          : Color::White;
  // Alpha is put back to 1, so the scale changes only the brightness: 0.5 at a scale of 0.8
  // becomes 0.4.
  tint = (tint * eyelidTintScale).WithAlpha(1);
  for (Renderer* lid : RagdollColorEffectTargets::CollectEyelidRenderers(this, &eyelidMaterialNames)) {
    // The tint goes into the renderer's own block, so the lid's material, which others may share,
    // stays as it is. Starting from the present block keeps its other properties.
    PropertyBlock block = lid->Block();
    block.SetColor("_BaseColor", tint);
    lid->SetBlock(std::move(block));
  }
}

}  // namespace Doduva::ActiveRagdoll
