#include "game/people/head/RagdollMaskReveal.h"

#include "engine/core/Log.h"
#include "engine/picture/Renderer.h"
#include "game/people/head/RagdollDebrisLauncher.h"

namespace Doduva::Bola {

COMPONENT(RagdollMaskReveal);

void RagdollMaskReveal::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  ApplyVisibility(false);
}
void RagdollMaskReveal::OnEnable() { bindable_->BindReactionEvent.Add(this, &RagdollMaskReveal::HandleBindReaction); }
void RagdollMaskReveal::OnDisable() {
  if (bindable_) bindable_->BindReactionEvent.Remove(this);
}

void RagdollMaskReveal::ApplyVisibility(bool bound) {
  for (const Ref<Renderer>& face : faceRenderers)
    if (face) face->SetEnabled(bound || !wearMask);
  if (mask) mask->SetEnabled(wearMask && !bound);
}

void RagdollMaskReveal::HandleBindReaction() {
  if (std::exchange(revealed_, true)) return;
  if (wearMask && mask) {
    RagdollDebrisLauncher::Launch(&Owner(), mask.get(), Zero,
                                  {.popUpSpeed = popUpSpeed, .popHorizSpeed = popHorizSpeed, .spinDeg = spinDeg,
                                   .randomTorqueImpulse = randomTorqueImpulse, .mass = debrisMass, .lifetime = debrisLifetime,
                                   .debrisLayerName = debrisLayerName, .bolaHittable = bolaHittable});
  }
  ApplyVisibility(true);
  Log::Info(fmt::format("[RagdollMaskReveal] {}: bind (wear={})", Owner().Name(), ToText(wearMask)));
}

}  // namespace Doduva::Bola
