/*
 * Shows a water entry by placing ready-made effects, more and larger ones the higher its stage.
 * Spawn picks them, SizeOf gives their common size, and Place turns, stretches and thins or
 * thickens each. All settings come from the profile.
 */
#include "game/gimmicks/water/splash/WaterEntrySplashArmA.h"

#include "engine/particles/ParticleSystem.h"
#include "game/gimmicks/water/splash/SplashFx.h"
#include "game/gimmicks/water/splash/WaterEntrySplashProfile.h"

namespace Doduva {

void WaterEntrySplashArmA::Spawn(const WaterEntrySplashRequest& request) {
  const SplashArmASettings& arm = profile_->armA;
  const float size = SizeOf(request);
  const auto place = [&](std::initializer_list<const Ref<SceneObject>*> effects) {
    for (const Ref<SceneObject>* effect : effects) Place(effect->get(), request, size);
  };
  if (request.followup) return place({&arm.splashSmaller});
  switch (request.stage) {
    case 0:
      return place({&arm.splashSmaller, &arm.ripples});
    case 1:
      return place({&arm.splashSmall, &arm.dropsSplash, &arm.ripples});
    case 2:
      return place({&arm.splash, &arm.dropsSplash, &arm.ripples});
    default:
      break;
  }
  place({&arm.splash});
  Place(arm.bubblesHit.get(), request, size * arm.bubbleScale);
  // The jitter may be negative, hence the floor at 0. The request is copied, since the caller's
  // may be gone when the second splash comes.
  host_.After(std::max(arm.bashanSecondDelay + request.delayJitter, 0.0f), [this, request, size] {
    Place(profile_->armA.splash.get(), request, size * profile_->armA.bashanSecondScale);
  });
}

float WaterEntrySplashArmA::SizeOf(const WaterEntrySplashRequest& request) const {
  const SplashArmASettings& arm = profile_->armA;
  const auto index = static_cast<std::size_t>(request.stage);
  // A stage outside the table counts as 1; a negative one becomes a huge index and does too.
  const float stage = index < arm.stageScale.size() ? arm.stageScale[index] : 1;
  // With a spread of 0.2, progress 0 gives 0.8, 0.5 gives 1 and 1 gives 1.2.
  return request.scale * stage *
         (request.followup ? arm.followupScale : Lerp(1 - arm.inBandSpread, 1 + arm.inBandSpread, request.progress));
}

void WaterEntrySplashArmA::Place(const SceneObject* effect, const WaterEntrySplashRequest& request, float scale) const {
  constexpr float steep = 0.15f;  // has no direction worth showing
  const SplashArmASettings& arm = profile_->armA;
  // Applied from right to left: yaw, then tilt, then the turn into the direction.
  const Quat rotation = LookRotation(request.direction) * AngleAxis(arm.maxTiltDeg * request.obliquity, Right) *
                        AngleAxis(request.obliquity <= steep ? request.yawDeg : 0, Up);
  SceneObject* splash = SplashFx::Spawn(effect, rotation, arm.releaseSeconds, request, profile_->tint);
  if (!splash) return;
  // Length grows with obliquity: at a maxStretch of 1.6, obliquity 0.5 gives 1.3.
  splash->SetLocalScale(splash->LocalScale() * scale *
                        Vec3(1, request.heightJitter, Lerp(1, arm.maxStretch, request.obliquity)));
  for (ParticleSystem* layer : splash->AllInChildren<ParticleSystem>()) {
    layer->emission.rateMultiplier *= request.countJitter;
    for (ParticleSystem::Burst& burst : layer->emission.bursts) burst.count.Scale(request.countJitter);
  }
}

}  // namespace Doduva
