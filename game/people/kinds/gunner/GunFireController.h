// The gun in somebody's hands. It fires where its owner's clip has a mark, or at a fixed rate. Flash, bullets and
// cartridges are made once and used again.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/people/kinds/gunner/GunProfile.h"

namespace Engine {
class ParticleSystem;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola::Guns {

class GunBullet;

class GunFireController : public Component {
 public:
  std::shared_ptr<GunProfile> profile;  // without one it never fires
  Ref<SceneObject> muzzle;              // bullets leave along its +z; the gun itself unless set
  Ref<SceneObject> ejectPort;           // cartridges along its +x; the muzzle unless set
  Ref<SceneObject> muzzleFlash;         // one that is there already
  FIELDS(profile, muzzle, ejectPort, muzzleFlash)

  Event<Vec3, Vec3> Shot;                             // the muzzle's place and direction, wherever the bullet goes
  std::function<Vec3(Vec3)> BulletDirectionSelector;  // by the muzzle's place; zero: straight ahead

  const SceneObject& Muzzle() const { return muzzle ? *muzzle : Owner(); }
  bool IsFiring() const { return firing_; }
  int ShotCount() const { return shotCount_; }
  bool FollowsMarks() const;  // of its owner's clip, which runs
  void SetFiring(bool on);
  void TickAnimationMarks(float normalizedTime);  // every frame, of the owner's clip
  void FireOnce();

  void OnCreate() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  SceneObject& PoolRoot();
  void MakeBullets();
  void MakeShells();
  void ShootBullet(Vec3 from, Vec3 direction);
  void EjectShell();

  bool firing_ = false, hasMarkTime_ = false;
  int shotCount_ = 0;
  float sinceShot_ = 0;  // s, at the fixed rate
  float lastMarkTime_ = 0, standsStillFor_ = 0;
  Ref<ParticleSystem> flash_;
  Ref<SceneObject> poolRoot_;
  std::vector<Ref<GunBullet>> bullets_;
  std::vector<Ref<Rigidbody>> shells_;
  std::size_t nextBullet_ = 0, nextShell_ = 0;
};

}  // namespace Doduva::Bola::Guns
