// What the canvases show at this moment, for the eye and for the finger.
#pragma once

#include <vector>

#include "engine/canvas/Canvas.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"

namespace Engine {

class CanvasSystem final : public System {
 public:
  CanvasSystem();
  static CanvasSystem& Get();

  void Add(Canvas& canvas);
  void Remove(Canvas& canvas);
  void Arrange();                       // every rectangle goes to its place
  SceneObject* TopmostAt(Vec2 pixels);  // what catches a tap there
  // Something else lies over the canvases: a press there is none of theirs.
  void SetCover(std::function<bool(Vec2 pixels)> covers) { covers_ = std::move(covers); }
  bool IsCovered(Vec2 pixels) const { return covers_ && covers_(pixels); }
  void SetPressed(Button* button) { pressed_ = button; }

  void OnReset() override;
  void OnAfterLate(float seconds) override;

 private:
  struct Above {  // what the objects above a graphic say about it
    Rect clip;    // pixels
    float alpha = 1;
    bool blocksTaps = true;
    Vec2 zoomAbout{};  // pixels
    float zoom = 1;    // of a pressed button
  };
  struct Shown {
    Graphic* graphic;
    UiRect* area;
    Above above;
  };
  void ArrangeBelow(SceneObject& object, UiRect& area);
  void ArrangeGroup(LayoutGroup& group, UiRect& area);
  void Gather();  // from the bottom up
  void GatherFrom(SceneObject& object, Above above);
  void Rebuild(Graphic& graphic, const UiRect& area);
  void AddTriangles(const Shown& shown);
  void Draw();

  std::vector<Canvas*> canvases_;  // active ones
  std::vector<Shown> shown_;
  std::vector<Graphics::FlatVertex> vertices_;  // of what is drawn in one call
  std::vector<std::uint32_t> triangles_;
  Ref<Button> pressed_;
  const SceneObject* pressedObject_ = nullptr;
  std::function<bool(Vec2)> covers_;
};

float CanvasUnitsPerPixel();
Vec2 ShareOf(TextAlign align);  // 0, 0.5 or 1 from the left and from the top

}  // namespace Engine
