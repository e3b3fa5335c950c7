// A floor that moves, such as the bed of a lorry. What lies, burns or is frozen on it goes along: whoever puts
// something on the ground tells Attach of it. Below it people ride along, too.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class MovingFloorCarrier : public Component {
 public:
  static constexpr bool Single = true;

  float radius = 3.2f;           // m round its object
  float heightTolerance = 0.6f;  // m above or below that
  FIELDS(radius, heightTolerance)

  static MovingFloorCarrier* TryGetAt(Vec3 worldPoint);  // the nearest one that holds the point; null: solid ground
  // False when the ground doesn't move there. The point is where it touches the ground.
  static bool Attach(SceneObject* object, Vec3 groundPoint);
  static bool Attach(SceneObject* object);
  static int LiveCount();
  int AttachedCount() const { return attachedCount_; }

  static bool IsInside(Vec3 center, float radius, float heightTolerance, Vec3 point);
  static bool IsUnitScale(Vec3 scale);

  void OnEnable() override;
  void OnDisable() override;

 private:
  bool CanCarry();  // a scaled floor would distort what lies on it

  int attachedCount_ = 0;
  bool warnedScale_ = false;
};

}  // namespace Doduva
