/*
 * Decides when a gun fires and plays out each shot. While firing is on, shots come from marks
 * crossed in the owner's clip, passed in through TickAnimationMarks, or from a fixed rate in
 * OnFrame when no marks are being followed. Both ways end in FireOnce, which restarts the flash,
 * launches a bullet, throws a cartridge, plays the sound and raises Shot. Bullets and cartridges
 * come from two pools under one root, built at the first shot that needs them and then used in
 * turn.
 */
#include "game/people/kinds/gunner/GunFireController.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/levels/LevelFx.h"
#include "game/people/kinds/gunner/GunBullet.h"
#include "game/people/kinds/gunner/GunFireMath.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola::Guns {

ASSET(GunProfile);
COMPONENT(GunFireController);

namespace {
constexpr float MarkStallSeconds = 0.5f;
}

void GunFireController::OnCreate() {
  if (!muzzleFlash && profile && profile->muzzleFlashPrefab) {
    muzzleFlash = &Instantiate(*profile->muzzleFlashPrefab, muzzle ? muzzle.get() : &Owner());
    muzzleFlash->SetLocalPose(Zero, Quat());
    muzzleFlash->SetLocalScale(profile->muzzleFlashScale);
  }
  flash_ = muzzleFlash ? muzzleFlash->InChildren<ParticleSystem>(Search::IncludeInactive) : nullptr;
  if (!flash_) return;
  flash_->StopEmitting();
  flash_->Clear();
}

// Bullets and cartridges hang under the pool root rather than under the gun, so they have to be
// removed separately.
void GunFireController::OnDestroy() { Destroy(poolRoot_.get()); }

// ---- When ------------------------------------------------------------------------------------------

void GunFireController::SetFiring(bool on) {
  // Repeating the same state changes nothing, so callers can't upset the rhythm. A real change
  // forgets the last clip time, and marks passed while the gun was silent don't fire afterwards.
  if (std::exchange(firing_, on) == on) return;
  hasMarkTime_ = false;
  sinceShot_ = standsStillFor_ = 0;
}

void GunFireController::TickAnimationMarks(float normalizedTime) {
  if (!firing_ || !profile || profile->shotMarks01.empty()) return;
  const float before = std::exchange(lastMarkTime_, normalizedTime);
  // The first time after a start is only a point to measure from; shots can come from the second
  // call on.
  if (!std::exchange(hasMarkTime_, true)) return;
  // A clip that stands still adds up its time here. Once that reaches the limit, FollowsMarks
  // turns false and OnFrame takes over at the fixed rate; the warning comes only in the frame that
  // crosses it. As soon as the clip moves again, the marks are back in charge.
  if (Approximately(before, normalizedTime)) {
    const bool stoodStill = standsStillFor_ >= MarkStallSeconds;
    standsStillFor_ += Time::Delta();
    if (!stoodStill && standsStillFor_ >= MarkStallSeconds)
      Log::Warning(fmt::format("[GunFireController] {}: アニメの正規化時間が {}s 進まないので固定レート {}/s へ落とす",
                               Owner().Name(), MarkStallSeconds, profile->fireRate),
                   this);
    return;
  }
  standsStillFor_ = sinceShot_ = 0;
  for (int shots = GunFireMath::CrossedMarks(before, normalizedTime, profile->shotMarks01); shots > 0; --shots)
    FireOnce();
}

// Also false until a clip time has arrived, so a gun whose owner never passes one fires at the
// fixed rate.
bool GunFireController::FollowsMarks() const { return hasMarkTime_ && standsStillFor_ < MarkStallSeconds; }

// After a hitch it makes up for no more than two shots.
void GunFireController::OnFrame() {
  if (!firing_ || !profile || profile->fireRate <= 0) return;
  if (FollowsMarks()) return;
  const float interval = 1 / profile->fireRate;
  sinceShot_ += Time::Delta();
  // At 10 shots/s, a frame of 0.25 s fires two and keeps 0.05 s for the next. A frame of 0.35 s
  // also fires two, but the 0.15 s left would be another shot and is dropped below.
  for (int shots = 0; shots < 2 && sinceShot_ >= interval; ++shots) {
    sinceShot_ -= interval;
    FireOnce();
  }
  if (sinceShot_ >= interval) sinceShot_ = 0;
}

// ---- A shot ----------------------------------------------------------------------------------------

void GunFireController::FireOnce() {
  // Needs a profile, which both callers here check first. The muzzle is read once, before Shot is
  // raised, so listeners that push the gun's holder can't bend this bullet.
  const Vec3 from = Muzzle().Position(), ahead = Muzzle().Forward();
  ++shotCount_;
  if (flash_) flash_->Restart();
  ShootBullet(from, BulletDirectionSelector ? DirectionOr(BulletDirectionSelector(from), ahead) : ahead);
  EjectShell();
  SeManager::Instance().PlayVaried(profile->fireSe, profile->fireSeVolume, 1 - profile->fireSePitchJitter,
                                   1 + profile->fireSePitchJitter);
  Shot(from, ahead);
}

SceneObject& GunFireController::PoolRoot() {
  if (!poolRoot_) {
    poolRoot_ = new SceneObject("GunPool_" + Owner().Name());
    LevelFx::Adopt(poolRoot_.get());
  }
  return *poolRoot_;
}

void GunFireController::MakeBullets() {
  // At least one is made even for a size of 0, since ShootBullet takes the index modulo the pool's
  // size.
  for (int i = 0; i < std::max(profile->bulletPoolSize, 1); ++i) {
    SceneObject& bullet = Instantiate(*profile->bulletPrefab, &PoolRoot());
    bullet.SetName(fmt::format("Bullet_{}", i));
    // GunBullet sets the position itself, so colliders and bodies from the prefab would only bring
    // physics into its flight.
    for (Collider* collider : bullet.AllInChildren<Collider>(Search::IncludeInactive)) Destroy(collider);
    for (Rigidbody* body : bullet.AllInChildren<Rigidbody>(Search::IncludeInactive)) Destroy(body);
    auto& flight = bullet.GetOrAdd<GunBullet>();
    if (profile->bulletTrail) flight.EnsureTrail(*profile);
    flight.Retire();
    bullets_.push_back(&flight);
  }
}

void GunFireController::ShootBullet(Vec3 from, Vec3 direction) {
  if (!profile->bulletPrefab) return;
  if (bullets_.empty()) MakeBullets();
  // Takes the bullets in turn, even one that is still flying: a pool of 10 at 10 shots/s gives
  // each about 1 s before it is launched again.
  if (const auto& bullet = bullets_[nextBullet_++ % bullets_.size()])
    bullet->Launch(from, direction, profile->bulletSpeed, profile->bulletLifetime, profile->bulletScale);
}

void GunFireController::MakeShells() {
  for (int i = 0; i < std::max(profile->shellPoolSize, 1); ++i) {
    SceneObject& shell = Instantiate(*profile->shellPrefab, &PoolRoot());
    shell.SetName(fmt::format("Shell_{}", i));
    shell.SetLocalScale(std::max(profile->shellScale, 0.01f));
    if (const int debris = Layers::Named("Debris"); debris >= 0) shell.SetLayerInChildren(debris);
    // A prefab without any collider gets a box, or the cartridge would fall through the floor.
    if (!shell.InChildren<Collider>(Search::IncludeInactive)) shell.Add<BoxCollider>();
    auto& body = shell.GetOrAdd<Rigidbody>();
    body.SetMass(std::max(profile->shellMass, 0.001f));
    body.SetAngularDamping(0.5f);
    // The body caps its spin at this speed, so it is raised to at least the spin that EjectShell
    // sets.
    body.SetMaxAngularSpeed(std::max(profile->shellSpin, body.MaxAngularSpeed()));
    shell.SetActive(false);
    shells_.push_back(&body);
  }
}

void GunFireController::EjectShell() {
  if (!profile->shellPrefab) return;
  if (shells_.empty()) MakeShells();
  const auto& body = shells_[nextShell_++ % shells_.size()];
  if (!body) return;
  const SceneObject& port = ejectPort ? *ejectPort : Muzzle();
  SceneObject& shell = body->Owner();
  // A cartridge may be thrown again before its time is up. Switching it off drops the timer of the
  // earlier throw, which would otherwise make it vanish too soon.
  shell.SetActive(false);
  shell.SetActive(true);
  body->SetPose(port.Position(), port.Rotation() * AngleAxis(90, Right));
  body->SetVelocity(GunFireMath::ShellEjectVelocity(port.Right(), profile->shellEjectSpeed, profile->shellEjectUpSpeed,
                                                    profile->shellSpreadDeg, Random::InUnitSphere()));
  body->SetAngularVelocity(Random::OnUnitSphere() * profile->shellSpin);
  // Thrown again, it has forgotten this.
  body->After(std::max(profile->shellLifetime, 0.1f), [gone = Ref<SceneObject>(&shell)] { gone->SetActive(false); });
}

}  // namespace Doduva::Bola::Guns
