/*
 * Lowers the animation root of a raised person once the loose thing under him is gone. The first
 * physics step looks for that thing and switches the component off if there is none; later steps
 * only check whether it is still near his feet. Once begun, a fall goes on until the floor.
 */
#include "game/people/falls/LooseFooting.h"

#include <algorithm>
#include <array>

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/BindableProp.h"

namespace Doduva::Bola {

COMPONENT(LooseFooting);

void LooseFooting::ApplyIfRaised(RagdollBindable& person) {
  constexpr float step = 0.1f;  // m
  if (person.Owner().Position().y > step && person.controller) person.Owner().GetOrAdd<LooseFooting>();
}

void LooseFooting::OnPhysicsStep() {
  SceneObject* twin = Owner().Get<RagdollBindable>()->controller->TargetRoot();
  if (!twin || (!std::exchange(isLookedFor_, true) && !FindWhatHeStandsOn())) return SetEnabled(false);
  falls_ = falls_ || IsGoneFrom(twin->Position());
  if (falls_) Fall(*twin);
}

bool LooseFooting::FindWhatHeStandsOn() {
  constexpr float near = 0.15f;  // m
  std::array<Collider*, 64> found;
  for (const Collider* collider : Physics::OverlapSphere(found, Owner().Position(), near)) {
    thing_ = collider->Owner().InParents<BindableProp>();
    // Kinematic things don't count as loose, so the search goes on past them.
    if (thing_ && thing_->Body() && !thing_->Body()->IsKinematic()) return true;
  }
  return false;
}

bool LooseFooting::IsGoneFrom(Vec3 feet) const {
  constexpr float far = 0.2f;  // m
  if (!thing_) return true;
  const auto colliders = thing_->Owner().AllInChildren<Collider>();
  return std::ranges::none_of(
      colliders, [&](const Collider* collider) { return Distance(collider->ClosestPoint(feet), feet) < far; });
}

// His animation does, and the body goes with it.
void LooseFooting::Fall(SceneObject& twin) {
  const Vec3 feet = twin.Position();
  const float floor = FloorProbe::Below(feet + Up * 0.1f).y;
  // Gravity points down, so speed_ grows. At -9.81 and steps of 0.02 s, the first adds 0.196 m/s
  // and lowers him about 4 mm. The floor stops him, and he is never lifted.
  speed_ -= Physics::Gravity().y * Time::Delta();
  const float height = std::max(feet.y - speed_ * Time::Delta(), floor);
  if (height < feet.y) twin.SetPosition({feet.x, height, feet.z});
  if (height <= floor) SetEnabled(false);
}

}  // namespace Doduva::Bola
