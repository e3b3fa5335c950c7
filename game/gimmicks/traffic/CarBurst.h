// How a car blows up.
#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

struct CarBurst {
  float explodeGraceSeconds = 0.5f;  // of its flight in which touching something doesn't set it off: it still rises
  float explodeAfterSeconds = 2.5f;  // even if it touches nothing; longer than any flight
  Ref<SceneObject> explosionFxPrefab;
  float explosionFxScale = 1;
  std::shared_ptr<AudioClip> explosionSe;
  float explosionSeVolume = 0.6f;
  float fireBlastRadius = 4;                       // m in which people fly when fire sets it off; 0: they don't
  float fireBlastSpeed = 5, fireBlastUpSpeed = 6;  // m/s at the centre
  FIELDS(explodeGraceSeconds, explodeAfterSeconds, explosionFxPrefab, explosionFxScale, explosionSe, explosionSeVolume,
         fireBlastRadius, fireBlastSpeed, fireBlastUpSpeed)

  bool IsDue(float secondsFlown, bool touches) const {
    return secondsFlown >= std::max(explodeAfterSeconds, 0.0f) ||
           (touches && secondsFlown >= std::max(explodeGraceSeconds, 0.0f));
  }
  void GoOff(Vec3 center, SceneObject& car, bool byFire) const;  // fire throws people: the bound, too, no sleepers
};

}  // namespace Doduva
