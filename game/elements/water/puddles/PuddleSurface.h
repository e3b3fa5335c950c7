// The water of a puddle: it splashes where it is spilt, grows, and splashes again when a weight bounces in it.
//
// It stands on the part that grows. The patch above it owns the puddle's size; this only multiplies it.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class PuddleSurface : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr float MinGrowFrom = 0.02f;  // a size of 0 has no inverse

  Ref<SceneObject> splashPrefab;  // once where it is spilt; none: no splashes
  float splashScale = 1;
  float splashLifetime = 2;  // s
  std::vector<std::shared_ptr<AudioClip>> splashSe;
  float growSeconds = 0.22f;            // 0: full size at once
  float growFrom = 0.15f;               // of its size
  float reboundSplashScale = 0.45f;     // times splashScale
  float reboundSplashMinSpeed = 2.5f;   // m/s down
  float reboundSplashCooldown = 0.25f;  // s
  FIELDS(splashPrefab, splashScale, splashLifetime, splashSe, growSeconds, growFrom, reboundSplashScale,
         reboundSplashMinSpeed, reboundSplashCooldown)

  void LeaveScaleToField() { scaleLeftToField_ = true; }  // the patch spreads by itself: no growth beside that
  SceneObject* SpawnReboundSplash(Vec3 point) const;      // also by a template; null without a splash
  bool ShouldSpawnReboundSplash(float downSpeed, float sinceLastSplash) const;
  static float GrowScale(float elapsed, float growSeconds, float from);

  void OnStart() override;
  void OnFrame() override;

 private:
  SceneObject* SpawnSplashAt(Vec3 point, float scale) const;
  void ApplySize();

  Vec3 targetScale_{1, 1, 1};
  float elapsed_ = 0;
  bool scaleLeftToField_ = false;
};

}  // namespace Doduva::Bola
