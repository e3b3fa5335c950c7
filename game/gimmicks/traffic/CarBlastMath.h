// How a car flies that a bola has struck.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class CarBlastConfig;

struct CarLaunch {
  Vec3 velocity{}, angularVelocity{};  // m/s, rad/s
};

class CarBlastMath {
 public:
  struct Box {  // of the car, round its centre of mass
    Vec3 center{}, halfExtents{};
    Quat rotation;

    float HalfSizeAlong(Vec3 axis) const;
  };
  struct Chance {
    float speed01 = 0.5f, yaw01 = 0.5f;
    Vec3 axis{};  // unit
  };
  struct Weight {
    float mass = 1;
    Vec3 inertia{1, 1, 1};  // kg·m²
    Quat inertiaRotation;   // in the world
  };

  static Vec3 FlatDir(Vec3 direction) { return DirectionOr(Flat(direction), Forward); }
  // To the side and up from the middle, −1..1 from edge to edge, seen along the bola's way.
  static Vec2 HitOffsets(const Box& car, Vec3 hitPoint, Vec3 flatDir);

  static CarLaunch ArmA(const Box& car, Vec3 hitPoint, Vec3 direction, const CarBlastConfig& config,
                        const Chance& chance);
  static CarLaunch ArmB(Vec3 center, Vec3 hitPoint, Vec3 direction, const Weight& weight, const CarBlastConfig& config);
  static CarLaunch Cap(CarLaunch launch, const CarBlastConfig& config);

  struct View {
    Vec3 position{}, forward{0, 0, 1};
    float halfWidthPerDepth = 1;
  };
  // Slower to the side, so that after so many seconds it is still between the picture's sides.
  static Vec3 KeepInView(Vec3 center, Vec3 velocity, float seconds, const View& view, float margin);

  // m to lift it out of the ground.
  static float ClearanceLift(float bottomY, float groundTopY, float margin, float maxLift) {
    return Clamp(groundTopY + margin - bottomY, 0.0f, std::max(maxLift, 0.0f));
  }
};

}  // namespace Doduva
