/*
 * Runs the shared course of a worn thing that pops off: at creation it is on and what lies below
 * is hidden; the first bind reaction launches it and swaps the two. Derived classes supply the
 * parts through virtual methods.
 */
#include "game/people/head/WornReveal.h"

#include "engine/core/Log.h"
#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

void WornReveal::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  Show(false);
}
void WornReveal::OnEnable() { bindable_->BindReactionEvent.Add(this, &WornReveal::HandleBindReaction); }
void WornReveal::OnDisable() {
  if (bindable_) bindable_->BindReactionEvent.Remove(this);
}

void WornReveal::Show(bool bound) {
  // Someone who wears nothing shows what lies below from the start, and nothing flies off later.
  ShowHidden(bound || !IsWorn());
  if (Renderer* worn = Worn()) worn->SetEnabled(IsWorn() && !bound);
}

void WornReveal::HandleBindReaction() {
  if (std::exchange(revealed_, true)) return;
  // Launched before Show switches the worn renderer off.
  if (IsWorn() && Worn()) RagdollDebrisLauncher::Launch(&Owner(), Worn(), Zero, Debris());
  Show(true);
  Log::Info(fmt::format("[{}] {}: bind (wear={})", Type().name, Owner().Name(), ToText(IsWorn())));
}

RagdollDebrisLauncher::Params WornReveal::Debris() const {
  return {.popUpSpeed = popUpSpeed,
          .popHorizSpeed = popHorizSpeed,
          .spinDeg = spinDeg,
          .randomTorqueImpulse = randomTorqueImpulse,
          .mass = debrisMass,
          .lifetime = debrisLifetime};
}

}  // namespace Doduva::Bola
