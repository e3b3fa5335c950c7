/*
 * Remembers the people a thing passes through, and makes them solid to it again once they are
 * outside. Callers add somebody, then regularly hand in who is still inside.
 */
#include "game/gimmicks/PassedPeople.h"

#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/traffic/CarBlastFeature.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

// False for somebody already listed, so a caller can act on the first time only.
bool PassedPeople::Add(const SceneObject& thing, Person& person) {
  if (std::ranges::find(people_, &person) != people_.end()) return false;
  people_.emplace_back(&person);
  GimmickVehicleKit::PassThrough(thing, person.Owner());
  return true;
}

void PassedPeople::MeetThoseOutside(const SceneObject& thing, std::span<Person* const> inside) {
  std::erase_if(people_, [&](const Ref<Person>& person) {
    // Destroyed people are just dropped; there is nothing left to collide with.
    if (!person) return true;
    const bool isOutside = std::ranges::find(inside, person.get()) == inside.end();
    if (isOutside) GimmickVehicleKit::PassThrough(thing, person->Owner(), false);
    return isOutside;
  });
}

void PassedPeople::MeetThoseOutside(const Rigidbody& thing) {
  // Spares the search when nobody is being passed.
  if (IsEmpty()) return;
  const CarBlastMath::Box box = CarBlastFeature::BoxOf(thing);
  MeetThoseOutside(thing.Owner(), GimmickRagdoll::WithinBox(box.center, box.halfExtents, box.rotation));
}

}  // namespace Doduva
