/*
 * Darkens the colours of a burning body as the burn goes on and writes the kept ones back undimmed
 * when the component is destroyed. Begin picks the material slots once, SetBurnElapsed turns the
 * burn time into a factor, and Capture keeps the shown colours just before the first Write. Later
 * writes start from those kept colours, not from what is on screen, so the dimming doesn't
 * compound.
 */
#include "game/elements/fire/burning/RagdollBurnScorch.h"

#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/people/face/Face.h"
#include "game/people/head/HeadFlowerBurn.h"
#include "game/things/MascotSuit.h"
#include "game/view/style/VisualStyleManager.h"

namespace Doduva::Bola {

COMPONENT(RagdollBurnScorch);

using Targets = ActiveRagdoll::RagdollColorEffectTargets;

namespace {
constexpr std::string_view BaseColor = "_BaseColor", Emission = "_EmissionColor";
}  // namespace

// A floor of 0 still leaves 0.01, and without a duration the darkest value holds at once. With a
// floor of 0.2 and 4 s, 1 s gives 1 - 0.8 * 0.25 = 0.8.
float RagdollBurnScorch::ScorchFactor(float elapsed, float duration, float floor) {
  const float darkest = Clamp(floor, 0.01f, 1.0f);
  return duration <= 0 ? darkest : Lerp(1.0f, darkest, elapsed / duration);
}

// Multiplying scales alpha too, so the old one is put back.
Color RagdollBurnScorch::Dimmed(Color color, float factor) { return (color * factor).WithAlpha(color.a); }

bool RagdollBurnScorch::Begin(std::shared_ptr<const BolaElementDefinition> definition) {
  if (!definition) return false;
  element_ = std::move(definition);
  // A second call takes the new element's tuning but keeps the slots and the captured colours.
  if (!targets_.empty()) return true;
  if (element_->burn.scorchFloor >= 1 || VisualStyleManager::AreEnemiesReskinned()) return false;
  FindTargets();
  return !targets_.empty();
}

void RagdollBurnScorch::FindTargets() {
  const bool lidsFollowSkin = Targets::ResolveFeatureOn(this);
  const auto policy = lidsFollowSkin ? Targets::InactivePolicy::EyelidsOnly : Targets::InactivePolicy::Include;
  const auto* suit = Owner().Get<MascotSuit>();
  const auto* flower = Owner().Get<ActiveRagdoll::HeadFlowerBurn>();
  for (Targets::SlotTarget& slot : Targets::CollectSlots(this, nullptr, policy)) {
    if (suit && suit->IsFur(slot.material)) continue;  // looks burnt by itself, unless it is wet
    if (flower && flower->Chars(slot.renderer->Owner())) continue;
    const bool isLid = slot.part == Targets::Part::Eyelid;
    if (!lidsFollowSkin && !isLid && slot.renderer->Owner().InParents<Face>(Search::IncludeInactive)) continue;
    if (!slot.material->Has(BaseColor) && !slot.material->Has(Emission)) continue;
    // With no slot left as Skin or Eyelid, Capture finds no skin to copy from and each slot keeps
    // its own colours.
    if (!lidsFollowSkin) slot.part = Targets::Part::Body;
    targets_.push_back({std::move(slot), {}, {}});
  }
}

void RagdollBurnScorch::SetBurnElapsed(float burnElapsed) {
  if (targets_.empty()) return;
  const float next = ScorchFactor(burnElapsed, element_->burn.burnDuration, element_->burn.scorchFloor);
  // A new burn starts near 1, so nothing is written until it gets darker than the last one did.
  if (next >= appliedFactor_) return;
  if (!std::exchange(captured_, true)) Capture();
  appliedFactor_ = next;
  Write(next);
}

void RagdollBurnScorch::Capture() {
  for (Target& target : targets_) {
    if (!target.at.renderer) continue;
    target.baseColor = Targets::ShownColor(*target.at.renderer, target.at.slot, BaseColor, Color::Black);
    target.emissionColor = Targets::ShownColor(*target.at.renderer, target.at.slot, Emission, Color::Black);
  }
  // Lids take the skin's colours, so that both darken alike.
  const auto skin = std::find_if(targets_.begin(), targets_.end(),
                                 [](const Target& target) { return target.at.part == Targets::Part::Skin; });
  if (skin == targets_.end()) return;
  for (Target& target : targets_) {
    if (target.at.part != Targets::Part::Eyelid) continue;
    target.baseColor = skin->baseColor;
    target.emissionColor = skin->emissionColor;
  }
}

void RagdollBurnScorch::Write(float factor) const {
  for (const Target& target : targets_) {
    if (!target.at.renderer) continue;
    // Starting from the slot's present block keeps its other properties.
    PropertyBlock block = target.at.renderer->Block(target.at.slot);
    block.SetColor(BaseColor, Dimmed(target.baseColor, factor));
    block.SetColor(Emission, Dimmed(target.emissionColor, factor));
    target.at.renderer->SetBlock(std::move(block), target.at.slot);
  }
}

void RagdollBurnScorch::OnDestroy() {
  if (captured_) Write(1);
}

}  // namespace Doduva::Bola
