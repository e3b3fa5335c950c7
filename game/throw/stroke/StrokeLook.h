// Dresses the drag line for the element that the next bola carries: colour and width, the balls at its ends, and
// whatever the element adds.
#pragma once

#include <array>
#include <memory>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/throw/stroke/LineDrawer.h"
#include "game/throw/stroke/StrokeLine.h"

namespace Engine {
class LineRenderer;
class MeshRenderer;
}  // namespace Engine

namespace Doduva::Bola {

class IStrokePreview;

class StrokeLook {
 public:
  StrokeLook(LineDrawer& drawer, LineRenderer& line);
  ~StrokeLook();

  void Begin();                                         // at every press
  void RefreshPreviewBalls(const LineDrawer::Stroke&);  // whenever the line moves
  void Tick(const LineDrawer::Stroke&);                 // every frame
  void End();

 private:
  StrokeLine ChooseLine();  // and what moves along it
  void AddBalls(const StrokeLine& look);

  LineDrawer& drawer_;  // it owns this
  Ref<LineRenderer> line_;
  float baseWidth_;         // m
  Ref<SceneObject> added_;  // to the line, for the present stroke: preview and balls
  std::unique_ptr<IStrokePreview> preview_;
  std::array<Ref<SceneObject>, 2> balls_;
};

}  // namespace Doduva::Bola
