/*
 * Throws riders off a turning platform, on demand through FlingAll and Eject, or when one is bound
 * in his seat. OnStart listens for the binding, and HopOff gives the way out. Eject stops
 * listening first, so the two ways don't both launch the same person.
 */
#include "game/gimmicks/rides/RideRiders.h"

#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(RideRiders);

void RideRiders::OnStart() {
  for (const auto& mount : mounts) {
    auto* person = mount ? mount->Owner().Get<Bola::RagdollBindable>() : nullptr;
    if (!person) continue;
    person->SuppressBindPopOnce();
    person->BoundEvent().Add(this, [this, person, seat = mount] {
      if (!seat || !IsAboard(*seat)) return;
      // Put off so that the binding is dealt with before he is launched; the Ref covers his
      // vanishing in between.
      After(0, [this, rider = Ref<Bola::RagdollBindable>(person)] {
        if (rider) GimmickRagdoll::Launch(rider.get(), HopOff(rider->Owner().Position()), 0, {.bound = false});
      });
    });
  }
}

// Also out of his saddle: two in one rope are drawn together before they are bound.
bool RideRiders::IsAboard(const RagdollMountRider& rider) const {
  constexpr float margin = 1;  // m
  if (!rider.saddleAnchor) return false;
  const Vec3 body = GimmickRagdoll::BodyPoint(rider.Owner().Get<Bola::RagdollBindable>());
  // Measured from the middle, not from the seat: with a saddle 4 m out, a body up to 5 m out is
  // still aboard, on whichever side.
  return FlatDistance(body, Center()) <= FlatDistance(rider.saddleAnchor->Position(), Center()) + margin;
}

// Before or behind the ride: across the picture there is no room.
Vec3 RideRiders::HopOff(Vec3 from) const {
  const Vec3 out = Flat(from - Center());
  // Sideways counts for 0.3, so (1, 0, 1) becomes (0.3, 0, 1) before it is scaled to outSpeed.
  // From the very middle he goes towards -z.
  return DirectionOr({out.x * 0.3f, 0, out.z}, Vec3(0, 0, -1)) * outSpeed + Up * (upSpeed * 0.8f);
}

bool RideRiders::IsRiding(int index) const {
  return index >= 0 && index < Count() && mounts[index] && mounts[index]->saddleAnchor && mounts[index]->IsFollowing();
}

bool RideRiders::Eject(int index, Vec3 velocity) {
  if (!IsRiding(index)) return false;
  // The throw itself counts as bound and would otherwise set off the hop as well.
  if (auto* person = mounts[index]->Owner().Get<Bola::RagdollBindable>()) person->BoundEvent().Remove(this);
  mounts[index]->ThrowOff(velocity, tumbleDegPerSecond);
  return true;
}

int RideRiders::FlingAll(float degPerSecond) {
  int flung = 0;
  for (int i = 0; i < Count(); ++i)
    if (IsRiding(i))
      flung += Eject(
          i, FlingVelocity(mounts[i]->Owner().Position(), Center(), degPerSecond, tangentScale, outSpeed, upSpeed));
  return flung;
}

Vec3 RideRiders::FlingVelocity(Vec3 at, Vec3 center, float degPerSecond, float tangentScale, float outSpeed,
                               float upSpeed) {
  const Vec3 out = Flat(at - center);
  // The push along the turn grows with the distance, the outward one doesn't. At (2, 0, 0) from
  // the middle, 90 degrees/s, scale 1.3, out 3.5 and up 5 it gives about (3.5, 5, -4.1).
  return DirectionOr(out, Zero) * outSpeed + Cross(Up, out) * (degPerSecond * DegToRad * tangentScale) + Up * upSpeed;
}

}  // namespace Doduva
