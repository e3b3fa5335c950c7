/*
 * Sorts what a person is drawn with into eyelids, skin and the rest of the body, so that colour
 * effects know what to change and leave the eyes alone. The sorting goes by the names of materials
 * and of the objects that carry them, after endings added to a material's name are cut off. One
 * collector returns single material slots with their part, the other returns whole renderers that
 * have an eyelid. ShownColor reads the colour that such a slot has at present.
 */
#include "game/people/figure/RagdollColorEffectTargets.h"

#include <optional>

#include "engine/picture/Renderer.h"
#include "game/NameParts.h"
#include "game/levels/FeatureKeys.h"
#include "game/people/face/Face.h"

namespace Doduva::ActiveRagdoll {

// Names that end in " skin" and the gradient ones are also recognised by their pattern further
// down. "SuitManFaceSkin" has no space before its last word, so it depends on this list.
const RagdollColorEffectTargets::Names RagdollColorEffectTargets::SkinMaterialNames{
    "gradient7_URP",   "SuitManFaceSkin",   "Fat woman skin",  "Inflated man skin",
    "Normal man skin", "Normal woman skin", "Skinny man skin", "Woman with small breasts skin"};
const RagdollColorEffectTargets::Names RagdollColorEffectTargets::EyelidMaterialNames{"Eye_Lid", "Eye_Behind"};

namespace {
bool EndsWith(std::string_view name, std::string_view end) {  // in any case
  // The tail is as long as `end`, so containing it means being equal to it. The size is compared
  // first because a shorter name would make the subtraction wrap round.
  return name.size() >= end.size() && NameContains(name.substr(name.size() - end.size()), end);
}

// What none of its own is drawn with.
const std::vector<std::shared_ptr<Material>>& MaterialsOf(const Renderer& renderer) {
  // Static, because a reference to it is returned. The result is never empty, which ShownColor
  // relies on when it falls back to the first material.
  static const std::vector plain{std::make_shared<Material>("Lit")};
  return renderer.Materials().empty() ? plain : renderer.Materials();
}

std::optional<RagdollColorEffectTargets::Part> PartOf(const Renderer& renderer, std::string_view material) {
  using Targets = RagdollColorEffectTargets;
  // The order decides. An eyelid material wins over everything, then an eye material drops out
  // even on an object named as a lid. Only after that may the object's name make a lid of some
  // other material, such as "Lit". Nothing returned means that the slot is to be left alone.
  if (Targets::IsEyelidMaterial(material)) return Targets::Part::Eyelid;
  if (Targets::IsEyeMaterial(material)) return std::nullopt;
  if (Targets::IsEyelidNode(&renderer)) return Targets::Part::Eyelid;
  if (Targets::IsEyeballRenderer(&renderer, material)) return std::nullopt;
  return Targets::IsSkinMaterial(material) ? Targets::Part::Skin : Targets::Part::Body;
}

bool IsKept(RagdollColorEffectTargets::Part part, bool active, RagdollColorEffectTargets::InactivePolicy policy) {
  using Policy = RagdollColorEffectTargets::InactivePolicy;
  // Active objects always pass; the policy matters only for inactive ones, of which EyelidsOnly
  // lets through just the lids.
  return active || policy == Policy::Include ||
         (policy == Policy::EyelidsOnly && part == RagdollColorEffectTargets::Part::Eyelid);
}
}  // namespace

// ---- Collectors --------------------------------------------------------------------------------

std::vector<RagdollColorEffectTargets::SlotTarget> RagdollColorEffectTargets::CollectSlots(
    const Component* context, const SceneObject* excludedRoot, InactivePolicy policy) {
  std::vector<SlotTarget> found;
  if (!context) return found;
  for (MeshRenderer* renderer : context->Owner().AllInChildren<MeshRenderer>(Search::IncludeInactive)) {
    const SceneObject& object = renderer->Owner();
    // A disabled renderer is left out under every policy. An inactive object isn't dropped here,
    // since that depends on the part each slot turns out to be.
    if (!renderer->IsEnabled() || (excludedRoot && object.IsBelow(*excludedRoot))) continue;
    const auto& materials = MaterialsOf(*renderer);
    for (std::size_t slot = 0; slot < materials.size(); ++slot) {
      // An empty slot is passed over but still counted, so the numbers of later slots stay true.
      const auto part = materials[slot] ? PartOf(*renderer, materials[slot]->name) : std::nullopt;
      if (part && IsKept(*part, object.IsActiveInScene(), policy))
        found.push_back({renderer, materials.size() == 1 ? -1 : static_cast<int>(slot), materials[slot], *part});
    }
  }
  return found;
}

std::vector<Renderer*> RagdollColorEffectTargets::CollectEyelidRenderers(const Component* context,
                                                                         const Names* materialNames,
                                                                         bool requireEnabled) {
  if (!context) return {};
  auto found = context->Owner().AllInChildren<Renderer>(Search::IncludeInactive);
  std::erase_if(found, [&](const Renderer* renderer) {
    const auto& materials = renderer->Materials();
    const bool isBare = std::all_of(materials.begin(), materials.end(), [](const auto& material) { return !material; });
    return isBare || (requireEnabled && !renderer->IsEnabled()) || !IsEyelidRenderer(renderer, materialNames);
  });
  return found;
}

Color RagdollColorEffectTargets::ShownColor(const Renderer& renderer, int slot, std::string_view property,
                                            Color otherwise) {
  const Color override = renderer.Block(slot).GetColor(property);
  // An override with alpha 0 is taken as not set, and the material's own colour is read instead.
  if (override.a > 0) return override;
  const auto& materials = MaterialsOf(renderer);
  // −1 and numbers past the end both lead to the first material: with two materials, slot 5 reads
  // slot 0.
  const auto index = slot >= 0 && slot < static_cast<int>(materials.size()) ? static_cast<std::size_t>(slot) : 0;
  if (!materials[index] || !materials[index]->Has(property)) return otherwise;
  return materials[index]->GetColor(property);
}

// ---- Names -------------------------------------------------------------------------------------

std::string_view RagdollColorEffectTargets::CleanMaterialName(std::string_view name) {
  // Without that ending, find gives npos and the whole name stays. The result is a view into the
  // caller's text and mustn't outlive it.
  return name.substr(0, name.find(" (Instance)"));
}

std::string_view RagdollColorEffectTargets::BaseMaterialName(std::string_view name) {
  const std::string_view clean = CleanMaterialName(name);
  // Cuts at the first dot as well: "Eye_Lid.001 (Instance)" becomes "Eye_Lid".
  return clean.substr(0, clean.find('.'));
}

bool RagdollColorEffectTargets::MatchesMaterialName(std::string_view name, const Names& expected,
                                                    bool allowDotVariant) {
  const std::string_view clean = CleanMaterialName(name);
  return std::any_of(expected.begin(), expected.end(), [&](const std::string& one) {
    // An empty entry is skipped because every name starts with it. After the size check the name
    // is known to be longer, so the character behind the prefix exists: "Eye_Lid.001" can match
    // "Eye_Lid", while "Eye_Lids" can't.
    if (one.empty() || !clean.starts_with(one)) return false;
    return clean.size() == one.size() || (allowDotVariant && clean[one.size()] == '.');
  });
}

bool RagdollColorEffectTargets::IsEyeMaterial(std::string_view name) {
  // Eyelid materials may carry the same prefix, so they have to be ruled out by name.
  return CleanMaterialName(name).starts_with("Eye_") && !IsEyelidMaterial(name);
}

bool RagdollColorEffectTargets::IsGradientSkin(std::string_view name) {
  const std::string_view base = BaseMaterialName(name);
  // Whatever stands between the two ends is accepted, so "gradient12_URP" counts without being
  // listed.
  return base.starts_with("gradient") && base.ends_with("_URP");
}

bool RagdollColorEffectTargets::IsCalledSkin(std::string_view name) {
  return EndsWith(BaseMaterialName(name), " skin");
}

bool RagdollColorEffectTargets::IsSkinMaterial(std::string_view name) {
  return MatchesMaterialName(name, SkinMaterialNames, true) || IsGradientSkin(name) || IsCalledSkin(name);
}

// ---- Renderers ---------------------------------------------------------------------------------

bool RagdollColorEffectTargets::IsEyelidNode(const Renderer* renderer) {
  // The object's name isn't enough: a Face must be found among its parents, active or not, so a
  // lid on something else isn't taken for an eyelid.
  return renderer && NameContains(renderer->Owner().Name(), "Lid") &&
         renderer->Owner().InParents<Face>(Search::IncludeInactive);
}

bool RagdollColorEffectTargets::IsEyelidRenderer(const Renderer* renderer, const Names* materialNames) {
  if (!renderer) return false;
  // Null stands for the usual names; an empty list is used as it is, and then only the object's
  // name can make an eyelid.
  const Names& names = materialNames ? *materialNames : EyelidMaterialNames;
  const auto& materials = renderer->Materials();
  // One matching material is enough to count the whole renderer, whatever its other slots hold.
  return std::any_of(
             materials.begin(), materials.end(),
             [&](const auto& material) { return material && MatchesMaterialName(material->name, names, true); }) ||
         IsEyelidNode(renderer);
}

bool RagdollColorEffectTargets::IsEyeballRenderer(const Renderer* renderer, std::string_view materialName) {
  if (!renderer) return false;
  const std::string& name = renderer->Owner().Name();
  // Either the material or the object's name is enough, so an eyeball drawn with an ordinary
  // material is still recognised.
  return IsEyeMaterial(materialName) || NameContains(name, "Iris") || NameContains(name, "Eye_Ball") ||
         NameContains(name, "Eyeball");
}

// ---- The feature -------------------------------------------------------------------------------

bool RagdollColorEffectTargets::ResolveFeatureOn(const Level* level, const LevelTable* table) {
  // Both overloads ask for the same key, one for a given level and table, the other by way of a
  // component.
  return FeatureKeys::IsOn(LevelFeatureKeys::EyelidColorParity, level, table);
}
bool RagdollColorEffectTargets::ResolveFeatureOn(const Component* context) {
  return FeatureKeys::IsOnFor(LevelFeatureKeys::EyelidColorParity, context);
}

}  // namespace Doduva::ActiveRagdoll
