/*
 * Turns a caught person into a lifeless prop and moves, shrinks and spins it into a mouth within a
 * set time. LeaveBundle belongs before Begin, while his ties to others still exist. Begin wipes
 * what an earlier meal left, reads his spin, stops his physics and takes over ice and ropes. Step
 * then works from the recorded start, full size and spin until it returns true. The last step
 * hides him but does not destroy him, and drops the reference, so that later steps do nothing.
 */
#include "game/animals/Morsel.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "game/people/head/HeadBombExplosive.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

using Bola::RagdollBindable;

namespace {
SceneObject* RopesOf(const SceneObject& person) {
  auto* target = person.Get<Bola::IBindable>();
  return target ? target->AttachRoot() : nullptr;
}
}  // namespace

std::vector<SceneObject*> Morsel::LeaveBundle(const Component& person) {
  auto* target = person.Owner().Get<Bola::IBindable>();
  Bola::BindCluster* bundle = Bola::BindClusterRegistry::TryGetBoundCluster(target);
  if (!bundle) return {};
  // Tied to a pillar, he alone is released and the bundle goes on without him, so nobody is
  // returned.
  if (bundle->HasPillar()) {
    if (auto* member = person.Owner().Get<Bola::IClusterBindMember>()) bundle->ReleaseMember(*member);
    return {};
  }
  bundle->TransferAttachedCoils(target->AttachRoot());
  std::vector<SceneObject*> others;
  for (const auto& member : bundle->ReleaseAllMembers()) {
    const auto* other = dynamic_cast<const Component*>(member.get());
    // He is among the released members himself and must not be reported as one of the others.
    if (other && &other->Owner() != &person.Owner()) others.push_back(&other->Owner());
  }
  return others;
}

// ---- Caught as he is -------------------------------------------------------------------------------------

void Morsel::Begin(Component& person, Vec3 mouth, float seconds, const ShrinkSettings& settings) {
  *this = {};
  settings_ = settings;
  person_ = &person.Owner();
  const Rigidbody* hips = GimmickRagdoll::HipsOf(person_->Get<RagdollBindable>());
  middle_ = hips ? &hips->Owner() : person_.get();
  // Has to come before Freeze, which makes the bodies kinematic: KeepSpin passes over those.
  KeepSpin(hips ? hips : person_->Get<Rigidbody>());
  Bola::ElementReactionApplier::EndAll(person);
  Freeze();
  TakeIce();
  TakeRopes();

  from_ = middle_->Position();
  mouth_ = mouth;
  fullSize_ = person_->LocalScale();
  seconds_ = seconds;
}

// Keeps axis and speed apart so that the speed can be capped: 12 rad/s are about 688 degrees per
// second and become 540 by default. Below 1 degree per second there is no axis worth keeping, and
// he doesn't turn.
void Morsel::KeepSpin(const Rigidbody* body) {
  if (!settings_.keepSpinWhileShrinking || !body || body->IsKinematic()) return;
  const Vec3 spin = body->AngularVelocity();
  const float speed = Length(spin) * RadToDeg;
  if (speed < 1) return;
  spinAxis_ = Normalize(spin);
  spinDegPerSec_ = std::min(speed, std::max(settings_.shrinkSpinMaxDegPerSec, 0.0f));
}

// From here on Step alone places him. Kinematic bodies don't answer to forces, and without
// colliders he pushes nobody on his way. Inactive children are included, in case they are switched
// on meanwhile.
void Morsel::Freeze() {
  for (Collider* collider : person_->AllInChildren<Collider>(Search::IncludeInactive)) collider->SetEnabled(false);
  for (Rigidbody* body : person_->AllInChildren<Rigidbody>(Search::IncludeInactive)) {
    body->SetKinematic(true);
    body->SetInterpolate(false);
  }
  if (auto* body = person_->Get<ActiveRagdoll::ActiveRagdollController>()) body->SetEnabled(false);
  if (auto* suit = person_->Get<ActiveRagdoll::SuitVisualRetarget>()) suit->SetEnabled(false);
  if (auto* bomb = person_->InChildren<ActiveRagdoll::HeadBombExplosive>())
    bomb->SetEnabled(false);  // its fuse goes out
}

void Morsel::TakeIce() {
  auto* freeze = person_->Get<Bola::RagdollIceFreezeReaction>();
  auto* crystal = freeze && freeze->IsFrozen() ? freeze->TakeCrystalForDevour() : nullptr;
  if (!crystal) return;
  // The ice lends its spin only if his own body gave none.
  if (spinDegPerSec_ <= 0) KeepSpin(crystal->Body());
  crystal->BeginDevour();
  crystal->Owner().SetParent(person_.get());
  ice_ = &crystal->Owner();
}

void Morsel::TakeRopes() const {
  SceneObject* ropes = RopesOf(*person_);
  if (!ropes) return;
  for (Bola::BolaView* bola : ropes->AllInChildren<Bola::BolaView>(Search::IncludeInactive)) bola->FreezeRopeForCarry();
}

// ---- Into the mouth --------------------------------------------------------------------------------------

bool Morsel::Step(float dt) {
  if (!person_) return false;
  elapsed_ += dt;
  // Squared, so that he starts slowly and is snatched at the end: at half the time he has gone a
  // quarter of the way and, with a least size of 0.03, still has 0.76 of his size. Without a
  // duration the first step is the last.
  const float t = seconds_ > 0 ? Clamp01(elapsed_ / seconds_) : 1, near = t * t;
  const float size = Lerp(1, std::max(settings_.shrinkMinScale, 0.001f), near);

  if (spinDegPerSec_ > 0) person_->SetRotation(AngleAxis(spinDegPerSec_ * dt, spinAxis_) * person_->Rotation());
  person_->SetLocalScale(fullSize_ * size);
  // Comes after turning and scaling, since both move the middle about his root. Shifting him by
  // what the middle lacks puts the middle exactly on the line to the mouth.
  person_->SetPosition(person_->Position() + Lerp(from_, mouth_, near) - middle_->Position());
  // Widths are multiplied by the change since the last step, as their full values aren't kept:
  // from 1 to 0.8 to 0.6 the factors are 0.8 and 0.75.
  if (const SceneObject* ropes = RopesOf(*person_))
    for (LineRenderer* line : ropes->AllInChildren<LineRenderer>(Search::IncludeInactive)) line->width *= size / size_;
  size_ = size;

  if (t < 1) return false;
  Vanish();
  return true;
}

void Morsel::Vanish() {
  if (SceneObject* ropes = RopesOf(*person_))
    for (SceneObject* rope : std::vector(ropes->Children())) Destroy(rope);
  Destroy(ice_.get());
  for (Renderer* renderer : person_->AllInChildren<Renderer>(Search::IncludeInactive)) renderer->SetEnabled(false);
  auto* target = dynamic_cast<Component*>(person_->Get<Bola::IBindable>());
  if (target && DevouredUntargetFeature::ResolveOn(target)) {
    // A person can be taken out of the aiming by himself; anything else has its whole target
    // component switched off.
    if (auto* person = person_->Get<RagdollBindable>())
      person->ExcludeFromWrapTargeting();
    else
      target->SetEnabled(false);
  }
  person_ = nullptr;
}

}  // namespace Doduva
