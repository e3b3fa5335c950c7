// A target's hit surface as the player sees it: a thick line on the screen.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Camera;
}

namespace Doduva::Bola {

namespace Sim {
struct CylinderSurface;
}

struct ScreenSilhouette {
  Vec2 a{}, b{};     // ends of the axis, pixels
  float radius = 0;  // pixels

  static std::optional<ScreenSilhouette> Of(const Sim::CylinderSurface& surface,
                                            const Camera& camera);  // none when an end lies behind it
};

}  // namespace Doduva::Bola
