/*
 * Rolls the wheels and the pedal shaft by the ground that the body covers in a frame, until the
 * bicycle is broken.
 */
#include "game/animals/bicycles/BicycleWheels.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/animals/bicycles/BicycleShatter.h"

namespace Doduva {

COMPONENT(BicycleWheels);

void BicycleWheels::OnCreate() {
  body_ = Owner().Get<Rigidbody>();
  shatter_ = Owner().Get<BicycleShatter>();
  const auto radius = [&](const Ref<SceneObject>& wheel) {
    // The height of the wheel's centre over the bicycle's origin is taken as its radius, so the
    // origin has to lie on the ground.
    return wheel ? Owner().PointToLocal(wheel->Position()).y * Owner().Scale().y : 0;
  };
  frontRadius_ = radius(frontWheel);
  rearRadius_ = radius(rearWheel);
}

void BicycleWheels::OnFrame() {
  if (!body_ || (shatter_ && shatter_->IsBroken())) return;
  const float way = Length(Flat(body_->Velocity())) * Time::Delta();
  const auto roll = [&](const Ref<SceneObject>& object, float radius, float ratio) {
    if (object && radius > 0.01f)
      object->SetLocalRotation(object->LocalRotation() * AngleAxis(way / radius * ratio * RadToDeg, Right));
  };
  roll(frontWheel, frontRadius_, 1);
  roll(rearWheel, rearRadius_, 1);
  // Goes by the front radius, so the shaft makes 0.42 turns per front wheel turn by default, and
  // rests without that wheel.
  roll(pedalShaft, frontRadius_, pedalGearRatio);
  const Vec3 heading = Flat(Owner().Forward());
  if (LengthSquared(heading) < 1e-6f) return;
  // Set last and in world space, so that the roll of the shaft does not tip the pedals.
  for (const Ref<SceneObject>& pedal : pedals)
    if (pedal) pedal->SetRotation(LookRotation(heading));
}

}  // namespace Doduva
