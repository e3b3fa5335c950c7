// One element: everything that its bolas look like and do.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "engine/picture/Material.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva::Bola {

class BolaElementDefinition : public Asset {
 public:
  BolaElementKind kind = BolaElementKind::None;
  std::shared_ptr<Material> previewLineMaterial;           // of the drag line; its own unless set
  std::shared_ptr<Material> windWhirlPreviewLineMaterial;  // where WindWhirlVisual is on
  FIELDS(kind, previewLineMaterial, windWhirlPreviewLineMaterial)
};

}  // namespace Doduva::Bola
