// A whole look for the bolas of one element: drag line, rope and weights. Whatever is unset keeps the older look.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "engine/picture/Material.h"
#include "game/Names.h"
#include "game/throw/stroke/StrokeLine.h"

namespace Doduva::Bola {

class BolaLookProfile : public Asset {
 public:
  std::shared_ptr<Material> previewLineMaterial;  // of the drag line
  std::shared_ptr<Material> ropeMaterial;
  std::shared_ptr<Material> ropeBoundMaterial;  // drawn nearer; the flying rope's unless set
  std::shared_ptr<Material> weightMaterial;
  float previewLineWidthScale = 1;                // 0.1..1
  bool previewLineTiled = false;                  // its texture repeats along the line
  bool dragEndBalls = true;                       // a ball at each end of the drag line
  float dragEndBallScale = 0.075f;                // m, diameter
  std::shared_ptr<Material> dragEndBallMaterial;  // the weights' unless set
  FIELDS(previewLineMaterial, ropeMaterial, ropeBoundMaterial, weightMaterial, previewLineWidthScale, previewLineTiled,
         dragEndBalls, dragEndBallScale, dragEndBallMaterial)

  StrokeLine Line() const;  // the drag line, as these say
};

// Of bolas without an element.
class BolaPlainLookProfile : public BolaLookProfile {};

}  // namespace Doduva::Bola
