// Fires whoever is in the cannon, once its fuse has burnt down: into the target if it aims there, where he sticks with
// his legs dangling, else across the place. A bola that strikes the cannon has him pop out before.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/launchers/CannonAim.h"
#include "game/gimmicks/launchers/CannonFuse.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class CannonShot : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  using Person = Bola::RagdollBindable;
  using Clips = std::vector<std::shared_ptr<AudioClip>>;
  enum class ShotState : int { Loaded = 0, Flying = 1, Embedded = 2, Launched = 3, Empty = 4, Popped = 5 };
  static constexpr bool Single = true;

  Ref<CannonAim> cannon;
  Ref<CannonFuse> fuse;
  Ref<SceneObject> muzzle;
  Ref<SceneObject> muzzleFxPrefab;
  float muzzleFxScale = 1;
  Clips fireSe, impactSe, scream;
  float fireVolume = 1, impactVolume = 1, screamVolume = 1;
  Ref<SceneObject> recoilNode;  // what kicks back: the barrel, below the pivot
  float recoilDistance = 0.3f;  // m
  float recoilSeconds = 0.45f;

  float aimToleranceDeg = 5;    // off the target at which he still flies there
  float flightSpeed = 14;       // m/s
  float embedHeight = 1;        // m over his feet: what is above goes through the target
  float alignSeconds = 0.12f;   // until he flies head first
  float legCarry = 0.25f;       // 0..1 of his speed that his legs keep there
  Ref<SceneObject> crackDecal;  // below the target, out of sight at first
  float crackLift = 0.015f;     // m in front of it
  float crackGrowSeconds = 0.08f;

  float freeLaunchSpeed = 8.5f, freeSpinRadPerSec = 4;  // past the target
  float popLaunchSpeed = 3, popSpinRadPerSec = 2.5f;
  float popFxScale = 0.4f, popVolumeScale = 0.4f, popRecoilScale = 0.35f;  // of those of a shot
  Ref<Collider> bodyHitProxy;  // round what sticks out of the muzzle, so that bolas strike that, too
  FIELDS(cannon, fuse, muzzle, muzzleFxPrefab, muzzleFxScale, fireSe, impactSe, scream, fireVolume, impactVolume,
         screamVolume, recoilNode, recoilDistance, recoilSeconds, aimToleranceDeg, flightSpeed, embedHeight,
         alignSeconds, legCarry, crackDecal, crackLift, crackGrowSeconds, freeLaunchSpeed, freeSpinRadPerSec,
         popLaunchSpeed, popSpinRadPerSec, popFxScale, popVolumeScale, popRecoilScale, bodyHitProxy)

  ShotState State() const { return state_; }
  void Fire();  // as the fuse does
  void Pop();

  static float RecoilOffset(float elapsed, float distance, float seconds);
  static float CrackGrowScale(float share);  // a little too far, and back
  static Quat FlightRotation(Quat start, Vec3 velocity, float elapsed, float alignSeconds);
  static Vec3 PinNormal(Vec3 target, Vec3 targetForward, Vec3 from);  // level, to the side that he comes from

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3, Vec3) override { Pop(); }

  void OnEnable() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  struct Flight {
    Vec3 from{}, to{}, velocity{};  // of the point at embedHeight, m/s
    Quat rotation;
    float seconds = 0, elapsed = 0;
  };

  Vec3 Barrel() const { return cannon->pivot->Forward(); }
  void Blast(float fxScale, float volumeScale, float recoilScale);
  Person* Unload();
  void Throw(Person& person, float speed, float spinRadPerSec);
  void BeginFlight(Person& person);
  void Fly();
  void Embed(Vec3 velocity);
  void ShowCrack();

  ShotState state_ = ShotState::Loaded;
  Ref<Person> shot_;
  Flight flight_;
  Vec3 barrelRest_{}, crackSize_{};   // local
  float recoil_ = 0, recoiled_ = -1;  // m; s since the blast, below 0: none
  float cracked_ = -1;                // s
};

}  // namespace Doduva
