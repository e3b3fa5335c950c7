#include "game/people/head/RagdollSunglassesReveal.h"

#include "engine/core/Log.h"
#include "engine/picture/Renderer.h"
#include "game/people/head/RagdollDebrisLauncher.h"

namespace Doduva::Bola {

COMPONENT(RagdollSunglassesReveal);

void RagdollSunglassesReveal::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  ApplyVisibility(false);
}
void RagdollSunglassesReveal::OnEnable() { bindable_->BindReactionEvent.Add(this, &RagdollSunglassesReveal::HandleBindReaction); }
void RagdollSunglassesReveal::OnDisable() {
  if (bindable_) bindable_->BindReactionEvent.Remove(this);
}

void RagdollSunglassesReveal::ApplyVisibility(bool bound) {
  for (const Ref<SceneObject>& hidden : hiddenUntilBound)
    if (hidden) hidden->SetActive(bound || !wearSunglasses);
  if (sunglasses) sunglasses->SetEnabled(wearSunglasses && !bound);
}

void RagdollSunglassesReveal::HandleBindReaction() {
  if (std::exchange(revealed_, true)) return;
  if (wearSunglasses && sunglasses) {
    RagdollDebrisLauncher::Launch(&Owner(), sunglasses.get(), Zero,
                                  {.popUpSpeed = popUpSpeed, .popHorizSpeed = popHorizSpeed, .spinDeg = spinDeg,
                                   .randomTorqueImpulse = randomTorqueImpulse, .mass = debrisMass, .lifetime = debrisLifetime});
  }
  ApplyVisibility(true);
  Log::Info(fmt::format("[RagdollSunglassesReveal] {}: bind (wear={})", Owner().Name(), ToText(wearSunglasses)));
}

}  // namespace Doduva::Bola
