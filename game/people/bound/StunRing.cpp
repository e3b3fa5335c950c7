/*
 * Attach copies the tuning's stars, puts them over a person's head and hooks Remove to that
 * person's BoundEvent. After that OnLateFrame sets their position anew from the anchor each frame,
 * until the person is bound or gone. The rotation is set just once, when they are made.
 */
#include "game/people/bound/StunRing.h"

#include "engine/physics/Rigidbody.h"
#include "game/levels/clear/ForfeitTuning.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(StunRing);

const Quat StunRing::Tilt = AngleAxis(90, Right);

StunRing* StunRing::Attach(RagdollBindable* person, const ForfeitTuning* tuning, SceneObject* parent) {
  if (!person || !tuning || !tuning->downedForfeitStunFx) return nullptr;
  const SceneObject& stars = *tuning->downedForfeitStunFx;
  Rigidbody* head = HeadOf(*person);
  SceneObject& object = Instantiate(stars, Anchor(*person, head), Tilt, parent);
  object.SetLocalScale(stars.LocalScale() * tuning->downedForfeitStunScale);
  auto& ring = object.Add<StunRing>();
  ring.target_ = person;
  ring.head_ = head;
  ring.height_ = tuning->downedForfeitStunHeight;
  // Remove undoes this subscription before it destroys the object, so that the event keeps no
  // pointer to a ring that is gone.
  person->BoundEvent().Add(&ring, &StunRing::Remove);
  return &ring;
}

Rigidbody* StunRing::HeadOf(const RagdollBindable& person) {
  const auto* head = person.controller ? person.controller->Part(RagdollBindable::PartId::Head) : nullptr;
  return head ? head->body.get() : nullptr;
}

Vec3 StunRing::Anchor(RagdollBindable& person, const Rigidbody* head) {
  // The centre of mass is in the body's own space, so it has to be turned into a world point.
  if (head) return head->Owner().PointToWorld(head->CenterOfMass());
  const Sim::CylinderSurface body = person.GetHitSurface();
  return body.basePoint + body.axis * body.height;
}

void StunRing::OnLateFrame() {
  if (!target_) return Remove();
  Owner().SetPosition(Anchor(*target_, head_.get()) + Up * height_);
}

void StunRing::Remove() {
  if (target_) target_->BoundEvent().Remove(this);
  Destroy(&Owner());
}

}  // namespace Doduva::Bola
