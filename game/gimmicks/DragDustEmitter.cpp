/*
 * Measures how fast the followed object moves over the ground from its change of position between
 * frames, and spawns the effect below it at a steady interval while it is fast and low enough.
 * ConfigureWaterSplash turns the same loop to water by adding the test for the shore.
 */
#include "game/gimmicks/DragDustEmitter.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/water/splash/WaterSplashMath.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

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
  shoreNormal = WaterSplashMath::ShoreNormal(waterNormal);
  shoreDistance = waterShoreDistance;
  // A position left from the former target would look like a huge leap of the new one.
  lastPos_.reset();
}

void DragDustEmitter::OnCreate() {
  if (followTarget) return;
  const Rigidbody* hips = GimmickRagdoll::HipsOf(Owner().Get<Bola::RagdollBindable>());
  followTarget = hips ? &hips->Owner() : &Owner();
}

void DragDustEmitter::OnEnable() {
  timer_ = 0;
  lastPos_.reset();
}

void DragDustEmitter::OnFrame() {
  const float dt = Time::Delta();
  if (!followTarget || !dustPrefab || dt <= 0) return;
  const Vec3 at = followTarget->Position();
  // Stored before the tests below, so that the speed spans one frame even after frames without a
  // puff.
  const std::optional<Vec3> before = std::exchange(lastPos_, at);
  if (!before) return;
  // Runs down during slow stretches too, so the first puff comes at once when the speed is
  // reached.
  timer_ -= dt;
  if (Length(Flat(at - *before)) / dt < minSpeed || at.y - groundY > maxHeight) return;
  if (requireOffshore && !WaterSplashMath::IsOverWater(at, shoreNormal, shoreDistance)) return;
  if (timer_ > 0) return;
  timer_ = std::max(interval, 0.01f);
  LevelFx::SpawnOnGround(dustPrefab.get(), {at.x, groundY, at.z}, dustScale, std::max(dustLifetime, 0.1f));
}

}  // namespace Doduva
