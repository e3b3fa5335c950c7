// Whoever binds only things with a bola of wind gets a tornado that stands there.
#pragma once

#include <span>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class BolaView;
class IBindable;

class WindPropTornadoFeature : public Feature<LevelFeatureKeys::WindPropTornado> {
 public:
  static bool ShouldPlace(const BolaView& bola);
  static bool IsPropOnly(std::span<const Ref<IBindable>> members);  // things and pillars, at least one
};

}  // namespace Doduva::Bola
