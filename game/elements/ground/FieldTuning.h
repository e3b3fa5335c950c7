// The patch on the ground that a special bola leaves where it binds or lands.
#pragma once

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/people/moves/PoseIndex.h"

namespace Doduva::Bola {

struct FieldTuning {
  bool fieldEnabled = false;        // where elements act on the surroundings
  Ref<SceneObject> fieldPrefab;     // with an ElementGroundField, of radius 1; none: no patch
  bool fieldOnBindReaction = true;  // off: only bolas that missed leave one
  float fieldRadius = 2.2f;         // m
  float fieldVisualDensity = 1;     // times the particles that it is made with,
  float fieldVisualDensityV2 = 0;   // and where FireFieldDensityV2 is on; 0: the same
  float fieldDuration = 8;          // s; it shrinks in the last half second
  float fieldStartFraction = 0.2f;  // of its size, 0.05..1
  float fieldGrowSeconds = 0.35f;   // 0: full size at once
  float fieldFootTolerance = 0.9f;  // m above or below it that somebody still stands on it

  // ---- Slippery ones
  float slipDownSeconds = 2.2f;                 // that people lie
  float slipFootKickSpeed = 2.5f;               // m/s, forward
  ActiveRagdoll::PoseIndex slipPoseIndex = -1;  // of the pose pool, for the upper body; −1: none
  FIELDS(fieldEnabled, fieldPrefab, fieldOnBindReaction, fieldRadius, fieldVisualDensity, fieldVisualDensityV2,
         fieldDuration, fieldStartFraction, fieldGrowSeconds, fieldFootTolerance, slipDownSeconds, slipFootKickSpeed,
         slipPoseIndex)
};

}  // namespace Doduva::Bola
