// Something loose and light, a hay bale for example, that a bola of wind blows up and away when it binds or lands near
// it.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"

namespace Doduva::Bola {

class HayWindLift : public Component, public IElementFieldListener {
 public:
  using Companions = With<Rigidbody>;
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  float radius = 4;           // m across the floor, whatever the heights
  float upSpeed = 6;          // m/s
  float pushSpeed = 2.5f;     // m/s away from the wind; little, so that it stays in the level
  float spinDegPerSec = 360;  // about any axis
  float cooldown = 0.5f;      // s until it can fly again
  FIELDS(radius, upSpeed, pushSpeed, spinDegPerSec, cooldown)

  int LiftCount() const { return liftCount_; }

  static bool ShouldLift(const BolaElementDefinition* element, Vec3 point, Vec3 position, float radius);
  static Vec3 LiftVelocity(Vec3 point, Vec3 position, float upSpeed, float pushSpeed);

  void OnElementReached(Vec3 point, const Element& element) override { Lift(point, element.get()); }

  void OnCreate() override { body_ = Owner().Get<Rigidbody>(); }
  void OnEnable() override;
  void OnDisable() override;

 private:
  void Lift(Vec3 point, const BolaElementDefinition* element);

  Ref<Rigidbody> body_;
  float nextLiftTime_ = 0;  // s
  int liftCount_ = 0;
};

}  // namespace Doduva::Bola
