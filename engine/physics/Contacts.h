// Who touches whom, by pairs of colliders, and telling the scene of it.
#pragma once

#include <array>
#include <vector>

#include "engine/physics/Inside.h"

namespace Engine {

class Contacts {
 public:
  void Gather(btDispatcher& dispatcher);  // after a simulation
  void Deliver();                         // handlers may do anything to the scene
  void WakeAround(const Collider::Inside& collider) const;
  template <class Action>
  void ForPairs(Action&& action) const {  // of colliders that touch at present
    for (const Touch& touch : touches_)
      if (touch.a && touch.b) action(touch.a->its, touch.b->its);
  }
  void Forget(const Collider::Inside& gone);
  void Forget(const Rigidbody::Inside& gone);

 private:
  struct Touch {
    std::uint64_t key = 0;                        // both colliders' serial numbers, the lower one first
    Collider::Inside *a = nullptr, *b = nullptr;  // null when gone
    Rigidbody::Inside *bodyA = nullptr, *bodyB = nullptr;
    const btPersistentManifold* manifold = nullptr;  // of this step
    bool swapped = false;                            // the manifold names b first
    bool awake = false;
  };
  struct Event {
    ComponentType::Callback callback;
    Ref<Collider> a, b;
    Ref<Rigidbody> bodyA, bodyB;
    Ref<SceneObject> hearsA, hearsB;  // null when nobody listens there
    Vec3 velocity{};                  // b's minus a's
    float impulse = 0;
    int count = 0;
    std::array<Contact::Point, 4> points;  // normals point toward a
  };
  void Report(const Touch& touch, ComponentType::Callback callback);
  void Tell(const Event& event, bool toA);

  std::vector<Touch> touches_, last_;
  std::vector<Event> events_, told_;
  std::vector<Ref<Component>> hearers_;
};

}  // namespace Engine
