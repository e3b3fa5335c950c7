// Bolas that burn and crackle, and what the weights of special bolas carry: an effect and a light each.
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/Hooks.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/rope/BolaSimulation.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/electric/ElectricArcMath.h"
#include "game/elements/electric/ElectricArcRenderer.h"
#include "game/elements/fire/FireBolaLookFeature.h"
#include "game/elements/fire/FireRibbonRenderer.h"
#include "game/elements/fire/FireSpinArcMath.h"
#include "game/elements/ice/IceBolaLookFeature.h"
#include "game/elements/wind/WindWhirlVisual.h"
#include "game/levels/LevelFx.h"

namespace Doduva::Bola {

using Sim::BolaState;

namespace {
// Real seconds since the hit: 0 in the first frame after it, and none pass while the game is paused.
void Count(float& sinceHit) { sinceHit = sinceHit < 0 ? 0 : sinceHit + FireRibbonRenderer::FlameClockAdvance(); }
}  // namespace

// ---- Fire -----------------------------------------------------------------------------------------------------

void BolaView::ApplyFireTrail() {
  // The test for fireLook_ comes first, so a call made before the look is there does not use up
  // the one turn the flag allows.
  if (!fireLook_ || std::exchange(fireTrailApplied_, true)) return;
  if (!FireBolaLookFeature::HidesWeightTrail(fireLook_.get())) return RestyleTrails(*fireLook_);
  for (const Weight* weight : {&weightA_, &weightB_}) SetWeightTrailEmitting(*weight, false);
}

// A flame laid along the rope: made at the first tick that finds the fire burning, refilled from
// the rope's renderer while it lasts, then finished for good.
void BolaView::TickFireRibbon() {
  if (!fireLook_ || fireRibbonDone_) return;
  if (hitOccurred_) Count(fireSinceHit_);
  const float intensity = FireBolaLookFeature::FlameIntensity(fireLook_.get(), hitOccurred_, fireSinceHit_);
  // An intensity of 0 ends the fire after the hit, but not in flight, where the ribbon lives on.
  const bool isOver = sim_->State() == BolaState::MissedFall || (hitOccurred_ && intensity <= 0);
  if (!isOver && !fireRibbon_) fireRibbon_ = FireRibbonRenderer::Create("FireRibbon", Owner(), fireLook_->flameMaterial);
  // Catches a Create that gave nothing as well; the flag then keeps later ticks from trying again.
  if (isOver || !fireRibbon_) {
    fireRibbonDone_ = true;
    return Finish(fireRibbon_);
  }
  fireRibbon_->CopyFrom(ropeRenderer_.get(), hitOccurred_ ? fireLook_->boundFlameWidth : fireLook_->flightFlameWidth, intensity);
}

// Draws an arc behind each weight in flight. With arcs switched off in the look it returns without
// setting the done flag, so they can still start later.
void BolaView::TickFireSpinArc() {
  if (fireSpinArcDone_ || !FireBolaLookFeature::SpinArcOn(fireLook_.get())) return;
  if (sim_->State() != BolaState::Flight || !weightA_.object || !weightB_.object) return FinishFireSpinArc();
  if (!fireSpinArcs_[0])
    fireSpinArcs_ = {FireRibbonRenderer::Create("FireSpinArcA", Owner(), fireLook_->spinArcMaterial),
                     FireRibbonRenderer::Create("FireSpinArcB", Owner(), fireLook_->spinArcMaterial)};

  const float omega = sim_->SpinOmega();
  const float sweep = FireSpinArcMath::SweepDegrees(omega, fireLook_->spinArcSeconds, fireLook_->spinArcMaxDegrees, fireLook_->spinArcMinDegrees);
  const Vec3 a = weightA_.object->Position(), b = weightB_.object->Position();
  // There is one point more than segments: 12 segments take 13 points, and 0 or less is raised to
  // 1 segment with 2 points.
  fireSpinArcPoints_.resize(static_cast<std::size_t>(std::max(fireLook_->spinArcSegments, 1)) + 1);
  for (std::size_t i = 0; i < 2; ++i) {
    // Both arcs turn about the middle between the weights: with a at x = 0 and b at x = 2 that is
    // x = 1. They share one buffer, so the second arc's points overwrite the first's.
    const bool isShown = FireSpinArcMath::BuildTrailingArc((a + b) * 0.5f, i == 0 ? a : b, sim_->SpinAxis(), omega, sweep, fireSpinArcPoints_);
    if (!isShown) fireSpinArcs_[i]->Hide();
    else fireSpinArcs_[i]->SetArc(fireSpinArcPoints_, fireLook_->spinArcWidth, fireLook_->spinArcTipWidth, fireLook_->spinArcIntensity,
                                  fireLook_->spinArcColorRoot, fireLook_->spinArcColorTip);
  }
}

void BolaView::FinishFireSpinArc() {
  // From here on TickFireSpinArc returns at once, whether the flight ended or StopWeightElementFx
  // asked for it.
  fireSpinArcDone_ = true;
  for (auto& arc : fireSpinArcs_) Finish(arc);
}

// ---- Electric -------------------------------------------------------------------------------------------------

void BolaView::TickElectricArcs() {
  if (!electricLook_ || electricArcsDone_) return;
  if (hitOccurred_) Count(arcsSinceHit_);
  // With boundArcSeconds at 0 the first tick after the hit already ends the arcs, since Count has
  // just brought the clock to 0 or more.
  if (sim_->State() == BolaState::MissedFall || arcsSinceHit_ >= electricLook_->boundArcSeconds) {
    electricArcsDone_ = true;
    return Finish(electricArcs_);
  }
  const BolaElectricLookProfile& look = *electricLook_;
  const int count = hitOccurred_ ? look.boundArcCount : look.flightArcCount;
  // Having nothing to draw now is not the end: with 0 arcs in flight and 6 after the hit, the tick
  // keeps waiting and shows them once the hit comes.
  if (count <= 0 || !look.arcMaterial) {
    if (electricArcs_) electricArcs_->HideAll();
    return;
  }
  if (!electricArcs_) electricArcs_ = ElectricArcRenderer::Create("ElectricArcs", Owner(), &look, std::max(look.boundArcCount, look.flightArcCount));
  if (!ropeRenderer_ || ropeRenderer_->points.size() < 2) return electricArcs_->HideAll();

  electricArcs_->SetCoreTint(hitOccurred_ ? Color::White : look.flightArcTint);
  electricArcs_->Begin();
  const int points = static_cast<int>(ropeRenderer_->points.size());
  const Vec3 center = (RopePointWorld(0) + RopePointWorld(points - 1)) * 0.5f;
  for (int i = 0; i < count; ++i) {
    const auto span = ElectricArcMath::PickSpan(points, hitOccurred_ ? look.boundArcSpan : look.flightArcSpan, electricArcs_->SeedFor(i));
    // In flight an arc ends on the rope itself; after the hit both ends are moved away from the
    // middle between the rope's ends.
    const auto end = [&](int point) {
      const Vec3 at = RopePointWorld(point);
      return hitOccurred_ ? at + OutwardOffset(center, at, look.boundArcOutward) : at;
    };
    electricArcs_->Add(end(span->a), end(span->b), hitOccurred_ ? look.boundArcAmplitude : look.flightArcAmplitude);
  }
  electricArcs_->End();
}

// ---- On each weight -----------------------------------------------------------------------------------------------

void BolaView::ApplyWeightElementFx() {
  // The flag is set only once there is an effect or a light to make, so a call that finds neither
  // leaves the way open for a later one.
  if (weightElementFxApplied_) return;
  // Fire and ice are each handed the answer so far, so the order decides who has the last word.
  // SpawnWeightElementFx asks for the scale in the same order, and the two must stay alike.
  SceneObject* effect = WindWhirlVisual::ResolveWeightFxPrefab(element_.get(), windWhirlVisual_);
  effect = FireBolaLookFeature::ResolveWeightFlightFxPrefab(effect, fireLook_.get());
  effect = IceBolaLookFeature::ResolveWeightFlightFxPrefab(effect, iceLook_.get());
  // The element's own intensity decides, before the fire look alters it: at 0 no light is made,
  // whatever the fire look would answer.
  if (!effect && element_->weightLightIntensity <= 0) return;
  weightElementFxApplied_ = true;
  for (std::size_t i = 0; i < 2; ++i) {
    SceneObject* weight = (i == 0 ? weightA_ : weightB_).object.get();
    if (!weight) continue;
    if (effect) weightElementFx_[i] = &SpawnWeightElementFx(*weight, *effect);
    if (element_->weightLightIntensity > 0) weightElementLights_[i] = &CreateWeightElementLight(*weight);
  }
}

SceneObject& BolaView::SpawnWeightElementFx(SceneObject& weight, const SceneObject& effect) const {
  float scale = WindWhirlVisual::ResolveWeightFxScale(element_.get(), windWhirlVisual_);
  scale = FireBolaLookFeature::ResolveWeightFlightFxScale(scale, fireLook_.get());
  scale = std::max(IceBolaLookFeature::ResolveWeightFlightFxScale(scale, iceLook_.get()), 0.01f);
  SceneObject& spawned = *LevelFx::Spawn(&effect, weight.Position());
  // Multiplied into the scale the effect came with: a 2 with factor 0.5 ends at 1. The factor is
  // never below 0.01, so it cannot flatten or mirror the effect.
  spawned.SetLocalScale(spawned.LocalScale() * scale);
  LevelFx::ScaleLights(&spawned, scale);
  Hooks::Get().lightEffect(spawned);
  spawned.SetParent(&weight);
  return spawned;
}

Light& BolaView::CreateWeightElementLight(SceneObject& weight) const {
  auto& light = (new SceneObject("ElementLight", &weight))->Add<Light>();
  light.color = element_->weightLightColor;
  light.intensity = FireBolaLookFeature::ResolveWeightLightIntensity(element_->weightLightIntensity, fireLook_.get());
  light.range = std::max(element_->weightLightRange, 0.01f);
  Hooks::Get().lightEffect(light.Owner());
  return light;
}

// The lights go out at once; smoke and sparks still have their time.
void BolaView::StopWeightElementFx() {
  FinishFireSpinArc();
  for (auto& light : weightElementLights_) Finish(light);
  for (auto& kept : weightElementFx_) {
    // The slot is emptied before the effect is handled, so a second call finds nothing left to
    // destroy.
    SceneObject* effect = std::exchange(kept, nullptr).get();
    if (!effect) continue;
    if (!LevelFx::Root()) {  // the level goes, and its smoke with it
      Destroy(effect);
      continue;
    }
    // Taken off the weight first: a child would be destroyed along with the weight, and its smoke
    // cut short.
    LevelFx::Detach(effect);
    for (ParticleSystem* particles : effect->AllInChildren<ParticleSystem>(Search::IncludeInactive)) particles->StopEmitting(false);
    // A linger of 0 still gives the last particles 0.1 seconds; without an element they get 1
    // second.
    Destroy(effect, element_ ? std::max(element_->smokeLingerSeconds, 0.1f) : 1.0f);
  }
}

}  // namespace Doduva::Bola
