// Puffs of dust under somebody who is dragged over the ground, or splashes behind somebody dragged through the water.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class DragDustEmitter : public Component {
 public:
  static constexpr bool Single = true;

  Ref<SceneObject> followTarget;  // its own object unless set; of people the hips
  Ref<SceneObject> dustPrefab;    // plays once
  float dustScale = 0.3f;
  float dustLifetime = 2.5f;  // s, longer than the effect
  float minSpeed = 1.5f;      // m/s over the ground
  float maxHeight = 0.45f;    // m above it: who stands has higher hips
  float interval = 0.14f;     // s
  float groundY = 0;
  bool requireOffshore = false;  // only beyond the shore
  Vec3 shoreNormal{1, 0, 0};     // from land to sea
  float shoreDistance = 0;       // m, of the shore along it
  FIELDS(followTarget, dustPrefab, dustScale, dustLifetime, minSpeed, maxHeight, interval, groundY, requireOffshore,
         shoreNormal, shoreDistance)

  void ConfigureWaterSplash(SceneObject* target, SceneObject* splashPrefab, float surfaceY, Vec3 waterNormal,
                            float waterShoreDistance, float scale, float emitInterval, float minEmitSpeed,
                            float maxEmitHeight);

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;

 private:
  std::optional<Vec3> lastPos_;
  float timer_ = 0;  // s to the next puff
};

}  // namespace Doduva
