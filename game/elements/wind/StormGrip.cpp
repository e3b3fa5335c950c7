#include "game/elements/wind/StormGrip.h"

#include "engine/core/Time.h"

namespace Doduva::Bola {

COMPONENT(StormGrip);

void StormGrip::OnSwept() {
  constexpr float lull = 0.4f;  // s: longer than tornadoes take to look round again
  auto* walker = Owner().Get<ActiveRagdoll::RagdollWalker>();
  const bool walksOn = !firm && walker->LocomotionSpeed() > 0;  // out of the storm, if he can
  if (!IsInStorm() && !walksOn) walker->Hold(*this, {.alert = true, .pose = firm ? "Flutter" : "Cower"});
  remaining_ = lull;
}

void StormGrip::OnFrame() {
  if (!IsInStorm()) return;
  remaining_ -= Time::Delta();
  if (!IsInStorm()) Owner().Get<ActiveRagdoll::RagdollWalker>()->LetGo(*this);
}

}  // namespace Doduva::Bola
