// For developers: the bolas of all elements in one picture, first as drag lines, then thrown at once; over and over.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class LineRenderer;
}

namespace Doduva::Bola {

class BolaElementDefinition;
class LineDrawer;
class StrokeLook;

class ElementGallery : public Component {
 public:
  std::vector<std::shared_ptr<BolaElementDefinition>> elements;  // from above
  float drawSeconds = 1.5f;                                      // of each round of 3 s
  FIELDS(elements, drawSeconds)

  ElementGallery();
  ~ElementGallery() override;
  void OnStart() override;
  void OnLateFrame() override;
  void OnDestroy() override;

 private:
  struct Row {
    std::vector<Vec2> stroke;  // pixels
    Ref<LineRenderer> line;
    std::unique_ptr<StrokeLook> look;
  };
  void Begin();
  void Throw();

  Ref<LineDrawer> drawer_;
  std::vector<Row> rows_;  // empty while the bolas fly
  float since_ = 0;        // s, of this round
};

}  // namespace Doduva::Bola
