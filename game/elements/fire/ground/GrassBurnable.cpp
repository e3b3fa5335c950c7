/*
 * Takes a patch from Unlit through PendingIgnite and Burning to BurntOut. Bolas, neighbours and
 * LightAllWithin all enter through RequestIgnite, which waits while the blades are being gathered;
 * OnFrame then drives the burn, the scans for people, the spread and the shrinking of the blades.
 * A fire ends in GoOut, called from BurnOut when time is up or from ExtinguishByWater, and only
 * BurnOut makes the blades shrink. The enabled patches share one list per run, from which
 * spreading and the static searches work.
 */
#include "game/elements/fire/ground/GrassBurnable.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/ground/GrassBurnMath.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/elements/water/jet/WaterJetMath.h"
#include "game/flow/AdPauseGate.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "game/things/grass/GrassBundleRegion.h"

namespace Doduva::Bola {

COMPONENT(GrassBurnable);

PerRun<Event<GrassBurnable&>> GrassBurnable::Ignited;

namespace {
PerRun<std::vector<Ref<GrassBurnable>>> all;  // in the order in which they came

// A copy, as fires start others; without those of a level that is set aside.
std::vector<Ref<GrassBurnable>> Here() {
  std::vector<Ref<GrassBurnable>> here;
  std::copy_if(all->begin(), all->end(), std::back_inserter(here),
               [](const auto& grass) { return grass && !grass.IsAside(); });
  return here;
}
}  // namespace

void GrassBurnable::OnCreate() {
  region_ = Owner().Get<GrassBundleRegion>();
  bladeSource_ = Owner().Get<IBurnBladeSource>();
}

void GrassBurnable::OnEnable() {
  ElementFieldHub::Register(this);
  all->push_back(this);
}

void GrassBurnable::OnDisable() {
  ElementFieldHub::Unregister(this);
  std::erase(*all, this);
  StopFire();
}

Vec3 GrassBurnable::PatchCenter() const {
  const Vec3 armed = region_ ? region_->ArmedCenterWorld() : Zero;
  // An armed centre at the world's origin counts as none, and the object's own place is used.
  return LengthSquared(armed) < 1e-10f ? Owner().Position() : armed;
}

float GrassBurnable::PatchRadius() const {
  if (!region_) return propRadius;
  return region_->ArmedRadiusMeters() > 0.01f ? region_->ArmedRadiusMeters() : region_->patchRadius;
}

bool GrassBurnable::IsBeingGathered() const { return region_ && region_->IsRoundActive(); }

// ---- Lit -----------------------------------------------------------------------------------------

void GrassBurnable::OnElementBindReaction(const Element& element, Vec3) {
  if (element && element->kind == BolaElementKind::Fire) RequestIgnite(element);
}

void GrassBurnable::OnElementLanded(BolaView&, Vec3 point, const Element& element) {
  if (state_ != State::Unlit || !element || element->kind != BolaElementKind::Fire) return;
  // With the default margin, a patch of radius 1.6 m catches fire from a bola landing up to 1.6 +
  // 0.6 = 2.2 m from its centre.
  if (GrassBurnMath::WithinLandingCircle(point, PatchCenter(), PatchRadius(), landingMargin)) RequestIgnite(element);
}

void GrassBurnable::RequestIgnite(const Element& element) {
  // A patch that is pending may be asked again: the later element replaces the earlier one.
  if (!element || IsBurning() || IsBurntOut()) return;
  element_ = element;
  state_ = State::PendingIgnite;
  // Otherwise OnFrame lights it once the gathering is over, unless water comes first.
  if (!IsBeingGathered()) Ignite();
}

// The state changes first and Ignited comes last, so those who listen find a patch that burns,
// with its flames and hazard in place.
void GrassBurnable::Ignite() {
  state_ = State::Burning;
  fieldEventId_ = ElementReactionApplier::ClaimFieldEventId();
  const Vec3 center = PatchCenter();
  if (region_) region_->RetireExternally();
  SpawnFire();
  hazard_ = &Owner().Add<Emotion::EmotionHazardSource>();
  hazard_->ConfigureThreat(idleThreat, burningThreat);
  hazard_->fused = true;
  Emotion::EmotionPerceptionHub::NotifyHazardBurst(center);
  (*Ignited)(*this);
}

float GrassBurnable::FireScale() const {
  // With the defaults, a radius of 1 m gives 0.625, raised to 1.4; 3.2 m gives 2; 6 m gives 3.75,
  // cut to 3.
  return GrassBurnMath::FireScale(PatchRadius(), fireScaleReferenceRadius, fireScaleRange);
}

void GrassBurnable::SpawnFire() {
  const auto& prefab = element_->burn.grassFirePrefab ? element_->burn.grassFirePrefab : element_->burn.burnFxPrefab;
  if (flames.empty()) fires_.emplace_back(LevelFx::SpawnOnGround(prefab.get(), PatchCenter()));
  for (const Vec3 flame : flames) fires_.emplace_back(LevelFx::Spawn(prefab.get(), Owner().PointToWorld(flame)));
  for (const auto& fire : fires_) {
    if (!fire) continue;
    BolaElementFx::Fit(*fire, FireScale() * element_->burn.burnFxScale);
    if (FeatureKeys::IsOnFor(LevelFeatureKeys::FireBreath, this))
      LevelFx::ScaleSmoke(fire.get(), element_->burn.fireBreathBurnSmokeScale);
  }
}

// ---- Burning -------------------------------------------------------------------------------------

void GrassBurnable::OnFrame() {
  // During an ad neither burning nor shrinking moves on.
  if (AdPauseGate::Active()) return;
  if (IsBurntOut())
    ShrinkBlades(Time::Delta());
  else if (IsBurning())
    Burn(Time::Delta());
  else if (IsPendingIgnite() && !IsBeingGathered())
    Ignite();
}

void GrassBurnable::Burn(float dt) {
  burnElapsed_ += dt;
  // nextScan_ starts at 0, so people are looked for in the first burning frame, then no more often
  // than every 0.05 s even if the interval is 0.
  if (Time::RealNow() >= nextScan_) {
    nextScan_ = Time::RealNow() + std::max(victimScanInterval, 0.05f);
    LightPeople();
  }
  // Comes before BurnOut, so one long frame that passes both times still spreads the fire.
  if (burnElapsed_ >= spreadDelaySeconds && !std::exchange(spreadDone_, true)) SpreadToNeighbours();
  if (burnElapsed_ >= burnSeconds) BurnOut();
}

void GrassBurnable::LightPeople() {
  const Vec3 center = PatchCenter();
  const float reach = PatchRadius() + victimMargin;
  for (const auto& person : InLevel::People(*this, Search::Active))
    if (person && !person->IsBound() && GimmickRagdoll::IsWithin(person.get(), center, reach))
      ElementReactionApplier::EnsureBurn(person.get(), element_, center, false, fieldEventId_, lethalToEnemies);
}

void GrassBurnable::SpreadToNeighbours() {
  if (spreadRadius <= 0) return;
  // Index i means the same patch in patches and in centers.
  const auto patches = Here();
  std::vector<Vec3> centers;
  for (const auto& patch : patches) centers.push_back(patch->PatchCenter());
  const auto self = static_cast<std::size_t>(std::find(patches.begin(), patches.end(), this) - patches.begin());
  if (self == patches.size()) return;
  // The state is checked at each patch's turn, as lighting one raises Ignited and may have changed
  // the others.
  for (const std::size_t i : GrassBurnMath::CollectSpreadTargets(centers, self, spreadRadius))
    if (patches[i] && patches[i]->state_ == State::Unlit) patches[i]->RequestIgnite(element_);
}

// ---- Out -----------------------------------------------------------------------------------------

void GrassBurnable::BurnOut() {
  // GoOut alone leaves the blades standing. That is the way water takes, with burnElapsed_ still
  // short of burnSeconds, so HasBurntAway stays false.
  GoOut();
  if (!bladeSource_) return;
  std::vector<MeshRenderer*> blades;
  bladeSource_->CollectRemainingBladeRenderers(blades);
  for (MeshRenderer* blade : blades)
    if (blade) shrinking_.push_back({blade, blade->Owner().LocalScale()});
}

void GrassBurnable::ExtinguishByWater() {
  if (IsBurning()) GoOut();
  // After GoOut the state is BurntOut, so only a patch that still waited goes back to Unlit and
  // can be lit again.
  if (!IsPendingIgnite()) return;
  state_ = State::Unlit;
  element_ = nullptr;
}

void GrassBurnable::GoOut() {
  state_ = State::BurntOut;
  StopFire();
  if (SceneObject* smoke = LevelFx::SpawnOnGround(element_->smokePrefab.get(), PatchCenter())) {
    smoke->SetLocalScale(smoke->LocalScale() * std::max(FireScale(), 0.01f));
    Destroy(smoke, std::max(element_->smokeLingerSeconds, 0.1f));
  }
  if (hazard_) Destroy(hazard_.get());
  hazard_ = nullptr;
}

void GrassBurnable::StopFire() {
  // The list is emptied at once, so a second call does nothing. A patch that was never lit has no
  // fires, so its null element_ isn't touched.
  for (const auto& fire : std::exchange(fires_, {}))
    if (fire) LevelFx::LetDieDown(fire.get(), element_->smokeLingerSeconds);
}

void GrassBurnable::ShrinkBlades(float dt) {
  if (shrinking_.empty()) return;
  shrinkElapsed_ += dt;
  // Halfway, at 0.3 of 0.6 s, the blades have 0.5 * 0.5 = 0.25 of their kept scale. Measuring from
  // that scale, not the current one, keeps the steps from compounding.
  const float left = GrassBurnMath::BladeShrink01(shrinkElapsed_, bladeShrinkSeconds);
  for (const Blade& blade : shrinking_) {
    if (!blade.renderer) continue;
    blade.renderer->Owner().SetLocalScale(blade.scale * left);
    if (left <= 0) blade.renderer->SetEnabled(false);
  }
  // An empty list is what HasBurntAway waits for.
  if (left <= 0) shrinking_.clear();
}

// ---- Asked for -----------------------------------------------------------------------------------

bool GrassBurnable::AnyBurningWithin(Vec3 center, float radius) {
  const auto patches = Here();
  return radius > 0 && std::any_of(patches.begin(), patches.end(), [&](const auto& grass) {
           return grass->IsBurning() &&
                  GrassBurnMath::WithinLandingCircle(center, grass->PatchCenter(), grass->PatchRadius(), radius);
         });
}

std::optional<Vec3> GrassBurnable::TryFindBurningWithin(Vec3 point, float radius) {
  if (radius <= 0) return std::nullopt;
  std::optional<Vec3> nearest;
  float best = radius * radius;
  for (const auto& grass : Here()) {
    // Only the centre counts here: a burning patch 2.5 m off isn't found with a radius of 2,
    // however large it is, while AnyBurningWithin adds the patch's own radius.
    const float distance = GrassBurnMath::HorizontalSqrDistance(grass->PatchCenter(), point);
    if (!grass->IsBurning() || distance > best) continue;
    best = distance;
    nearest = grass->PatchCenter();
  }
  return nearest;
}

void GrassBurnable::LightAllWithin(Vec3 center, float radius, const Element& element) {
  for (const auto& grass : Here())
    if (grass && grass->state_ == State::Unlit &&
        GrassBurnMath::WithinLandingCircle(center, grass->PatchCenter(), grass->PatchRadius(), radius))
      grass->RequestIgnite(element);
}

int GrassBurnable::DouseAllWithin(Vec3 origin, Vec3 dir, float range, float cosHalfAngle) {
  int doused = 0;
  for (const auto& grass : Here()) {
    // A patch that only waits to burn counts as doused, too.
    if (!grass->IsBurning() && !grass->IsPendingIgnite()) continue;
    if (WaterJetMath::ConeWeight(origin, dir, grass->PatchCenter(), range, cosHalfAngle) <= 0) continue;
    grass->ExtinguishByWater();
    ++doused;
  }
  return doused;
}

}  // namespace Doduva::Bola
