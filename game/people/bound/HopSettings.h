// How a person hops, or is thrown, when it is bound. Part of RagdollBindable's settings.
#pragma once

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Bola {

class HopSettings {
 public:
  // ---- Thrown by the bind, in place of a hop
  bool enableBlowAway = false;
  float blowAwaySpeed = 0.5f;  // m/s along the bola's flight
  float blowAwayUpSpeed = 3;   // m/s
  float blowAwayDelay = 0;
  float blowAwayTumbleSpeed = 150;  // deg/s, of the hips
  float blowAwayDirRandomDeg = 20;
  float blowAwayTumbleRandomDeg = 45;  // deg/s

  // ---- The hop at the bind
  bool enableBindPop = true;
  float bindPopUpSpeed = 1.2f;           // m/s
  float bindPopHorizSpeed = 0.4f;        // m/s, anywhere
  float bindPopTumbleDeg = 60;           // deg/s, of the hips
  float bindPopSupportHoldSeconds = 0;   // can't stand for at least so long, and so flies higher; 0: can
  float clusterRollUpSpeedOverride = 0;  // m/s of a bundle without a pillar; 0: as tuned
  Ref<SceneObject> bindPopLeanTarget;    // falls over toward it
  float bindPopLeanSpeed = 0;            // m/s
  float bindPopLeanSpinDeg = 0;          // deg/s
  float bindPopFallDeg = 0;  // so far the rope tips it over during a hop, where there is no such point; 0: as it comes

  // ---- The hop when it is wrapped once more
  bool enableFinisherPop = true;
  float finisherPopUpSpeed = 2;        // m/s
  float finisherPopHorizSpeed = 0.4f;  // m/s
  float finisherPopTumbleDeg = 90;     // deg/s

  FIELDS(enableBlowAway, blowAwaySpeed, blowAwayUpSpeed, blowAwayDelay, blowAwayTumbleSpeed, blowAwayDirRandomDeg,
         blowAwayTumbleRandomDeg, enableBindPop, bindPopUpSpeed, bindPopHorizSpeed, bindPopTumbleDeg,
         bindPopSupportHoldSeconds, clusterRollUpSpeedOverride, bindPopLeanTarget, bindPopLeanSpeed, bindPopLeanSpinDeg,
         bindPopFallDeg, enableFinisherPop, finisherPopUpSpeed, finisherPopHorizSpeed, finisherPopTumbleDeg)
};

}  // namespace Doduva::Bola
