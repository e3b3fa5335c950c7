/*
 * Walks lists of references and switches their targets on or off, skipping empty references. Open
 * runs the steps in a fixed order, and each step can also be called alone.
 */
#include "game/levels/GateActivation.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/magnet/MagneticMetal.h"

namespace Doduva {

void GateActivation::Open(const List<SceneObject>& activate, const List<Component>& enable,
                          const List<Collider>& enableColliders, const List<Rigidbody>& wake,
                          const List<SceneObject>& deactivate) {
  // Comes before Activate, so an object in both lists ends up active.
  Deactivate(deactivate);
  Activate(activate);
  Enable(enable);
  EnableColliders(enableColliders);
  // Comes last, so that bodies are released when their objects are active and their colliders are
  // on; otherwise they could start to move without them.
  Wake(wake);
}

void GateActivation::Activate(const List<SceneObject>& objects) {
  for (const auto& object : objects)
    if (object) object->SetActive(true);
}
void GateActivation::Deactivate(const List<SceneObject>& objects) {
  for (const auto& object : objects)
    if (object) object->SetActive(false);
}
void GateActivation::Enable(const List<Component>& components) {
  for (const auto& component : components)
    if (component) component->SetEnabled(true);
}
void GateActivation::EnableColliders(const List<Collider>& colliders) {
  for (const auto& collider : colliders)
    if (collider) collider->SetEnabled(true);
}
void GateActivation::Wake(const List<Rigidbody>& bodies) {
  for (const auto& body : bodies) {
    if (!body) continue;
    body->SetKinematic(false);
    // The metal is looked up on the body's own object; a body without one is just released.
    if (auto* metal = body->Owner().Get<Bola::MagneticMetal>()) metal->SetEnabled(true);
  }
}

}  // namespace Doduva
