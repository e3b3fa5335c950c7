/*
 * Carries components through their lives: creates, enables, calls by phase, disables and destroys
 * them, while any callback may change the scene. Settle compares what a component is with what its
 * switch and its object ask for, and enters those that become active into lanes, one per phase,
 * which StartNew and Run walk. Ending calls the last callbacks and puts things on dead lists; Bury
 * tidies the lanes and only then frees the memory, so it has to wait until no lane is running. One
 * tree at a time can be set aside and taken up again, without callbacks for what stayed the same.
 */
#include "engine/core/Scheduler.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/RoutineTasks.h"
#include "engine/core/World.h"

namespace Engine {

namespace {
using Callback = ComponentType::Callback;

bool ByOrder(const Component* a, const Component* b) { return a->Type().order < b->Type().order; }

// The check spares a sort when nothing is out of order. The stable sort keeps components of equal
// order as they were gathered, which after Flag means a parent's before its children's.
void SortByOrder(std::vector<Component*>& components) {
  if (!std::is_sorted(components.begin(), components.end(), ByOrder))
    std::stable_sort(components.begin(), components.end(), ByOrder);
}
}  // namespace

// The components that are called in one phase, by order, then by creation. Those that were disabled meanwhile
// stay in it, marked as listed, until it is tidied.
struct Scheduler::Lane {
  Callback callback;
  // Runs walk all, which is sorted by Before. Newcomers wait unsorted in added until Tidy merges
  // them.
  std::vector<Component*> all, added;
  // Runs that are walking the lane now; more than one when a callback starts the same phase again.
  // Tidy leaves the lists alone meanwhile, since a run holds a position in them.
  int running = 0;

  static bool Before(const Component* a, const Component* b) {
    const int orderA = a->type_->order, orderB = b->type_->order;
    return orderA != orderB ? orderA < orderB : a->serial_ < b->serial_;
  }
  void Add(Component& component) {
    // The bit stays set while a disabled component waits to be tidied out. Without this check,
    // enabling it again before then would list it twice, and each run would call it twice.
    if (component.listed_ & callback) return;
    component.listed_ |= callback;
    added.push_back(&component);
  }
  void Tidy(bool someLeft) {
    if (running > 0) return;
    if (someLeft) {
      const auto hasLeft = [&](Component* component) {
        if (component->active_) return false;
        component->listed_ &= ~callback;
        return true;
      };
      std::erase_if(all, hasLeft);
      std::erase_if(added, hasLeft);
    }
    if (added.empty()) return;
    std::sort(added.begin(), added.end(), Before);
    // Merges from the back, so no second list is needed. With orders 1, 4 in all and 2, 5 in
    // added, 5 goes to slot 3, 4 moves to slot 2 and 2 goes to slot 1; then fresh is 0 and the 1
    // already stands right.
    std::size_t old = all.size(), fresh = added.size(), to = old + fresh;
    all.resize(to);
    while (fresh > 0) all[--to] = old > 0 && Before(added[fresh - 1], all[old - 1]) ? all[--old] : added[--fresh];
    added.clear();
  }
};

namespace {
// Only these have lanes. The other callbacks, such as Create or Disable, are called directly at
// the moment of the change.
constexpr Callback Phases[] = {Callback::Start, Callback::PhysicsStep, Callback::Frame, Callback::LateFrame,
                               Callback::Gui,   Callback::Pause,       Callback::Focus};

struct State {
  std::vector<SceneObject*> roots;
  std::vector<const ComponentType*> types;  // that have ever been in the scene
  std::uint64_t serial = 0;
  unsigned left = 0;  // phases whose lists hold components that were disabled

  struct Later {
    // A point on the axis of Clock::now, not a delay.
    double when;
    Ref<Object> target;
  };
  std::vector<Ref<Object>> doomed;
  std::vector<Later> later;
  struct Aside {
    Ref<SceneObject> top;
    double since = 0, sinceReal = 0;
  } aside;
  std::vector<SceneObject*> deadObjects;
  std::vector<std::unique_ptr<Component>> deadComponents;
};
// Never destroyed: statics of other sources may still refer to the scene when the program ends.
State& Its() {
  static State& state = *new State;
  return state;
}
}  // namespace

// The callback must be one of Phases, since no other has a lane to be found.
Scheduler::Lane& Scheduler::LaneOf(Callback callback) {
  static auto& lanes = *new std::array<Lane, std::size(Phases)>([] {
    std::array<Lane, std::size(Phases)> made;
    for (std::size_t i = 0; i < made.size(); ++i) made[i].callback = Phases[i];
    return made;
  }());
  return *std::find_if(lanes.begin(), lanes.end(), [&](const Lane& lane) { return lane.callback == callback; });
}

Clock& TheClock() {
  static Clock clock;
  return clock;
}

std::vector<SceneObject*>& Scheduler::Roots() { return Its().roots; }

int& Scheduler::Living() {
  static int living = 0;
  return living;
}

void Scheduler::CheckRoom(const std::string& name) {
  constexpr int most = 20'000;  // large levels hold some thousands
  if (Living() >= most) throw std::runtime_error(fmt::format("no room for {}: the scene holds {} objects", name, most));
}

// Takes the object out of its parent's children, or out of the roots if it has no parent. Its own
// parent_ stays as it is, and an object that isn't listed there changes nothing.
void Scheduler::Detach(SceneObject& object) {
  auto& siblings = object.parent_ ? object.parent_->children_ : Its().roots;
  const auto place = std::find(siblings.begin(), siblings.end(), &object);
  if (place != siblings.end()) siblings.erase(place);
}

// ---- Appearing and going -----------------------------------------------------------------------

void Scheduler::Call(Component& component, Callback callback, bool argument) {
  if (!(component.type_->callbacks & callback)) return;
  World::Guarded(&component, [&] {
    switch (callback) {
      case Callback::Create:
        return component.OnCreate();
      case Callback::Enable:
        return component.OnEnable();
      case Callback::Start:
        return component.OnStart();
      case Callback::PhysicsStep:
        return component.OnPhysicsStep();
      case Callback::Frame:
        return component.OnFrame();
      case Callback::LateFrame:
        return component.OnLateFrame();
      case Callback::Gui:
        return component.OnGui();
      case Callback::Pause:
        return component.OnPause(argument);
      case Callback::Focus:
        return component.OnFocus(argument);
      case Callback::Disable:
        return component.OnDisable();
      case Callback::Destroy:
        return component.OnDestroy();
      case Callback::HierarchyChange:
        return component.OnHierarchyChange();
      default:
        return;
    }
  });
}

Component* Scheduler::MakeComponent(SceneObject& owner, const ComponentType& type) {
  Component* component = type.make();
  component->owner_ = &owner;
  component->type_ = &type;
  owner.components_.emplace_back(component);
  // Components of templates are kept out of present, so searches over the scene don't meet them.
  if (!owner.template_) {
    if (type.present.empty()) {
      auto& types = Its().types;
      if (std::find(types.begin(), types.end(), &type) == types.end()) types.push_back(&type);
    }
    // The index in present lets EndLife remove the component without a search.
    component->place_ = static_cast<int>(type.present.size());
    type.present.push_back(component);
  }
  return component;
}

void Scheduler::AddCompanions(SceneObject& owner, const ComponentType& type) {
  // A companion type that can't be made, or whose cast something on the owner already satisfies,
  // is left out.
  for (const auto companion : type.companions)
    if (companion()->make && !owner.Find(*companion()->cast)) owner.AddComponent(*companion());
}

void Scheduler::Settle(Component& component) {
  if (component.ended_) return;
  const SceneObject& owner = *component.owner_;
  // Creation waits for the first time the object is active in the scene. The flag is set before
  // the call, so a nested Settle can't create the component twice, and the serial records the
  // order of creation for the lanes.
  if (owner.activeInScene_ && !component.created_) {
    component.created_ = true;
    component.serial_ = ++Its().serial;
    Call(component, Callback::Create);
  }
  // Worked out only after OnCreate, which may have disabled or ended the component or deactivated
  // its object.
  const bool active = component.created_ && component.enabled_ && owner.activeInScene_ && !component.ended_;
  if (active == component.active_) return;
  // Set before the callback: if OnEnable disables its own component, the nested Settle sees it as
  // active and calls OnDisable properly.
  component.active_ = active;
  if (active) {
    EnterLists(component);
    Call(component, Callback::Enable);
  } else {
    Its().left |= component.listed_;
    Call(component, Callback::Disable);
  }
}

void Scheduler::EnterLists(Component& component) {
  const unsigned callbacks = component.type_->callbacks;
  // Run passes over what hasn't started, so a type without OnStart has to count as started at once
  // or its other phases would never be called.
  if (!(callbacks & Callback::Start)) component.started_ = true;
  for (const Callback phase : Phases)
    if (callbacks & phase && !(phase == Callback::Start && component.started_)) LaneOf(phase).Add(component);
}

void Scheduler::FollowSwitch(Component& component) {
  if (component.created_) Settle(component);
}

// Sets the flags of a whole tree before any callback runs and gathers the components, parents
// first. A child that is switched off itself is passed over with all below it, as its state
// doesn't depend on the parents then.
void Scheduler::Flag(SceneObject& object, bool active, std::vector<Component*>& met) {
  object.activeInScene_ = active;
  for (const auto& component : object.components_) met.push_back(component.get());
  for (SceneObject* child : object.children_)
    if (child->active_ && child->activeInScene_ != active && !child->IsAside()) Flag(*child, active, met);
}

void Scheduler::FollowParents(SceneObject& top) {
  const bool active = top.active_ && !top.template_ && (!top.parent_ || top.parent_->activeInScene_);
  if (active == top.activeInScene_ || top.IsAside()) return;
  std::vector<Component*> met;
  Flag(top, active, met);
  SortByOrder(met);
  // Settle reads the present flags, so if an earlier callback reversed the change, later
  // components simply stay as they are. Those ended meanwhile are still in memory until Bury.
  for (Component* component : met) Settle(*component);
  for (Component* component : met)
    if (component->hasRoutines_ && !component->owner_->activeInScene_) component->StopAll();
}

void Scheduler::Notify(SceneObject& object) {
  // By index, as a callback may add components and so move the list.
  for (std::size_t i = 0; i < object.components_.size(); ++i) {
    Component& component = *object.components_[i];
    if (component.created_ && !component.ended_) Call(component, Callback::HierarchyChange);
  }
}

void Scheduler::NotifyBelow(SceneObject& top) {
  Notify(top);
  for (std::size_t i = 0; i < top.children_.size(); ++i) NotifyBelow(*top.children_[i]);
}

// ---- Destruction -------------------------------------------------------------------------------

void Scheduler::EndLife(Component& component) {
  component.ended_ = true;
  static_cast<Object&>(component).EndLife();
  if (component.place_ < 0) return;
  auto& present = component.type_->present;
  // The last one in the list takes over the free place. If B ends in A, B, C, then C gets place 1
  // and the list becomes A, C. If the component is itself the last, it is just dropped, and that
  // works only because its place is cleared at the end.
  present.back()->place_ = component.place_;
  present[static_cast<std::size_t>(component.place_)] = present.back();
  present.pop_back();
  component.place_ = -1;
}

void Scheduler::EndAll(std::vector<Component*>& components) {
  // All are marked before the first callback, so no callback can find or settle one that is about
  // to go. Then every OnDisable comes before the first OnDestroy.
  for (Component* component : components) EndLife(*component);
  SortByOrder(components);
  for (Component* component : components) {
    if (!component->active_) continue;
    component->active_ = false;
    Its().left |= component->listed_;
    Call(*component, Callback::Disable);
  }
  for (Component* component : components) {
    if (component->hasRoutines_) component->StopAll();
    if (component->created_) Call(*component, Callback::Destroy);
  }
}

// From the top down, so that an object's callbacks can still move what lies below it elsewhere.
void Scheduler::End(SceneObject& object) {
  if (object.ended_) return;
  // A paused tree gets its active state back first, or EndAll would see inactive components and
  // skip OnDisable. World's places are changed for the duration of the callbacks and then changed
  // back.
  if (object.IsAside()) {
    World::ChangePlaces();
    std::vector<Component*> met;
    Unpause(object, true, met);
    End(object);
    return World::ChangePlaces();
  }
  object.ended_ = true;
  static_cast<Object&>(object).EndLife();
  Empty(object);
  object.activeInScene_ = false;
  Detach(object);
  Its().deadObjects.push_back(&object);
}

void Scheduler::Empty(SceneObject& object) {
  for (;;) {  // its callbacks may add components
    std::vector<Component*> living;
    for (const auto& component : object.components_)
      if (!component->ended_) living.push_back(component.get());
    if (living.empty()) break;
    EndAll(living);
  }
  // Each turn has to remove the front child or the loop wouldn't end. End returns at once for a
  // child that has already ended, hence the separate Detach.
  while (!object.children_.empty()) {
    SceneObject& child = *object.children_.front();
    if (child.ended_)
      Detach(child);  // it is being destroyed further up the call stack
    else
      End(child);
  }
}

void Scheduler::End(Component& component) {
  if (component.ended_) return;
  if (component.IsAside()) {
    World::ChangePlaces();
    Unpause(component);
    End(component);
    return World::ChangePlaces();
  }
  std::vector<Component*> alone{&component};
  EndAll(alone);
  SceneObject& owner = *component.owner_;
  // Looked up only now, because callbacks may have changed the list. The component moves to the
  // dead list instead of being deleted, since lanes may still point to it and its own method may
  // be further up the call stack.
  const auto place = std::find_if(owner.components_.begin(), owner.components_.end(),
                                  [&](const auto& one) { return one.get() == &component; });
  Its().deadComponents.push_back(std::move(*place));
  owner.components_.erase(place);
  NotifyBelow(owner);
}

void Scheduler::EndLater(Object& target, double when) {
  if (when <= 0)
    Its().doomed.emplace_back(&target);
  else
    Its().later.push_back({when, &target});
}

void Scheduler::EndDue() {
  State& state = Its();
  const double now = TheClock().now;
  std::erase_if(state.later, [&](const State::Later& later) {
    // Entries that aren't due or are set aside stay, unless their target is gone. Due ones move to
    // doomed and end in the same call.
    if (later.when > now || later.target.IsAside()) return !later.target;
    state.doomed.push_back(later.target);
    return true;
  });
  EndDoomed();
}

void Scheduler::EndDoomed() {
  State& state = Its();
  // By index, because destroying one may doom more, and those go in this same pass. What is set
  // aside stays in the list for later.
  for (std::size_t i = 0; i < state.doomed.size(); ++i)
    if (!state.doomed[i].IsAside()) DestroyNow(state.doomed[i].get());
  std::erase_if(state.doomed, [](const auto& target) { return !target.IsAside(); });
}

void Scheduler::Bury() {
  State& state = Its();
  while (!state.deadObjects.empty() || !state.deadComponents.empty()) {  // a destructor may let go of more
    for (std::size_t i = 0; i < state.deadObjects.size(); ++i) Empty(*state.deadObjects[i]);  // added after its end
    RoutineTasks::Prune();
    // Must come before the deletion, as lanes hold plain pointers. A lane that is running wouldn't
    // be tidied and would keep them.
    for (const Callback phase : Phases) LaneOf(phase).Tidy(state.left & phase);
    state.left = 0;
    // The lists are emptied before anything is deleted, so that whatever destructors add is
    // handled by the next turn of the loop.
    const auto objects = std::exchange(state.deadObjects, {});
    const auto components = std::exchange(state.deadComponents, {});
    for (SceneObject* object : objects) delete object;
  }
}

void Scheduler::Discard(SceneObject& stored) {
  for (SceneObject* child : stored.children_) Discard(*child);
  delete &stored;
}

// ---- Set aside -----------------------------------------------------------------------------------

void Scheduler::SetAside(SceneObject& top) {
  State::Aside& aside = Its().aside;
  if (aside.top || !top.activeInScene_) return Log::Error("only one active tree can be set aside", &top);
  // Both times are noted so that TakeUp can tell how long the tree was away.
  aside = {&top, TheClock().now, TheClock().real};
  Pause(top);
  EndDoomed();  // while its bodies are still in play
  World::ChangePlaces();
}

void Scheduler::TakeUp(SceneObject& top) {
  State::Aside& aside = Its().aside;
  if (aside.top != &top) return Log::Error("this wasn't set aside", &top);
  EndDoomed();
  const double seconds = TheClock().now - aside.since;
  RoutineTasks::Postpone(seconds, TheClock().real - aside.sinceReal);
  // Waiting times stand still while a tree is aside. Set aside at 10 with an end due at 12 and
  // taken up at 40, it is now due at 42, again 2 ahead. This must precede Unpause, which clears
  // the mark that is asked for here.
  for (State::Later& later : Its().later)
    if (later.target.IsAside()) later.when += seconds;
  aside = {};

  World::ChangePlaces();
  std::vector<Component*> met;
  Unpause(top, !top.parent_ || top.parent_->activeInScene_, met);
  SortByOrder(met);
  for (Component* component : met) Settle(*component);  // what was switched meanwhile
}

// Stops the tree without OnDisable: paused_ remembers which components were active, and their
// lanes are noted for tidying so that they drop out.
void Scheduler::Pause(SceneObject& object) {
  object.life_->aside = true;
  object.activeInScene_ = false;
  for (const auto& component : object.components_) {
    component->life_->aside = true;
    component->paused_ = std::exchange(component->active_, false);
    if (component->paused_) Its().left |= component->listed_;
  }
  for (SceneObject* child : object.children_) Pause(*child);
}

void Scheduler::Unpause(SceneObject& object, bool active, std::vector<Component*>& met) {
  object.life_->aside = false;
  object.activeInScene_ = active && object.active_;
  for (const auto& component : object.components_) {
    Unpause(*component);
    met.push_back(component.get());
  }
  for (SceneObject* child : object.children_) Unpause(*child, object.activeInScene_, met);
}

void Scheduler::Unpause(Component& component) {
  component.life_->aside = false;
  // Only what Pause stopped becomes active again, and without OnEnable. Settle corrects it
  // afterwards if its switch was changed meanwhile.
  if (!std::exchange(component.paused_, false)) return;
  component.active_ = true;
  EnterLists(component);
}

void SetAside(SceneObject& top) { Scheduler::SetAside(top); }
void TakeUp(SceneObject& top) { Scheduler::TakeUp(top); }

// ---- Phases ------------------------------------------------------------------------------------

void Scheduler::StartNew() {
  Lane& lane = LaneOf(Callback::Start);
  while (!lane.added.empty()) {  // those that a start brings forth start with it
    lane.Tidy(Its().left & Callback::Start);
    Its().left &= ~Callback::Start;
    ++lane.running;
    for (Component* component : lane.all) {
      // Cleared before the check, so that a component disabled before its start can be listed anew
      // when it is enabled again.
      component->listed_ &= ~Callback::Start;
      if (!component->active_ || component->started_) continue;
      component->started_ = true;
      Call(*component, Callback::Start);
    }
    --lane.running;
    // A start happens once, so nothing stays in this lane, unlike the others.
    lane.all.clear();
  }
}

void Scheduler::Run(Callback callback, bool argument) {
  Lane& lane = LaneOf(callback);
  lane.Tidy(Its().left & callback);
  // In a nested run Tidy did nothing, so the note has to remain for a later one.
  if (lane.running == 0) Its().left &= ~callback;
  ++lane.running;
  for (std::size_t i = 0; i < lane.all.size(); ++i) {
    Component& component = *lane.all[i];
    // Asked right before each call, since an earlier callback in this run may have disabled it.
    // Components added during the run wait in added until a later Tidy.
    if (component.active_ && component.started_) Call(component, callback, argument);
  }
  --lane.running;
}

void Scheduler::Reset() {
  State& state = Its();
  while (!state.roots.empty()) End(*state.roots.back());
  state.doomed.clear();
  state.later.clear();
  RoutineTasks::StopAll();
  Bury();
  state.serial = 0;
  TheClock() = {};
}

// ---- Searches over the whole scene ---------------------------------------------------------------

void FindAllMatches(const Cast& cast, Search search, void (*take)(void* match, void* into), void* into) {
  for (const ComponentType* type : Its().types) {
    if (type->present.empty() || !cast(*type->present.front())) continue;
    for (Component* component : type->present)
      if (search == Search::IncludeInactive || component->Owner().IsActiveInScene()) take(cast(*component), into);
  }
}

namespace {
// Whether a stands before b when the scene is read from top to bottom.
bool StandsBefore(const SceneObject& a, const SceneObject& b) {
  // Brings both to the same depth, then climbs until they are siblings and compares their places.
  // For Root/A/X and Root/B, X rises to A, and A's index 0 against B's 1 puts X first.
  const auto depth = [](const SceneObject* object) {
    int count = 0;
    while ((object = object->Parent())) ++count;
    return count;
  };
  const SceneObject *x = &a, *y = &b;
  int depthX = depth(x), depthY = depth(y);
  for (; depthX > depthY; --depthX) x = x->Parent();
  for (; depthY > depthX; --depthY) y = y->Parent();
  if (x == y) return x == &a;  // one lies below the other
  while (x->Parent() != y->Parent()) x = x->Parent(), y = y->Parent();
  return x->ChildIndex() < y->ChildIndex();
}
}  // namespace

void* FindFirstMatch(const Cast& cast, Search search) {
  Component* first = nullptr;
  for (const ComponentType* type : Its().types) {
    if (type->present.empty() || !cast(*type->present.front())) continue;
    for (Component* component : type->present) {
      if (search == Search::Active && !component->Owner().IsActiveInScene()) continue;
      // Only owners are compared here; which component of the same owner comes first is settled
      // below.
      if (!first || (&first->Owner() != &component->Owner() && StandsBefore(component->Owner(), first->Owner())))
        first = component;
    }
  }
  if (!first) return nullptr;
  // The list of present components loses its order when one is removed, so the owner's own list
  // decides which match is first.
  for (const auto& component : first->Owner().Components())
    if (void* match = cast(*component)) return match;
  return nullptr;
}

}  // namespace Engine
