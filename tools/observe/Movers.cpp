/*
 * Watches the machines and animals that go about in a level, and tells which of them stand still
 * and whether somebody is in their way. Look is meant to be called again and again: it compares
 * each one's place with the one remembered in ways_. IsStoppedBySomebody uses none of that memory
 * and judges the scene as it is at that moment.
 */
#include "tools/observe/Movers.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/animals/bicycles/BicycleRunner.h"
#include "game/animals/dogs/LeashRunner.h"
#include "game/animals/gorilla/GorillaCharge.h"
#include "game/animals/hunters/DinoRunner.h"
#include "game/animals/riding/HorseRunner.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/gimmicks/supermarket/CartPushLoop.h"
#include "game/gimmicks/traffic/RunawayCar.h"
#include "game/gimmicks/traffic/TrafficCar.h"
#include "game/gimmicks/vehicles/ForkliftShuttle.h"
#include "game/gimmicks/vehicles/RobotVacuum.h"
#include "game/people/bound/RagdollBindable.h"

using namespace Engine;
using namespace Doduva;
using namespace Doduva::Bola;

namespace {

// Gathers the components of several classes in one list. The empty vectors do nothing but carry
// the class to search for into the lambda.
template <class... Kinds>
std::vector<Component*> All() {
  std::vector<Component*> all;
  const auto add = [&]<class Kind>(std::vector<Kind*> found) {
    FindAll(found);
    all.insert(all.end(), found.begin(), found.end());
  };
  (add(std::vector<Kinds*>()), ...);
  return all;
}

std::vector<Component*> AllMachines() {
  return All<BicycleRunner, CartPushLoop, DinoRunner, ForkliftShuttle, GorillaCharge, HorseRunner, LeashRunner,
             RobotVacuum, RunawayCar, TrafficCar>();
}

// The body may move away from the object that carries the script, so its centre of mass comes
// first.
Vec3 PlaceOf(const Component& machine) {
  const auto* body = machine.Owner().InChildren<Rigidbody>();
  return body ? body->WorldCenterOfMass() : machine.Owner().Position();
}

// Four kinds tell by their phase whether they are on their way. The others want to go on until a
// target of their own is bound; people riding along don't count, and without targets the answer is
// yes.
bool WantsToGoOn(const Component& machine) {
  if (const auto* bicycle = dynamic_cast<const BicycleRunner*>(&machine))
    return bicycle->CurrentPhase() == BicycleRunner::Phase::Circling;
  if (const auto* cart = dynamic_cast<const CartPushLoop*>(&machine))
    return cart->Current() == CartPushLoop::State::Pushing;
  if (const auto* dinosaur = dynamic_cast<const DinoRunner*>(&machine)) return dinosaur->Phase() == DinoPhase::Circling;
  if (const auto* dog = dynamic_cast<const LeashRunner*>(&machine))
    return dog->CurrentPhase() == LeashRunner::Phase::Running;
  const auto targets = machine.Owner().AllInChildren<IBindable>();
  return std::none_of(targets.begin(), targets.end(), [](const IBindable* target) {
    return target->IsBound() && !dynamic_cast<const RagdollBindable*>(target);  // itself, not its rider
  });
}

}  // namespace

// One that turns about or tries again doesn't get on either.
void Movers::Look() {
  constexpr float onTheSpot = 0.3f;  // m
  for (Component* machine : AllMachines()) {
    const Vec3 place = PlaceOf(*machine);
    // The first look just notes the place. The distance is then 0, so a newcomer counts as
    // standing.
    Way& way = ways_.try_emplace(machine, Way{place}).first->second;
    way.stands = Distance(place, way.place) < onTheSpot;
    if (way.stands) continue;
    // The place moves along only after 0.3 m, so slow ones add up: at 0.12 m a look, the third
    // look finds 0.36 m and counts a step.
    way.place = place;
    ++way.steps;
  }
}

bool Movers::IsStoppedBySomebody(const Component& machine) {
  constexpr float near = 0.25f, limb = 0.1f;  // m
  if (!WantsToGoOn(machine)) return false;
  const auto parts = machine.Owner().AllInChildren<Collider>();
  // Triggers are left out, as they don't hold anything up.
  const auto isNear = [&](Vec3 point, float distance) {
    return std::any_of(parts.begin(), parts.end(), [&](const Collider* part) {
      return !part->IsTrigger() && Distance(part->ClosestPoint(point), point) < distance;
    });
  };
  std::vector<RagdollBindable*> people;
  FindAll(people);
  for (const RagdollBindable* person : people) {
    // Whoever belongs to the machine, such as its rider, is always near and can't be what stops
    // it.
    if (!person->HasParts() || person->Owner().IsBelow(machine.Owner())) continue;
    // Measured to the middle of a limb, so its thickness is added: 0.35 m in all.
    for (const auto& part : person->controller->Parts())
      if (part.body && isNear(part.body->WorldCenterOfMass(), near + limb)) return true;
  }
  std::vector<IceCrystalPresenter*> crystals;
  FindAll(crystals);
  // For ice, the point nearest to the machine's centre is taken, and that one has to lie within
  // 0.25 m of a collider. Crystals without a collider are passed over.
  return std::any_of(crystals.begin(), crystals.end(), [&](const IceCrystalPresenter* crystal) {
    const Collider* ice = crystal->BodyCollider();
    return ice && isNear(ice->ClosestPoint(PlaceOf(machine)), near);
  });
}
