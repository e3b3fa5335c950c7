/*
 * Lays a slippery patch and trips whoever steps on it. Setup skins the patch and makes its fade;
 * where the element spreads in place, it also tries to start a reveal, which then decides through
 * StepReveal how far the patch has grown. Without a reveal the patch counts as fully grown from
 * the start. Reveal and fade-out both work through the same fade.
 */
#include "game/elements/ground/SlipperyPatch.h"

#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/LevelSlipPatchSkin.h"
#include "game/elements/ice/IceFrostSpreadFeature.h"
#include "game/elements/water/WaterTuning.h"
#include "game/elements/water/puddles/PuddleSurface.h"
#include "game/elements/water/puddles/WaterPuddleSpreadFeature.h"
#include "game/elements/water/rampage/WaterRampageFeature.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/RagdollSlipReaction.h"

namespace Doduva::Bola {

COMPONENT(SlipperyPatch);

SlipperyPatch* SlipperyPatch::TryPlace(const Element& element, Vec3 origin) {
  return dynamic_cast<SlipperyPatch*>(ElementGroundField::TryPlace(element, origin));
}
SlipperyPatch* SlipperyPatch::PlaceAt(const Element& element, const Spot& spot) {
  return dynamic_cast<SlipperyPatch*>(ElementGroundField::PlaceAt(element, spot, true));
}

void SlipperyPatch::OnSetup(const Element& element) {
  element_ = element;
  LevelSlipPatchSkin::Apply(Owner(), element->kind);
  // Must come before SetupPuddleSpread, which dereferences the fade and hands it to the reveal.
  fade_.emplace(Owner());
  SetupPuddleSpread();
}

// ---- Spreading by itself -------------------------------------------------------------------------

bool SlipperyPatch::SpreadsInPlace(const Component* context, const BolaElementDefinition* element) {
  // For a puddle element the water feature alone decides; the frost check is not tried when it
  // says no.
  if (WaterPuddleSpreadFeature::ResolvePuddle(element)) return WaterPuddleSpreadFeature::ResolveOn(context);
  return IceFrostSpreadFeature::IsFrost(element) && IceFrostSpreadFeature::ResolveOn(context);
}

void SlipperyPatch::SetupPuddleSpread() {
  if (!SpreadsInPlace(this, element_.get())) return;
  // Done even if the checks below then leave the patch without a reveal.
  if (auto* puddle = Owner().InChildren<PuddleSurface>(Search::IncludeInactive)) puddle->LeaveScaleToField();
  if (!element_->water.puddleSpreadV2 || !WaterPuddleReveal::CanDrive(*fade_)) return;
  reveal_.emplace(*fade_, element_->water.puddleSpreadV2);
  // If the reveal can't begin, it is dropped again, so that StepReveal returns 1 instead of
  // stepping it.
  if (BeginRevealInPlace())
    reveal_->ApplyRippleWorldScale(DiscWorldPerRadius(), element_->fieldRadius);
  else
    reveal_.reset();
}

float SlipperyPatch::DiscWorldPerRadius() const {
  const auto widest = [](Vec3 scale) { return std::max(std::abs(scale.x), std::abs(scale.z)); };
  float disc = 0;
  for (const MeshRenderer* mesh : Owner().AllInChildren<MeshRenderer>(Search::IncludeInactive))
    disc = std::max(disc, widest(mesh->Owner().Scale()));
  // The widest mesh in the world, per unit of the patch's own scale: a mesh 3 wide on a patch
  // scaled 1.5 gives 2. The lower bound keeps a patch scaled to zero from dividing by zero;
  // without meshes the result is 0.
  return disc / std::max(widest(Owner().LocalScale()), 1e-4f);
}

void SlipperyPatch::OnRevealCancelled() {
  if (reveal_) reveal_->Finish();
}

// ---- Its end, and whoever steps on it ------------------------------------------------------------

bool SlipperyPatch::ApplyFadeOut(float visible01) {
  if (!fade_ || !fade_->Any()) return false;
  fade_->Apply(visible01);
  return true;
}

bool SlipperyPatch::Affect(RagdollBindable& person, Vec3 /*point*/, int eventId) {
  // The first number passed is at least 0.1 and a negative kick counts as none. Where the trip is
  // refused, the rampage hears nothing of it.
  if (!RagdollSlipReaction::Trip(&person, std::max(element_->slipDownSeconds, 0.1f),
                                 std::max(element_->slipFootKickSpeed, 0.0f), eventId, element_->slipPoseIndex))
    return false;
  WaterRampageFeature::HandlePuddleTrip(person, *element_, eventId, *this);
  return true;
}

}  // namespace Doduva::Bola
