/*
 * Keeps one Pointer for each finger, and a main one that copies whichever moved or was pressed
 * last. PointerTarget does more than name a target: it records the position and the frame, and
 * ManualLateUpdate drops the fingers without a record in this frame. It must therefore run after
 * them, or fingers still on the screen would lose their press.
 */
#include "game/services/screen/FullScreenInputHandler.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/picture/Graphics.h"

namespace Pelko {

COMPONENT(FullScreenInputHandler);  // waits for a menu that is swiped

void FullScreenInputHandler::Pointer::MoveTo(Vec2 pixels) {
  position_ = pixels;
  updateFrame_ = Time::Frame();
}
void FullScreenInputHandler::Pointer::Press(Vec2 pixels) {
  MoveTo(pixels);
  downPosition_ = pixels;
  down_ = true;
  downTime_ = std::chrono::system_clock::now();
}
bool FullScreenInputHandler::Pointer::WasSeenNow() const { return updateFrame_ >= Time::Frame(); }

std::vector<IPointer*> FullScreenInputHandler::GetPointers() {
  // The addresses survive new fingers, as map entries don't move, but not the ManualLateUpdate
  // that erases their finger.
  std::vector<IPointer*> all;
  for (auto& [id, pointer] : pointers_) all.push_back(&pointer);
  return all;
}

IPointer* FullScreenInputHandler::GetPointer(int id) {
  const auto found = pointers_.find(id);
  return found == pointers_.end() ? nullptr : &found->second;
}

bool FullScreenInputHandler::AnyDown() const {
  return std::any_of(pointers_.begin(), pointers_.end(), [](const auto& entry) { return entry.second.Down(); });
}

// On 1080 x 1920, 540 pixels are 0.5 in either direction.
Vec2 FullScreenInputHandler::NormalizePointer(Vec2 pixels) {
  const Vec2 screen = Graphics::ScreenSize();
  return pixels / std::min(screen.x, screen.y);
}

SceneObject* FullScreenInputHandler::PointerTarget(const PointerEvent& event) {
  // Outside the screen a finger isn't marked as seen, so the next ManualLateUpdate forgets it.
  if (!Rect{{}, Graphics::ScreenSize()}.Contains(event.position)) return nullptr;
  mainPointer_.MoveTo(event.position);
  Of(event.pointer).MoveTo(event.position);
  return &Owner();
}

void FullScreenInputHandler::OnPointerDown(const PointerEvent& event) {
  Of(event.pointer).Press(event.position);
  mainPointer_.Press(event.position);
}

void FullScreenInputHandler::OnPointerUp(const PointerEvent& event) {
  Of(event.pointer).Release();
  mainPointer_.Release();
}

void FullScreenInputHandler::ManualLateUpdate() {
  const auto left = std::erase_if(pointers_, [](const auto& entry) { return !entry.second.WasSeenNow(); });
  if (left > 0) mainPointer_.Release();
}

}  // namespace Pelko
