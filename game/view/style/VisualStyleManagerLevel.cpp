// What a style changes inside a level. Everything is known by the material that the level gave it, so that styles may
// follow each other in any order.
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/people/figure/RagdollColorEffectTargets.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/stroke/LineDrawer.h"
#include "game/view/style/IKeepsMaterials.h"
#include "game/view/style/StageSurfaceTiling.h"
#include "game/view/style/VisualStyleDefinition.h"
#include "game/view/style/VisualStyleManager.h"

namespace Doduva {

namespace {
// The ground is known by the exact name of its object, so a renamed one isn't restyled.
constexpr std::string_view GroundName = "Env_Ground";

// Gives back one of its two arguments by reference, so both must outlive the use of the result. A
// null wanted means that the style leaves this material alone.
const std::shared_ptr<Material>& Or(const std::shared_ptr<Material>& wanted,
                                    const std::shared_ptr<Material>& original) {
  return wanted ? wanted : original;
}
}  // namespace

// ---- What there is -----------------------------------------------------------------------------

void VisualStyleManager::FindTargets(const Level& level) {
  // ApplyLevelScope takes the materials noted here for the level's own, so this has to run before
  // a style is put on. Run later, it would note that style's materials as the originals.
  FindPeople(level);
  grounds_.clear();
  for (MeshRenderer* renderer : level.Owner().AllInChildren<MeshRenderer>())
    if (renderer->Owner().Name() == GroundName) grounds_.push_back({renderer, renderer->Materials()});

  launcher_ = level.Owner().InChildren<Bola::BolaLauncher>();
  drawer_ = level.Owner().InChildren<Bola::LineDrawer>();
  // Emptied first, so that a level without a launcher or a drawer keeps no materials of the level
  // before.
  bola_ = {};
  if (launcher_) {
    bola_.rope = launcher_->ropeMaterial;
    bola_.ropeBound = launcher_->ropeBoundMaterial;
    bola_.weight = launcher_->weightMaterial;
  }
  if (drawer_) bola_.previewLine = drawer_->previewMaterial;
}

// Fills enemies_ in two passes. Entries of the first have no slots, which stands for the whole
// renderer; those of the second list the slots to colour.
void VisualStyleManager::FindPeople(const Level& level) {
  enemies_.clear();
  for (SkinnedMeshRenderer* renderer : level.Owner().AllInChildren<SkinnedMeshRenderer>())
    if (renderer->IsEnabled() && !renderer->Owner().InParents<IKeepsMaterials>(Search::IncludeInactive))
      enemies_.push_back({renderer, renderer->Materials()});

  // Eyelids have the colour of the skin, though they are no part of it.
  using Targets = ActiveRagdoll::RagdollColorEffectTargets;
  if (!Targets::ResolveFeatureOn(&level, nullptr)) return;
  // Entries below this count are coloured whole, so an eyelid on one of them needs nothing more.
  // With whole = 3, a renderer found at index 1 is skipped, one found at index 3 gets another
  // slot, and one not found is appended.
  const std::size_t whole = enemies_.size();
  for (const auto& target : Targets::CollectSlots(&level, nullptr, Targets::InactivePolicy::EyelidsOnly)) {
    if (target.part != Targets::Part::Eyelid) continue;
    const auto known = std::find_if(enemies_.begin(), enemies_.end(),
                                    [&](const auto& one) { return one.renderer == target.renderer; });
    if (known < enemies_.begin() + static_cast<std::ptrdiff_t>(whole)) continue;
    // A negative slot counts as the first: -1 becomes 0.
    const int slot = std::max(target.slot, 0);
    if (known == enemies_.end())
      enemies_.push_back({target.renderer, target.renderer->Materials(), {slot}});
    else
      known->slots.push_back(slot);
  }
}

// ---- What becomes of it ------------------------------------------------------------------------

void VisualStyleManager::ApplyLevelScope(const VisualStyleDefinition* style) {
  // No style is treated as an empty one, whose missing materials send the targets back to their
  // originals by the same path.
  static const VisualStyleDefinition none;
  if (!style) style = &none;

  for (const StyledRenderer& enemy : enemies_) {
    if (!enemy.renderer) continue;
    // A copy is changed, so the originals stay whole for the next style. It is set even if the
    // style has no enemy material, which takes off the one before.
    Materials worn = enemy.originals;
    if (style->enemyMaterial && enemy.slots.empty()) std::fill(worn.begin(), worn.end(), style->enemyMaterial);
    if (style->enemyMaterial)
      for (const int slot : enemy.slots)
        if (slot < static_cast<int>(worn.size())) worn[static_cast<std::size_t>(slot)] = style->enemyMaterial;
    enemy.renderer->SetMaterials(std::move(worn));
  }

  for (const StyledRenderer& ground : grounds_) {
    // FindTargets puts only MeshRenderers into grounds_, which makes this cast right.
    auto* renderer = static_cast<MeshRenderer*>(ground.renderer.get());
    if (!renderer) continue;
    const std::shared_ptr<Material> original = ground.originals.empty() ? nullptr : ground.originals.front();
    const Ground shown = ResolveGroundMaterial(style, original, currentLevel_.get());
    // The full list goes back first, so that nothing from an earlier style is left beside the
    // material shown now.
    renderer->SetMaterials(ground.originals);
    if (shown.material != original) renderer->SetMaterial(shown.material);
    ApplyGroundWorldTiling(renderer, shown.worldTiled);
    if (shown.worldTiled) continue;
    // Comes after the renderer's block was set anew, and only where the world tiling doesn't hold.
    if (auto* tiling = renderer->Owner().Get<StageSurfaceTiling>()) tiling->Apply();
  }

  if (launcher_)
    launcher_->SetMaterials(Or(style->ropeMaterial, bola_.rope), Or(style->ropeBoundMaterial, bola_.ropeBound),
                            Or(style->weightMaterial, bola_.weight));
  if (drawer_) drawer_->SetPreviewMaterial(Or(style->previewLineMaterial, bola_.previewLine));
}

VisualStyleManager::Ground VisualStyleManager::ResolveGroundMaterial(const VisualStyleDefinition* style,
                                                                     const std::shared_ptr<Material>& original,
                                                                     const Level* level) {
  // The style's own ground material goes before a swap, and a swap before the original. Only a
  // swap asks for world tiling.
  if (style && style->groundMaterial) return {style->groundMaterial};
  const auto swapped = TryResolveGroundSwap(style, original, level);
  return swapped ? Ground{swapped, true} : Ground{original};
}

std::shared_ptr<Material> VisualStyleManager::TryResolveGroundSwap(const VisualStyleDefinition* style,
                                                                   const std::shared_ptr<Material>& original,
                                                                   const Level* level) {
  if (!style || !original || !level || !level->IsFeatureOn(LevelFeatureKeys::ConcreteFloor)) return nullptr;
  // Materials are compared by identity, not by content. The first entry that matches and has a
  // target wins; one with a null target is passed over and the search goes on.
  for (const GroundTextureSwap& swap : style->groundTextureSwaps)
    if (swap.from == original && swap.to) return swap.to;
  return nullptr;
}

void VisualStyleManager::ApplyGroundWorldTiling(MeshRenderer* renderer, bool on) {
  if (!renderer) return;
  PropertyBlock block;
  if (on && renderer->mesh) {
    // Extents are half sizes, hence the doubling. If a tile were 4 m, an extent of 10 would give 5
    // repeats, and an extent of 1 would give 0.5, raised to 1. The ground lies flat, so x and z
    // count.
    const Vec3 repeats = glm::max(renderer->WorldBounds().extents * 2.0f / ConcreteTileMeters, Vec3(1));
    block.SetVector("_BaseMap_ST", StageSurfaceTiling::ForMesh({repeats.x, repeats.z, 0, 0}, *renderer->mesh));
  }
  // When tiling is off the block is still empty here, and setting it clears the scale of an
  // earlier style.
  renderer->SetBlock(std::move(block));
}

}  // namespace Doduva
