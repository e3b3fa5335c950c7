// The finger, the mouse and keys, as they stand in this frame.
#include "engine/canvas/Input.h"

#include <bitset>

namespace Engine {
namespace {

// Gathers what is fed between frames and turns it, as a frame begins, into the state that the
// frame reads. Feed, FeedKey and FeedWheel only queue; OnBeginFrame empties the queues, drops the
// pointer events that Counts refuses and brings down, held, pressed and position up to date. The
// queries answer from this one state, so what is fed during a frame shows only in the next.
struct InputState {
  std::vector<FedPointer> fed, now;
  std::vector<std::pair<Key, bool>> fedKeys;
  Vec2 fedWheel{}, wheel{};
  std::vector<int> down;
  Vec2 position{};
  std::bitset<64> held, pressed;
  bool multiTouch = false;
};

InputState& State() {
  static InputState state;
  return state;
}

// One pointer only: while one is down, others don't exist.
bool Counts(const FedPointer& fed) {
  InputState& state = State();
  const bool isDown = std::find(state.down.begin(), state.down.end(), fed.pointer) != state.down.end();
  switch (fed.what) {
    case Input::Pointer::Press:
      return !isDown && (state.multiTouch || state.down.empty());
    case Input::Pointer::Drag:
      // With nothing down this is a hovering mouse, which moves position but doesn't enter down.
      return isDown || state.down.empty();
    case Input::Pointer::Release:
    case Input::Pointer::Cancel:
      return isDown;
  }
  return false;
}

// Before everything else in a frame.
class InputSystem final : public System {
 public:
  InputSystem() : System(-1000) {}
  void OnReset() override { State() = {}; }
  void OnBeginFrame() override {
    InputState& state = State();
    state.now.clear();
    for (const FedPointer& fed : std::exchange(state.fed, {})) {
      // Judged by what the events before it left in down, so a press, its release and another
      // press within one frame all count.
      if (!Counts(fed)) continue;
      if (fed.what == Input::Pointer::Press) state.down.push_back(fed.pointer);
      if (fed.what == Input::Pointer::Release || fed.what == Input::Pointer::Cancel)
        std::erase(state.down, fed.pointer);
      state.position = fed.position;
      state.now.push_back(fed);
    }
    state.pressed.reset();
    for (const auto& [key, down] : std::exchange(state.fedKeys, {})) {
      const auto index = static_cast<std::size_t>(key);
      // A key that goes down and up within a frame was still pressed in it, though held ends
      // false; a repeated down of a held key is no new press.
      if (down && !state.held[index]) state.pressed[index] = true;
      state.held[index] = down;
    }
    state.wheel = std::exchange(state.fedWheel, {});
  }
};
const InputSystem system;

}  // namespace

const std::vector<FedPointer>& PointersOfFrame() { return State().now; }
Vec2 WheelOfFrame() { return State().wheel; }

namespace Input {
void Feed(Pointer what, Vec2 pixels, int pointer) { State().fed.push_back({what, pixels, pointer}); }
void FeedKey(Key key, bool down) {
  if (key != Key::None) State().fedKeys.emplace_back(key, down);
}
void LetGo() {
  InputState& state = State();
  state.fed.clear();
  state.fedKeys.clear();
  // Feed only queues, so down doesn't change under this loop and the cancels arrive with the next
  // frame. A press dropped from fed above never got into down and needs no cancel.
  for (const int pointer : state.down) Feed(Pointer::Cancel, state.position, pointer);
  for (std::size_t key = 0; key < state.held.size(); ++key)
    if (state.held[key]) FeedKey(static_cast<Key>(key), false);
}
void FeedWheel(Vec2 notches) { State().fedWheel += notches; }
Vec2 PointerPosition() { return State().position; }
bool IsPointerDown() { return !State().down.empty(); }
bool WasPressed(Key key) { return State().pressed[static_cast<std::size_t>(key)]; }
bool IsHeld(Key key) { return State().held[static_cast<std::size_t>(key)]; }
void SetMultiTouch(bool on) { State().multiTouch = on; }
}  // namespace Input

}  // namespace Engine
