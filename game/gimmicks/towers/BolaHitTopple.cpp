/*
 * A joint holds the body until it breaks or a bola's hit frees it. Both lead to Release, which
 * drops the joint and starts the wait for the layer change. A hit then sets velocity and spin
 * outright, and may do so again after the cooldown.
 */
#include "game/gimmicks/towers/BolaHitTopple.h"

#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(BolaHitTopple);

void BolaHitTopple::OnCreate() { Owner().Get<FixedJoint>()->Broken.Add(this, &BolaHitTopple::Release); }

void BolaHitTopple::Release() {
  if (auto* joint = Owner().Get<FixedJoint>()) {
    joint->SetEnabled(false);  // destroyed alone it would hold for one more step
    Destroy(joint);
  }
  // Any joint still there is dropped on each call, but only the first call starts the timer.
  if (std::exchange(released_, true)) return;
  After(debrisDelay, [this] {
    const int debris = Layers::Named("Debris");
    if (debris < 0) return;
    if (hitColliders.empty()) Owner().SetLayerInChildren(debris);
    for (const auto& collider : hitColliders)
      if (collider) collider->Owner().SetLayer(debris);
  });
}

void BolaHitTopple::OnBolaObstacleHit(Vec3, Vec3 direction) {
  auto& body = *Owner().Get<Rigidbody>();
  // With a cooldown of 0.3 s, a hit at 2.0 s shuts out others until 2.3 s.
  if (body.IsKinematic() || Time::Now() < nextHitTime_) return;
  nextHitTime_ = Time::Now() + cooldown;
  // Comes before the velocities, which the joint would otherwise hold back.
  Release();
  const Vec3 way = DirectionOr(Flat(direction), Forward);
  body.SetVelocity(way * pushSpeed + Up * upSpeed);
  body.SetAngularVelocity(KnockDown::RunOverSpinAxis(way) * tipSpin);
  ++hitCount_;
}

}  // namespace Doduva
