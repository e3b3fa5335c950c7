// Menus and signs over the scene, and the finger that touches them.
//
// A canvas is 1080 units wide on screens narrower than 0.8 of their height, and 1350 high on others.
// docs/canvas.md shows a menu in a few lines.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/picture/Material.h"

namespace Engine {

// Colours of a canvas are gamma, as a designer picks them, while texts give linear light.
Color PickedFrom(Color linear);
template <class Visitor>
void VisitPicked(Visitor& visitor, Color& picked) {
  const Color before = GammaToLinear(picked);
  Color linear = before;
  visitor.Field("color", linear);
  if (!(linear == before)) picked = PickedFrom(linear);
}

// A picture cut for the canvas: a texture with borders that keep their size when it is stretched.
class Sprite : public Asset {
 public:
  std::shared_ptr<Texture> texture;
  Rect part;      // pixels from the lower left corner; empty: all of it
  Vec4 border{};  // pixels: left, bottom, right, top
  float pixelsPerUnit = 100;
  FIELDS(texture, border, pixelsPerUnit)
  Rect Pixels() const;  // of its texture
  Vec2 Size() const;    // canvas units
  static std::shared_ptr<Sprite> Of(std::shared_ptr<Texture> texture, Vec4 border = {});
};

// Where an object lies in its parent's rectangle. Every object of a canvas has one; missing ones are added.
// The scene object stands at the pivot: its local scale and rotation act about that point, and its world position
// is in screen pixels. Moving the object itself, by a tween for example, changes `position`.
class UiRect final : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = -8000;
  Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f};  // shares of the parent, from the lower left corner
  Vec2 pivot{0.5f, 0.5f};
  Vec2 position{};      // of the pivot from the anchor
  Vec2 size{100, 100};  // beyond the anchors' distance: negative insets a stretched one
  FIELDS(anchorMin, anchorMax, pivot, position, size, placed)

  UiRect& Place(Vec2 anchor, Vec2 itsPivot, Vec2 at, Vec2 itsSize);
  UiRect& Stretch(float left = 0, float bottom = 0, float right = 0,
                  float top = 0);  // over its parent, inset by so much
  Rect Local() const;              // about its pivot, in canvas units
  Vec2 Size() const { return Local().size; }
  Vec2 ScreenPosition() const;  // of its pivot, pixels
  void SetScreenPosition(Vec2 pixels);
  Vec2 ScreenToLocal(Vec2 pixels) const;
  bool ContainsScreen(Vec2 pixels) const;
  void OnCreate() override { Settle(); }
  void Settle();  // the scene object, and those above it, go where their fields say; the engine does it for every frame

  std::optional<Vec2> placed;  // the engine's: where it has put the scene object

 private:
  friend class CanvasSystem;
  void SettleIn(const UiRect* parent);
  void SettleOnScreen();
  UiRect& Settled() const;
  Vec2 actualSize_{};
};

class Canvas final : public Component {
 public:
  using Companions = With<UiRect>;
  int sortingOrder = 0;  // higher ones lie on top; a canvas inside another one is only a part of it
  FIELDS(sortingOrder)
  Vec2 Size() const;  // canvas units
  float UnitsPerPixel() const;
  void OnEnable() override;
  void OnDisable() override;
};

// What is drawn on a canvas. Children lie over their parents, later ones on top.
struct UiVertex {
  Vec2 position, uv;
  Color color;
};
struct UiMesh {
  std::vector<UiVertex> vertices;
  std::vector<std::uint32_t> triangles;
  void AddQuad(Rect at, Rect uv, Color color);
};

class Graphic : public Component {
 public:
  using Companions = With<UiRect>;
  Color color;  // gamma, as a designer picks it
  bool catchesTaps = true;
  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    VisitPicked(visitor, color);
    visitor.List("catchesTaps", catchesTaps);
  }
  void SetColor(Color value) { color = value; }
  void MarkDirty() {
    dirty_ = true;
  }  // its mesh is built again, through its effects; new sizes, colours and texts do that by themselves
  UiRect& Area() const { return *Owner().Get<UiRect>(); }
  virtual void Build(UiMesh& into) = 0;  // about the pivot of its area, in canvas units
  virtual std::shared_ptr<Texture> DrawnTexture() const { return nullptr; }
  virtual bool IsText() const { return false; }
  virtual std::size_t Look() const {
    return 0;
  }  // a number that changes with what its mesh depends on, beside colour and size

 private:
  friend class CanvasSystem;
  bool dirty_ = true;
  std::size_t builtLook_ = 0;
  UiMesh mesh_;
};

class Image : public Graphic {
 public:
  enum class Fill : int { Simple, Sliced, Radial, Horizontal };  // radial: clockwise from the top
  std::shared_ptr<Sprite> sprite;                                // none: a plain rectangle
  Fill fill = Fill::Simple;
  float fillAmount = 1;
  bool keepAspect = false;
  FIELDS_AFTER(Graphic, sprite, fill, fillAmount, keepAspect)
  void SetSprite(std::shared_ptr<Sprite> value) { sprite = std::move(value); }
  void SetNativeSize();
  void Build(UiMesh& into) override;
  std::shared_ptr<Texture> DrawnTexture() const override;
  std::size_t Look() const override;
};

enum class TextAlign : int {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};

class Font : public Asset {  // glyphs of every language that the game speaks
 public:
  static constexpr const char* Extension = ".ttf";
  void Read(std::string_view bytes) override;
  static std::shared_ptr<Font> Default();
  struct Inside;
  std::shared_ptr<Inside> inside;
};

// One quad a glyph, in reading order, that passes through the effects beside it in component order.
class Text final : public Graphic {
 public:
  std::string text;
  std::shared_ptr<Font> font;
  float size = 40;       // canvas units
  float weight = 0.04f;  // shares of the size that strokes are thicker than the font draws them
  TextAlign align = TextAlign::MiddleCenter;
  bool wrap = false;  // else it runs over its rectangle
  float lineSpacing = 1;
  FIELDS_AFTER(Graphic, text, font, size, weight, align, wrap, lineSpacing)
  void SetText(std::string value) { text = std::move(value); }
  float PreferredWidth() const;  // of the text as it stands now, on lines of its own
  float PreferredHeight() const;
  void Build(UiMesh& into) override;
  std::shared_ptr<Texture> DrawnTexture() const override;
  std::size_t Look() const override;
  bool IsText() const override { return true; }
};

class MeshEffect
    : public Component {  // changes the mesh of the graphic beside it; mark that one dirty when its fields change
 public:
  virtual void Change(UiMesh& mesh) = 0;
};
class Outline final : public MeshEffect {  // copies all round, behind
 public:
  Color color{0, 0, 0, 1};
  Vec2 distance{2, 2};
  bool useGraphicAlpha = false;
  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    VisitPicked(visitor, color);
    visitor.List("distance, useGraphicAlpha", distance, useGraphicAlpha);
  }
  void Change(UiMesh& mesh) override;
};
class Shadow final : public MeshEffect {
 public:
  Color color{0, 0, 0, 0.5f};
  Vec2 distance{2, -2};
  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    VisitPicked(visitor, color);
    visitor.List("distance", distance);
  }
  void Change(UiMesh& mesh) override;
};

class CanvasGroup final : public Component {
 public:
  using Companions = With<UiRect>;
  float alpha = 1;  // of everything below, multiplied down
  bool blocksTaps = true, interactable = true;
  FIELDS(alpha, blocksTaps, interactable)
};
class RectMask final : public Component {  // cuts what lies below it, for the eye and the finger
 public:
  using Companions = With<UiRect>;
};

class LayoutGroup final
    : public Component {  // sets its children in a row, a column or a grid; they keep their sizes but in a grid
 public:
  using Companions = With<UiRect>;
  enum class Direction : int { Horizontal, Vertical, Grid };
  Direction direction = Direction::Horizontal;
  Vec4 padding{};  // left, bottom, right, top
  Vec2 spacing{};
  Vec2 cell{100, 100};  // of a grid
  TextAlign align = TextAlign::UpperLeft;
  bool fitSize = false;  // it grows with its content
  FIELDS(direction, padding, spacing, cell, align, fitSize)
};

// ---- Touch -----------------------------------------------------------------------------------

struct PointerEvent {
  int pointer = 0;
  Vec2 position{}, delta{}, pressPosition{};  // pixels from the lower left corner
  SceneObject* target = nullptr;              // the topmost graphic there; not yet known to raycasters
  bool eligibleForClick = false;              // pressed, and not yet a drag
  bool dragging = false;
};
// Components that answer these; the press goes to the nearest one at or above the topmost graphic that catches taps.
struct IPointerDown {
  virtual ~IPointerDown() = default;
  virtual void OnPointerDown(const PointerEvent&) = 0;
};
struct IPointerUp {
  virtual ~IPointerUp() = default;
  virtual void OnPointerUp(const PointerEvent&) = 0;
};
struct IPointerClick {
  virtual ~IPointerClick() = default;
  virtual void OnPointerClick(const PointerEvent&) = 0;
};
struct IDragBegin {
  virtual ~IDragBegin() = default;
  virtual void OnDragBegin(const PointerEvent&) = 0;
};
struct IDrag {
  virtual ~IDrag() = default;
  virtual void OnDrag(const PointerEvent&) = 0;
};
struct IDragEnd {
  virtual ~IDragEnd() = default;
  virtual void OnDragEnd(const PointerEvent&) = 0;
};
// Asked about every pointer that is down, in every frame, and when it goes up; may add a hit that lies under the
// canvas.
struct IRaycaster {
  virtual ~IRaycaster() = default;
  virtual SceneObject* PointerTarget(const PointerEvent&) = 0;
};

class Button final : public Component, public IPointerClick {
 public:
  bool interactable = true;
  Ref<Graphic> target;         // shrinks a little while pressed, with all that lies on it; the button itself unless set
  float pressedScale = 0.94f;  // 1: it stays as it is
  FIELDS(interactable, target, pressedScale)
  Event<> Clicked;
  void OnPointerClick(const PointerEvent&) override;
};

class Toggle final : public Component, public IPointerClick {
 public:
  bool on = false;
  Ref<Graphic> mark;  // shown while it is on
  FIELDS(on, mark)
  Event<bool> Changed;
  void Set(bool value);
  void SetQuietly(bool value);
  void OnPointerClick(const PointerEvent&) override;
  void OnEnable() override;
};

class ScrollView final : public Component, public IDragBegin, public IDrag, public IDragEnd {
 public:
  using Companions = With<UiRect>;
  Ref<UiRect> content;  // moves in the rectangle above it, and never further than its ends
  bool horizontal = true, vertical = false;
  float deceleration = 0.135f;  // share of the speed left after a second
  float sensitivity = 40;       // canvas units for a notch of the wheel
  FIELDS(content, horizontal, vertical, deceleration, sensitivity)
  Vec2 NormalizedPosition() const;  // 0..1 from the lower left
  void SetNormalizedPosition(Vec2 position);
  void StopMotion() { speed_ = moved_ = {}; }
  void OnDragBegin(const PointerEvent&) override;
  void OnDrag(const PointerEvent&) override;
  void OnDragEnd(const PointerEvent&) override;
  void OnWheel(Vec2 notches);
  void OnFrame() override;

 private:
  Vec2 Excess() const;
  Vec2 Offset() const;
  void PutAt(Vec2 offset);
  bool dragging_ = false;
  Vec2 speed_{};    // canvas units a second
  Vec2 dragged_{};  // where the finger wants the content
  Vec2 moved_{};    // since the last frame
};

// The finger, the mouse and keys. One pointer only unless multi-touch is on.
enum class Key : int {
  None,
  Space,
  Enter,
  Escape,
  Backspace,
  Left,
  Right,
  Up,
  Down,
  Digit0,
  Digit1,
  Digit2,
  Digit3,
  Digit4,
  Digit5,
  Digit6,
  Digit7,
  Digit8,
  Digit9,
  A,
  B,
  C,
  D,
  E,
  F,
  G,
  H,
  I,
  J,
  K,
  L,
  M,
  N,
  O,
  P,
  Q,
  R,
  S,
  T,
  U,
  V,
  W,
  X,
  Y,
  Z,
  Shift
};
namespace Input {
enum class Pointer : int { Press, Drag, Release, Cancel };  // cancelled: lifted, and nothing was tapped
void Feed(Pointer what, Vec2 pixels, int pointer = 0);      // the program's side, also scripts; kept for the next frame
void LetGo();  // of all fingers and keys: whoever lifts them now does it where the game can't see it
void FeedKey(Key key, bool down);
void FeedWheel(Vec2 notches);  // right and up
Vec2 PointerPosition();
bool IsPointerDown();
bool WasPressed(Key key);  // in this frame
bool IsHeld(Key key);
void SetMultiTouch(bool on);
}  // namespace Input

}  // namespace Engine
