/*
 * Exchanges the materials of a person by a table of pairs, if the level's key is on. Apply goes
 * through the slots of the mesh renderers, inactive ones too, so that parts shown later match.
 */
#include "game/people/figure/EnemyCandyPalette.h"

#include "engine/picture/Renderer.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

ASSET(EnemyCandyPalette);

std::shared_ptr<Material> EnemyCandyPalette::Lookup(const std::shared_ptr<Material>& source) const {
  // An empty slot matches nothing, not even an entry without a source. Of several entries for one
  // material the first counts.
  const auto entry =
      std::find_if(entries.begin(), entries.end(), [&](const Entry& one) { return source && one.source == source; });
  return entry == entries.end() ? nullptr : entry->candy;
}

int EnemyCandyPalette::Apply(const SceneObject& person) const {
  int changed = 0;
  for (auto* renderer : person.AllInChildren<MeshRenderer>(Search::IncludeInactive))
    for (auto& material : renderer->materials)
      if (auto candy = Lookup(material)) {
        // Only this slot's pointer changes; the source material itself stays as it is for others
        // that use it.
        material = std::move(candy);
        ++changed;
      }
  return changed;
}

void EnemyCandyPaletteFeature::ApplyIfOn(RagdollBindable& person) {
  if (!ResolveOn(&person)) return;
  if (const auto palette = Assets::Load<EnemyCandyPalette>("EnemyCandyPalette")) palette->Apply(person.Owner());
}

}  // namespace Doduva::Bola
