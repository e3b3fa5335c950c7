// A stretch of sea beside a shore where whatever breaks the surface fast enough splashes, on its way in or out. Levels
// whose entry splashes are on need none: those switch it off.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class WaterSplashZone : public Component {
 public:
  static constexpr bool Single = true;

  float waterSurfaceY = -0.12f;                         // m in the world
  Vec3 shoreNormal{1, 0, 0};                            // from land to sea
  float shoreDistance = 0;                              // m along it
  std::vector<Ref<SceneObject>> watchRoots;             // every rigid body below them
  Ref<SceneObject> bigSplashPrefab, smallSplashPrefab;  // must end by themselves
  float bigSplashSpeed = 3.5f;                          // m/s up or down, as are all speeds here
  float splashLifetime = 3;                             // s
  float minScale = 0.35f, maxScale = 1;
  float fullScaleSpeed = 6, minSpeed = 0.8f;
  float perBodyCooldown = 0.35f, globalInterval = 0.1f;  // s
  int burstLimit = 3;                                    // splashes in one go, however many limbs go in,
  float burstResetSeconds = 0.8f;                        // until there was none for so long
  std::shared_ptr<AudioClip> splashSe;
  float splashSeVolume = 0.7f;
  FIELDS(waterSurfaceY, shoreNormal, shoreDistance, watchRoots, bigSplashPrefab, smallSplashPrefab, bigSplashSpeed,
         splashLifetime, minScale, maxScale, fullScaleSpeed, minSpeed, perBodyCooldown, globalInterval, burstLimit,
         burstResetSeconds, splashSe, splashSeVolume)

  void Register(SceneObject* body);  // that came after the start

  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  struct Tracked {
    Ref<SceneObject> body;
    float lastY = 0, cooldown = 0;  // m, s
  };
  void Spawn(Vec3 position, float verticalSpeed) const;

  std::vector<Tracked> tracked_;
  float globalTimer_ = 0, sinceLastSplash_ = 0;  // s
  int burstCount_ = 0;
};

}  // namespace Doduva
