// Lets the pattern of a floor or wall repeat by metres, whatever its size.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Mesh;
}

namespace Doduva {

class StageSurfaceTiling : public Component {
 public:
  static constexpr bool Single = true;

  float tileMeters = 1.5f;  // that one repeat covers, at least 0.05
  FIELDS(tileMeters)

  void Apply();  // needs a mesh renderer on its object
  static Vec4 ComputeTilingST(Vec3 size,
                              float tileMeters);        // repeats along the two larger sides of a box of that size, m
  static Vec4 ForMesh(Vec4 repeats, const Mesh& mesh);  // the same for a mesh whose texture coordinates don't end at 1

  void OnEnable() override { Apply(); }
};

}  // namespace Doduva
