// A piece of a shattered meteor: it flies, spins, stays where it comes down, and shrinks away at its end. It touches
// nothing but the ground.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class MeteorChunk : public Component {
 public:
  struct Flight {
    Vec3 velocity{};  // m/s
    Vec3 spinAxis{0, 1, 0};
    float spinDegPerSec = 0;  // degrees/s
    float groundY = 0;        // m
    float radius = 0.05f;     // m of its middle over the ground
    float lifetime = 0.1f;    // s
  };
  void Init(const Flight& flight);  // as large as it is now
  bool Landed() const { return landed_; }

  static float ShrinkScale(float age, float lifetime);  // 1..0

  void OnFrame() override;

 private:
  void Fly(float dt);

  Flight flight_;
  float age_ = 0;  // s
  bool landed_ = false;
  Vec3 baseScale_{1, 1, 1};
};

}  // namespace Doduva::Bola
