// A place in a level where somebody with a fitting role may stand.
#pragma once

#include <string>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class RoleSpot : public Component {
 public:
  std::string kind;     // as in EnemyRole::spotKinds
  float radius = 0.5f;  // m of room
  FIELDS(kind, radius)

  const std::string& Kind() const { return kind; }
  float Radius() const { return radius; }
};

}  // namespace Doduva::ActiveRagdoll
