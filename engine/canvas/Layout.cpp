// Where the rectangles of a canvas lie.
#include "engine/canvas/CanvasSystem.h"
#include "engine/picture/Graphics.h"

namespace Engine {
namespace {

// Works out the size and place of rectangles on a canvas, whose size in units depends only on the
// screen's shape. Arrange goes down from the outermost canvases: a rectangle is settled in its
// parent's, its layout group then places the children, and these are settled in turn. Parents come
// first because SettleIn reads their actualSize_. A question asked at another time goes through
// Settle, which climbs to the top and settles the same chain downwards, without the groups.
constexpr float NarrowAspect = 0.8f;
constexpr float NarrowWidth = 1080, WideHeight = 1350;  // canvas units

// At least one pixel each way, since both sides serve as divisors.
Vec2 ScreenSize() { return glm::max(Graphics::ScreenSize(), Vec2(1)); }

Vec2 CanvasSize() {
  const Vec2 screen = ScreenSize();
  const float aspect = screen.x / screen.y;
  // Both cases give 1080 by 1350 at the limit, so nothing jumps there. A screen of 1920 by 1080
  // pixels has 2400 by 1350 units.
  return aspect < NarrowAspect ? Vec2(NarrowWidth, NarrowWidth / aspect) : Vec2(WideHeight * aspect, WideHeight);
}

// The rectangle around it, which is added where an object between two others has none.
UiRect* AreaAbove(const UiRect& area) {
  SceneObject* parent = area.Owner().Parent();
  if (!parent) return nullptr;
  if (UiRect* above = parent->Get<UiRect>()) return above;
  return parent->InParents<UiRect>(Search::IncludeInactive) ? &parent->Add<UiRect>() : nullptr;
}

}  // namespace

float CanvasUnitsPerPixel() { return CanvasSize().x / ScreenSize().x; }

Vec2 ShareOf(TextAlign align) {
  const int index = static_cast<int>(align);
  // Counts on TextAlign going row by row from the top, three to a row: 5 gives (1, 0.5), the right
  // end of the middle row.
  return Vec2(static_cast<float>(index % 3), static_cast<float>(index / 3)) * 0.5f;
}

COMPONENT(UiRect);
COMPONENT(Canvas);
COMPONENT(CanvasGroup);
COMPONENT(RectMask);
COMPONENT(LayoutGroup);

// ---- Single rectangles -----------------------------------------------------------------------

UiRect& UiRect::Place(Vec2 anchor, Vec2 itsPivot, Vec2 at, Vec2 itsSize) {
  anchorMin = anchorMax = anchor;
  pivot = itsPivot;
  position = at;
  size = itsSize;
  return *this;
}

UiRect& UiRect::Stretch(float left, float bottom, float right, float top) {
  anchorMin = Vec2(0);
  anchorMax = Vec2(1);
  size = {-left - right, -bottom - top};
  // The pivot has to be set before. With left 10, right 30 and pivot 0.5, size.x is -40 and
  // position.x is -10; in a room 100 wide the rectangle then reaches from 10 to 70.
  position = Vec2(left, bottom) + pivot * size;
  return *this;
}

void UiRect::Settle() {
  UiRect* above = AreaAbove(*this);
  if (above) above->Settle();
  SettleIn(above);
}

void UiRect::SettleIn(const UiRect* parent) {
  if (!parent && Owner().Get<Canvas>()) return SettleOnScreen();

  const Vec2 room = parent ? parent->actualSize_ : Vec2(0);
  const Vec2 corner = parent ? -parent->pivot * room : Vec2(0);
  const Vec2 anchor = corner + (anchorMin + (anchorMax - anchorMin) * pivot) * room;
  const Vec3 present = Owner().LocalPosition();
  // placed is what was last written to the object, so a difference is a move from outside, and it
  // wins over position. Before the first time it counts as zero: an object that starts elsewhere
  // stays there.
  if (Vec2(present) != placed.value_or(Vec2(0)))
    position = Vec2(present) - anchor;  // somebody has moved the object itself

  actualSize_ = (anchorMax - anchorMin) * room + size;
  placed = anchor + position;
  if (Vec2(present) != *placed) Owner().SetLocalPosition({*placed, present.z});
}

void UiRect::SettleOnScreen() {
  actualSize_ = CanvasSize();
  SceneObject& object = Owner();
  const Vec3 place(pivot * ScreenSize(), 0);
  // World units are pixels here: 1080 canvas units on a screen 540 pixels wide need a scale of
  // 0.5. The parent's scale is divided out.
  const Vec3 scale = Vec3(ScreenSize().x / actualSize_.x) / (object.Parent() ? object.Parent()->Scale() : One);
  if (object.Position() != place || object.Rotation() != Quat()) object.SetPose(place, Quat());
  if (object.LocalScale() != scale) object.SetLocalScale(scale);
}

UiRect& UiRect::Settled() const {
  UiRect& self = const_cast<UiRect&>(*this);  // what it answers is the same before and after
  self.Settle();
  return self;
}

Rect UiRect::Local() const {
  const Vec2 actual = Settled().actualSize_;
  return {-pivot * actual, actual};
}

Vec2 UiRect::ScreenPosition() const { return Vec2(Settled().Owner().Position()); }

void UiRect::SetScreenPosition(Vec2 pixels) {
  // Brings the parents to their places first, as the local position depends on them. The second
  // Settle finds the object away from placed and takes the move over into position.
  Settle();
  Owner().SetPosition({pixels, Owner().Position().z});
  Settle();
}

Vec2 UiRect::ScreenToLocal(Vec2 pixels) const { return Vec2(Settled().Owner().PointToLocal({pixels, 0})); }
bool UiRect::ContainsScreen(Vec2 pixels) const { return Local().Contains(ScreenToLocal(pixels)); }

Vec2 Canvas::Size() const { return CanvasSize(); }
float Canvas::UnitsPerPixel() const { return CanvasUnitsPerPixel(); }
void Canvas::OnEnable() { CanvasSystem::Get().Add(*this); }
void Canvas::OnDisable() { CanvasSystem::Get().Remove(*this); }

// ---- Rows, columns and grids -----------------------------------------------------------------

// All three are lines of items, from the top: a row is one line, a column has one item a line.
void CanvasSystem::ArrangeGroup(LayoutGroup& group, UiRect& area) {
  const bool isGrid = group.direction == LayoutGroup::Direction::Grid;
  std::vector<UiRect*> items;
  for (SceneObject* child : group.Owner().Children()) {
    if (!child->IsActive()) continue;
    items.push_back(&child->GetOrAdd<UiRect>());
    if (isGrid) items.back()->size = group.cell;
    LayoutGroup* inner = child->Get<LayoutGroup>();
    if (!inner || !inner->fitSize || !inner->IsEnabled()) continue;
    // An inner group that fits its items must have its size before the lines are measured, and
    // needs a settled area to arrange them in.
    items.back()->SettleIn(&area);
    ArrangeGroup(*inner, *items.back());
  }

  const Vec2 upperLeft{group.padding.x, group.padding.w}, lowerRight{group.padding.z, group.padding.y};
  Vec2 room = area.actualSize_ - upperLeft - lowerRight;
  std::size_t columns = std::max<std::size_t>(items.size(), 1);
  if (group.direction == LayoutGroup::Direction::Vertical) columns = 1;
  // n cells have n - 1 gaps, hence the extra spacing: a room of 320 with cells of 100 and gaps of
  // 10 holds 330 / 110 = 3 columns.
  if (isGrid)
    columns = static_cast<std::size_t>(
        std::max(1.0f, (room.x + group.spacing.x) / std::max(group.cell.x + group.spacing.x, 1.0f)));

  std::vector<Vec2> lines;
  // Lines and the whole start one gap short, because each item or line adds a gap and the first
  // has none before it.
  Vec2 whole{0, -group.spacing.y};
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (i % columns == 0) lines.push_back({-group.spacing.x, 0});
    lines.back().x += items[i]->size.x + group.spacing.x;
    lines.back().y = std::max(lines.back().y, items[i]->size.y);
  }
  for (const Vec2 line : lines) whole = {std::max(whole.x, line.x), whole.y + line.y + group.spacing.y};

  // Where the anchors differ the size follows the parent, so only an axis with equal anchors can
  // fit. actualSize_ is written as well because the area is already settled and its children are
  // settled in it next.
  if (group.fitSize)
    for (int axis = isGrid ? 1 : 0; axis < 2; ++axis)  // a grid fills the width that it has
      if (area.anchorMin[axis] == area.anchorMax[axis]) {
        room[axis] = std::max(whole[axis], 0.0f);
        area.size[axis] = area.actualSize_[axis] = room[axis] + upperLeft[axis] + lowerRight[axis];
      }

  const Vec2 share = ShareOf(group.align);
  Vec2 corner = upperLeft + Vec2(0, share.y * (room.y - whole.y));
  for (std::size_t i = 0; i < items.size(); ++i) {
    const Vec2 line = lines[i / columns];
    if (i % columns == 0) corner.x = upperLeft.x + share.x * (room.x - line.x);
    UiRect& item = *items[i];
    const float drop = corner.y + share.y * (line.y - item.size.y);
    // drop counts down from the top edge while positions count up: with drop 30, height 40 and
    // pivot 0.5 the pivot is at -50 and the item covers -30 to -70.
    item.Place({0, 1}, item.pivot, {corner.x + item.pivot.x * item.size.x, -drop - (1 - item.pivot.y) * item.size.y},
               item.size);
    corner.x += item.size.x + group.spacing.x;
    if ((i + 1) % columns == 0) corner.y += line.y + group.spacing.y;
  }
}

void CanvasSystem::ArrangeBelow(SceneObject& object, UiRect& area) {
  if (LayoutGroup* group = object.Get<LayoutGroup>(); group && group->IsEnabled()) ArrangeGroup(*group, area);
  for (std::size_t i = 0; i < object.Children().size(); ++i) {
    SceneObject& child = *object.Children()[i];
    if (!child.IsActive()) continue;
    UiRect& its = child.GetOrAdd<UiRect>();
    its.SettleIn(&area);
    ArrangeBelow(child, its);
  }
}

void CanvasSystem::Arrange() {
  for (std::size_t i = 0; i < canvases_.size(); ++i) {
    UiRect& area = *canvases_[i]->Owner().Get<UiRect>();
    // A canvas inside another rectangle is arranged on the way down from the outer one.
    if (canvases_[i]->IsAside() || AreaAbove(area)) continue;
    area.SettleIn(nullptr);
    ArrangeBelow(canvases_[i]->Owner(), area);
  }
}

}  // namespace Engine
