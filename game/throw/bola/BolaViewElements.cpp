// How special bolas look: what their element and its look say, and the looks of ice, water, wind and magnet.
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/Hooks.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaMagnetWeightOrienter.h"
#include "game/throw/bola/BolaView.h"
#include "game/rope/BolaSimulation.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/wind/BolaWindLookProfile.h"
#include "game/elements/fire/FireBolaLookFeature.h"
#include "game/elements/fire/FireRibbonRenderer.h"
#include "game/elements/ice/IceBolaLookFeature.h"
#include "game/elements/ice/IceGemMesh.h"
#include "game/elements/magnet/MagnetBolaLookFeature.h"
#include "game/elements/magnet/MagnetCurrentView.h"
#include "game/elements/water/WaterBolaLookFeature.h"
#include "game/elements/water/WaterToyWeightMesh.h"
#include "game/elements/wind/WindBolaLookFeature.h"
#include "game/elements/wind/WindWeightOrbView.h"
#include "game/elements/wind/WindWhirlVisual.h"

namespace Doduva::Bola {

using Sim::BolaState;

// ---- The element and its look --------------------------------------------------------------------------

void BolaView::SetElement(std::shared_ptr<BolaElementDefinition> element) {
  // The order matters: the wind look is resolved from the whirl visual, and ApplyElementVisuals
  // reads both through ElementRope and CurrentLook.
  element_ = std::move(element);
  windWhirlVisual_ = WindWhirlVisual::ResolveFeatureOn(*this);
  windLook_ = WindBolaLookFeature::Resolve(element_.get(), windWhirlVisual_);
  ApplyElementVisuals();
}

// The first look that is set wins, and the result is null if none is. The magnet's look isn't
// among them: ApplyMagnetLook puts its materials on itself.
const BolaLookProfile* BolaView::CurrentLook() const {
  if (electricLook_) return electricLook_.get();
  if (fireLook_) return fireLook_.get();
  if (waterLook_) return waterLook_.get();
  if (iceLook_) return iceLook_.get();
  return windLook_.get();
}

std::shared_ptr<Material> BolaView::ElementRope(bool bound) const {
  return ResolveRopeMaterial(bound, element_.get(), {}, CurrentLook(), windWhirlVisual_);
}

// Again whenever the level's style changes; what is built on a bola is built once.
void BolaView::ApplyElementVisuals() {
  if (!element_) return;
  std::shared_ptr<Material> rope = ElementRope(hitOccurred_);
  // An element may have no rope for the bound state; then its unbound one stays on after the hit.
  SetRopeMaterial(rope ? rope : ElementRope(false));
  if (std::shared_ptr<Material> weight = ResolveElementWeight(element_.get(), CurrentLook())) SetWeightMaterial(weight);
  ApplyFireTrail();
  ApplyWeightElementFx();
  // Has to come after the general rope and weight materials, because it replaces them with the
  // magnet's own.
  ApplyMagnetLook();
  ApplyWaterLook();
  ApplyWindLook();
  ApplyIceLook();
}

void BolaView::TickElementLooks() {
  // The ticks below read sim_ without asking again.
  if (!element_ || !sim_) return;
  TickElectricArcs();
  TickFireRibbon();
  TickFireSpinArc();
  TickMagnetCurrent();
  TickWindWeightOrbs();
  TickIceLook();
}

void BolaView::RestyleTrails(const BolaTrailedLookProfile& look) {
  // A look that doesn't override the trail leaves both trails as they are.
  if (!look.overrideTrail) return;
  const TrailLook trail{look.trailTime, look.trailStartWidth, look.trailEndWidth, look.trailColorStart, look.trailColorEnd, look.trailMaterial};
  for (const Weight* weight : {&weightA_, &weightB_}) ApplyLookTrailTo(*weight, trail);
}

void BolaView::TurnWeightsToRope() {
  // Each call adds an orienter, so the callers for water and magnet both come here behind a flag
  // that lets them through once.
  auto& orienter = Owner().Add<BolaMagnetWeightOrienter>();
  orienter.Init(ropeRenderer_.get(), weightA_.object.get(), weightB_.object.get(), config_->weightScale * 0.5f);
}

// ---- The weights' glow ------------------------------------------------------------------------------------

Color BolaView::WeightEmissionPeak() const {
  return FireBolaLookFeature::ResolveWeightEmissionColor(element_.get(), fireLook_.get(), config_->weightEmissionColor);
}

// Some looks keep their colours: their weights only shine while others change colour.
bool BolaView::RefreshElementWeightAppearance() {
  // Magnet and water claim the weights in any case, wind and ice only if they bring a weight
  // material. False means that nothing was touched here and the usual colouring is still to be
  // done.
  const bool isClaimed = magnetLook_ || waterLook_ || (windLook_ && windLook_->weightMaterial) || (iceLook_ && iceLook_->weightMaterial);
  if (!isClaimed) return false;
  PropertyBlock block;
  // Without active emission the block goes out empty, and this look's material shows with its own
  // emission.
  if (emissionActive_) block.SetColor("_EmissionColor", ComposeEmissionColor(Color::Black, Color::Black));
  for (const Weight* weight : {&weightA_, &weightB_})
    if (weight->renderer) weight->renderer->SetBlock(block);
  return true;
}

BolaView::BindFx BolaView::ResolveBindFx() const {
  return {WaterBolaLookFeature::ResolveBindFxPrefab(element_.get(), waterLook_.get()),
          WaterBolaLookFeature::ResolveBindFxScale(element_.get(), waterLook_.get())};
}

// ---- Ice ----------------------------------------------------------------------------------------------------

void BolaView::ApplyIceLook() {
  if (!iceLook_) return;
  // Reckoned from the configured width and not from the present one, so that repeated calls don't
  // shrink or widen the rope step by step.
  if (ropeRenderer_) ropeRenderer_->width = config_->renderWidth * IceBolaLookFeature::ResolveRopeWidthScale(iceLook_.get());
  if (hitOccurred_) {
    // Comes round on each call, as the hit may happen long after the look was built. The
    // comparison saves setting a material that is already on.
    const std::shared_ptr<Material> bound = IceBolaLookFeature::ResolveWeightMaterial(iceLook_.get(), true);
    if (bound && weightA_.renderer && weightA_.renderer->FirstMaterial() != bound) SetWeightMaterial(bound);
  }
  // What is above may run again after a hit or a change of style; trails and gem meshes below are
  // set up on the first call only.
  if (std::exchange(iceLookBuilt_, true)) return;
  RestyleTrails(*iceLook_);
  if (!iceLook_->gemWeights) return;
  for (const Weight* weight : {&weightA_, &weightB_})
    if (weight->renderer) weight->renderer->mesh = IceGemMesh::Shared();
}

void BolaView::TickIceLook() {
  if (!iceLook_) return;
  const float seconds = FireRibbonRenderer::FlameClockAdvance();
  const bool isFlying = !hitOccurred_ && sim_->State() == BolaState::Flight;
  if (isFlying && iceLook_->gemWeights && iceLook_->gemTumbleDegPerSec > 0) {
    // Different axes and opposite signs keep the two gems from tumbling in step.
    static const Vec3 axisA = Normalize({0.35f, 1, 0.25f}), axisB = Normalize({-0.3f, 1, -0.4f});
    // Kept below a full turn: 350 degrees plus 20 becomes 10. The angle is stored, so after a hit
    // the gems simply stay as they were turned last.
    iceTumbleDegrees_ = Repeat(iceTumbleDegrees_ + seconds * iceLook_->gemTumbleDegPerSec, 360);
    if (weightA_.object) weightA_.object->SetLocalRotation(AngleAxis(iceTumbleDegrees_, axisA));
    if (weightB_.object) weightB_.object->SetLocalRotation(AngleAxis(-iceTumbleDegrees_, axisB));
  }
  TickIceFrost(seconds);
}

void BolaView::StartIceFrost() {
  // A negative clock means that the frost hasn't begun. Asking for that here keeps a second call
  // from starting it over.
  if (iceLook_ && iceFrostClock_ < 0) iceFrostClock_ = 0;
}

void BolaView::TickIceFrost(float seconds) {
  if (iceFrostDone_ || iceFrostClock_ < 0) return;
  iceFrostClock_ += seconds;
  const float opacity = IceBolaLookFeature::FrostOpacity(iceLook_.get(), iceFrostClock_);
  // The opacity may be zero at the very start too, so zero counts as the end only once the time
  // for growing is past.
  const bool isOver = opacity <= 0 && iceFrostClock_ > iceLook_->frostGrowSeconds;
  if (!isOver && !iceFrost_) iceFrost_ = FireRibbonRenderer::Create("IceFrost", Owner(), iceLook_->frostMaterial, true);
  // Also reached when no ribbon could be made. The done flag then stops further tries on every
  // tick.
  if (isOver || !iceFrost_) {
    iceFrostDone_ = true;
    return Finish(iceFrost_);
  }
  // Copied anew on each tick, so the frost stays on the rope while that still moves.
  iceFrost_->CopyFrom(ropeRenderer_.get(), IceBolaLookFeature::FrostWidth(iceLook_.get(), iceFrostClock_), opacity * 4);
}

// ---- Water ----------------------------------------------------------------------------------------------------

void BolaView::ApplyWaterLook() {
  if (!waterLook_) return;
  if (ropeRenderer_) ropeRenderer_->width = config_->renderWidth * WaterBolaLookFeature::ResolveRopeWidthScale(waterLook_.get());
  // The flag is set even if the look asks for nothing below. Without it each change of style would
  // hang another ToyInsides under the weights.
  if (std::exchange(waterWeightsBuilt_, true)) return;
  RestyleTrails(*waterLook_);
  if (waterLook_->orientWeights) TurnWeightsToRope();
  if (!waterLook_->weightInsidesMaterial) return;
  for (const Weight* weight : {&weightA_, &weightB_}) {
    if (!weight->object) continue;
    auto& insides = (new SceneObject("ToyInsides", weight->object.get()))->Add<MeshRenderer>();
    insides.mesh = WaterToyWeightMesh::Shared();
    insides.castShadows = false;
    insides.SetMaterial(waterLook_->weightInsidesMaterial);
  }
}

// ---- Wind -----------------------------------------------------------------------------------------------------

void BolaView::ApplyWindLook() {
  // The flag is only exchanged when there is a look, so a call without one doesn't use up the
  // single chance to build.
  if (!windLook_ || std::exchange(windLookBuilt_, true)) return;
  RestyleTrails(*windLook_);
  windWeightOrbs_ = Hooks::Get().makeWindOrbs(Owner(), windLook_);
}

void BolaView::TickWindWeightOrbs() {
  if (!windWeightOrbs_) return;
  const bool isFlying = !hitOccurred_ && sim_->State() == BolaState::Flight;
  // The rope is handed over in flight only; from the hit on the orbs get null for it and are
  // ticked with the weights alone.
  windWeightOrbs_->Tick(weightA_.renderer.get(), weightB_.renderer.get(), FireRibbonRenderer::FlameClockAdvance(), isFlying ? ropeRenderer_.get() : nullptr);
}

// ---- Magnet ---------------------------------------------------------------------------------------------------

void BolaView::ApplyMagnetLook() {
  if (!magnetLookResolved_ && element_) {
    // Set before the look-up and whatever it finds, so the profile is sought once, with the first
    // element.
    magnetLookResolved_ = true;
    magnetLook_ = MagnetBolaLookFeature::ResolveProfile(*this, element_.get());
    if (magnetLook_) {
      // Each trail starts in its own pole's colour, and both fade to the same configured end
      // colour.
      for (const auto& [weight, head] : {std::pair(&weightA_, magnetLook_->trailColorNorth), std::pair(&weightB_, magnetLook_->trailColorSouth)})
        if (weight->trail) weight->trail->gradient = Gradient::Of(head, config_->weightTrailColorEnd);
      if (magnetLook_->orientWeightCaps) TurnWeightsToRope();
    }
  }
  if (!magnetLook_) return;
  // The condition groups as (hit and bound material) ? bound : unbound. A look without a bound
  // material keeps its ordinary rope after the hit, and one with neither leaves rope and texture
  // mode alone.
  if (const auto& rope = hitOccurred_ && magnetLook_->ropeBoundMaterial ? magnetLook_->ropeBoundMaterial : magnetLook_->ropeMaterial; rope && ropeRenderer_) {
    SetRopeMaterial(rope);
    ropeRenderer_->texture = magnetLook_->ropeTextureMode;
  }
  if (magnetLook_->weightMaterialNorth && weightA_.renderer) weightA_.renderer->SetMaterial(magnetLook_->weightMaterialNorth);
  if (magnetLook_->weightMaterialSouth && weightB_.renderer) weightB_.renderer->SetMaterial(magnetLook_->weightMaterialSouth);
  RefreshWeightAppearance();
}

void BolaView::TickMagnetCurrent() {
  // The current runs once, from the first tick after the hit until currentSeconds have passed.
  if (!magnetLook_ || !hitOccurred_ || magnetCurrentDone_) return;
  if (!magnetCurrent_) magnetCurrent_ = MagnetCurrentView::Create(Owner(), magnetLook_);
  const float seconds = FireRibbonRenderer::FlameClockAdvance();
  magnetCurrentSince_ += seconds;
  // A view that couldn't be created ends it as well, so creation isn't tried on every tick.
  if (!magnetCurrent_ || magnetCurrentSince_ >= magnetLook_->currentSeconds) {
    magnetCurrentDone_ = true;
    return Finish(magnetCurrent_);
  }
  const Camera* camera = Camera::Main();
  const float strength = MagnetCurrentView::ResolveStrength(magnetCurrentSince_, magnetLook_->currentSeconds, magnetLook_->currentFadeSeconds);
  // Without a main camera the bola's own place serves as the point it is seen from.
  magnetCurrent_->Show(ropeRenderer_.get(), camera ? camera->Owner().Position() : Owner().Position(), seconds, strength);
}

}  // namespace Doduva::Bola
