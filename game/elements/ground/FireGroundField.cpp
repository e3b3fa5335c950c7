/*
 * Burns people who stand in the patch and sets fire to things around it once the bola that it
 * followed has come to rest. The base class drives it: OnSetup prepares sound and particles,
 * OnTick lights things at intervals, and Affect handles each person found by a scan.
 */
#include "game/elements/ground/FireGroundField.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/fire/ground/FireGroundLoopSe.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"
#include "game/levels/FeatureKeys.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(FireGroundField);

void FireGroundField::OnSetup(const Element& element) {
  // Must be set first, as VisualDensity reads it.
  element_ = element;
  holdsLoopSe_ = FireGroundLoopSe::TryAcquire(element.get(), *this);
  fitter_.emplace(Owner(), true, VisualDensity());
}

float FireGroundField::VisualDensity() const {
  const bool isNewer =
      element_->fieldVisualDensityV2 > 0 && FeatureKeys::IsOnFor(LevelFeatureKeys::FireFieldDensityV2, this);
  // A newer density of 0 falls back to the older one even where the feature is on.
  return isNewer ? element_->fieldVisualDensityV2 : element_->fieldVisualDensity;
}

void FireGroundField::OnTick(float /*dt*/) {
  constexpr float interval = 0.25f;  // s
  if (ShouldReleaseLoopSe(Tracking(), Remaining(), ShrinkSeconds)) ReleaseLoopSe();
  // A patch that never followed a bola, such as one from binding, lights nothing here.
  if (!HasTracked() || Time::Now() < nextLight_) return;
  nextLight_ = Time::Now() + interval;
  LightThings();
}

// The bola has lit what was near it when it landed, and may have gone on since.
void FireGroundField::LightThings() const {
  // Grass catches only in the inner half: at a radius of 2.2 m, within 1.1 m.
  GrassBurnable::LightAllWithin(Owner().Position(), Radius() / 2, element_);
  IgniteOnElement::LightAllWithin(Owner().Position(), Radius(), element_);
}

void FireGroundField::ReleaseLoopSe() {
  // Clearing the flag makes further calls do nothing, so one acquired sound is released at most
  // once.
  if (std::exchange(holdsLoopSe_, false)) FireGroundLoopSe::Release(element_.get());
}

bool FireGroundField::Affect(RagdollBindable& person, Vec3 point, int eventId) {
  RagdollBurnReaction* burn = ElementReactionApplier::EnsureBurn(&person, element_, point, false, eventId, false);
  // Repeated on each scan, so the burning is renewed for as long as the person stands in the fire.
  if (burn) burn->KeepBurning();
  return burn;
}

}  // namespace Doduva::Bola
