#pragma once

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

// What a hit target is told when it is asked for the surface to wrap.
struct WrapSurfaceQuery {
  Engine::Vec3 desiredAxis{};  // axis the wrap should have
  Engine::Vec3 hitPoint{};
  float cordLength = 0;
  bool singleOnly = false;  // no bundle with others: a downed target or a vertical loop
  float tiltBlendW = 0;     // tilt-blend weight of a bundle's wrap, 0..1
  Engine::Pose moved{};     // by the target since the hit; who is bound already may be tumbling
};

}  // namespace Doduva::Bola::Sim
