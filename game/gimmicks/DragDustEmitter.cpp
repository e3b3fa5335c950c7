#include "game/gimmicks/DragDustEmitter.h"

#include "engine/core/Time.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

COMPONENT(DragDustEmitter);

void DragDustEmitter::ConfigureWaterSplash(SceneObject* target, SceneObject* splashPrefab, float surfaceY,
                                           Vec3 waterNormal, float waterShoreDistance, float scale, float emitInterval,
                                           float minEmitSpeed, float maxEmitHeight) {
  followTarget = target ? target : &Owner();
  dustPrefab = splashPrefab;
  dustScale = scale;
  minSpeed = minEmitSpeed;
  maxHeight = maxEmitHeight;
  interval = emitInterval;
  groundY = surfaceY;
  requireOffshore = true;
  shoreNormal = LengthSquared(Flat(waterNormal)) < 1e-4f ? Right : Normalize(Flat(waterNormal));
  shoreDistance = waterShoreDistance;
  lastPos_.reset();
}

void DragDustEmitter::OnCreate() {
  if (!followTarget) followTarget = &Owner();
}

void DragDustEmitter::OnEnable() {
  timer_ = 0;
  lastPos_.reset();
}

void DragDustEmitter::OnFrame() {
  const float dt = Time::Delta();
  if (!followTarget || !dustPrefab || dt <= 0) return;
  const Vec3 at = followTarget->Position();
  const std::optional<Vec3> before = std::exchange(lastPos_, at);
  if (!before) return;
  timer_ -= dt;
  if (Length(Flat(at - *before)) / dt < minSpeed || at.y - groundY > maxHeight) return;
  if (requireOffshore && Dot(at, shoreNormal) <= shoreDistance) return;
  if (timer_ > 0) return;
  timer_ = std::max(interval, 0.01f);
  LevelFx::SpawnOnGround(dustPrefab.get(), {at.x, groundY, at.z}, dustScale, std::max(dustLifetime, 0.1f));
}

}  // namespace Doduva
