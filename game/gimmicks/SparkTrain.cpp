#include "game/gimmicks/SparkTrain.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "game/gimmicks/ElementSparkFx.h"

namespace Doduva {

void SparkTrain::Leap(const Look& look) {
  std::erase_if(waiting_, [&](const Spark& spark) {
    if (Time::Now() < spark.time) return false;
    const auto spawn = look.facesCamera ? ElementSparkFx::SpawnFacingCamera : ElementSparkFx::Spawn;
    if (SceneObject* fx = spawn(look.effect, spark.at, spark.element.get(), look.scale, spark.lit))
      Destroy(fx, std::max(look.lifetime, 0.05f));
    return true;
  });
}

}  // namespace Doduva
