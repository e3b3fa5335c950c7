/*
 * Turns collisions on or off between every collider of one object and every one of the other,
 * inactive ones included.
 */
#include "game/gimmicks/PassThrough.h"

#include "engine/physics/Physics.h"

namespace Doduva {

void PassThrough::Between(const SceneObject& a, const SceneObject& b, bool pass) {
  const auto others = b.AllInChildren<Collider>(Search::IncludeInactive);
  for (Collider* one : a.AllInChildren<Collider>(Search::IncludeInactive))
    for (Collider* other : others) Physics::IgnorePair(*one, *other, pass);
}

}  // namespace Doduva
