/*
 * Compares the height of each tracked body with that of the step before and lets it splash where
 * it passed the surface. OnStart levels the shore's normal, on which the test for the sea side
 * relies, and registers the bodies below the roots; later ones come in through Register. A
 * crossing has to get past the body's own cooldown, the speed and the place, then the interval and
 * burst limit that all bodies share.
 */
#include "game/gimmicks/water/splash/WaterSplashZone.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/water/splash/WaterSplashMath.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(WaterSplashZone);  // waits for levels without entry splashes

void WaterSplashZone::OnStart() {
  shoreNormal = WaterSplashMath::ShoreNormal(shoreNormal);
  for (const auto& root : watchRoots) {
    if (!root) continue;
    for (const Rigidbody* body : root->AllInChildren<Rigidbody>(Search::IncludeInactive)) Register(&body->Owner());
  }
}

void WaterSplashZone::Register(SceneObject* body) {
  const auto isKnown = [&](const Tracked& known) { return known.body == body; };
  // Starts from the present height, so that a body which registers under water doesn't count as
  // having just crossed.
  if (body && std::none_of(tracked_.begin(), tracked_.end(), isKnown)) tracked_.push_back({body, body->Position().y});
}

void WaterSplashZone::OnPhysicsStep() {
  const float dt = Time::Delta();
  sinceLastSplash_ += dt;
  globalTimer_ -= dt;
  if (sinceLastSplash_ >= burstResetSeconds) burstCount_ = 0;
  for (Tracked& one : tracked_) {
    if (!one.body) continue;
    const Vec3 at = one.body->Position();
    // The height is stored before any check, so a crossing that is refused is gone and isn't made
    // up for later. From -0.10 to -0.15 in 0.02 s is -2.5 m/s, through a surface at -0.12.
    const float before = std::exchange(one.lastY, at.y), speed = (at.y - before) / dt;
    one.cooldown -= dt;
    if (one.cooldown > 0 || !WaterSplashMath::CrossedSurface(before, at.y, waterSurfaceY)) continue;
    if (std::abs(speed) < minSpeed || !WaterSplashMath::IsOverWater(at, shoreNormal, shoreDistance)) continue;
    if (globalTimer_ > 0 || burstCount_ >= burstLimit) continue;
    one.cooldown = perBodyCooldown;
    globalTimer_ = globalInterval;
    sinceLastSplash_ = 0;
    ++burstCount_;
    Spawn(at, speed);
  }
}

void WaterSplashZone::Spawn(Vec3 position, float verticalSpeed) const {
  // Without a big prefab even the fastest get the small one.
  const bool isBig = bigSplashPrefab && std::abs(verticalSpeed) >= bigSplashSpeed;
  const float scale = WaterSplashMath::SplashScale(verticalSpeed, minSpeed, fullScaleSpeed, minScale, maxScale);
  const SceneObject* splash = LevelFx::SpawnOnGround((isBig ? bigSplashPrefab : smallSplashPrefab).get(),
                                                     {position.x, waterSurfaceY, position.z}, scale, splashLifetime);
  if (splash) SeManager::Instance().Play(splashSe, splashSeVolume);
}

}  // namespace Doduva
