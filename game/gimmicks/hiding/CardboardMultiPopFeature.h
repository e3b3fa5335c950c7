// One bola sets off every cardboard box within its reach: all at once, outward from where it struck
// (CardboardMultiPopA), or one after the other along its way (CardboardMultiPopB).
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Doduva::Bola {
class BolaView;
}

namespace Doduva {

class CardboardMultiPopFeature
    : public ExclusiveKeys<LevelFeatureKeys::CardboardMultiPopA, LevelFeatureKeys::CardboardMultiPopB> {
 public:
  static constexpr float KeyedAwaySpeed = 2.5f;  // m/s of a box that is set off in one of these ways

  static float Reach(const Bola::BolaView* bola);  // m in which a throw binds several people, too

  // Away from the side that was struck, by up to 45 degrees.
  static Vec3 HitAimDirection(Vec3 direction, Vec3 hitPoint, Vec3 boxCentre, float halfWidth);

  struct Push {
    Vec3 direction{};
    float speedScale = 1, delay = 0;  // s
  };
  static Push PushOf(FeatureArm arm, Vec3 direction, Vec3 hitPoint, Vec3 boxPosition, float reach);
};

}  // namespace Doduva
