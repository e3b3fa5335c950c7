// One type of gun: how it fires, what flies out of it, and what it does to whoever holds it.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AnimatorController;
class AudioClip;
class Material;
}  // namespace Engine

namespace Doduva::Bola::Guns {

class GunProfile : public Asset {
 public:
  // Times are s of game time unless a remark says otherwise, speeds m/s.
  // ---- Firing
  float fireRate = 10;      // shots a second, where the clip has no marks or stands still; 0: none
  float burstDuration = 3;  // of somebody bound
  bool fireBeforeBind = false;
  std::shared_ptr<AnimatorController> firingOverrideController;  // with the firing clip for "Idle"
  float firingAnimSpeed = 2.5f;
  std::vector<float> shotMarks01;  // ascending, 0..1 of that clip

  // ---- Bullets, which hit nothing
  Ref<SceneObject> bulletPrefab;
  float bulletSpeed = 40, bulletLifetime = 0.6f, bulletScale = 2.5f;
  int bulletPoolSize = 16;
  bool bulletTrail = false;
  float bulletTrailTime = 0.08f, bulletTrailWidth = 0.03f;  // s, m
  std::shared_ptr<Material> bulletTrailMaterial;

  // ---- Aim before the bind: at the camera, in bursts. Degrees.
  bool aimAtCameraBeforeBind = false;
  float aimSwayDeg = 0, aimSwayHz = 0.6f;
  float spreadDeg = 0;
  float recoilKickUpDeg = 0, recoilKickSideDeg = 0;  // by each shot,
  float recoilAimMaxDeg = 8;                         // together at most; 0: any
  float recoilAimRecoverPerSec = 6;
  float aimTargetRadius = 0;           // m round the lens, a place for each burst
  std::vector<int> preBindBurstShots;  // from so many to so many; none, or 0 to 0: without pauses
  Vec2 preBindPauseSeconds{0, 0}, preBindStartDelaySeconds{0, 0};  // likewise

  // ---- Cartridges
  Ref<SceneObject> shellPrefab;
  float shellEjectSpeed = 3, shellEjectUpSpeed = 1.5f, shellSpreadDeg = 15;
  float shellSpin = 30;  // rad/s
  float shellLifetime = 2.5f, shellScale = 2.5f, shellMass = 0.01f;
  int shellPoolSize = 20;

  // ---- Flash and sound
  Ref<SceneObject> muzzleFlashPrefab;
  float muzzleFlashScale = 0.35f;
  std::shared_ptr<AudioClip> fireSe;
  float fireSeVolume = 0.8f, fireSePitchJitter = 0.06f;

  // ---- Flight of somebody bound
  float recoilSpeedPerShot = 1.6f;  // away from the muzzle's way,
  float recoilUpBias = 1;           // and this share of it up
  float tumbleGain = 0.6f;
  float riseCeiling = 5;                           // m above where he was bound the recoil ends
  float centerPullAccel = 6, centerPullRange = 3;  // m/s² toward the middle of the picture, in full from so many m
  float maxSpeed = 9, maxHorizontalSpeed = 1.5f;   // 0: any
  float shakeDistance = 0.1f;                      // m to and fro with each shot
  int shakeRecoverSteps = 3;                       // physics steps

  // ---- Slow motion at the bind, in real time
  float slowScale = 0.35f, slowRealSeconds = 1, slowRampIn = 0.05f, slowRampOut = 0.3f;

  // ---- When the level may end
  float landedSpeed = 0.5f, landedHoldSeconds = 0.3f, gateTimeoutSeconds = 8;
  FIELDS(fireRate, burstDuration, fireBeforeBind, firingOverrideController, firingAnimSpeed, shotMarks01, bulletPrefab,
         bulletSpeed, bulletLifetime, bulletScale, bulletPoolSize, bulletTrail, bulletTrailTime, bulletTrailWidth,
         bulletTrailMaterial, aimAtCameraBeforeBind, aimSwayDeg, aimSwayHz, spreadDeg, recoilKickUpDeg,
         recoilKickSideDeg, recoilAimMaxDeg, recoilAimRecoverPerSec, aimTargetRadius, preBindBurstShots,
         preBindPauseSeconds, preBindStartDelaySeconds, shellPrefab, shellEjectSpeed, shellEjectUpSpeed, shellSpreadDeg,
         shellSpin, shellLifetime, shellScale, shellMass, shellPoolSize, muzzleFlashPrefab, muzzleFlashScale, fireSe,
         fireSeVolume, fireSePitchJitter, recoilSpeedPerShot, recoilUpBias, tumbleGain, riseCeiling, centerPullAccel,
         centerPullRange, maxSpeed, maxHorizontalSpeed, shakeDistance, shakeRecoverSteps, slowScale, slowRealSeconds,
         slowRampIn, slowRampOut, landedSpeed, landedHoldSeconds, gateTimeoutSeconds)
};

}  // namespace Doduva::Bola::Guns
