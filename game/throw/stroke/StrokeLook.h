// Dresses the drag line for the element that the next bola carries: colour and width, the balls at its ends, and
// whatever the element adds.
#pragma once

#include <array>
#include <memory>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/throw/stroke/LineDrawer.h"

namespace Engine {
class LineRenderer;
class MeshRenderer;
}  // namespace Engine

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaLookProfile;
class IStrokePreview;

class StrokeLook {
 public:
  StrokeLook(LineDrawer& drawer, LineRenderer& line);

  void Begin();                                         // at every press
  void RefreshPreviewBalls(const LineDrawer::Stroke&);  // whenever the line moves
  void Tick(const LineDrawer::Stroke&);                 // every frame
  void End();
  bool IsMagnet() const { return isMagnet_; }

 private:
  std::shared_ptr<Material> ResolvePreviewMaterial(const BolaElementDefinition* element) const;
  void DressMagnetLine(const BolaElementDefinition* element);
  void DressBalls();
  MeshRenderer& MakeBall(const char* name) const;

  LineDrawer& drawer_;  // it owns this
  Ref<LineRenderer> line_;
  float baseWidth_;  // m
  std::shared_ptr<const BolaLookProfile> look_;  // of the present stroke; null: the older one
  bool isMagnet_ = false;                  // likewise
  Ref<IStrokePreview> preview_;
  std::array<Ref<MeshRenderer>, 2> balls_;
};

}  // namespace Doduva::Bola
