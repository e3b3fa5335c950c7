/*
 * Shows the water of a puddle by scaling its object up from a small start and spawning splashes
 * with sound. OnStart notes the full scale before ApplySize shrinks it, and OnFrame then grows it
 * until it is whole and the component switches itself off. After LeaveScaleToField the size counts
 * as full, so the next ApplySize ends the growth.
 */
#include "game/elements/water/puddles/PuddleSurface.h"

#include "engine/core/Time.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

COMPONENT(PuddleSurface);

// ---- Growth --------------------------------------------------------------------------------------

float PuddleSurface::GrowScale(float elapsed, float growSeconds, float from) {
  if (growSeconds <= 0) return 1;
  const float left = 1 - Clamp01(elapsed / growSeconds);
  // The growth is fast at first and eases out: from 0.15, half the time already gives about 0.89
  // of the size.
  return Lerp(Clamp(from, MinGrowFrom, 1.0f), 1, 1 - left * left * left);
}

void PuddleSurface::OnStart() {
  targetScale_ = Owner().LocalScale();
  SpawnSplashAt(Owner().Position(), splashScale);
  ApplySize();
}

void PuddleSurface::OnFrame() {
  elapsed_ += Time::Delta();
  ApplySize();
}

void PuddleSurface::ApplySize() {
  const float size = scaleLeftToField_ ? 1 : GrowScale(elapsed_, growSeconds, growFrom);
  Owner().SetLocalScale(targetScale_ * Vec3(size, 1, size));
  if (size >= 1) SetEnabled(false);
}

// ---- Splashes ------------------------------------------------------------------------------------

SceneObject* PuddleSurface::SpawnSplashAt(Vec3 point, float scale) const {
  // This reads settings alone and not Owner(), so it also works on a template that stands nowhere
  // in the level.
  SceneObject* splash = LevelFx::SpawnOnGround(splashPrefab.get(), point, scale, std::max(splashLifetime, 0.1f));
  if (!splash) return nullptr;
  SeManager::Instance().PlayVaried(splashSe, Clamp01(scale), 0.9f, 1.15f);
  return splash;
}

SceneObject* PuddleSurface::SpawnReboundSplash(Vec3 point) const {
  return SpawnSplashAt(point, splashScale * std::max(reboundSplashScale, 0.0f));
}

bool PuddleSurface::ShouldSpawnReboundSplash(float downSpeed, float sinceLastSplash) const {
  return downSpeed >= std::max(reboundSplashMinSpeed, 0.0f) && sinceLastSplash >= std::max(reboundSplashCooldown, 0.0f);
}

}  // namespace Doduva::Bola
