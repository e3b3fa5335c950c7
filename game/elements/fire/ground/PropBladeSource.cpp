/*
 * Gathers meshes below the chosen roots, or below its own object if none are listed, and appends
 * them to the caller's list.
 */
#include "game/elements/fire/ground/PropBladeSource.h"

#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

COMPONENT(PropBladeSource);

void PropBladeSource::CollectRemainingBladeRenderers(std::vector<MeshRenderer*>& into) {
  const auto collect = [&](const SceneObject& root) {
    for (MeshRenderer* blade :
         root.AllInChildren<MeshRenderer>(includeDisabled ? Search::IncludeInactive : Search::Active))
      if (std::find(into.begin(), into.end(), blade) == into.end()) into.push_back(blade);
  };
  if (roots.empty()) collect(Owner());
  for (const Ref<SceneObject>& root : roots)
    if (root) collect(*root);
}

}  // namespace Doduva::Bola
