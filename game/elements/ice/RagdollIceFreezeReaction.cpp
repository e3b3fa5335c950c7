/*
 * Freezes a person bound by ice: his body parts turn kinematic at once, the others in his bundle
 * get the same reaction, and a crystal fitted to his shape is spawned, possibly after a delay.
 * Throws and drops go through OnceGrown, which holds back the latest move until no crystal in the
 * bundle is still growing. The frozen flag lets the spreading and the crystal happen once; the
 * devoured flag ends both growth and movement for good.
 */
#include "game/elements/ice/RagdollIceFreezeReaction.h"

#include "engine/base/Random.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ice/IceCrystalKnockback.h"
#include "game/elements/ice/IceCrystalMeshMath.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/IceTuning.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/floor/MovingFloorCarrier.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/head/HeadItems.h"
#include "game/sound/SeManager.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(RagdollIceFreezeReaction);

using IceEnemyCrystalSmallFeature = Feature<LevelFeatureKeys::IceEnemyCrystalSmall>;

// TakeEvent stands last in the condition, so an event is not taken for another element or when
// freezing is off.
void RagdollIceFreezeReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3) {
  if (!element || element->kind != BolaElementKind::Ice || !element->ice.iceFreezeEnabled || !TakeEvent()) return;
  element_ = element;
  auto* person = Owner().Get<RagdollBindable>();
  if (!person) return;
  person->SuppressBindPopOnce();
  OnceTied(*person, [this, person] { Freeze(*person); });
}

// The body at once; the crystals of a bundle shoot up one after the other, each with its scream.
void RagdollIceFreezeReaction::Freeze(RagdollBindable& person) {
  ElementReactionApplier::EndAll(person);  // nobody burns or spouts in there
  FreezeBody(person);
  // A repeated freeze stops the body again but goes no further. The flag has to be set before
  // FreezeBundle, because the others run through their own bundle in turn and skip him only if he
  // already counts as frozen.
  if (std::exchange(frozen_, true)) return;
  FreezeBundle(person);
  const CrystalFit fit = MeasureCrystal(person);
  MovingFloorCarrier::Attach(&Owner(), fit.basePoint);  // his crystal does the same
  // An order of 0.5 with a stagger of 0.4 s delays his crystal by 0.2 s.
  const float delay = person.ClusterScreamOrder01() * element_->ice.iceFreezeStaggerSeconds;
  if (delay > 0)
    growth_ = After(delay, [this, &person] { SpawnCrystal(MeasureCrystal(person)); });  // where the floor has taken him
  else
    SpawnCrystal(fit);
}

bool RagdollIceFreezeReaction::IsInIce(const SceneObject& person) {
  const auto* ice = person.Get<RagdollIceFreezeReaction>();
  return ice && ice->IsFrozen();
}

// Those whom an earlier rope ties to him would else lie in his crystal.
void RagdollIceFreezeReaction::FreezeBundle(const RagdollBindable& person) const {
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&person);
  if (!bundle) return;
  for (RagdollBindable* other : bundle->People()) {
    if (other == &person || IsInIce(other->Owner())) continue;
    // The same event, element and bundle center are passed on, so the others freeze as part of one
    // bind and their crystals lean from the same point.
    ElementReactionApplier::AttachIce(other, false, CurrentEvent(), clusterCenter_)
        ->OnElementBindReaction(element_, other->Owner().Position());
  }
}

void RagdollIceFreezeReaction::FreezeBody(RagdollBindable& person) const {
  auto* controller = person.controller.get();
  if (controller)
    for (const ActiveRagdoll::RagdollPart& part : controller->Parts()) {
      if (!part.body) continue;
      // Motion is cleared while the part is still dynamic; parts that are kinematic already are
      // left as they are.
      if (!part.body->IsKinematic()) {
        part.body->SetVelocity(Zero);
        part.body->SetAngularVelocity(Zero);
      }
      part.body->SetKinematic(true);
    }
  person.SuppressStandingSupport();
  person.SuppressBoundBodyMotion(true, false);
  person.ExcludeFromWrapTargeting();
  if (!controller) return;
  // The index doubles as the part's id, so Parts() has to keep the order of RagdollPartId.
  for (std::size_t i = 0; i < controller->Parts().size(); ++i)
    controller->SetPartAnimFreeze(static_cast<ActiveRagdoll::RagdollPartId>(i), true);
}

CrystalFit RagdollIceFreezeReaction::MeasureCrystal(RagdollBindable& person) const {
  constexpr float small = 0.75f;
  CrystalFit fit = MeasureBody(person);
  // The base point stays, so the crystal shrinks toward its foot: a radius of 0.4 m becomes 0.3.
  if (IceEnemyCrystalSmallFeature::ResolveOn(this)) fit.radius *= small, fit.height *= small;
  return fit;
}

// Takes the best source there is: the vertices of the visible skin, else the positions of the
// bones, else the cylinder of his body. Bones lie inside the body, so their fit also needs its
// radius.
CrystalFit RagdollIceFreezeReaction::MeasureBody(RagdollBindable& person) const {
  const Sim::CylinderSurface surface = person.ClusterBodySurface();
  std::vector<Vec3> points = Skin();
  const bool isSkin = !points.empty();
  if (!isSkin && person.controller)
    for (const ActiveRagdoll::RagdollPart& part : person.controller->Parts())
      if (part.physBone) points.push_back(part.physBone->Position());
  if (points.empty()) return IceCrystalMeshMath::FitOverSurface(surface);

  const auto fitAlong = [&](Vec3 up) {
    return isSkin ? IceCrystalMeshMath::FitOverSilhouette(points, up)
                  : IceCrystalMeshMath::FitAlongAxis(points, surface.radius, up);
  };
  // The upright fit comes first because its base point decides which way the crystal leans; a lean
  // then needs a second fit along the new axis.
  const CrystalFit upright = fitAlong(Up);
  if (!clusterCenter_) return upright;
  const Vec3 axis =
      IceCrystalMeshMath::RadialUpAxis(upright.basePoint, *clusterCenter_, element_->ice.iceCrystalRadialTiltDeg,
                                       element_->ice.iceCrystalRadialTiltFullDistance);
  return SamePoint(axis, Up) ? upright : fitAlong(axis);
}

std::vector<Vec3> RagdollIceFreezeReaction::Skin() const {
  std::vector<Vec3> points;
  Mesh pose;
  for (SkinnedMeshRenderer* skin : Owner().AllInChildren<SkinnedMeshRenderer>()) {
    if (!skin->IsEnabled() || !skin->mesh) continue;
    // Baking gives the vertices in the present pose, local to the renderer, hence the conversion
    // to world space.
    skin->Bake(pose);
    for (const Vec3 vertex : pose.positions) points.push_back(skin->Owner().PointToWorld(vertex));
  }
  AddBrims(points);
  return points;
}

// What is worn on the head, as far as the head reaches: the crystal's tip has room for the rest.
void RagdollIceFreezeReaction::AddBrims(std::vector<Vec3>& points) const {
  // Without skin the list must stay empty, or MeasureBody would take a hat alone for the whole
  // body.
  if (points.empty()) return;
  // Taken before anything worn is added, so it is the skin's own top: at 1.7 m, a brim vertex at
  // 1.65 counts and one at 1.8 doesn't.
  const float top = std::ranges::max(points, {}, &Vec3::y).y;
  for (const MeshRenderer* worn : ActiveRagdoll::HeadItems::WornBy(*this)) {
    if (!worn->IsEnabled() || !worn->mesh) continue;
    for (const Vec3 vertex : worn->mesh->positions)
      if (const Vec3 point = worn->Owner().PointToWorld(vertex); point.y < top) points.push_back(point);
  }
}

void RagdollIceFreezeReaction::SpawnCrystal(const CrystalFit& fit) {
  // A delayed growth may come due after the crystal was claimed for devouring.
  if (devoured_) return;
  crystal_ = IceCrystalPresenter::Spawn(element_, fit, &Owner());
  if (element_->ice.iceFreezeSe)
    SeManager::Instance().Play(element_->ice.iceFreezeSe, element_->ice.iceFreezeSeVolume,
                               Random::Jittered(1, element_->ice.iceFreezeSePitchJitter));
}

bool RagdollIceFreezeReaction::Throw(Vec3 velocity, Vec3 spin) {
  return OnceGrown([=](IceCrystalKnockback& crystal) { crystal.Throw(velocity, spin); });
}

// Whoever is thrown meanwhile falls anyway.
bool RagdollIceFreezeReaction::Drop() {
  // OnceGrown would replace the waiting move, so a drop that comes during the wait leaves an
  // earlier throw in place.
  if (waits_ && !devoured_ && IsBundleGrowing()) return true;
  return OnceGrown([](IceCrystalKnockback& crystal) { crystal.Drop(); });
}

bool RagdollIceFreezeReaction::OnceGrown(std::function<void(IceCrystalKnockback&)> move) {
  if (!frozen_ || devoured_ || !element_->ice.iceKnockbackEnabled) return false;
  auto& grown = *IceCrystalPresenter::PhysicsAttachedEvent;
  // Removing the former listener first is what makes the latest move the only one.
  grown.Remove(this);
  waits_ = IsBundleGrowing();
  if (!waits_) {
    // Crystal and knockback both exist here: the checks above leave IsGrowing no other way to be
    // false.
    move(*crystal_->Knockback());
    return true;
  }
  // The event also comes for other crystals, so each call checks the whole bundle again. OnceGrown
  // takes the move by value, so it has its own copy when it removes this listener.
  grown.Add(this, [this, move = std::move(move)] {
    if (!devoured_ && !IsBundleGrowing()) OnceGrown(move);
  });
  return true;
}

bool RagdollIceFreezeReaction::IsBundleGrowing() const {
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(Owner().Get<IBindable>());
  return IsGrowing() || (bundle && IsAnyGrowing(*bundle));
}

bool RagdollIceFreezeReaction::IsAnyGrowing(const BindCluster& bundle) {
  return std::ranges::any_of(bundle.People(), [](const RagdollBindable* person) {
    const auto* ice = person->Owner().Get<RagdollIceFreezeReaction>();
    return ice && ice->IsGrowing();
  });
}

bool RagdollIceFreezeReaction::IsGrowing() const {
  // With knockback switched off he never counts as growing; otherwise the bundle would wait for a
  // knockback that doesn't come.
  return frozen_ && !devoured_ && element_->ice.iceKnockbackEnabled && (!crystal_ || !crystal_->Knockback());
}

void RagdollIceFreezeReaction::CollectFrozenBodies(std::vector<Rigidbody*>& into) {
  into.clear();
  const auto* person = Owner().Get<RagdollBindable>();
  if (!frozen_ || !person || !person->controller) return;
  for (const ActiveRagdoll::RagdollPart& part : person->controller->Parts())
    if (part.body) into.push_back(part.body.get());
}

IceCrystalPresenter* RagdollIceFreezeReaction::TakeCrystalForDevour() {
  // Set even when there is no crystal yet, so that a pending growth spawns none and later throws
  // return false.
  devoured_ = true;
  return std::exchange(crystal_, nullptr).get();
}

void RagdollIceFreezeReaction::OnDisable() { growth_.Stop(); }

}  // namespace Doduva::Bola
