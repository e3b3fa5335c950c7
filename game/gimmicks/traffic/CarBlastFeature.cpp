/*
 * Turns a bola's hit into the flight of a car. Launch has one of two modes work out the
 * velocities, caps them, bends them to the camera's view and hands them to the body, once that is
 * clear of the ground and dynamic. BoxOf measures the car for mode A and for the lift.
 */
#include "game/gimmicks/traffic/CarBlastFeature.h"

#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Camera.h"
#include "game/gimmicks/traffic/CarBlastConfig.h"

namespace Doduva {

namespace {
// A box is measured as it lies in the car, or a car on its way round a corner would seem to be larger.
Bounds BoundsIn(const SceneObject& car, const Collider& collider) {
  const auto* box = dynamic_cast<const BoxCollider*>(&collider);
  if (!box) return collider.WorldBounds().Moved(car.WorldToLocal());
  return Bounds{box->Center(), box->Size() * 0.5f}.Moved(car.WorldToLocal() * collider.Owner().LocalToWorld());
}
}  // namespace

CarBlastMath::Box CarBlastFeature::BoxOf(const Rigidbody& car) {
  const Vec3 middle = car.CenterOfMass();
  Vec3 half{};
  for (const Collider* collider : car.Owner().AllInChildren<Collider>()) {
    if (!collider->IsEnabled() || collider->IsTrigger()) continue;
    const Bounds bounds = BoundsIn(car.Owner(), *collider);
    // The box is centred on the centre of mass, so the farther side counts for both: with the
    // centre at 0.3 and bounds from 0 to 1.4 the half size is 1.1.
    half = glm::max(half, glm::max(bounds.Max() - middle, middle - bounds.Min()));
  }
  // Without a usable collider it counts as a metre wide each way, before scaling.
  if (half == Zero) half = Vec3(0.5f);
  return {car.WorldCenterOfMass(), half * glm::abs(car.Owner().Scale()), car.Rotation()};
}

void CarBlastFeature::LiftClearOfGround(Rigidbody& car) {
  constexpr float margin = 0.05f, maxLift = 0.4f;  // m
  const CarBlastMath::Box box = BoxOf(car);
  const float half = box.HalfSizeAlong(Up);
  // Where no ray finds ground this stays, and ClearanceLift clamps it to no lift at all.
  float groundTop = -Infinity;
  for (const Vec2 corner : {Vec2{0, 0}, {0.9f, -0.9f}, {-0.9f, -0.9f}, {0.9f, 0.9f}, {-0.9f, 0.9f}}) {
    const Vec3 offset = box.rotation * (box.halfExtents * Vec3{corner.x, 0, corner.y});
    std::array<Hit, 16> room;
    // Each ray starts 0.5 m above the box and ends 0.5 m below it: with a half height of 0.7 it
    // runs 2.4 m. Hits with a body, such as the car itself, don't count as ground.
    for (const Hit& hit : Physics::RayAll(room, box.center + Flat(offset) + Up * (half + 0.5f), -Up, 2 * half + 1))
      if (!hit.body) groundTop = std::max(groundTop, hit.point.y);
  }
  const float lift = CarBlastMath::ClearanceLift(box.center.y - half, groundTop, margin, maxLift);
  if (lift > 0) car.SetPosition(car.Position() + Up * lift);
}

CarLaunch CarBlastFeature::Launch(Rigidbody& car, Vec3 hitPoint, Vec3 direction, const CarBlastConfig& config) {
  CarLaunch launch;
  const Vec3 center = car.WorldCenterOfMass();
  if (config.mode == CarBlastArm::A) {
    const float speed = Random::Value(), yaw = Random::Value();
    launch = CarBlastMath::ArmA(BoxOf(car), hitPoint, direction, config, {speed, yaw, Random::OnUnitSphere()});
  } else {
    launch = CarBlastMath::ArmB(center, hitPoint, direction,
                                {car.Mass(), car.Inertia(), car.Rotation() * car.InertiaRotation()}, config);
    // Mode B adds to the motion the car already has, while mode A replaces it.
    launch.velocity += car.Velocity();
    launch.angularVelocity += car.AngularVelocity() + Random::OnUnitSphere() * config.randomSpinRadPerSec;
  }
  launch = CarBlastMath::Cap(launch, config);
  if (const Camera* camera = Camera::Main()) {
    // Half the picture's width at a depth of 1 m: 60 degrees at 16:9 make 0.577 * 1.778, about
    // 1.03.
    const CarBlastMath::View view{camera->Owner().Position(), camera->Owner().Forward(),
                                  std::tan(camera->fieldOfView * 0.5f * DegToRad) * camera->Aspect()};
    launch.velocity =
        CarBlastMath::KeepInView(center, launch.velocity, config.viewKeepSeconds, view, config.viewMargin);
  }
  LiftClearOfGround(car);
  car.SetKinematic(false);
  car.SetDamping(0);
  // Raised before the spin is set, or the body's own limit could cut it; a higher limit stays.
  car.SetMaxAngularSpeed(std::max(car.MaxAngularSpeed(), config.maxSpinRadPerSec));
  car.Wake();
  car.SetVelocity(launch.velocity);
  car.SetAngularVelocity(launch.angularVelocity);
  return launch;
}

}  // namespace Doduva
