// A burnt disc on the floor. It shows bit by bit and never fades.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class MeshRenderer;
}

namespace Doduva::Bola {

class GroundScorchMark : public Component {
 public:
  static constexpr bool Single = true;

  Ref<MeshRenderer> discRenderer;  // the first one below unless set; its material knows "_Reveal", 0..1
  FIELDS(discRenderer)

  void Place(Vec3 floorPoint, float radius, float yawDeg);  // m
  void SetReveal01(float value);
  float Reveal01() const { return reveal_; }
  float Radius() const { return radius_; }

  void OnCreate() override;

 private:
  float reveal_ = 0;
  float radius_ = 0.05f;  // m
};

}  // namespace Doduva::Bola
