#include "game/elements/magnet/MagneticMetal.h"

#include "engine/core/PerRun.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(MagneticMetal);

namespace {
PerRun<std::vector<Ref<MagneticMetal>>> all;
}

const std::vector<Ref<MagneticMetal>>& MagneticMetal::All() { return *all; }

void MagneticMetal::OnCreate() {
  holder_ = Owner().InParents<RagdollBindable>(Search::IncludeInactive);
  body_ = Owner().Get<Rigidbody>();
}

void MagneticMetal::OnEnable() { all->emplace_back(this); }
void MagneticMetal::OnDisable() { std::erase(*all, this); }

Rigidbody* MagneticMetal::TryGetFreeBody() {
  if (!body_) body_ = Owner().Get<Rigidbody>();
  return body_ && !body_->IsKinematic() ? body_.get() : nullptr;
}

}  // namespace Doduva::Bola
