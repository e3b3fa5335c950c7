// Wheels and pedals of a bicycle, which turn as fast as it moves over the ground.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva {

class BicycleShatter;

class BicycleWheels : public Component {
 public:
  static constexpr bool Single = true;

  Ref<SceneObject> frontWheel, rearWheel;  // round their x axes, as large as they stand high
  Ref<SceneObject> pedalShaft;
  std::vector<Ref<SceneObject>> pedals;  // stay level
  float pedalGearRatio = 0.42f;          // turns of the shaft for one of the front wheel
  FIELDS(frontWheel, rearWheel, pedalShaft, pedals, pedalGearRatio)

  void OnCreate() override;
  void OnFrame() override;

 private:
  Ref<Rigidbody> body_;
  Ref<BicycleShatter> shatter_;
  float frontRadius_ = 0, rearRadius_ = 0;  // m
};

}  // namespace Doduva
