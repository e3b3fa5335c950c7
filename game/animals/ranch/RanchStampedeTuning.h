// How horses run riot on the ranch: Tuning/RanchStampedeTuning.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/gimmicks/ChargeKnock.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class RanchStampedeTuning : public Asset {
 public:
  // ---- Running
  float maxSpeed = 11, minStartSpeed = 3;  // m/s
  float acceleration = 10;                 // m/s²
  float turnDegreesPerSecond = 220;
  float rearSeconds = 0.45f;  // 0: runs at once
  float maxSeconds = 8;       // then it is gone, wherever it is

  // ---- Whoever is in the way
  Vec3 probeCenter{0, 0.9f, 0.9f}, probeHalfExtents{0.7f, 0.9f, 0.9f};  // m, in the horse's space
  float knockVelocityScale = 0.8f;                                      // of the horse's own speed
  float knockUpSpeed = 5;                                               // m/s
  float knockSpinRadPerSec = 9;
  std::shared_ptr<AudioClip> knockScream;
  float knockScreamVolume = 0.9f;

  // ---- The fence
  float fenceSectionMass = 15;      // kg
  float fenceWakeLookAhead = 0.6f;  // m before the horse at which it gives way

  // ---- Out of the picture
  float exitSideOffset = 3.5f;    // m beside the camera
  float hideBehindCamera = 1.5f;  // m

  // ---- All of them together, in lanes toward the camera
  float herdRearSeconds = 0.5f;
  float herdAlignMaxDelay = 0.6f;  // s that those in front wait for the others at most
  float herdLaneSpacing = 2;       // m
  float herdLaneLookAhead = 2;     // m along its lane to where it steers
  float herdTurnDegreesPerSecond = 360;
  float herdProbeWidthFraction = 0.5f;  // half the width in which it meets people, as a share of the lane's
  float herdHideBehindCamera = 0.5f;    // m
  float herdKnockForwardSpeed = 5, herdKnockSideSpeed = 4, herdKnockUpSpeed = 7;  // m/s
  Vec2 herdChaosSpinRange{25, 40};  // rad/s, and what follows as in ChaosSpinSettings
  float herdLimbJitterRadPerSec = 18;
  int herdChaosTorqueFrames = 12;
  float herdChaosTorqueRadPerSec = 3;
  float herdPropForwardScale = 0.6f;  // of the horse's speed, for fences and hay bales
  float herdPropUpSpeed = 6;          // m/s
  float herdPropSpinRadPerSec = 8;
  FIELDS(maxSpeed, minStartSpeed, acceleration, turnDegreesPerSecond, rearSeconds, maxSeconds, probeCenter,
         probeHalfExtents, knockVelocityScale, knockUpSpeed, knockSpinRadPerSec, knockScream, knockScreamVolume,
         fenceSectionMass, fenceWakeLookAhead, exitSideOffset, hideBehindCamera, herdRearSeconds, herdAlignMaxDelay,
         herdLaneSpacing, herdLaneLookAhead, herdTurnDegreesPerSecond, herdProbeWidthFraction, herdHideBehindCamera,
         herdKnockForwardSpeed, herdKnockSideSpeed, herdKnockUpSpeed, herdChaosSpinRange, herdLimbJitterRadPerSec,
         herdChaosTorqueFrames, herdChaosTorqueRadPerSec, herdPropForwardScale, herdPropUpSpeed, herdPropSpinRadPerSec)

  ChaosSpinSettings HerdSpin() const {
    return {herdChaosSpinRange, herdLimbJitterRadPerSec, herdChaosTorqueFrames, herdChaosTorqueRadPerSec};
  }
};

}  // namespace Doduva
