// The meshes of a plant that shrink away once it has burnt out.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/fire/ground/IBurnBladeSource.h"

namespace Doduva::Bola {

class PropBladeSource : public Component, public IBurnBladeSource {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<SceneObject>> roots;  // they and all below them; none: all of this object
  bool includeDisabled = false;         // inactive ones, too
  FIELDS(roots, includeDisabled)

  int RootCount() const { return std::max(static_cast<int>(roots.size()), 1); }
  void CollectRemainingBladeRenderers(std::vector<MeshRenderer*>& into) override;
};

}  // namespace Doduva::Bola
