/*
 * Turns Bullet's manifolds into calls on components when a touch begins, lasts and ends. Gather
 * builds a list of touches sorted by key and walks it beside the one from the time before; the
 * differences become events. Deliver makes the calls later, so what components do in them can't
 * disturb that walk. Between two gatherings the list also serves to wake the neighbours of a
 * collider. It holds bare pointers, so colliders and bodies must be forgotten before they go.
 */
#include "engine/physics/Contacts.h"

#include <algorithm>

#include "engine/core/World.h"
#include "engine/physics/Dynamics.h"

namespace Engine {

namespace {
using Callback = ComponentType::Callback;
constexpr float PartsAt =
    0.01f;  // m: those that touch go on touching up to here, so that a trembling body doesn't begin anew

// A new pair needs an impulse or no gap; a known one may part a little. At a gap of 0.004 m a
// known touch goes on, but none begins.
bool Touches(const btPersistentManifold& manifold, bool already) {
  for (int i = 0; i < manifold.getNumContacts(); ++i) {
    const btManifoldPoint& point = manifold.getContactPoint(i);
    if (point.m_appliedImpulse > 0 || point.getDistance() <= (already ? PartsAt : 0)) return true;
  }
  return false;
}

// A body's object hears for its parts. Null if both have been forgotten.
SceneObject* Receiver(const Rigidbody::Inside* body, const Collider::Inside* collider) {
  return body ? &body->its.Owner() : collider ? &collider->its.Owner() : nullptr;
}

bool Hears(const SceneObject* object, Callback callback) {
  if (!object || !object->IsActiveInScene()) return false;
  return std::any_of(object->Components().begin(), object->Components().end(),
                     [&](const auto& component) { return component->Type().callbacks & callback; });
}
}  // namespace

void Contacts::Gather(btDispatcher& dispatcher) {
  std::swap(touches_, last_);
  touches_.clear();
  const auto byKey = [](const Touch& a, const Touch& b) { return a.key < b.key; };
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    if (manifold.getNumContacts() == 0) continue;
    const auto [first, second] = Dynamics::CollidersOf(manifold);
    if (!first || !second) continue;
    Touch touch;
    // Bullet may name a pair in either order; sorting by serial gives the same key both times.
    // Serials 7 and 3 become a = 3, b = 7, with 3 in the upper 32 bits.
    touch.swapped = first->serial > second->serial;
    touch.a = touch.swapped ? second : first;
    touch.b = touch.swapped ? first : second;
    touch.key = static_cast<std::uint64_t>(touch.a->serial) << 32 | static_cast<std::uint32_t>(touch.b->serial);
    // The list is still sorted from the last time, and forgetting a collider leaves its key alone,
    // so a binary search works.
    const auto known = std::lower_bound(last_.begin(), last_.end(), touch, byKey);
    if (!Touches(manifold, known != last_.end() && known->key == touch.key)) continue;
    touch.bodyA = touch.a->body;
    touch.bodyB = touch.b->body;
    touch.manifold = &manifold;
    touch.awake = manifold.getBody0()->isActive() || manifold.getBody1()->isActive();
    touches_.push_back(touch);
  }
  std::sort(touches_.begin(), touches_.end(), byKey);
  // Two colliders may share several manifolds. They count as one touch, with the points of the one
  // that is kept.
  touches_.erase(
      std::unique(touches_.begin(), touches_.end(), [](const Touch& a, const Touch& b) { return a.key == b.key; }),
      touches_.end());

  // Keeps touching equal to the number of touches a collider is in, as WakeAround and Forget skip
  // their search at 0. Forgotten colliders are null by now.
  for (const Touch& touch : last_)
    for (Collider::Inside* collider : {touch.a, touch.b})
      if (collider) --collider->touching;
  for (const Touch& touch : touches_) ++touch.a->touching, ++touch.b->touching;

  // Both lists rise by key, so one pass is enough. Old 2, 5 and new 5, 8: 2 has ended, 5 stays, 8
  // begins.
  auto old = last_.begin();
  for (const Touch& touch : touches_) {
    for (; old != last_.end() && old->key < touch.key; ++old) Report(*old, Callback::ContactEnd);
    const bool known = old != last_.end() && old->key == touch.key;
    if (known) ++old;
    // A known pair at rest is told nothing, but it remains in the list and so doesn't begin again
    // on waking.
    if (!known)
      Report(touch, Callback::ContactBegin);
    else if (touch.awake)
      Report(touch, Callback::ContactStay);
  }
  for (; old != last_.end(); ++old) Report(*old, Callback::ContactEnd);
  // Forget looks only through touches_, so no pointers may remain here.
  last_.clear();
}

void Contacts::Report(const Touch& touch, Callback callback) {
  SceneObject *toA = Receiver(touch.bodyA, touch.a), *toB = Receiver(touch.bodyB, touch.b);
  const bool hearsA = Hears(toA, callback), hearsB = Hears(toB, callback);
  if (!hearsA && !hearsB) return;
  Event event;
  event.callback = callback;
  if (touch.a) event.a = &touch.a->its;
  if (touch.b) event.b = &touch.b->its;
  if (touch.bodyA) event.bodyA = &touch.bodyA->its;
  if (touch.bodyB) event.bodyB = &touch.bodyB->its;
  if (hearsA) event.hearsA = toA;
  if (hearsB) event.hearsB = toB;
  // The manifold of an ended touch may already be gone or used for another pair, so its points
  // aren't read.
  if (callback != Callback::ContactEnd) {
    // Of B as seen from A; scenery counts as still.
    event.velocity =
        (touch.bodyB ? touch.bodyB->velocityBefore : Zero) - (touch.bodyA ? touch.bodyA->velocityBefore : Zero);
    for (int i = 0; i < touch.manifold->getNumContacts(); ++i) {
      const btManifoldPoint& point = touch.manifold->getContactPoint(i);
      const Vec3 normal = FromBullet(point.m_normalWorldOnB);
      event.impulse += point.m_appliedImpulse;
      // Bullet's normal points toward the first object. Turned round for a swapped pair, it points
      // toward a. A manifold holds four points at most, as many as there is room for.
      event.points[static_cast<std::size_t>(event.count++)] = {FromBullet(point.getPositionWorldOnB()),
                                                               touch.swapped ? -normal : normal};
    }
  }
  events_.push_back(std::move(event));
}

void Contacts::Deliver() {
  // Events that arise during the calls go into the other list and wait for the next delivery.
  std::swap(events_, told_);
  for (const Event& event : told_) {
    Tell(event, true);
    Tell(event, false);
  }
  told_.clear();
}

void Contacts::Tell(const Event& event, bool toA) {
  const SceneObject* receiver = (toA ? event.hearsA : event.hearsB).get();
  if (!receiver) return;
  // The hearers are gathered beforehand, since a call may add or remove components of the
  // receiver.
  hearers_.clear();
  for (const auto& component : receiver->Components())
    if (component->Type().callbacks & event.callback) hearers_.emplace_back(component.get());

  std::array<Contact::Point, 4> points = event.points;
  // Each side gets normals that point toward itself.
  if (!toA)
    for (Contact::Point& point : points) point.normal = -point.normal;
  for (const Ref<Component>& hearer : hearers_) {
    // An earlier hearer may have destroyed this one or switched its object off.
    if (!hearer || !hearer->Owner().IsActiveInScene()) continue;
    Contact contact;
    contact.other = (toA ? event.b : event.a).get();
    contact.otherBody = (toA ? event.bodyB : event.bodyA).get();
    // The other's velocity as seen by the hearer: if A is still and B falls at (0, −3, 0), A gets
    // that and B gets (0, 3, 0).
    contact.relativeVelocity = toA ? event.velocity : -event.velocity;
    contact.impulse = event.impulse;
    contact.points = {points.data(), static_cast<std::size_t>(event.count)};
    Component& component = *hearer;
    World::Guarded(&component, [&] {
      if (event.callback == Callback::ContactBegin)
        component.OnContactBegin(contact);
      else if (event.callback == Callback::ContactStay)
        component.OnContactStay(contact);
      else
        component.OnContactEnd(contact);
    });
  }
}

void Contacts::WakeAround(const Collider::Inside& collider) const {
  if (collider.touching == 0) return;
  for (const Touch& touch : touches_) {
    if (touch.a == &collider && touch.bodyB) touch.bodyB->Wake();
    if (touch.b == &collider && touch.bodyA) touch.bodyA->Wake();
  }
}

// The touch itself stays, so the next Gather can still tell the other side that it ended.
void Contacts::Forget(const Collider::Inside& gone) {
  if (gone.touching == 0) return;
  for (Touch& touch : touches_) {
    if (touch.a == &gone) touch.a = nullptr;
    if (touch.b == &gone) touch.b = nullptr;
  }
}

// Bodies keep no count of their touches, so there is no shortcut as for colliders.
void Contacts::Forget(const Rigidbody::Inside& gone) {
  for (Touch& touch : touches_) {
    if (touch.bodyA == &gone) touch.bodyA = nullptr;
    if (touch.bodyB == &gone) touch.bodyB = nullptr;
  }
}

}  // namespace Engine
