// The pieces of a pane or of a round glass, cut while the level loads. Each lies where it was in the glass, with its
// own middle and its own front.
#pragma once

#include <vector>

#include "engine/picture/Renderer.h"
#include "game/Names.h"

namespace Doduva {

class GlassShards {
 public:
  static SceneObject& CutFrom(MeshRenderer& glass, bool isRound, int count);  // below it, inactive

  static Vec3 OutwardAt(Vec3 local) { return DirectionOr(Flat(local), Forward); }  // of a round glass
};

}  // namespace Doduva
