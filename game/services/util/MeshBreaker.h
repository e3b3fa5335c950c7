// Breaks things into flying pieces, along random planes through their middle.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Maths.h"
#include "game/services/Names.h"

namespace Engine {
class Material;
class MeshRenderer;
}  // namespace Engine

namespace Pelko {

class MeshBreaker {
 public:
  struct Explosion {
    Vec3 position{};
    float force = 0;   // N, for one step
    float radius = 1;  // m
  };

  // Each is cut in two, and each half again, cutCount times over: up to 2^cutCount pieces. All of them show that
  // material. Kept targets stay as one of their pieces, but don't fly; others go.
  static void Break(const std::vector<MeshRenderer*>& cutRenderers, const std::shared_ptr<Material>& cutFaceMaterial,
                    int cutCount, const Explosion& explosion, bool keepTarget);
};

}  // namespace Pelko
