/*
 * Gives a magnet bola its look from a loaded profile, with the first weight as north and the
 * second as south. Make returns a look only for a magnet element with the feature on and the
 * profile found. The overrides fill in materials, trails and the drag line, mostly falling back to
 * BolaLook or leaving things as they are where the profile sets nothing. From the hit on,
 * OnLateFrame runs the current in the rope until its time is up, then ends it for good.
 */
#include "game/elements/magnet/MagnetBolaLook.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/look/BolaLookFeature.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"
#include "game/elements/magnet/MagnetCurrentView.h"
#include "game/elements/magnet/MagnetDragFieldView.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

namespace {
PerRun<bool> missingTold;
}

std::unique_ptr<BolaLook> MagnetBolaLook::Make(const BolaLookRequest& request) {
  if (request.element->kind != BolaElementKind::Magnet || !request.IsOn(LevelFeatureKeys::MagnetBolaLook))
    return nullptr;
  Profile profile = LoadProfile();
  return profile ? std::make_unique<MagnetBolaLook>(request.element, std::move(profile)) : nullptr;
}

MagnetBolaLook::Profile MagnetBolaLook::LoadProfile() {
  auto profile = Assets::Load<BolaMagnetLookProfile>(ProfilePath);
  // The flag is touched only when loading fails. The exchange returns its old value, so the first
  // failure is logged and later ones stay silent.
  if (!profile && !std::exchange(*missingTold, true))
    Log::Warning(
        fmt::format("[MagnetBolaLook] プロファイルが見つからない: assets/{}.json（従来の見た目で続行）", ProfilePath));
  return profile;
}

MagnetBolaLook::Profile MagnetBolaLook::ProfileOf(const BolaView& bola) {
  const auto* look = dynamic_cast<const MagnetBolaLook*>(bola.Look());
  // The cast gives null for another kind of look and for a bola without one, so both end in a null
  // profile.
  return look ? look->profile_ : nullptr;
}

MagnetBolaLook::MagnetBolaLook(Element element, Profile profile)
    : BolaLook(std::move(element)), profile_(std::move(profile)) {}

StrokeLine MagnetBolaLook::Line() const {
  // Without a material of its own the line takes the element's; with the end balls switched off
  // their scale is 0.
  return {.material = profile_->dragLineMaterial ? profile_->dragLineMaterial : BolaLook::Line().material,
          .widthScale = profile_->dragLineWidthScale,
          .ballScale = profile_->dragEndBalls ? profile_->dragEndBallScale : 0,
          .balls = {profile_->weightMaterialNorth, profile_->weightMaterialSouth}};
}

std::unique_ptr<IStrokePreview> MagnetBolaLook::MakePreview(SceneObject& parent) const {
  return std::make_unique<MagnetDragFieldView>(parent, profile_);
}

std::shared_ptr<Material> MagnetBolaLook::RopeMaterial(bool bound) const {
  // A bound rope tries its own material, then the flying rope's, then the base look's; a flying
  // rope skips the first.
  if (bound && profile_->ropeBoundMaterial) return profile_->ropeBoundMaterial;
  return profile_->ropeMaterial ? profile_->ropeMaterial : BolaLook::RopeMaterial(bound);
}

void MagnetBolaLook::OnThrown(BolaView& bola) {
  const auto& [north, south] = bola.Weights();
  const Color tail = bola.Config()->weightTrailColorEnd;
  // A weight may have no trail. Where there is one, it runs from the pole's colour to the end
  // colour that all bolas of this config share.
  if (north.trail) north.trail->gradient = Gradient::Of(profile_->trailColorNorth, tail);
  if (south.trail) south.trail->gradient = Gradient::Of(profile_->trailColorSouth, tail);
  if (profile_->orientWeightCaps) TurnWeightsToRope(bola);
}

void MagnetBolaLook::OnDressed(BolaView& bola) {
  const auto& [north, south] = bola.Weights();
  // The texture mode belongs to the profile's rope material; with the fallback material the rope
  // keeps the mode it has.
  if (profile_->ropeMaterial) bola.Rope()->texture = profile_->ropeTextureMode;
  if (profile_->weightMaterialNorth) north.renderer->SetMaterial(profile_->weightMaterialNorth);
  if (profile_->weightMaterialSouth) south.renderer->SetMaterial(profile_->weightMaterialSouth);
}

void MagnetBolaLook::OnLateFrame(BolaView& bola) {
  if (isCurrentOver_ || !bola.HasHit()) return;
  // The view is made in the first late frame after the hit. If none comes back, the branch below
  // marks the current as over, so creation is not tried again every frame.
  if (!current_) current_ = MagnetCurrentView::Create(bola.Owner(), profile_);
  // The first tick sets the clock to 0 instead of advancing it, so the current starts at its very
  // beginning. With currentSeconds at 4 it is shown while the clock is below 4.
  sinceHit_.Tick();
  if (!current_ || sinceHit_.seconds >= profile_->currentSeconds) {
    isCurrentOver_ = true;
    return Finish(current_);
  }
  const Camera* camera = Camera::Main();
  const float strength =
      MagnetCurrentView::ResolveStrength(sinceHit_.seconds, profile_->currentSeconds, profile_->currentFadeSeconds);
  // Without a camera the bola's own position stands in for the eye. The dots advance by the same
  // clock as sinceHit_, so both halt together in a pause.
  current_->Show(bola.Rope(), camera ? camera->Owner().Position() : bola.Owner().Position(),
                 FireRibbonRenderer::FlameClockAdvance(), strength);
}

}  // namespace Doduva::Bola
