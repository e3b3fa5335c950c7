// For developers: binds and freezes people by itself, then throws everybody, and in the next rounds takes the floor
// away or has heavy things strike them.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class BolaElementDefinition;

class ThrowSampler : public Component {
 public:
  struct Stroke {
    float at = 1;                                    // s
    Ref<SceneObject> from, to;                       // a little past both
    std::shared_ptr<BolaElementDefinition> element;  // none: a plain bola
    float height = 1;                                // m above their feet
    FIELDS(at, from, to, element, height)
  };
  std::vector<Stroke> strokes;
  float at = 6;                // s until it happens,
  float rest = 6;              // and then until the next round
  Vec3 velocity{0, 5, -1.5f};  // m/s, of whoever is thrown
  Ref<SceneObject> floor;
  std::vector<Ref<Rigidbody>> carts;  // kinematic until they strike
  Vec3 cartVelocity{7, 0, 0};
  FIELDS(strokes, at, rest, velocity, floor, carts, cartVelocity)

  void OnStart() override;

 private:
  Routine Play();
  void Draw(const Stroke& stroke) const;
  void Strike(int round) const;
};

}  // namespace Doduva::Bola
