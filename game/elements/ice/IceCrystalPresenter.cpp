/*
 * Puts a crystal of ice over a frozen owner and looks after it until the owner is gone or the ice
 * is devoured. Spawn places and registers it, and Setup gives it mesh, full scale, burst and mist.
 * OnFrame then lets it grow, and only at full size does AttachPhysics make it something that can
 * be struck and knocked away. BeginDevour ends growth and physics for good. The mists are objects
 * of their own, so they have to be stopped separately.
 */
#include "game/elements/ice/IceCrystalPresenter.h"

#include <unordered_map>

#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ice/IceCrystalKnockback.h"
#include "game/elements/ice/IceCrystalMeshMath.h"
#include "game/elements/ice/IceImpactKnockSensor.h"
#include "game/elements/ice/IceRefraction.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/MovingFloorCarrier.h"
#include "game/levels/floor/NotFloorSurface.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

COMPONENT(IceCrystalPresenter);

namespace {

constexpr float MistLinger = 1.2f;  // s
// Holds the latest crystal of each owner: a second one for the same owner takes the entry over.
PerRun<std::unordered_map<int, Ref<IceCrystalPresenter>>> byOwnerId;

// Margins are told as shares of a person; over a large animal the ice is no thicker.
float MarginOver(const CrystalFit& fit, float share) {
  constexpr float person = 1.9f;  // m
  // With a share of 0.1 in height, a fit of 1.9 m gets 0.19 m of ice on top; one of 3.8 m gets a
  // share of 0.05, which is 0.19 m again.
  return share * std::min(1.0f, person / std::max(fit.height, 0.01f));
}

// The small crystals round the foot begin below the floor. Those of a large animal would lift it once it is loose.
std::shared_ptr<Mesh> AboveFoot(const Mesh& crystal) {
  // A copy, because the mesh that is shown must keep its points below the floor and may be shared
  // with other crystals.
  auto hull = std::make_shared<Mesh>(crystal);
  for (Vec3& point : hull->positions) point.y = std::max(point.y, 0.0f);
  hull->RecomputeBounds();
  return hull;
}

// A ring of mist that begins outside the ice, which would hide it.
void ApplyRingShape(SceneObject& mist, float radius, float radiusScale) {
  constexpr float mostThickness = 0.28f;
  for (ParticleSystem* particles : mist.AllInChildren<ParticleSystem>(Search::IncludeInactive)) {
    if (!particles->shape.enabled) continue;
    const float scale = particles->Owner().Scale().x;
    if (scale > 1e-4f) particles->shape.radius = radius / scale;
    // The band reaches inward from the outer radius, and this share ends it at the ice. A scale of
    // 1.25 gives 0.2, and 1.25 * 0.8 = 1; a scale of 2 would give 0.5 and is held at 0.28. Needs a
    // scale of at least 1, which SpawnMist sees to.
    particles->shape.radiusThickness = std::min(1 - 1 / radiusScale, mostThickness);
  }
}

}  // namespace

PerRun<Event<IceCrystalPresenter&>> IceCrystalPresenter::PhysicsAttachedEvent;

// ---- Where it stands -----------------------------------------------------------------------------------

IceCrystalPresenter* IceCrystalPresenter::Spawn(const std::shared_ptr<BolaElementDefinition>& element,
                                                const CrystalFit& fit, SceneObject* owner) {
  if (!element || !element->ice.iceCrystalPrefab) return nullptr;
  // Whole degrees from 0 to 359. The place is shifted before hashing, so that the turn doesn't go
  // hand in hand with the shape, which is chosen from the unshifted point.
  const int yaw = IceCrystalMeshMath::VariantIndexFor(fit.basePoint + Vec3(7.3f), 360);
  // The turn about its own axis comes first and the lean after it; the other way round, the turn
  // would swing the axis away from AxisUp.
  const Quat rotation = FromToRotation(Up, fit.AxisUp()) * AngleAxis(static_cast<float>(yaw), Up);
  SceneObject& crystal = *LevelFx::Spawn(element->ice.iceCrystalPrefab.get(), fit.basePoint, rotation);
  auto& presenter = crystal.GetOrAdd<IceCrystalPresenter>();
  presenter.owner_ = owner;
  if (owner) (*byOwnerId)[owner->Id()] = &presenter;
  presenter.Setup(element, fit);
  MovingFloorCarrier::Attach(&crystal, fit.basePoint);
  return &presenter;
}

// Null for an owner without a crystal, and also once the crystal is being devoured, though its
// entry stays until OnDestroy.
IceCrystalPresenter* IceCrystalPresenter::TryGetForOwner(const SceneObject* owner) {
  const auto found = owner ? byOwnerId->find(owner->Id()) : byOwnerId->end();
  IceCrystalPresenter* crystal = found == byOwnerId->end() ? nullptr : found->second.get();
  return crystal && !crystal->devouring_ ? crystal : nullptr;
}

// The element must be stored first, since shape, burst, mist and physics all read it. Without a
// growing time the crystal has its full scale and its physics at once.
void IceCrystalPresenter::Setup(const std::shared_ptr<BolaElementDefinition>& element, const CrystalFit& fit) {
  element_ = element;
  Shape(fit);
  fullScale_ = Owner().LocalScale() * fit.ToLocalScale(MarginOver(fit, element->ice.iceCrystalRadiusMargin),
                                                       MarginOver(fit, element->ice.iceCrystalHeightMargin));
  growing_ = element->ice.iceGrowSeconds > 0;
  Owner().SetLocalScale(growing_ ? fullScale_ * GrowthAt(0) : fullScale_);
  SpawnBirthFx(fit.basePoint);
  SpawnMist(fit);
  if (!growing_) AttachPhysics();
}

void IceCrystalPresenter::Shape(const CrystalFit& fit) {
  auto* shown = Owner().InChildren<MeshRenderer>();
  if (!shown) return;
  // Ready-made meshes serve only fits without a profile, and crystals share them. Otherwise each
  // crystal gets a mesh of its own, straight if there is no profile.
  if (fit.radiusProfile.empty() && !variantMeshes.empty()) {
    const int variant = IceCrystalMeshMath::VariantIndexFor(fit.basePoint, static_cast<int>(variantMeshes.size()));
    shown->mesh = variantMeshes[static_cast<std::size_t>(variant)];
    return;
  }
  const std::vector<float> rings = IceCrystalMeshMath::ResampleProfileForRings(
      fit.radiusProfile, MarginOver(fit, element_->ice.iceCrystalHeightMargin), IceCrystalMeshMath::ProfileRings);
  shown->mesh = std::make_shared<Mesh>();
  IceCrystalMeshMath::BuildCrystal(IceCrystalMeshMath::SeedFor(fit.basePoint), rings, *shown->mesh);
}

// ---- How it grows --------------------------------------------------------------------------------------

Vec3 IceCrystalPresenter::GrowthAt(float t) {
  constexpr float startWidth = 0.7f, overshoot = 1.10158f;
  const float left = t - 1, width = LerpUnclamped(startWidth, 1, 1 - left * left);
  return {width, 1 + (overshoot + 1) * left * left * left + overshoot * left * left, width};
}

void IceCrystalPresenter::OnCreate() { IceRefraction::Acquire(); }

void IceCrystalPresenter::OnFrame() {
  // Also removes a crystal that was spawned without an owner, on its first frame.
  if (!owner_) return Destroy(&Owner());
  if (!growing_) return;
  grownFor_ += Time::Delta();
  growing_ = grownFor_ < element_->ice.iceGrowSeconds;
  // The last step sets the full scale itself, so the physics attached next meets a size that no
  // longer changes.
  Owner().SetLocalScale(growing_ ? fullScale_ * GrowthAt(grownFor_ / element_->ice.iceGrowSeconds) : fullScale_);
  if (!growing_) AttachPhysics();
}

void IceCrystalPresenter::OnDestroy() {
  // Compares the crystal and not just the owner, so that a newer one of the same owner keeps its
  // entry. Entries whose crystal is gone are swept out, too.
  std::erase_if(*byOwnerId, [this](const auto& entry) { return !entry.second || entry.second == this; });
  StopMist();
  IceRefraction::Release();
}

// Later bolas and heavy things strike it; people pass through, above all the one inside.
void IceCrystalPresenter::AttachPhysics() {
  if (!element_->ice.iceKnockbackEnabled || devouring_) return;
  const auto* shown = Owner().InChildren<MeshRenderer>();
  if (!shown || !shown->mesh) return;
  auto& body = Owner().GetOrAdd<Rigidbody>();
  body.SetKinematic(true);
  body.SetUseGravity(false);
  const auto* animal = owner_ ? owner_->Get<Rigidbody>() : nullptr;  // a heavy one stays where it froze
  // The heaviest counts: tuned to 40, a crystal round an animal of 300 weighs 300. The floor of
  // 0.1 keeps the mass above zero.
  body.SetMass(std::max({element_->ice.iceKnockbackMass, animal ? animal->Mass() : 0, 0.1f}));
  Owner().GetOrAdd<NotFloorSurface>();  // or patches and ropes of later bolas would lie in the air above its points
  auto& collider = Owner().GetOrAdd<MeshCollider>();
  collider.SetExcludedLayers(Layers::Mask({"Ragdoll", "RagdollB", "RagdollC"}));
  const Rigidbody* hips = GimmickRagdoll::HipsOf(owner_ ? owner_->Get<RagdollBindable>() : nullptr);
  if (hips) Physics::IgnoreAllOf(collider, *hips->Owner().Get<Collider>());
  collider.SetMesh(animal ? AboveFoot(*shown->mesh) : shown->mesh, true);
  body_ = &body, bodyCollider_ = &collider;
  knockback_ = &Owner().GetOrAdd<IceCrystalKnockback>();
  // Set up before the sensor gets it and before the event goes out, so that listeners find body,
  // collider and knockback in place.
  knockback_->Setup(element_, owner_.get());
  IceImpactKnockSensor::AttachIfOn(*knockback_, element_, owner_.get());
  (*PhysicsAttachedEvent)(*this);
}

// ---- Around it -----------------------------------------------------------------------------------------

void IceCrystalPresenter::SpawnBirthFx(Vec3 foot) const {
  SceneObject* burst = LevelFx::Spawn(element_->ice.iceCrystalFxPrefab.get(), foot);
  if (!burst) return;
  BolaElementFx::Fit(*burst, element_->ice.iceCrystalFxScale);
  MovingFloorCarrier::Attach(burst, foot);
  Destroy(burst, std::max(element_->ice.iceCrystalFxLifetime, 0.5f));
}

void IceCrystalPresenter::SpawnMist(const CrystalFit& fit) {
  const float radius = std::max(fit.radius, 0.01f),
              scale = radius * std::max(element_->ice.iceCrystalMistFxScale, 0.01f);
  mist_ = SpawnMistAt(fit.basePoint, fit.basePoint, scale);
  if (!mist_) return;
  const float ring = std::max(element_->ice.iceCrystalMistRingRadiusScale, 1.0f);
  // Has to follow SpawnMistAt, which resizes the mist: the radius is divided by the scale found at
  // this moment.
  ApplyRingShape(*mist_, ring * IceOuterRadiusFor(radius, MarginOver(fit, element_->ice.iceCrystalRadiusMargin)), ring);
  if (element_->ice.iceCrystalMistTopFxScale <= 0) return;
  const Vec3 tip =
      fit.basePoint + fit.AxisUp() * ApexHeightFor(fit.height, MarginOver(fit, element_->ice.iceCrystalHeightMargin));
  tipMist_ = SpawnMistAt(tip, fit.basePoint, scale * element_->ice.iceCrystalMistTopFxScale);
}

SceneObject* IceCrystalPresenter::SpawnMistAt(Vec3 position, Vec3 foot, float scale) const {
  SceneObject* mist = LevelFx::Spawn(element_->ice.iceCrystalMistFxPrefab.get(), position);
  if (!mist) return nullptr;
  LevelFx::Resize(*mist, scale);
  // The floor is looked for at the foot even for the mist at the tip, which has none beneath it
  // but the crystal's own.
  MovingFloorCarrier::Attach(mist, foot);
  return mist;
}

float IceCrystalPresenter::IceOuterRadiusFor(float fitRadius, float radiusMargin) {
  constexpr float cos30 = 0.8660254f;  // from a hexagon's sides to its corners
  // A fit of 0.5 m with a margin of 0.1 gives 0.55 / 0.866 = 0.635 m. Negative values count as 0.
  return std::max(fitRadius, 0.0f) * (1 + std::max(radiusMargin, 0.0f)) / cos30;
}

float IceCrystalPresenter::ApexHeightFor(float height, float heightMargin) {
  // The body has to fit below the shoulder, so the prism alone covers height and margin: 1.8 m
  // with 0.1 more is 1.98 m, and the tip stands at 1.98 / 0.75 = 2.64 m.
  return std::max(height, 0.0f) * (1 + std::max(heightMargin, 0.0f)) / IceCrystalMeshMath::PrismTopY;
}

void IceCrystalPresenter::StopMist() {
  // A devoured crystal comes here twice, from BeginDevour and from OnDestroy; clearing the
  // references hands each mist over only once.
  for (Ref<SceneObject>* mist : {&mist_, &tipMist_}) {
    LevelFx::LetDieDown(mist->get(), MistLinger);
    *mist = nullptr;
  }
}

void IceCrystalPresenter::BeginDevour() {
  // Later calls do nothing. The flag also keeps AttachPhysics from giving the crystal a body
  // afterwards.
  if (std::exchange(devouring_, true)) return;
  growing_ = false;
  Owner().SetLocalScale(fullScale_);
  if (knockback_) knockback_->SetEnabled(false);
  // Collider and body are missing if it is devoured while still growing. The collider is switched
  // off before the bolas that lie on it are released.
  if (bodyCollider_) {
    bodyCollider_->SetEnabled(false);
    BolaView::ReleaseMissedBolasOnFloor(bodyCollider_.get());
  }
  if (body_) {
    body_->SetKinematic(true);
    body_->SetUseGravity(false);
    body_->SetInterpolate(false);
    body_->SetDetectCollisions(false);
  }
  StopMist();
}

}  // namespace Doduva::Bola
