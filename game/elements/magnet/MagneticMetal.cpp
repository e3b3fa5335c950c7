/*
 * Lists the metal that is enabled, for the current run, and hands it to a magnet. OnEnable and
 * OnDisable keep the list and the hub's registration in step; a bind reaction passes on only
 * magnets.
 */
#include "game/elements/magnet/MagneticMetal.h"

#include "engine/core/PerRun.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/magnet/MagnetAttractor.h"

namespace Doduva::Bola {

COMPONENT(MagneticMetal);

namespace {
PerRun<std::vector<Ref<MagneticMetal>>> all;
}

const std::vector<Ref<MagneticMetal>>& MagneticMetal::All() { return *all; }

void MagneticMetal::OnEnable() {
  all->emplace_back(this);
  ElementFieldHub::Register(this);
}

void MagneticMetal::OnDisable() {
  std::erase(*all, this);
  ElementFieldHub::Unregister(this);
}

// What somebody holds has no body of its own until it drops.
Rigidbody* MagneticMetal::TryGetFreeBody() {
  // Looked up again until one is found, since a body may be added later; a kinematic one doesn't
  // count as free.
  if (!body_) body_ = Owner().Get<Rigidbody>();
  return body_ && !body_->IsKinematic() ? body_.get() : nullptr;
}

void MagneticMetal::OnElementBindReaction(BolaView& bola, Vec3, const std::shared_ptr<BolaElementDefinition>& element) {
  if (element->kind == BolaElementKind::Magnet) MagnetAttractor::EnsureFor(bola, element).AddMetal(*this);
}

}  // namespace Doduva::Bola
