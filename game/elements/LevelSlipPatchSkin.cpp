/*
 * Gives a new patch the material that its level has for the kind. Apply needs the patch to hang
 * below the Level already, since it finds the skin by climbing.
 */
#include "game/elements/LevelSlipPatchSkin.h"

#include "engine/particles/ParticleSystem.h"
#include "game/levels/Level.h"

namespace Doduva {

COMPONENT(LevelSlipPatchSkin);  // waits for a level with slippery patches of its own

std::shared_ptr<Material> LevelSlipPatchSkin::Resolve(Kind kind) const {
  // An entry without material is passed over, so a later one for the same kind still counts.
  const auto fits = [kind](const Entry& entry) { return entry.kind == kind && entry.material; };
  const auto found = std::find_if(entries.begin(), entries.end(), fits);
  return kind == Kind::None || found == entries.end() ? nullptr : found->material;
}

void LevelSlipPatchSkin::Apply(SceneObject& patch, Kind kind) {
  const Level* level = patch.InParents<Level>(Search::IncludeInactive);
  const auto* skin = level ? level->Owner().Get<LevelSlipPatchSkin>() : nullptr;
  const auto material = skin ? skin->Resolve(kind) : nullptr;
  if (!material) return;
  // Particles keep their own material.
  for (Renderer* renderer : patch.AllInChildren<Renderer>(Search::IncludeInactive))
    if (!dynamic_cast<ParticleRenderer*>(renderer)) renderer->SetMaterial(material);
}

}  // namespace Doduva
