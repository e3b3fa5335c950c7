/*
 * Stops everything below a target and encloses it in an ice crystal fitted to its pose. A point
 * reported with an element goes through TryFreeze, which checks it against the widened box of the
 * visible renderers; Freeze can also be called directly and skips that check. Freezing halts
 * bodies, animators and solid colliders, tells the receivers, measures, grows the crystal and
 * raises Frozen, in that order. Nothing here thaws it again, and isFrozen_ keeps all this to one
 * time.
 */
#include "game/things/creatures/PropIceFreezer.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ice/IPropFreezeReceiver.h"
#include "game/elements/ice/IceCrystalMeshMath.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/IceTuning.h"
#include "game/gimmicks/metal/ConductiveSurface.h"
#include "game/sound/SeManager.h"
#include "game/things/creatures/BindableCurveRegion.h"

namespace Doduva::Bola {

COMPONENT(PropIceFreezer);

void PropIceFreezer::OnEnable() { ElementFieldHub::Register(this); }
void PropIceFreezer::OnDisable() { ElementFieldHub::Unregister(this); }

// ---- Whether it is hit -----------------------------------------------------------------------------

bool PropIceFreezer::ShouldFreeze(const BolaElementDefinition* element, bool alreadyFrozen, const Bounds& trigger,
                                  Vec3 point) {
  return !alreadyFrozen && element && element->kind == BolaElementKind::Ice && trigger.Contains(point);
}

Bounds PropIceFreezer::TriggerBounds(const Bounds& body, float horizontal, float up, float down) {
  return ConductiveSurface::Expand(body, horizontal, up, down);
}

std::optional<Bounds> PropIceFreezer::TryGetBodyBounds(std::span<Renderer* const> renderers) {
  std::optional<Bounds> body;
  for (const Renderer* renderer : renderers) {
    if (!renderer || !renderer->IsEnabled()) continue;
    // Starts from the first enabled renderer's box; a default box would draw its own position into
    // the result. Without any enabled renderer the result stays empty.
    if (body)
      body->Include(renderer->WorldBounds());
    else
      body = renderer->WorldBounds();
  }
  return body;
}

std::optional<Bounds> PropIceFreezer::BodyBounds() const { return TryGetBodyBounds(target->AllInChildren<Renderer>()); }

bool PropIceFreezer::TryFreeze(Vec3 point, const Element& element) {
  // BodyBounds dereferences target, so the test for it must come first. It also spares a frozen
  // prop the walk over its renderers.
  const std::optional<Bounds> body = isFrozen_ || !target ? std::nullopt : BodyBounds();
  if (!body) return false;
  // Kept even if the point then misses or the element isn't ice. Measure falls back on it when no
  // renderer is enabled any more.
  lastBodyBounds_ = *body;
  const Bounds trigger = TriggerBounds(*body, triggerHorizontalMargin, triggerUpMargin, triggerDownMargin);
  if (!ShouldFreeze(element.get(), isFrozen_, trigger, point)) return false;
  Freeze(element);
  return true;
}

// ---- Frozen ----------------------------------------------------------------------------------------

void PropIceFreezer::Freeze(const Element& element) {
  // The target is tested before the flag is set, so a call without one leaves the prop free to
  // freeze later. Setting the flag before the rest turns away a receiver or listener that calls
  // Freeze again.
  if (!target || std::exchange(isFrozen_, true)) return;
  StopBody();
  for (IPropFreezeReceiver* receiver : target->AllInChildren<IPropFreezeReceiver>()) receiver->OnPropFrozen(element);
  // Must precede GrowCrystal, which takes its size from lastFit_. Both come before the event, so
  // listeners can read LastFit and Crystal.
  lastFit_ = Measure();
  if (element) GrowCrystal(element);
  Frozen(*this);
}

void PropIceFreezer::StopBody() {
  for (Rigidbody* body : target->AllInChildren<Rigidbody>()) {
    // The speeds are cleared while the body is still dynamic, and only then does it become
    // kinematic. Bodies that were kinematic already are left as they are, but still join the list
    // below.
    if (!body->IsKinematic()) {
      body->SetVelocity(Zero);
      body->SetAngularVelocity(Zero);
      body->SetKinematic(true);
    }
    frozenBodies_.emplace_back(body);
  }
  for (Animator* animator : target->AllInChildren<Animator>()) animator->speed = 0;
  // Triggers stay on; only the solid colliders go, so nothing bumps into the prop inside its
  // crystal.
  for (Collider* collider : target->AllInChildren<Collider>())
    if (!collider->IsTrigger()) collider->SetEnabled(false);
  // Regions that are not yet bound must take no rope from now on, and the level must not wait for
  // them.
  for (BindableCurveRegion* region : target->AllInChildren<BindableCurveRegion>()) region->ExcludeFromWrap();
}

void PropIceFreezer::GrowCrystal(const Element& element) {
  crystal_ = IceCrystalPresenter::Spawn(element, lastFit_, &Owner());
  if (element->ice.iceFreezeSe)
    SeManager::Instance().Play(element->ice.iceFreezeSe, element->ice.iceFreezeSeVolume,
                               Random::Jittered(1, element->ice.iceFreezeSePitchJitter));
}

void PropIceFreezer::CollectFrozenBodies(std::vector<Rigidbody*>& into) {
  into.clear();
  // A body may have been destroyed since the freeze, so empty references are left out;
  // FrozenBodyCount still counts them.
  for (const Ref<Rigidbody>& body : frozenBodies_)
    if (body) into.push_back(body.get());
}

// ---- How large the crystal must be -----------------------------------------------------------------

CrystalFit PropIceFreezer::Measure() const {
  // Prefers the posed vertices of the skins, as they fit closer than a box. The box serves when
  // there is no skin to sample or when the fit from the points doesn't agree with it.
  const Bounds body = BodyBounds().value_or(lastBodyBounds_);
  const std::vector<Vec3> points = Silhouette();
  if (points.empty()) return FitFromBounds(body);
  const CrystalFit fit = FitFromPoints(points);
  if (IsFitPlausible(fit, body, sanityMaxRadius)) return fit;
  const Vec3 size = body.Size();
  Log::Warning(fmt::format("[PropIceFreezer] {}: 頂点採寸が体の箱と合わない（R={:.2f}m H={:.2f}m / 箱 ({:.2f}, {:.2f}, "
                           "{:.2f})）。見た目の箱から測り直す（BakeMesh の座標系を疑うこと）",
                           Owner().Name(), fit.radius, fit.height, size.x, size.y, size.z),
               this);
  return FitFromBounds(body);
}

// Rounds up so that no more than max points are taken: 15000 vertices with a limit of 6000 give a
// stride of 3 and 5000 points. A limit of 0 or less takes every vertex.
int PropIceFreezer::SampleStride(int count, int max) { return max > 0 && count > max ? (count + max - 1) / max : 1; }

std::vector<Vec3> PropIceFreezer::Silhouette() const {
  std::vector<Vec3> points;
  Mesh pose;
  for (SkinnedMeshRenderer* skin : target->AllInChildren<SkinnedMeshRenderer>()) {
    if (!skin->IsEnabled() || !skin->mesh) continue;
    // Bakes the current pose, since the mesh itself holds the vertices undeformed. The stride is
    // worked out per skin, so several skins together may exceed maxSilhouettePoints.
    skin->Bake(pose);
    const auto stride =
        static_cast<std::size_t>(SampleStride(static_cast<int>(pose.positions.size()), maxSilhouettePoints));
    for (std::size_t i = 0; i < pose.positions.size(); i += stride)
      points.push_back(skin->Owner().PointToWorld(pose.positions[i]));
  }
  return points;
}

// For a box 2 m high, heights from 0.5 m to 3.5 m pass. The extra 0.5 m gives low props some room,
// and the box height is held at 0.01 m or more so that a flat one still has a range.
bool PropIceFreezer::IsFitPlausible(const CrystalFit& fit, const Bounds& body, float maxRadius) {
  const float height = std::max(0.01f, body.Size().y);
  return fit.height >= 0.25f * height && fit.height <= 0.5f + 1.5f * height && fit.radius > 0 &&
         fit.radius <= maxRadius;
}

// Fits an upright cylinder: the smallest circle round the points seen from above, and the span
// from the lowest to the highest. Without points it returns a fixed size at the default base
// point, though Measure never passes an empty list.
CrystalFit PropIceFreezer::FitFromPoints(std::span<const Vec3> points) {
  if (points.empty()) return {.radius = 0.3f, .height = 1.8f};
  std::vector<Vec2> flat;
  flat.reserve(points.size());
  float low = Infinity, high = -Infinity;
  for (const Vec3 point : points) {
    flat.emplace_back(point.x, point.z);
    low = std::min(low, point.y), high = std::max(high, point.y);
  }
  const IceCrystalMeshMath::Circle circle = IceCrystalMeshMath::MinEnclosingCircle(flat);
  // The flat points carry the world's z in their y, so center.y goes back into z here.
  return {.basePoint = {circle.center.x, low, circle.center.y},
          .radius = std::max(0.05f, circle.radius),
          .height = std::max(0.1f, high - low)};
}

CrystalFit PropIceFreezer::FitFromBounds(const Bounds& body) {
  const Vec3 foot{body.center.x, body.Min().y, body.center.z};
  // The wider of the two horizontal extents becomes the radius, and the lower limits keep a flat
  // or tiny box from giving a crystal without size.
  return IceCrystalMeshMath::FitOverSurface(
      {foot, Up, std::max({0.05f, body.extents.x, body.extents.z}), std::max(0.1f, body.Size().y)});
}

}  // namespace Doduva::Bola
