/*
 * Hangs a new child below the given object with the inverse of its scale, so that the two cancel
 * out.
 */
#include "game/people/bound/CoilAnchor.h"

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Bola {

SceneObject& CoilAnchor::Make(SceneObject& parent) {
  // 2 gives 0.5 and -2 gives -0.5; a scale near 0 counts as 1e-4, which avoids a division by zero.
  const auto inverse = [](float scale) { return 1 / std::copysign(std::max(std::abs(scale), 1e-4f), scale); };
  const Vec3 scale = parent.Scale();
  auto& anchor = *new SceneObject("CoilAnchor", &parent);
  anchor.SetLocalScale({inverse(scale.x), inverse(scale.y), inverse(scale.z)});
  return anchor;
}

}  // namespace Doduva::Bola
