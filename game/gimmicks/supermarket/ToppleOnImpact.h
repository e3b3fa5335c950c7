// A shelf that falls over, once, when somebody or something heavy flies against it. Its goods fly ahead.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva {

class ToppleOnImpact : public Component {
 public:
  static constexpr bool Single = true;

  float minImpactSpeed = 1.2f;       // m/s
  float minOtherMass = 4;            // kg; people count whatever they weigh
  float centerOfMassHeight = 1.05f;  // m, as it falls: the upper boards are full
  float tipSpin = 2.2f;              // rad/s about its lower edge at first
  std::vector<Ref<Rigidbody>> goods;
  float goodsSpillSpeed = 1.5f;  // m/s
  FIELDS(minImpactSpeed, minOtherMass, centerOfMassHeight, tipSpin, goods, goodsSpillSpeed)

  void Topple(Vec3 direction);
  bool Toppled() const { return toppled_; }

  static bool ShouldTopple(float relativeSpeed, float otherMass, bool otherIsRagdoll, float minSpeed, float minMass) {
    return relativeSpeed >= minSpeed && (otherIsRagdoll || otherMass >= minMass);
  }

  void OnContactBegin(const Contact& contact) override;

 private:
  bool toppled_ = false;
};

}  // namespace Doduva
