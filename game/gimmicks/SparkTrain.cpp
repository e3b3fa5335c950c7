/*
 * Turns a cable into a queue of sparks with due times, and spawns each as an effect once game time
 * has reached it. Send and Add fill the queue; Leap empties it, so no spark shows before Leap
 * runs.
 */
#include "game/gimmicks/SparkTrain.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "game/gimmicks/ElementSparkFx.h"
#include "game/gimmicks/Polyline.h"

namespace Doduva {

float SparkTrain::Send(const Polyline& way, float spacing, float speed,
                       const std::shared_ptr<Bola::BolaElementDefinition>& element) {
  constexpr int lit = 4, most = 200;
  const float pace = std::max(speed, 0.01f);
  if (!way.IsWay()) return 0;
  // A cable of 100 m with 0.1 m spacing would take 1000 sparks; the cap moves them 0.5 m apart.
  const float apart = std::max({spacing, 0.05f, way.Length() / most});  // an endless cable doesn't spark without end
  const int last = CeilToInt(way.Length() / apart);
  for (int i = 0; i <= last; ++i) {
    // The last step is cut to the length: 1 m at 0.3 m gives 0, 0.3, 0.6, 0.9 and 1.
    const float passed = std::min(static_cast<float>(i) * apart, way.Length());
    Add({way.PointAt(passed), Time::Now() + passed / pace, element, i % lit == 0});
  }
  return way.Length() / pace;
}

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
