#include "game/elements/ice/IceCrystalPresenter.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace Doduva::Bola {

COMPONENT(IceCrystalPresenter);

PerRun<Event<IceCrystalPresenter&>> IceCrystalPresenter::PhysicsAttachedEvent;

// No crystals yet.
IceCrystalPresenter* IceCrystalPresenter::Spawn(const std::shared_ptr<BolaElementDefinition>&, const CrystalFit&, SceneObject*) {
  return nullptr;
}
IceCrystalPresenter* IceCrystalPresenter::TryGetForOwner(const SceneObject*) { return nullptr; }
void IceCrystalPresenter::BeginDevour() {}
void IceCrystalPresenter::StopMist() {}

}  // namespace Doduva::Bola
