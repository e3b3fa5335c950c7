// A crystal that a bola strikes flies off and tumbles, with whoever is frozen in it; blasts throw it, too. A bundle
// that is frozen whole flies in one piece; where it isn't, the struck one leaves it. It falls when its floor goes,
// rides on one that moves, and keeps nobody else inside. In a pool that freezes bolas fly past it.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva {
class PictureEdges;
}

namespace Doduva::Bola {

class BindCluster;
class BolaElementDefinition;

class IceCrystalKnockback : public Component, public IBolaObstacleHitReceiver {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 2000;  // after whatever else moves the frozen

  void Setup(const std::shared_ptr<BolaElementDefinition>& element, SceneObject* owner);
  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3 point, Vec3 direction) override { Launch(point, direction); }
  void OnExternalImpact(Vec3 point, Vec3 direction);
  void Launch(Vec3 point, Vec3 direction);  // once
  void Throw(Vec3 velocity, Vec3 spin);     // m/s, rad/s; again and again
  void Drop();                              // has lost its floor; lies loose from then on
  bool Launched() const { return launched_; }
  bool CanLaunch() const { return !launched_ && body_ && element_; }
  bool CanBeKnockedByImpact() const { return CanLaunch() && IsActiveAndEnabled(); }

  // The crystal rolls forward about it; zero for a blow from above or below.
  static Vec3 TumbleAxis(Vec3 direction);

  void OnPhysicsStep() override;
  void OnLateFrame() override;

 private:
  using Crystals = std::vector<IceCrystalKnockback*>;
  struct Follower {
    Ref<Rigidbody> body;
    Pose local;  // in the crystal
  };

  Vec3 LaunchImpulse(Vec3 direction) const;                  // N·s
  Crystals ResolveBundle(const BindCluster& cluster) const;  // empty unless every member stands in ice
  void Loosen();                                             // free to fly and fall, with all that it flies with
  void LoosenAlone(BindCluster* cluster);
  void LoosenBundle(const Crystals& crystals, BindCluster& cluster);
  void LaunchBundle(Vec3 direction);
  void Move(Vec3 velocity, Vec3 spin, Vec3 center) const;
  Vec3 CenterOfMass() const;  // of all that fly together
  void BeginLaunch();
  void LeaveWhatIsInside(const std::function<bool(const Rigidbody&)>& which) const;
  void Follow(Rigidbody* body);
  void RestOnMovingFloor();
  void LetBolasPass();
  void LookAround();
  void PushOthersOut() const;
  void FallIfFloorHasGone();
  bool StandsInFreezingWater() const;
  void StayInPicture() const;

  std::shared_ptr<BolaElementDefinition> element_;
  Ref<Rigidbody> body_;
  Ref<SceneObject> owner_;
  Ref<PictureEdges> edges_;
  std::vector<Follower> followers_;
  std::vector<Ref<IceCrystalKnockback>> together_;  // itself among them, once it is loose
  bool launched_ = false, passable_ = false;
  bool needsFloor_ = false;  // a lamp that hangs doesn't
  bool isCarried_ = false;   // loose, but lies on a floor that moves
  float launchTime_ = 0;     // s of game time
  float nextLook_ = 0;       // around, the same
};

}  // namespace Doduva::Bola
