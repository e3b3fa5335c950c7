// How a person's body moves as a whole: heavy parts count for more.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollBindable;

struct BodyMotion {
  Vec3 center{}, velocity{}, spin{};  // m, m/s, rad/s

  static std::optional<BodyMotion> Of(const RagdollBindable& person);  // none without a body
};

}  // namespace Doduva::Bola
