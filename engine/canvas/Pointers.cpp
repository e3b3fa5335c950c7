// Fingers on the canvases: who hears of a press, a drag and a tap.
#include "engine/canvas/CanvasSystem.h"
#include "engine/canvas/Input.h"

namespace Engine {
namespace {

// Turns the frame's pointer events into calls on components. A press picks, for as long as the
// finger is down, the nearest objects from its target upwards that answer to down, click and drag;
// Drag and Release talk to these, whatever lies under the finger by then. Fingers are kept by
// pointer id from Press to Release, and drags and releases of an id without an entry do nothing.
// Enabled raycasters are asked about held fingers in every frame, even about one that lies still.
constexpr float DragThreshold = 10;  // canvas units that a finger may slip within a tap

struct Finger {
  PointerEvent event;
  Ref<SceneObject> downOn, clickOn, dragOn;  // whose components answer
  bool asked = false;                        // about this frame
};

template <class T>
bool Answers(const SceneObject& object) {
  for (T* handler : object.GetAll<T>())
    if (dynamic_cast<Component*>(handler)->IsActiveAndEnabled()) return true;
  return false;
}

// Starts with the object itself, so a label that doesn't answer leaves the press to the button
// around it. Null if nobody answers.
template <class T>
SceneObject* Nearest(SceneObject* object) {
  while (object && !Answers<T>(*object)) object = object->Parent();
  return object;
}

template <class T>
void Tell(const Ref<SceneObject>& object, void (T::*what)(const PointerEvent&), const PointerEvent& event) {
  if (!object) return;
  const std::vector<T*> present = object->GetAll<T>();
  // Refs to a copy of the list, tested again before each call, since one handler may destroy or
  // disable the next.
  for (const Ref<T>& handler : std::vector<Ref<T>>(present.begin(), present.end())) {
    const Component* component = dynamic_cast<Component*>(handler.get());
    if (component && component->IsActiveAndEnabled()) World::Guarded(component, [&] { (handler.get()->*what)(event); });
  }
}

class PointerSystem final : public System {
 public:
  PointerSystem() : System(0) {}

  void OnReset() override { fingers_.clear(); }

  void OnPointer() override {
    for (auto& [id, finger] : fingers_) finger.asked = false;
    const std::vector<FedPointer>& all = PointersOfFrame();
    for (std::size_t i = 0; i < all.size(); ++i) {
      const FedPointer& fed = all[i];
      switch (fed.what) {
        case Input::Pointer::Press:
          Press(fed);
          break;
        case Input::Pointer::Drag:  // of several moves within a frame the last one counts
          // Drag measures from the finger's stored position, so no distance is lost: moves from 10
          // to 14 and on to 20 give one delta of 10.
          if (i + 1 == all.size() || all[i + 1].what != fed.what || all[i + 1].pointer != fed.pointer) Drag(fed);
          break;
        case Input::Pointer::Release:
          Release(fed);
          break;
        case Input::Pointer::Cancel:
          // The finger still goes up and its drag still ends; only the click is lost.
          if (const auto finger = fingers_.find(fed.pointer); finger != fingers_.end())
            finger->second.event.eligibleForClick = false;
          Release(fed);
          break;
      }
    }
    for (auto& [id, finger] : fingers_)
      if (!finger.asked) AskRaycasters(finger);
    if (WheelOfFrame() != Vec2(0)) Wheel();
  }

 private:
  // The topmost graphic that catches taps, else what a raycaster reports.
  void FindTarget(Finger& finger) {
    SceneObject* below = AskRaycasters(finger);
    SceneObject* target = CanvasSystem::Get().TopmostAt(finger.event.position);
    finger.event.target = target ? target : below;
  }

  SceneObject* AskRaycasters(Finger& finger) {
    finger.asked = true;
    finger.event.target = nullptr;  // the last one may be gone
    FindAll(raycasters_);
    const std::vector<Ref<IRaycaster>> asked(raycasters_.begin(), raycasters_.end());
    SceneObject* found = nullptr;
    for (const Ref<IRaycaster>& raycaster : asked) {
      const Component* component = dynamic_cast<Component*>(raycaster.get());
      if (!component || !component->IsActiveAndEnabled()) continue;
      World::Guarded(component, [&] {
        // PointerTarget runs before found is tested, so the later raycasters hear of the finger
        // too, though the first hit is kept.
        if (SceneObject* hit = raycaster->PointerTarget(finger.event); !found) found = hit;
      });
    }
    return found;
  }

  void Press(const FedPointer& fed) {
    // Without an entry the later drags and the release of this press are ignored as well.
    if (CanvasSystem::Get().IsCovered(fed.position)) return;
    Finger& finger = fingers_[fed.pointer] = {};
    finger.event.pointer = fed.pointer;
    finger.event.position = finger.event.pressPosition = fed.position;
    finger.event.eligibleForClick = true;
    FindTarget(finger);
    // The three may differ: for a button in a scroll view, clickOn is the button and dragOn the
    // view.
    finger.downOn = Nearest<IPointerDown>(finger.event.target);
    finger.clickOn = Nearest<IPointerClick>(finger.event.target);
    finger.dragOn = Nearest<IDrag>(finger.event.target);
    CanvasSystem::Get().SetPressed(finger.clickOn ? finger.clickOn->Get<Button>() : nullptr);
    Tell(finger.downOn, &IPointerDown::OnPointerDown, finger.event);
  }

  void Drag(const FedPointer& fed) {
    const auto found = fingers_.find(fed.pointer);
    if (found == fingers_.end()) return;  // a mouse that hovers
    Finger& finger = found->second;
    finger.event.delta = fed.position - finger.event.position;
    finger.event.position = fed.position;
    FindTarget(finger);
    // With nobody to drag, dragging never begins, and the finger may slip any distance and still
    // click if it ends over clickOn.
    if (!finger.dragOn) return;
    if (!finger.event.dragging) {
      // The distance is in pixels: at 2 canvas units a pixel a drag begins 5 pixels from the
      // press.
      if (Distance(fed.position, finger.event.pressPosition) * CanvasUnitsPerPixel() < DragThreshold) return;
      finger.event.dragging = true;
      finger.event.eligibleForClick = false;
      CanvasSystem::Get().SetPressed(nullptr);
      if (finger.downOn != finger.dragOn) {  // the press was the beginning of somebody else's drag
        Tell(finger.downOn, &IPointerUp::OnPointerUp, finger.event);
        // It has had its OnPointerUp, and Release must not send another.
        finger.downOn = nullptr;
      }
      Tell(finger.dragOn, &IDragBegin::OnDragBegin, finger.event);
    }
    Tell(finger.dragOn, &IDrag::OnDrag, finger.event);
  }

  void Release(const FedPointer& fed) {
    const auto found = fingers_.find(fed.pointer);
    if (found == fingers_.end()) return;
    // A copy, and the entry is gone before anybody is told, so the calls below don't depend on the
    // map.
    Finger finger = found->second;
    fingers_.erase(found);
    const bool isClick = std::exchange(finger.event.eligibleForClick, false);
    finger.event.delta = fed.position - finger.event.position;
    finger.event.position = fed.position;
    FindTarget(finger);
    CanvasSystem::Get().SetPressed(nullptr);
    Tell(finger.downOn, &IPointerUp::OnPointerUp, finger.event);
    // Lifted over something else it is no click, even if no drag began.
    if (isClick && finger.clickOn && finger.clickOn == Nearest<IPointerClick>(finger.event.target))
      Tell(finger.clickOn, &IPointerClick::OnPointerClick, finger.event);
    if (finger.event.dragging) Tell(finger.dragOn, &IDragEnd::OnDragEnd, finger.event);
  }

  void Wheel() {
    // Raycasters aren't asked here: the wheel goes only to a ScrollView at or above the topmost
    // graphic under the pointer.
    SceneObject* below = CanvasSystem::Get().TopmostAt(Input::PointerPosition());
    if (ScrollView* view = below ? below->InParents<ScrollView>() : nullptr) view->OnWheel(WheelOfFrame());
  }

  std::map<int, Finger> fingers_;
  std::vector<IRaycaster*> raycasters_;
};
const PointerSystem system;

}  // namespace
}  // namespace Engine
