// A belt that runs in a loop, as under luggage or sushi: two straights along its own z, joined by two half circles.
// Whatever lies on it goes round, the bound and the frozen, too; whoever stands there doesn't.
#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva {

class CarouselLoopFlow : public Component {
 public:
  float straightHalf = 2.85f;      // m, half of a straight
  float laneRadius = 0.95f;        // m from the middle line: where loads settle
  float plateRadius = 1.45f;       // m to its outer edge
  float surfaceTop = 0.4f;         // m
  float speed = 0.6f;              // m/s
  float grip = 6;                  // m/s² with which it takes loads along
  float lanePull = 1.5f;           // 1/s back to the lane, or they would leave it in the bends
  std::string seamPrefix{"Seam"};  // children with that name move along; copies fill the loop
  float seamSpacing = 0.45f;       // m
  FIELDS(straightHalf, laneRadius, plateRadius, surfaceTop, speed, grip, lanePull, seamPrefix, seamSpacing)

  float Speed() const { return speed; }
  int SeamCount() const { return static_cast<int>(seams_.size()); }
  float Phase() const { return phase_; }  // m
  float Perimeter() const { return LoopLength(straightHalf, laneRadius); }

  // ---- The loop in its own plane: x, and z as y
  struct Place {
    Vec2 point{};
    float yawDeg = 0;
  };
  static float LoopLength(float half, float radius) { return 2 * Pi * radius + 4 * half; }
  static int SeamCountFor(float perimeter, float spacing);
  static Vec2 FromSpine(Vec2 at, float half) { return at - Vec2{0, Clamp(at.y, -half, half)}; }
  static float DistanceToSpine(Vec2 at, float half) { return Length(FromSpine(at, half)); }
  static Vec2 TangentAt(Vec2 at, float half);
  static Vec2 CarryVelocity(Vec2 at, float half, float lane, float speed, float pull);
  static float YawRateAt(Vec2 at, float half, float speed);  // rad/s
  static Place PointOnLoop(float s, float half, float radius);

  void OnStart() override;
  void OnFrame() override;
  void OnPhysicsStep() override;

 private:
  void PlaceSeams();
  bool IsOnPlates(Vec3 point) const;
  void Carry(Rigidbody& body, float dt) const;

  std::vector<Ref<SceneObject>> seams_;
  float seamY_ = 0;
  float phase_ = 0;
};

}  // namespace Doduva
