/*
 * Runs the physical world's turns in the frame. Poses that the game wrote go into the bodies,
 * Bullet advances, the bodies take up the result, and then broken joints and contacts are
 * reported. One simulation is in play and a second may be set aside; ChangePlaces swaps them.
 * Changes only set flags (unsorted, ungrouped, changed, moved), and Sort, Group and Refresh do the
 * work when somebody next needs it.
 */
#include "engine/physics/Simulation.h"

#include <algorithm>

#include "engine/core/World.h"

namespace Engine {

namespace {
// Poses that the game wrote are taken in before animators and late callbacks write theirs, which are for the
// picture alone.
struct Turns final : System {
  Turns() : System(-500) {}
  void OnReset() override { Simulation::BeginRun(); }
  void OnChangePlaces() override { Simulation::ChangePlaces(); }
  void OnBeforeStep() override { Simulation::Its().BeforeStep(); }
  void OnAnimateStep(float) override { Simulation::Its().TakeWritten(); }
  void OnSimulate(float seconds) override { Simulation::Its().Step(seconds); }
  void OnShowPoses(float share) override { Simulation::Its().ShowPoses(share); }
  void OnAnimate(float) override { Simulation::Its().TakeWritten(); }
  void OnAfterLate(float) override {
    for (Rigidbody::Inside* body : Simulation::Its().Dynamic()) body->Overlook();
  }
};
const Turns turns;

// Stands on the other side of the animators from Turns, so that dynamic bodies get their turn
// again once the animators have written.
struct AfterAnimators final : System {
  AfterAnimators() : System(500) {}
  void OnAnimate(float) override {
    for (Rigidbody::Inside* body : Simulation::Its().Dynamic()) body->Redress();
  }
};
const AfterAnimators afterAnimators;
}  // namespace

// Never destroyed: statics of other sources may still refer to the scene when the program ends.
std::unique_ptr<Simulation>& Simulation::InPlay() {
  static auto& simulation = *new std::unique_ptr<Simulation>(new Simulation);
  return simulation;
}
std::unique_ptr<Simulation>& Simulation::Aside() {
  // Starts out null, as only ChangePlaces makes a second one; Forget therefore asks before using
  // it.
  static auto& simulation = *new std::unique_ptr<Simulation>;
  return simulation;
}
Simulation& Simulation::Its() { return *InPlay(); }
// Without a home of its own a resident belongs to whichever simulation is in play at the call, so
// the answer can change with ChangePlaces.
Simulation& Resident::Home() const { return home ? *home : Simulation::Its(); }

void Simulation::ChangePlaces() {
  if (!Aside()) Aside().reset(new Simulation);
  // Swaps the owning pointers, not the simulations, so references to either stay good. The layer
  // table is copied across below; gravity stays with its simulation.
  std::swap(InPlay(), Aside());
  Its().layers_ = Aside()->layers_;
  Its().ungrouped = true;  // some may be gone
}

void Simulation::BeginRun() {
  Aside().reset();
  Its().Reset();
}

// Empties what is derived from bodies, solids and joints, but leaves those three lists as they
// are. The constructor calls this too, so it also sets the first values.
void Simulation::Reset() {
  world = Dynamics::Make();
  contacts = {};
  gravity = {0, -9.81f, 0};
  serials = 0;
  unsorted = ungrouped = changed = moved = false;
  dynamic_.clear();
  strained_.clear();
  // All bits set: every layer collides with every other and with itself.
  layers_.fill(~0u);
}

void Simulation::SetLayersCollide(int a, int b, bool collide) {
  if (a < 0 || a > 31 || b < 0 || b > 31) return;
  // Written both ways round, so LayersCollide may ask in either order. Switching off 3 and 5
  // clears bit 5 of entry 3 and bit 3 of entry 5.
  for (const auto& [one, other] : {std::pair(a, b), std::pair(b, a)}) {
    unsigned& layers = layers_[static_cast<std::size_t>(one)];
    layers = collide ? layers | 1u << other : layers & ~(1u << other);
  }
}

// Writing a parent's transform moves those below it, so parents come first.
void Simulation::Sort() {
  if (!unsorted) return;
  unsorted = false;
  // The grouped lists copy the order of bodies, so they are out of date as well.
  ungrouped = true;
  for (Rigidbody::Inside* body : bodies) {
    body->depth = 0;
    for (const SceneObject* at = body->its.Owner().Parent(); at; at = at->Parent()) ++body->depth;
  }
  // Serials decide between equal depths, since std::sort keeps no order among equals.
  std::sort(bodies.begin(), bodies.end(), [](const auto* a, const auto* b) {
    return a->depth != b->depth ? a->depth < b->depth : a->serial < b->serial;
  });
}

void Simulation::Group() {
  // Has to come before the flag is read, because sorting may set it.
  Sort();
  if (!std::exchange(ungrouped, false)) return;
  dynamic_.clear();
  strained_.clear();
  // The test for null is for joints, which may lack a body at one end.
  const auto isDynamic = [](const Rigidbody::Inside* body) { return body && body->IsSimulated(); };
  std::copy_if(bodies.begin(), bodies.end(), std::back_inserter(dynamic_), isDynamic);
  std::copy_if(joints.begin(), joints.end(), std::back_inserter(strained_),
               [&](const Joint::Inside* joint) { return isDynamic(joint->own) || isDynamic(joint->other); });
}

// Hands out the list itself, which a later call may fill anew; don't hold on to it.
const std::vector<Rigidbody::Inside*>& Simulation::Dynamic() {
  Group();
  return dynamic_;
}

const std::vector<Joint::Inside*>& Simulation::Strained() {
  Group();
  return strained_;
}

void Simulation::Refresh() {
  if (std::exchange(moved, false)) world->updateAabbs();
  if (!changed) return;
  // Cleared before the loops, so that a change noted during them is kept for the next call.
  changed = false;
  for (Collider::Inside* collider : solids) collider->Refresh();
  for (Rigidbody::Inside* body : bodies) body->Refresh();
  for (Joint::Inside* joint : joints) joint->Refresh();
}

void Simulation::Sync() {
  Sort();
  TakeWritten();
  // TakeWritten has seen to dynamic bodies only; kinematic ones and those marked fresh follow
  // here, parents first.
  for (Rigidbody::Inside* body : bodies) {
    if (body->IsKinematic())
      body->FollowTransform();
    else if (body->fresh)
      body->Place(body->Resting());
  }
  for (Collider::Inside* collider : solids) collider->Follow();
  Refresh();
}

// ---- Turns -------------------------------------------------------------------------------------

void Simulation::BeforeStep() {
  Sort();
  TakeWritten();
  for (Rigidbody::Inside* body : bodies) body->StandTrue();
}

void Simulation::TakeWritten() {
  for (Rigidbody::Inside* body : Dynamic()) body->TakeWritten();
}

void Simulation::Step(float seconds) {
  // Cleared before Refresh, which would otherwise take all bounds once more just before the step
  // does.
  moved = false;  // the world takes them itself
  Sort();
  for (Collider::Inside* collider : solids) collider->Follow();
  Refresh();
  for (Rigidbody::Inside* body : bodies) body->BeginStep(seconds);
  world->Advance(seconds);
  // Before EndStep, so that the bodies finish the step with what the joints have put right.
  for (const Joint::Inside* joint : Strained()) joint->Project();
  for (Rigidbody::Inside* body : bodies) body->EndStep();
  moved = true;
  // Gathered before joints are destroyed and delivered last, so that the game's callbacks run when
  // the loops over bodies are done.
  contacts.Gather(*world->getDispatcher());
  BreakJoints();
  contacts.Deliver();
}

void Simulation::ShowPoses(float share) {
  Sort();
  TakeWritten();
  for (Rigidbody::Inside* body : bodies) body->Show(share);
}

void Simulation::BreakJoints() {
  // Collected first, because callbacks and DestroyNow may change the lists of joints. A Ref turns
  // null if an earlier callback has destroyed its joint.
  std::vector<Ref<Joint>> broken;
  for (const Joint::Inside* joint : Strained())
    if (joint->IsBroken()) broken.emplace_back(&joint->its);
  for (const Ref<Joint>& joint : broken) {
    if (!joint) continue;
    World::Guarded(joint.get(), [&] { joint->Broken(*joint); });
    DestroyNow(joint.get());
  }
}

}  // namespace Engine
