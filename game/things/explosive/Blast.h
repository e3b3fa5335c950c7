// An explosion, whatever has blown up. It throws everybody round it and all that lies loose there, but nothing bound or
// fixed; it lights what burns easily, as far as the IgniteOnElement of what blows up says, and frightens people.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Event.h"
#include "engine/core/Layers.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class IIgnitionExplosionSource;

struct Blast {
  static PerRun<Event<const Blast&>> WentOff;

  Vec3 center;
  SceneObject* source = nullptr;  // what blows up, or who wears it: spared with all that belongs to it
  float radius = 0;               // m; 0: it throws nobody
  float speed = 0, upSpeed = 0;   // m/s at the centre, less further out
  Spares spares{};
  LayerMask layers{Layers::All};

  void GoOff() const;
  bool IsOneOf(const std::vector<Ref<IIgnitionExplosionSource>>& explosives) const;  // or there are none to choose from

 private:
  IIgnitionExplosionSource* Explosive() const;
  void ThrowAround() const;
  void Frighten() const;
  Vec3 VelocityAt(Vec3 point) const;
  void Throw(RagdollBindable& person) const;
};

}  // namespace Doduva::Bola
