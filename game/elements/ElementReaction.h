// How a person reacts to one element: added when it first meets them, kept for the rest of the level. Each throw and
// each strike of the level gets one reaction, however often it is told.
#pragma once

#include <functional>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/ReactedEvents.h"

namespace Doduva::Bola {

class RagdollBindable;

class ElementReaction : public Component, public IElementBindReceiver {
 public:
  static constexpr bool Single = true;

  // Of the coming reaction. single: nobody else was bound by the throw.
  void SetShotContext(bool single, int eventId) { singleTarget_ = single, currentEvent_ = eventId; }
  bool HasReactedToEvent(int eventId) const { return reacted_.Has(eventId); }

 protected:
  // Once a reaction is sure to happen: false when it has happened already.
  bool TakeEvent() {
    if (!reacted_.ShouldReact(currentEvent_)) return false;
    reacted_.Add(currentEvent_);
    return true;
  }
  bool IsSingleTarget() const { return singleTarget_; }
  int CurrentEvent() const { return currentEvent_; }
  // When the rope that brings the element is tied, also round somebody who was bound before.
  void OnceTied(RagdollBindable& person, std::function<void()> react);

 private:
  static Routine AfterRope(Ref<RagdollBindable> person, std::function<void()> react);

  ReactedEvents reacted_;
  bool singleTarget_ = true;
  int currentEvent_ = 0;
  RoutineHandle waits_;
};

}  // namespace Doduva::Bola
