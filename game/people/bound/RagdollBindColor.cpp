/*
 * Collects what blushes on a person into one list when it is created, then recolours that list as
 * the bind proceeds. Progress and the bound cue both pass the gate, go through the curve
 * tintByProgress and end in Tint, which writes overrides for one renderer and slot. Each target
 * remembers its colours from before its first tint, so every later tint blends from those and
 * never from a half-blushed colour. Soot is taken off when colours are read and laid on again when
 * they are written.
 */
#include "game/people/bound/RagdollBindColor.h"

#include "engine/picture/Renderer.h"
#include "game/elements/fire/burning/RagdollBurnScorch.h"
#include "game/people/face/Face.h"
#include "game/people/figure/RagdollColorEffectTargets.h"
#include "game/view/style/VisualStyleManager.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollColorEffectTargets;

COMPONENT(RagdollBindColor);

namespace {
constexpr std::string_view BaseColor = "_BaseColor", BaseMap = "_BaseMap", Emission = "_EmissionColor";
}  // namespace

// ---- What blushes ------------------------------------------------------------------------------

void RagdollBindColor::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  BuildTargets();
}

// The order matters: AddTargetUnique keeps the first entry for a renderer and slot. Skin found by
// name therefore goes before skinTargets, those before eyelids, and the mouth comes last.
void RagdollBindColor::BuildTargets() {
  targets_.clear();
  AddSkinByName();
  for (const RendererTint& skin : skinTargets)
    AddTargetUnique(skin.renderer.get(), skin.materialIndex, skinBoundColor, neutralizeSkinRamp);
  AddEyelids();
  const Face* face = includeMouth ? Owner().InChildren<Face>() : nullptr;
  if (face) AddTargetUnique(face->Mouth(), -1, mouthBoundColor, neutralizeSkinRamp);
}

void RagdollBindColor::AddSkinByName() {
  for (Renderer* renderer : Owner().AllInChildren<Renderer>()) {
    if (!renderer->IsEnabled()) continue;
    const auto& materials = renderer->Materials();
    for (std::size_t slot = 0; slot < materials.size(); ++slot) {
      if (!materials[slot] || !IsSkin(materials[slot]->name)) continue;
      // A renderer with one material is entered as a whole, −1, the way eyelids and mouth are, so
      // that the later steps recognise it and don't tint it twice.
      AddTargetUnique(renderer, materials.size() == 1 ? -1 : static_cast<int>(slot), skinBoundColor,
                      neutralizeSkinRamp);
    }
  }
}

bool RagdollBindColor::IsSkin(std::string_view material) const {
  return RagdollColorEffectTargets::MatchesMaterialName(material, skinMaterialNames, true) ||
         RagdollColorEffectTargets::IsCalledSkin(material);
}

void RagdollBindColor::AddEyelids() {
  const Color to = eyelidUseSkinColor ? skinBoundColor : eyelidBoundColor;
  for (const Ref<Renderer>& renderer : eyelidRenderers) AddTargetUnique(renderer.get(), -1, to, false);
  // Renderers given by hand replace the search by name; with neither those nor names, no eyelids
  // are added.
  if (!eyelidRenderers.empty() || eyelidMaterialNames.empty()) return;
  for (Renderer* renderer : RagdollColorEffectTargets::CollectEyelidRenderers(this, &eyelidMaterialNames, true))
    AddTargetUnique(renderer, -1, to, false);
}

void RagdollBindColor::AddTargetUnique(Renderer* renderer, int slot, Color to, bool neutralize) {
  if (!renderer) return;
  const bool present = std::any_of(targets_.begin(), targets_.end(), [&](const Target& target) {
    return target.renderer == renderer && target.slot == slot;
  });
  if (!present) targets_.push_back({renderer, slot, to, neutralize});
}

// ---- When --------------------------------------------------------------------------------------

void RagdollBindColor::OnEnable() {
  bindable_->BindProgressEvent.Add(this, &RagdollBindColor::HandleBindProgress);
  bindable_->BindReactionEvent.Add(this, &RagdollBindColor::HandleBound);
}

void RagdollBindColor::OnDisable() {
  if (!bindable_) return;
  bindable_->BindProgressEvent.Remove(this);
  bindable_->BindReactionEvent.Remove(this);
}

bool RagdollBindColor::IsAllowed() {
  // The style is asked at the first blush and not at creation, and the answer then holds for good.
  if (!std::exchange(gateEvaluated_, true) && skipWhenEnemyReskinned)
    suppressed_ = VisualStyleManager::AreEnemiesReskinned();
  return !suppressed_;
}

void RagdollBindColor::HandleBindProgress(float progress01) {
  // Progress that still arrives after the full tint would pull the colour back, for example to 0.3
  // of the way.
  if (!bindable_->IsBound() && !boundTintShown_ && IsAllowed()) ApplyTint(tintByProgress.At(progress01));
}

void RagdollBindColor::HandleBound() {
  if (IsAllowed()) ApplyTint(tintByProgress.At(1));
}

void RagdollBindColor::ShowBoundTint() {
  if (!IsAllowed()) return;
  // Set after the gate, so BoundTintShown() stays false where the level's style forbids the blush.
  boundTintShown_ = true;
  ApplyTint(tintByProgress.At(1));
}

// ---- How ---------------------------------------------------------------------------------------

void RagdollBindColor::ApplyTint(float amount) {
  for (Target& target : targets_)
    if (target.renderer) Tint(target, Clamp01(amount));
}

void RagdollBindColor::Tint(Target& target, float amount) const {
  Renderer& renderer = *target.renderer;
  const auto* scorch = Owner().Get<RagdollBurnScorch>();
  const float soot = scorch ? scorch->AppliedFactor() : 1;  // lies over the blush
  const auto unburnt = [&](std::string_view property, Color otherwise) {
    const Color shown = RagdollColorEffectTargets::ShownColor(renderer, target.slot, property, otherwise);
    return RagdollBurnScorch::Dimmed(shown, 1 / soot);
  };
  if (!std::exchange(target.captured, true)) {
    target.from = unburnt(BaseColor, Color::White);
    target.fromEmission = unburnt(Emission, Color::Black);
  }
  PropertyBlock block = renderer.Block(target.slot);
  // From white to the default skin colour, an amount of 0.5 gives (0.925, 0.61, 0.525) before the
  // soot.
  block.SetColor(BaseColor, RagdollBurnScorch::Dimmed(Lerp(target.from, target.to, amount), soot));
  if (amount > 0 && target.neutralize) {
    // A texture can't fade, so it changes whole at the first amount above 0, while the glow fades
    // to black in step with the blush.
    block.SetTexture(BaseMap, neutralRampTexture ? neutralRampTexture : Texture::White());
    block.SetColor(Emission, RagdollBurnScorch::Dimmed(Lerp(target.fromEmission, Color::Black, amount), soot));
  }
  renderer.SetBlock(std::move(block), target.slot);
}

}  // namespace Doduva::Bola
