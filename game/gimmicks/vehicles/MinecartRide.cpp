/*
 * Takes people aboard in stages: a bola's hit puts a suitable person in pending_, the wound event
 * turns him into a Rider through Load, and the bound event holds him again and queues his rope in
 * roped_. A rider is a list of body parts, each with a start pose in the world and a seated pose
 * in the cart. Seat blends between the two, once per physics step for the bodies and once per
 * frame for what is drawn. When a derailed cart leans too far, TipOut gives the parts back to
 * physics.
 */
#include "game/gimmicks/vehicles/MinecartRide.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/vehicles/MinecartRail.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(MinecartRide);

using ActiveRagdoll::RagdollPart;
using Bola::BolaElementKind;
using Bola::BolaView;

namespace {
Bounds BoundsOf(const SceneObject& object) {  // of all that can be touched
  // Empty until the first collider is found; a default box would stretch the result to wherever
  // that box lies. With no usable collider the result is a point at the object's position.
  std::optional<Bounds> bounds;
  for (const Collider* collider : object.AllInChildren<Collider>()) {
    if (!collider->IsEnabled() || collider->IsTrigger()) continue;
    if (bounds)
      bounds->Include(collider->WorldBounds());
    else
      bounds = collider->WorldBounds();
  }
  return bounds.value_or(Bounds{object.Position(), Zero});
}
}  // namespace

void MinecartRide::OnStart() {
  rail_ = Owner().InParents<MinecartRail>(Search::IncludeInactive);
  BolaView::Hit->Add(this, &MinecartRide::HandleHit);
  for (const Ref<Person>& listed : InLevel::People(*this)) {
    Person* person = listed.get();
    // Each handler carries its own person, as the event passes only the general interface.
    person->BindReactionEvent.Add(this, [this, person](Bola::IBindable&) { HandleWound(*person); });
    person->BoundEvent().Add(this, [this, person](Bola::IBindable&) { HandleBound(*person); });
  }
}

// ---- Who may ride ------------------------------------------------------------------------------

bool MinecartRide::ShouldRide(bool derailed, BolaElementKind element) {
  return !derailed && (element == BolaElementKind::None || element == BolaElementKind::Electric);
}

// Distance is measured flat from his body to the cart, height from where the bola hit. A 2 m rope
// at a factor of 1.2 reaches 2 * 0.5 * 1.2 = 1.2 m.
bool MinecartRide::IsWithinReach(const Person& person, Vec3 hit, float ropeLength) const {
  const Bounds bounds = BoundsOf(Owner());
  return FlatDistance(GimmickRagdoll::BodyPoint(&person), rail_->GetCartPose().position) <=
             ropeLength * 0.5f * reachRadiusFactor &&
         hit.y >= bounds.Min().y - hitHeightMargin && hit.y <= bounds.Max().y + hitHeightMargin;
}

// Somebody whom it winds round alone, not at a pillar.
void MinecartRide::HandleHit(BolaView& bola) {
  const BolaView::Members members = bola.BoundMembers();
  auto* person = members.size() == 1 ? dynamic_cast<Person*>(members[0].get()) : nullptr;
  if (!person || bola.ClusterPillar() || !IsActiveAndEnabled() || !rail_ || !GimmickRagdoll::HipsOf(person)) return;
  if (!ShouldRide(rail_->Derailed(), bola.Element() ? bola.Element()->kind : BolaElementKind::None) ||
      !IsWithinReach(*person, bola.Sim()->HitPoint(), bola.Sim()->Rope().cordLength))
    return;
  // He isn't moved yet: HandleWound loads him, and only if he is found in this list.
  pending_.emplace_back(person);
  person->ExcludeFromWrapTargeting();
  person->SuppressBindPopOnce();
}

// ---- On board ----------------------------------------------------------------------------------

Vec3 MinecartRide::RiderSeatOffset(int index, Vec3 step) {
  // Seats spread outwards from the middle: indices 0, 1, 2, 3, 4 give 0, +1, -1, +2, -2 steps.
  const int steps = (index + 1) / 2;
  return step * static_cast<float>(index % 2 ? steps : -steps);
}

// The arc is added to a straight line, which at half time is midway between both heights, so the
// rise must make up that difference too. From 1 m to 0.5 m with 0.9 m above: 1 + 0.9 - 0.75 =
// 1.15, which puts him at 1.9 m at half time.
float MinecartRide::HopRise(float startY, float endY, float apexAbove) {
  return std::max(std::max(startY, endY) + std::max(apexAbove, 0.0f) - (startY + endY) / 2, 0.0f);
}

void MinecartRide::HandleWound(Person& person) {
  // Erasing comes first, so that a person is used up by one wound event even if there is no rail.
  if (std::erase(pending_, Ref<Person>(&person)) == 0 || !rail_) return;
  const Pose cart = rail_->GetCartPose();
  // The count is read before Load adds him, so the first rider gets index 0, the seat itself.
  Load(person, cart, cart.ToWorld(seatLocal + RiderSeatOffset(RiderCount(), riderStepLocal)),
       std::max(style == Style::Hop ? hopSeconds : snapSeconds, 0.0f));
}

// As he is, his hips over the seat and his lowest point on it.
bool MinecartRide::Load(Person& person, const Pose& cart, Vec3 seat, float seconds) {
  const bool rides = std::ranges::any_of(riders_, [&](const Rider& rider) { return rider.person.get() == &person; });
  const Rigidbody* hips = GimmickRagdoll::HipsOf(&person);
  if (rides || !hips) return false;
  Seize(person);
  float bottom = hips->Position().y;
  for (const RagdollPart& part : person.controller->Parts())
    for (const Collider* collider : part.body->Owner().GetAll<Collider>())
      bottom = std::min(bottom, collider->WorldBounds().Min().y);
  // One shift for the whole body, which keeps his posture: hips over the seat sideways, lowest
  // collider at its height. With his lowest point at 0.1 m and the seat at 0.6 m, every part rises
  // by 0.5 m.
  const Vec3 way = seat - Vec3(hips->Position().x, bottom, hips->Position().z);

  Rider rider{&person,
              {},
              Time::Now(),
              seconds,
              style == Style::Hop,
              HopRise(hips->Position().y, hips->Position().y + way.y, hopHeight)};
  for (const RagdollPart& part : person.controller->Parts()) {
    const Pose now{part.body->Position(), part.body->Rotation()};
    // The goal is stored in the cart's space, so he still lands in his seat if the cart moves on
    // while he glides or hops.
    rider.parts.push_back({part.body, now, {cart.ToLocal(now.position + way), Inverse(cart.rotation) * now.rotation}});
  }
  riders_.push_back(std::move(rider));
  GimmickVehicleKit::PassThrough(person.Owner(), Owner());
  return true;
}

// Runs at loading and again once he is bound. Parts that are already kinematic are left as they
// are, so the second call only catches those that have become dynamic in between.
void MinecartRide::Seize(Person& person) const {
  person.Hold(*this);
  for (const RagdollPart& part : person.controller->Parts()) {
    if (!part.body->IsKinematic()) {
      part.body->SetVelocity(Zero);
      part.body->SetAngularVelocity(Zero);
      part.body->SetKinematic(true);
    }
    person.controller->SetPartAnimFreeze(part.id, true);
  }
}

void MinecartRide::HandleBound(Person& person) {
  if (!std::ranges::any_of(riders_, [&](const Rider& rider) { return rider.person.get() == &person; })) return;
  Seize(person);
  roped_.emplace_back(&person);
}

// Head first: bound as he is he would balance on his stiff legs.
void MinecartRide::TipOut() {
  constexpr float speed = 1.4f, tumble = 160;  // m/s and degrees/s, the way that the cart falls
  // The cart's up axis laid flat points to the side on which it falls; if nothing flat is left of
  // it, no sideways push is added.
  const Vec3 way = DirectionOr(Flat(rail_->cart->Rotation() * Up), Zero);
  // The list is emptied before anybody is launched, so Seat can't pull them back.
  for (const Rider& rider : std::exchange(riders_, {})) {
    // Each part starts with the cart's velocity at its own place, so the cart's spin carries over
    // as well.
    for (const Part& part : rider.parts)
      if (part.body) GimmickVehicleKit::MakeDynamic(part.body.get(), rail_->cart->VelocityAt(part.body->Position()));
    if (!rider.person) continue;
    for (const RagdollPart& part : rider.person->controller->Parts())
      rider.person->controller->SetPartAnimFreeze(part.id, false);
    const Vec3 seat = GimmickRagdoll::BodyPoint(rider.person.get());
    GimmickRagdoll::Launch(rider.person.get(), rail_->cart->VelocityAt(seat) + way * speed, tumble, {.bound = false});
    rider.person->LetGo(*this);
  }
}

// ---- The ride ----------------------------------------------------------------------------------

Vec3 MinecartRide::TransitionPosition(Vec3 start, Vec3 end, float t, bool hop, float hopRise) {
  // A glide starts fast and eases out: at half time it has covered 1 - 0.25 = 75 % of the way. A
  // hop goes evenly and adds a parabola that is 0 at both ends and hopRise at t = 0.5.
  if (!hop) return Lerp(start, end, 1 - (1 - t) * (1 - t));
  return Lerp(start, end, t) + Up * (hopRise * 4 * t * (1 - t));
}

template <class Put>
void MinecartRide::Seat(const Pose& cart, Put&& put) const {
  for (const Rider& rider : riders_) {
    // A tiny duration counts as finished, which avoids dividing by 0. After the transition t stays
    // 1, and this same path keeps him in his seat.
    const float t = rider.seconds <= 1e-4f ? 1 : Clamp01((Time::Now() - rider.since) / rider.seconds);
    for (const Part& part : rider.parts) {
      if (!part.body) continue;
      const Quat seated = cart.rotation * part.seated.rotation;
      put(*part.body, Pose{TransitionPosition(part.start.position, cart.ToWorld(part.seated.position), t, rider.hops,
                                              rider.hopRise),
                           Slerp(part.start.rotation, seated, rider.hops ? t : 1 - (1 - t) * (1 - t))});
    }
  }
}

void MinecartRide::OnPhysicsStep() {
  constexpr float tipped = 0.75f;  // cosine
  if (!rail_ || riders_.empty()) return;
  const Pose cart = rail_->GetCartPose();
  // A cosine of 0.75 is a lean of about 41 degrees. A derailed cart that stays more upright keeps
  // its riders.
  if (rail_->Derailed() && Dot(cart.rotation * Up, Up) < tipped) return TipOut();
  Seat(cart, [](Rigidbody& body, const Pose& pose) { body.MoveTo(pose.position, pose.rotation); });
}

// Drawn between steps, just as the cart is.
void MinecartRide::OnLateFrame() {
  // Done once for each person newly bound, and before the parts are posed for this frame.
  for (const Ref<Person>& person : std::exchange(roped_, {}))
    if (person)
      for (BolaView* bola : person->Owner().AllInChildren<BolaView>(Search::IncludeInactive))
        bola->FreezeRopeForCarry();
  // Uses the pose at which the cart is drawn, not the commanded one, or riders would shift against
  // it between steps.
  Seat({Owner().Position(), Owner().Rotation()},
       [](Rigidbody& body, const Pose& pose) { body.Owner().SetPose(pose.position, pose.rotation); });
}

}  // namespace Doduva
