// Barrels or logs on a slope, held by wedges. A bola that strikes any of them, or an explosion beside them, kicks the
// wedges out, and down they roll.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/elements/fire/ignition/IIgnitionExplosionSource.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {
struct Blast;
}

namespace Doduva {

class ChockedStackRelease : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  std::vector<Ref<Rigidbody>> rollers, chocks;  // kinematic until then, and below this object
  Vec3 rollDirection{0, 0, 1};                  // downhill, in its own space
  float releaseNudgeSpeed = 1;                  // m/s
  float maxAngularSpeed = 25;                   // rad/s that the rollers may reach at least
  float rollAngularDamping = 0.3f;
  float chockKickSpeed = 2, chockKickUpSpeed = 3;  // m/s
  float chockSideRatio = 0.8f;                     // of a kick, to either side in turns
  float chockSpinRadPerSec = 8;
  std::vector<Ref<Bola::IIgnitionExplosionSource>> releaseOnExplosion;  // none: whatever blows up beside the wedges
  std::shared_ptr<AudioClip> releaseSe;
  float releaseSeVolume = 1;
  FIELDS(rollers, chocks, rollDirection, releaseNudgeSpeed, maxAngularSpeed, rollAngularDamping, chockKickSpeed,
         chockKickUpSpeed, chockSideRatio, chockSpinRadPerSec, releaseOnExplosion, releaseSe, releaseSeVolume)

  bool Release(std::string_view cause);  // false when it was released before
  bool IsReleased() const { return released_; }
  Vec3 WorldRollDirection() const { return DirectionOr(Flat(Owner().DirectionToWorld(rollDirection)), Forward); }

  static Vec3 ChockKickDirection(Vec3 outward, float sideRatio, int index);

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3, Vec3) override { Release("bola"); }
  void OnEnable() override;
  void OnDisable() override;

 private:
  void OnBlast(const Bola::Blast& blast);
  void KickChocks();

  bool released_ = false;
};

}  // namespace Doduva
