// A renderer, or one material slot of it, that takes part in a tint.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Engine {
class Renderer;
}

namespace Doduva::Bola {

struct RendererTint {
  Ref<Renderer> renderer;
  int materialIndex = -1;  // −1: all of it
  FIELDS(renderer, materialIndex)
};

}  // namespace Doduva::Bola
