/*
 * Dresses a bola as ice from a profile and animates it frame by frame. A throw restyles the trails
 * and may swap the weights' meshes for gems, which each late frame in flight then turns. Binding
 * starts a clock, and late frames from then on lay a frost ribbon over the rope until its time is
 * up. Where the profile sets no bound material or flight effect, the base look's is used.
 */
#include "game/elements/ice/IceBolaLook.h"

#include "engine/picture/Renderer.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/ice/IceBolaLookFeature.h"
#include "game/elements/ice/IceDragPreview.h"
#include "game/elements/ice/IceGemMesh.h"
#include "game/elements/look/BolaLookFeature.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

std::unique_ptr<BolaLook> IceBolaLook::Make(const BolaLookRequest& request) {
  return request.Make<IceBolaLook>(LevelFeatureKeys::IceBolaLook, request.element->iceLookV2);
}

// The base is initialised before profile_, so it gets the profile before the pointer is moved
// away.
IceBolaLook::IceBolaLook(Element element, Profile profile)
    : BolaLook(std::move(element), profile), profile_(std::move(profile)) {}

std::unique_ptr<IStrokePreview> IceBolaLook::MakePreview(SceneObject& parent) const {
  return std::make_unique<IceDragPreview>(parent, profile_);
}

std::shared_ptr<Material> IceBolaLook::WeightMaterial(bool bound) const {
  return bound && profile_->weightBoundMaterial ? profile_->weightBoundMaterial : BolaLook::WeightMaterial(bound);
}

float IceBolaLook::RopeWidthScale() const { return std::max(profile_->ropeWidthScale, 0.1f); }
bool IceBolaLook::KeepsWeightColors() const { return profile_->weightMaterial != nullptr; }

BolaLook::Effect IceBolaLook::WeightEffect() const {
  return BolaLook::WeightEffect().Or(profile_->weightFlightFxPrefab, profile_->weightFlightFxScale);
}

void IceBolaLook::OnThrown(BolaView& bola) {
  RestyleTrails(bola, *profile_);
  if (!profile_->gemWeights) return;
  for (const BolaView::Weight& weight : bola.Weights())
    if (weight.renderer) weight.renderer->mesh = IceGemMesh::Shared();
}

void IceBolaLook::OnLateFrame(BolaView& bola) {
  if (bola.IsFlying()) Tumble(bola);
  if (sinceBound_.seconds >= 0 && !isFrostOver_) TickFrost(bola);
}

void IceBolaLook::Tumble(BolaView& bola) {
  if (!profile_->gemWeights || profile_->gemTumbleDegPerSec <= 0) return;
  // An advance of 0.02 turns the gems by 8.4 degrees at the default 420. Repeat keeps the sum
  // small, so that a long flight costs it no precision.
  const float turned = FireRibbonRenderer::FlameClockAdvance() * profile_->gemTumbleDegPerSec;
  tumbleDegrees_ = Repeat(tumbleDegrees_ + turned, 360);
  const auto& [a, b] = bola.Weights();
  if (a.object) a.object->SetLocalRotation(IceDragPreview::GemTurn(true, tumbleDegrees_));
  if (b.object) b.object->SetLocalRotation(IceDragPreview::GemTurn(false, tumbleDegrees_));
}

void IceBolaLook::OnBound(BolaView&) { sinceBound_.seconds = 0; }

void IceBolaLook::TickFrost(BolaView& bola) {
  sinceBound_.Tick();
  const float opacity = IceBolaLookFeature::FrostOpacity(*profile_, sinceBound_.seconds);
  // Opacity is also 0 at the very start, so zero means the end only once the growing time has
  // passed.
  const bool isOver = opacity <= 0 && sinceBound_.seconds > profile_->frostGrowSeconds;
  if (!isOver && !frost_) frost_ = FireRibbonRenderer::Create("IceFrost", bola.Owner(), profile_->frostMaterial, true);
  // Also ends when no ribbon could be made, which keeps it from being tried again each frame.
  if (isOver || !frost_) {
    isFrostOver_ = true;
    return Finish(frost_);
  }
  frost_->CopyFrom(bola.Rope(), IceBolaLookFeature::FrostWidth(*profile_, sinceBound_.seconds), opacity * 4);
}

}  // namespace Doduva::Bola
