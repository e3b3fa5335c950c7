/*
 * Makes a splash when somebody's hips pass from above the surface to below it between two physics
 * steps. The set above_ remembers who was above, and the list of people to test is refreshed every
 * half second.
 */
#include "game/gimmicks/water/PlungeSplash.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/water/FreezableWater.h"
#include "game/gimmicks/water/splash/WaterEntrySplashWatcher.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(PlungeSplash);

void PlungeSplash::OnStart() {
  // Otherwise one fall could splash twice.
  if (WaterEntrySplashWatcher::ArmOf(this) != WaterEntrySplashArm::None) SetEnabled(false);
}

void PlungeSplash::OnPhysicsStep() {
  constexpr float searchInterval = 0.5f;  // s; people seldom join a level
  auto& water = *Owner().Get<WaterBody>();
  const auto* ice = Owner().Get<FreezableWater>();
  const Bounds box = water.WorldBounds();
  if (Time::Now() >= nextSearchTime_) {
    nextSearchTime_ = Time::Now() + searchInterval;
    std::vector<Bola::RagdollBindable*> found;
    FindAll(found);
    people_.assign(found.begin(), found.end());
  }
  for (const auto& person : people_) {
    const Rigidbody* hips = person ? GimmickRagdoll::HipsOf(person.get()) : nullptr;
    if (!hips) continue;
    if (hips->Position().y > water.SurfaceY()) {
      above_.emplace(person);
      continue;
    }
    // Erased before the other tests, so a fall is judged once, on its first step below: with a
    // least speed of 2, 3 m/s downward splashes and 1.5 doesn't. A fall onto ice uses up its
    // chance too.
    if (!above_.erase(person) || !box.Contains(hips->Position()) || hips->Velocity().y > -leastSpeed) continue;
    if (ice && ice->IsFrozen()) continue;
    water.SpawnSplash(hips->Position());
    SeManager::Instance().PlayVaried(sounds, volume, 0.9f, 1.1f);
  }
}

}  // namespace Doduva
