// Buttons, switches and lists that scroll.
#include "engine/canvas/CanvasSystem.h"
#include "engine/core/Time.h"

namespace Engine {
namespace {

constexpr float SpeedMemory = 0.1f;  // s over which a finger's speed is averaged
constexpr float SlowestScroll = 1;   // canvas units a second

// False below a group that takes no orders.
bool IsInteractable(const Component& widget) {
  for (const SceneObject* object = &widget.Owner(); object; object = object->Parent())
    if (const CanvasGroup* group = object->Get<CanvasGroup>(); group && group->IsEnabled() && !group->interactable)
      return false;
  return true;
}

}  // namespace

COMPONENT(Button);
COMPONENT(Toggle);
COMPONENT(ScrollView);

void Button::OnPointerClick(const PointerEvent&) {
  if (interactable && IsInteractable(*this)) Clicked();
}

// ---- Toggle ----------------------------------------------------------------------------------

void Toggle::Set(bool value) {
  if (value == on) return;
  SetQuietly(value);
  Changed(on);
}

void Toggle::SetQuietly(bool value) {
  on = value;
  if (mark) mark->SetEnabled(on);
}

void Toggle::OnPointerClick(const PointerEvent&) {
  if (IsInteractable(*this)) Set(!on);
}

void Toggle::OnEnable() { SetQuietly(on); }

// ---- Scroll view -----------------------------------------------------------------------------

// How much longer the content is than its window; negative when it is shorter.
Vec2 ScrollView::Excess() const {
  const UiRect* window = content ? content->Owner().Parent()->Get<UiRect>() : nullptr;
  return window ? content->Size() - window->Size() : Vec2(0);
}

// The content's lower left corner from the window's.
Vec2 ScrollView::Offset() const {
  const UiRect* window = content ? content->Owner().Parent()->Get<UiRect>() : nullptr;
  if (!window) return {};
  const Vec2 corner = content->Local().min;
  return Vec2(content->Owner().LocalPosition()) + corner - window->Local().min;
}

// The content covers its window wherever it can; shorter content stays at the left and at the top.
void ScrollView::PutAt(Vec2 offset) {
  if (!content) return;
  const Vec2 excess = Excess(), present = Offset();
  const Vec2 low{-std::max(excess.x, 0.0f), -excess.y}, high{0, std::max(-excess.y, 0.0f)};
  const Vec2 move = {horizontal ? Clamp(offset.x, low.x, high.x) - present.x : 0,
                     vertical ? Clamp(offset.y, low.y, high.y) - present.y : 0};
  if (move != Vec2(0)) content->position += move;
}

Vec2 ScrollView::NormalizedPosition() const {
  const Vec2 excess = Excess(), offset = Offset();
  return {excess.x > 0 ? Clamp01(-offset.x / excess.x) : 0, excess.y > 0 ? Clamp01(-offset.y / excess.y) : 1};
}

void ScrollView::SetNormalizedPosition(Vec2 position) { PutAt(-position * Excess()); }
void ScrollView::OnWheel(Vec2 notches) {
  PutAt(Offset() + Vec2(vertical ? -notches.x : notches.y - notches.x, -notches.y) * sensitivity);
}

void ScrollView::OnDragBegin(const PointerEvent&) {
  dragging_ = true;
  speed_ = {};
  dragged_ = Offset();
}

void ScrollView::OnDrag(const PointerEvent& event) {
  const Vec2 units = event.delta * CanvasUnitsPerPixel();
  dragged_ += units;  // goes on beyond the ends, so that the finger finds its place again on the way back
  moved_ += units;
  PutAt(dragged_);
}

void ScrollView::OnDragEnd(const PointerEvent&) { dragging_ = false; }

void ScrollView::OnFrame() {
  const float seconds = Time::RealDelta();
  const Vec2 moved = std::exchange(moved_, Vec2(0));
  if (seconds <= 0) return;
  if (dragging_) {
    speed_ = Lerp(speed_, moved / seconds, seconds / SpeedMemory);
    return;
  }
  const Vec2 before = Offset();
  PutAt(before + speed_ * seconds);
  const Vec2 slid = Offset() - before;
  for (int axis = 0; axis < 2; ++axis)
    if (slid[axis] == 0 || std::abs(speed_[axis]) < SlowestScroll) speed_[axis] = 0;
  speed_ *= std::pow(deceleration, seconds);
}

}  // namespace Engine
