// Lays a rectangle full of six-sided tiles below its object, all alike.
#pragma once

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva {

class RinkTiles : public Component {
 public:
  static constexpr int Order = -100;  // they lie there when others are created that work with them
  static constexpr bool Single = true;

  Ref<SceneObject> tile;  // of 1 m radius, a corner along x
  Vec2 size{7, 10};       // m across x and z; the outermost reach over the edge
  float tileRadius = 0.3f;
  FIELDS(tile, size, tileRadius)

  void OnCreate() override;
};

}  // namespace Doduva
