// Splash effects in the colours of their water. What a layer is, and so how far it is dyed, its name tells: foam,
// ripples or rings, drops, bubbles; all else is curtain.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class ParticleSystem;
class SceneObject;
}  // namespace Engine

namespace Doduva {

struct SplashTint;
struct WaterEntrySplashRequest;

class SplashFx {
 public:
  // At the request's point, for so many seconds; null without an effect.
  static SceneObject* Spawn(const SceneObject* effect, Quat rotation, float lifetime,
                            const WaterEntrySplashRequest& request, const SplashTint& tint);

 private:
  static Color ColorOf(const ParticleSystem& layer, const WaterEntrySplashRequest& request, const SplashTint& tint);
};

}  // namespace Doduva
