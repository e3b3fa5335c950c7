/*
 * Blows a car up with effect and sound. Only fire gives the blast its radius, 4 m by default;
 * otherwise it is 0 and throws nobody.
 */
#include "game/gimmicks/traffic/CarBurst.h"

#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/Blast.h"

namespace Doduva {

void CarBurst::GoOff(Vec3 center, SceneObject& car, bool byFire) const {
  LevelFx::Spawn(explosionFxPrefab.get(), center, std::max(explosionFxScale, 0.01f), 0);
  SeManager::Instance().Play(explosionSe, explosionSeVolume);
  const Spares spares{.bound = false, .sleepers = true};
  Bola::Blast{center, &car, byFire ? fireBlastRadius : 0, fireBlastSpeed, fireBlastUpSpeed, spares}.GoOff();
}

}  // namespace Doduva
