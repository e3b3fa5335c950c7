#include "game/gimmicks/traffic/CarBurst.h"

#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/Blast.h"

namespace Doduva {

void CarBurst::Show(Vec3 center) const {
  GimmickVehicleKit::SpawnFx(explosionFxPrefab.get(), center, std::max(explosionFxScale, 0.01f), 0);
  SeManager::Instance().Play(explosionSe, explosionSeVolume);
}

void CarBurst::ThrowPeople(Vec3 center, const SceneObject& car) const {
  const Spares spares{.bound = false, .sleepers = true};
  Bola::Blast{center, fireBlastRadius, fireBlastSpeed, fireBlastUpSpeed, spares, &car}.ThrowAround();
}

}  // namespace Doduva
