/*
 * Watches for fire around one explosive or flammable target and passes it on through Ignite, which
 * picks between a fuse and an instant detonation. Landed bolas come in through ElementFieldHub,
 * and fires on the ground and burning people are found by scans in OnFrame. Explosions reach their
 * neighbours through LightAround, which walks the list of enabled igniters and starts a timer on
 * each one chosen. Landed and delayed fires wait in fields until OnFrame takes them up, so nothing
 * of that kind happens during an ad pause.
 */
#include "game/elements/fire/ignition/IgniteOnElement.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/fire/ground/GroundFireSpots.h"
#include "game/elements/fire/ignition/FireDetonateFeature.h"
#include "game/elements/fire/ignition/IDetonateOnBound.h"
#include "game/elements/fire/ignition/IInstantDetonatable.h"
#include "game/flow/AdPauseGate.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva::Bola {

COMPONENT(IgniteOnElement);

namespace {
PerRun<std::vector<Ref<IgniteOnElement>>> all;
}  // namespace

int IgniteOnElement::Count() { return static_cast<int>(all->size()); }

void IgniteOnElement::OnEnable() {
  target_ = Owner().Get<IExternallyIgnitable>();
  if (!target_)
    Log::Warning(fmt::format("[IgniteOnElement] {}: 点火先が無い（IExternallyIgnitable も BindExplosive "
                             "も同じノードに無い）。何も起きない",
                             Owner().Name()),
                 this);
  ElementFieldHub::Register(this);
  all->push_back(this);
}

void IgniteOnElement::OnDisable() {
  ElementFieldHub::Unregister(this);
  std::erase(*all, this);
}

// A null element counts as fire here, since IsFireIgnition accepts it.
bool IgniteOnElement::DetonatesInstantly(const BolaElementDefinition* element) const {
  return dynamic_cast<IInstantDetonatable*>(target_.get()) && FireDetonateFeature::IsFireIgnition(element) &&
         FireDetonateFeature::ResolveOn(this);
}

bool IgniteOnElement::Ignite(const Element& element) {
  if (!CanIgnite()) return false;
  const Element& fire = element ? element : fallbackElement;
  // The cast to a reference can't throw, as DetonatesInstantly has just made the same cast with
  // success.
  return DetonatesInstantly(fire.get()) ? dynamic_cast<IInstantDetonatable&>(*target_).TryDetonateNow(fire)
                                        : target_->TryIgniteExternally(fire);
}

// ---- Bolas ---------------------------------------------------------------------------------------

bool IgniteOnElement::ShouldIgnite(const BolaElementDefinition* element, Vec3 point, Vec3 ignitePoint, float radius,
                                   bool byFire, bool byElectric) {
  if (radius <= 0 || !element) return false;
  const bool isKind =
      (byFire && element->kind == BolaElementKind::Fire) || (byElectric && element->kind == BolaElementKind::Electric);
  return isKind && WithinCircleXZ(point, ignitePoint, radius);
}

void IgniteOnElement::OnElementLanded(BolaView&, Vec3 point, const Element& element) {
  if (!ShouldIgnite(element.get(), point, IgnitePoint(), landingRadius, ignitesByFire, ignitesByElectric)) return;
  if (DetonatesInstantly(element.get()))
    landedElement_ = element;
  else
    Ignite(element);
}

void IgniteOnElement::LightAllWithin(Vec3 center, float radius, const Element& element) {
  // This only marks the igniters, so the list can't change while it is walked. The reach is the
  // caller's radius; an igniter's own groundFireRadius serves merely as a switch, with 0 leaving
  // it out.
  for (const Ref<IgniteOnElement>& one : *all)
    if (one && !one.IsAside() && one->groundFireRadius > 0 &&
        ShouldIgnite(element.get(), center, one->IgnitePoint(), radius, one->ignitesByFire, false))
      one->landedElement_ = element;
}

void IgniteOnElement::OnElementBindReaction(const Element& element, Vec3) {
  auto* bomb = dynamic_cast<IDetonateOnBound*>(target_.get());
  if (bomb && FireDetonateFeature::IsFireBola(element.get()) && FireDetonateFeature::ResolveOn(this))
    bomb->ArmDetonateOnBound();
}

// ---- Fires and people ----------------------------------------------------------------------------

void IgniteOnElement::OnFrame() {
  if (AdPauseGate::Active()) return;
  // The field is emptied before Ignite runs, so one landing is used once, whether it catches or
  // not.
  if (const Element landed = std::exchange(landedElement_, nullptr)) Ignite(landed);
  // Counts down in game time, unlike the scans. It ignites in the one frame in which the timer
  // passes 0; from then on the first condition fails.
  if (pendingTimer_ > 0 && (pendingTimer_ -= Time::Delta()) <= 0) Ignite(pendingElement_);
  if (!CanIgnite() || Time::RealNow() < nextScan_) return;
  nextScan_ = Time::RealNow() + std::max(scanInterval, 0.05f);
  if (GroundFireSpots::AnyFireWithin(IgnitePoint(), groundFireRadius) || IsBurningPersonNear()) Ignite(fallbackElement);
}

bool IgniteOnElement::IsBurningPersonNear() {
  if (burningEnemyRadius <= 0) return false;
  // With an instant detonation, somebody who already stood here at the last look and then catches
  // fire doesn't count, unless they carry this object.
  const bool onlyWhoComes = DetonatesInstantly(nullptr);
  const Vec3 point = IgnitePoint();
  const auto before = std::exchange(near_, {});
  bool isLit = false;
  for (const Ref<RagdollBindable>& person : InLevel::People(*this, Search::Active)) {
    if (!GimmickRagdoll::IsWithin(person.get(), point, burningEnemyRadius)) continue;
    // Everybody in reach is noted, burning or not, because the next look needs to know who was
    // here before catching fire.
    near_.push_back(person);
    const auto* burn = person->Owner().Get<RagdollBurnReaction>();
    const bool wasNear = std::find(before.begin(), before.end(), person) != before.end();
    const bool counts =
        !onlyWhoComes || FireDetonateFeature::ShouldIgniteFromBurning(wasNear, Owner().IsBelow(person->Owner()));
    // There is no early exit after a hit: the loop must go on to complete near_.
    isLit = isLit || (burn && burn->IsBurning() && counts);
  }
  return isLit;
}

// ---- From one to the next ------------------------------------------------------------------------

void IgniteOnElement::LightAround(Vec3 center, const SceneObject* source) {
  const auto* own = source ? source->Get<IgniteOnElement>() : nullptr;
  // An explosion without an igniter of its own spreads by the defaults: 3.5 m, to all in reach,
  // after 0.35 s.
  const ChainIgnition chain = own ? static_cast<const ChainIgnition&>(*own) : ChainIgnition();
  if (chain.chainRadius <= 0) return;
  // Gathered first and lit afterwards: with a delay of 0 the ignition happens inside the call, and
  // an igniter that is disabled by it leaves the list.
  std::vector<Ref<IgniteOnElement>> near;
  for (const Ref<IgniteOnElement>& other : *all)
    if (other && !other.IsAside() && other != own && other->CanIgnite() &&
        WithinCircleXZ(other->IgnitePoint(), center, chain.chainRadius))
      near.push_back(other);
  if (chain.chainsToNearest && !near.empty())
    near = {*std::ranges::min_element(
        near, {}, [&](const auto& other) { return LengthSquared(Flat(other->IgnitePoint() - center)); })};
  const Element fire = own ? own->fallbackElement : nullptr;
  for (const Ref<IgniteOnElement>& other : near)
    if (other) other->RequestChainIgnite(fire, chain.chainDelaySeconds);
}

void IgniteOnElement::RequestChainIgnite(const Element& element, float delay) {
  // The first request wins, so a second explosion neither restarts nor shortens a running timer.
  if (!CanIgnite() || pendingTimer_ > 0) return;
  pendingElement_ = element;
  pendingTimer_ = delay;
  if (delay <= 0) Ignite(element);
}

}  // namespace Doduva::Bola
