// How much is made of the bind of a bundle, in levels that want it.
#pragma once

#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ClusterPunchTuning : public Asset {
 public:
  // ---- A: it hops high and topples along the throw
  float aUpFloor = 3.8f;          // m/s upward, at least
  float aPerExtraMember = 0.15f;  // share more for each member from the third,
  float aMaxMemberScale = 1.45f;  // up to this factor
  float aSpinDeg = 300;           // deg/s, at least
  float aPushSpeed = 1.25f;       // m/s along the throw
  float aSpinAxisJitterDeg = 30;  // that it topples beside that way, at most

  // ---- B: time stops for a moment, the camera shakes, dust rises
  float bUpFloor = 3.2f;       // m/s upward, at least
  float bStopSeconds = 0.08f;  // real seconds
  float bStopTimeScale = 0.05f;
  float bStopMinInterval = 0.9f;  // real seconds from one such stop to the next
  float bShakeBase = 1.2f;        // of two members, 1 is the camera's usual shake,
  float bShakePerExtraMember = 0.35f;
  float bShakeMax = 2.2f;
  float bShakeSeconds = 0.3f;
  Ref<SceneObject> bDustPrefab;  // at its feet
  float bDustScale = 1.3f;
  Ref<SceneObject> bImpactPrefab;  // on the ground, with the dust
  float bImpactScale = 1;
  FIELDS(aUpFloor, aPerExtraMember, aMaxMemberScale, aSpinDeg, aPushSpeed, aSpinAxisJitterDeg, bUpFloor, bStopSeconds,
         bStopTimeScale, bStopMinInterval, bShakeBase, bShakePerExtraMember, bShakeMax, bShakeSeconds, bDustPrefab,
         bDustScale, bImpactPrefab, bImpactScale)
};

}  // namespace Doduva::Bola
