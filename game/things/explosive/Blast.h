// Whom an explosion throws, whatever has blown up: everybody round it, and all that lies loose there. What is bound or
// fixed stays.
#pragma once

#include "engine/base/Maths.h"
#include "engine/core/Layers.h"
#include "game/Names.h"
#include "game/gimmicks/GimmickRagdoll.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

struct Blast {
  Vec3 center;
  float radius;          // m; 0: it throws nobody
  float speed, upSpeed;  // m/s at the centre, less further out
  Spares spares{};
  const SceneObject* spared = nullptr;  // with all that belongs to it: what blows up, or who wears it
  LayerMask layers{Layers::All};

  void ThrowAround() const;

 private:
  Vec3 VelocityAt(Vec3 point) const;
  void Throw(RagdollBindable& person) const;
};

}  // namespace Doduva::Bola
