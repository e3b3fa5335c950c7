// The engine's own: which component is called when, and what becomes of what is destroyed. The game sees
// SceneObject, Component and World.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"

namespace Engine {

// Frames and steps lie on one axis: a frame's steps end after the last frame's time and not after its own.
struct Clock {
  double now = 0;      // of the present frame
  double stepNow = 0;  // of the last step
  double real = 0;
  float delta = 0, realDelta = 0;
  float step = 0.02f;  // of the next one
  float runningStep = 0;
  float scale = 1;
  long frame = 0;
  bool inStep = false;

  double Now() const { return inStep ? stepNow : now; }
};
Clock& TheClock();

class Scheduler {
 public:
  // The scene's tree.
  static std::vector<SceneObject*>& Roots();
  static int& Living();                            // objects in the scene, also those that end with this frame
  static void CheckRoom(const std::string& name);  // for one more; throws when something makes them without end
  static void Detach(SceneObject& object);
  static void FollowParents(SceneObject& top);     // activates or deactivates what is to be so, with callbacks
  static void FollowSwitch(Component& component);  // after it was enabled or disabled
  static void Notify(SceneObject& object);         // calls OnHierarchyChange
  static void NotifyBelow(SceneObject& top);       // and for all below it, too
  static Component* MakeComponent(SceneObject& owner, const ComponentType& type);  // not yet created
  static void AddCompanions(SceneObject& owner, const ComponentType& type);
  // Creates, enables or disables it as its object's activity and its own switch want it.
  static void Settle(Component& component);

  // Destruction.
  static void End(SceneObject& object);
  static void End(Component& component);
  static void EndLater(Object& target, double when);
  static void EndDue();                      // at the end of a frame
  static void EndDoomed();                   // all but what is set aside
  static void Bury();                        // gives back the memory; only when no callback can be running
  static void Discard(SceneObject& stored);  // with all below, at once

  // Trees that are set aside.
  static void SetAside(SceneObject& top);
  static void TakeUp(SceneObject& top);

  // Phases.
  static void StartNew();
  static void Run(ComponentType::Callback callback, bool argument = false);

  static void Reset();

 private:
  struct Lane;
  static Lane& LaneOf(ComponentType::Callback callback);
  static void Flag(SceneObject& object, bool active, std::vector<Component*>& met);
  static void EnterLists(Component& component);
  static void EndAll(std::vector<Component*>& components);
  static void EndLife(Component& component);
  static void Empty(SceneObject& object);  // ends its components and all below it
  static void Pause(SceneObject& object);
  static void Unpause(SceneObject& object, bool active, std::vector<Component*>& met);
  static void Unpause(Component& component);
  static void Call(Component& component, ComponentType::Callback callback, bool argument = false);
};

}  // namespace Engine
