// The whole scene and its frame. Only the program's main loop and tests step it.
#pragma once

#include <functional>
#include <vector>

#include "engine/base/Maths.h"

namespace Engine {

class Object;
class SceneObject;

// A part of the engine that takes its turns in every frame. Make it a static object; lower orders go first.
class System {
 public:
  explicit System(int order);
  virtual ~System();
  System(const System&) = delete;
  System& operator=(const System&) = delete;

  virtual void OnReset() {}                         // the scene is gone, a new run begins
  virtual void OnChangePlaces() {}                  // of what is set aside and what is in play: it becomes the other
  virtual void OnBeginFrame() {}                    // input; what has ended on other threads reports
  virtual void OnBeforeStep() {}                    // true poses go into the transforms
  virtual void OnAnimateStep(float /*seconds*/) {}  // animators that update with physics
  virtual void OnSimulate(float /*seconds*/) {}     // poses that the game changed go in; simulation; contacts
  virtual void OnShowPoses(float /*share*/) {
  }                            // interpolated poses go into the transforms; share of a step passed, 0..1
  virtual void OnPointer() {}  // pointer events
  virtual void OnAnimate(float /*seconds*/) {}    // every animated bone is posed anew
  virtual void OnAfterLate(float /*seconds*/) {}  // particles, trails, lines, sound: what follows the final poses
};

namespace World {

// Everything but drawing: input, steps, callbacks, routines, animation, late callbacks, destruction.
void Frame(float realSeconds);

// Ends the scene and begins a new run: statics of PerRun, clocks, ids and listeners start afresh; assets stay.
// Not within a frame.
void Reset();

void ChangePlaces();  // for SetAside and TakeUp alone

const std::vector<SceneObject*>& Roots();  // top objects of the scene, in order

// Calls a callback of every active component that has it, by order; what a component throws is logged.
void Gui();
void Pause(bool paused);
void Focus(bool focused);

// An action for the start of the next frame, from any thread.
void OnMainThread(std::function<void()> action);
bool IsMainThread();

// Runs it and logs what it throws, with the object that it is about.
void TellFailure(const Object* context);  // of the exception that is being caught
template <class Action>
void Guarded(const Object* context, Action&& action) {
  try {
    action();
  } catch (...) {
    TellFailure(context);
  }
}

}  // namespace World
}  // namespace Engine
