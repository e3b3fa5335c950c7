// A thing in somebody's hands: a knife, a barbell, a tray of glasses. It stays there however they move, and drops once
// they are wrapped up: with a hop and a spin, a thud and a puff of dust. A heavy one that comes to rest on its holder
// pins them down. Guns can stay in the hand for good.
//
// It stands below a hand of its holder: the visible one, where it simply lies as its template has it, or the hand of
// the body, whose place it then takes over to the visible one. Two grip bones hold it between them instead. Its
// colliders are disabled in the template; without any it gets a box round its mesh.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/body/RagdollPartId.h"
#include "game/people/held/HeldItemDropCollision.h"
#include "game/people/held/HeldItemKind.h"

namespace Engine {
class AudioClip;
class ConfigurableJoint;
class PhysicsMaterial;
class Rigidbody;
}  // namespace Engine
namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
struct RagdollPart;
}  // namespace Doduva::ActiveRagdoll

namespace Doduva::Bola {

class RagdollBindable;

class HeldItem : public Component, public ILevelCompleteGate {
 public:
  using PartId = ActiveRagdoll::RagdollPartId;
  static constexpr int Order = 2000;  // after people and their costumes have been posed

  HeldItemKind kind = HeldItemKind::None;
  PartId sourcePart = PartId::LeftLowerArm;  // whose velocity it takes along

  // ---- The drop
  float mass = 0.2f;                // kg; a person weighs 60
  bool inheritHandVelocity = true;  // false: it drops straight down
  float velocityScale = 1;
  float dropTorqueImpulse = 0.05f;  // N·m·s at most, about any axis
  float dropUpSpeed = 0;            // m/s: 1.2 is a hop of 7 cm, 2.4 one of 29
  float lifetime = 0;               // s from the drop; 0: it stays
  HeldItemDropCollision dropCollision = HeldItemDropCollision::IgnoreRagdoll;
  bool enableCollidersOnRelease = false;
  bool continuousCollision = false;    // for long and heavy things
  bool ignoreSiblingHeldItems = true;  // what the other hand drops
  float armCollisionRestoreDelay = 0;  // s after which it hits the arms, too, once it is clear of them; 0: never
  float dropLinearDamping = 0;         // 1/s
  float dropAngularDamping = 0.05f;    // 1/s
  std::shared_ptr<PhysicsMaterial> dropPhysicsMaterial;  // of all its colliders; their own unless set
  float dropMaxDepenetrationVelocity = 0;  // m/s at which it is pushed out of what it overlaps; 0: the usual

  // ---- The grip
  Ref<SceneObject> gripBoneA, gripBoneB;  // hands of the visible skeleton; the second one for things held with both
  float gripPalmOffset = 0.04f;           // m from the wrist toward the fingers
  Vec3 gripLocalOffset{};                 // m: along the line between the hands, up, and forward
  Vec3 gripLocalEuler{};                  // degrees, for things that don't lie along x as barbells do
  bool gripAnchorOnBoneA = false;       // lies in the first hand, and only turns with both: one of a pair of dumbbells
  bool gripAxisFromHolder = false;      // turns with the holder's body, not with the hands, which may swing one by one
  bool gripFollowBoneRotation = false;  // rigid in the first hand: long guns
  bool releaseOnBind = true;            // false: never lets go of it
  bool followVisualBone = true;

  // ---- Pinning its holder down
  bool pinRagdollOnLanding = false;
  float pinSeekAcceleration = 0;       // m/s² at most, toward their chest, where it lands level
  float pinSettleDelay = 0.2f;         // s that it has to rest on them
  float pinMaxWaitSeconds = 2.5f;      // from the drop, then it gives up
  float pinSettleAngularSpeed = 1.5f;  // rad/s, slower counts as at rest
  float pinLinearSlack = 0.03f;        // m that they can struggle,
  float pinAngularSlackDeg = 10;       // and degrees
  float pinLimitSpring = 6000, pinLimitDamper = 450;
  float pinLandedLinearDamping = 4, pinLandedAngularDamping = 6;  // 1/s, once it pins

  // ---- The landing
  bool shakeCameraOnLanding = false;
  float landingImpactMinSpeed = 1.5f;  // m/s; softer touches make neither sound nor dust
  float landingImpactFullSpeed = 5;    // m/s of the full shake
  float landingShakeScale = 1;
  std::shared_ptr<AudioClip> landingSe;
  float landingSeVolume = 1;
  Ref<SceneObject> landingImpactEffectPrefab;
  float landingImpactEffectScale = 1;
  float landingImpactEffectLifetime = 2.5f;  // s; longer than its particles live

  // ---- The level's end waits for it
  bool gateLevelCompleteUntilLanded = false;
  float landedSpeed = 0.35f;  // m/s, slower counts as landed
  float gateTimeoutSeconds = 3;

  FIELDS(kind, sourcePart, mass, inheritHandVelocity, velocityScale, dropTorqueImpulse, dropUpSpeed, lifetime,
         dropCollision, enableCollidersOnRelease, continuousCollision, ignoreSiblingHeldItems, armCollisionRestoreDelay,
         dropLinearDamping, dropAngularDamping, dropPhysicsMaterial, dropMaxDepenetrationVelocity, gripBoneA, gripBoneB,
         gripPalmOffset, gripLocalOffset, gripLocalEuler, gripAnchorOnBoneA, gripAxisFromHolder, gripFollowBoneRotation,
         releaseOnBind, followVisualBone, pinRagdollOnLanding, pinSeekAcceleration, pinSettleDelay, pinMaxWaitSeconds,
         pinSettleAngularSpeed, pinLinearSlack, pinAngularSlackDeg, pinLimitSpring, pinLimitDamper,
         pinLandedLinearDamping, pinLandedAngularDamping, shakeCameraOnLanding, landingImpactMinSpeed,
         landingImpactFullSpeed, landingShakeScale, landingSe, landingSeVolume, landingImpactEffectPrefab,
         landingImpactEffectScale, landingImpactEffectLifetime, gateLevelCompleteUntilLanded, landedSpeed,
         gateTimeoutSeconds)

  HeldItemKind Kind() const { return kind; }
  bool IsHeld() const { return !released_; }
  bool IsRigidFollowing() const { return rigidFollowActive_; }
  bool IsPinning() const { return static_cast<bool>(pinJoint_); }
  SceneObject* VisualFollowBone() const { return visualFollowBone_.get(); }  // null when it is held otherwise

  void ApplyFollowNow();  // into the hands, as every frame does
  bool ReleaseNow();      // drops it, bound or not; false when it has been dropped already

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return gateLevelCompleteUntilLanded ? gateTimeoutSeconds : 0; }

  Vec3 PalmDirection(Vec3 axis) const;  // from the wrists to the fingers, square to the axis; may be zero
  static Vec3 BoneOutDirection(const SceneObject& bone);  // from a bone toward its tip; may be zero
  static bool IsArm(PartId part) { return part >= PartId::LeftUpperArm && part <= PartId::RightLowerArm; }

  HeldItem();
  ~HeldItem() override;
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnLateFrame() override { ApplyFollowNow(); }
  void OnPhysicsStep() override;
  void OnContactBegin(const Contact& contact) override;
  void OnContactStay(const Contact& contact) override { TrackHolderContact(contact, true); }
  void OnContactEnd(const Contact& contact) override { TrackHolderContact(contact, false); }

 private:
  // ---- In the hand (HeldItem.cpp)
  void FindVisualBone();
  void BeginRigidFollow();
  void ApplyGrip();

  // ---- Out of it (HeldItemDrop.cpp)
  void HandleBindReaction();
  void Release();
  void PrepareColliders();
  void EnsureCollider();
  void ThrowFromHand();
  void ApplyDropCollision();
  void IgnoreSiblingItems();
  bool RestoreArmCollision();  // false while an arm is still in the way

  void SeekChest();
  bool LiesAcrossChest() const;
  void WatchForPin();
  void CreatePin();
  bool IsHolderBody(const Rigidbody* body) const;
  void TrackHolderContact(const Contact& contact, bool touching);
  void TryLandingImpact(const Contact& contact);
  void SpawnLandingEffect(const Contact& contact) const;

  Ref<RagdollBindable> bindable_;  // the holder,
  Ref<ActiveRagdoll::ActiveRagdollController> controller_;

  Ref<SceneObject> visualFollowBone_;
  bool visualFollowCapturePending_ = false;  // it still has to see how it lies to that bone
  bool rigidFollowActive_ = false;           // it keeps this pose in the space of gripBoneA:
  Vec3 rigidLocalPos_{};
  Quat rigidLocalRot_;

  Ref<Rigidbody> droppedBody_;
  std::vector<Ref<Rigidbody>> holderBodies_;
  Ref<ConfigurableJoint> pinJoint_;
  bool released_ = false;
  float sinceRelease_ = 0;  // s
  bool armCollisionRestored_ = false;
  bool hasTouched_ = false;  // anything, since the drop
  bool landingImpactDone_ = false;
  bool touchingHolder_ = false;
  float settledTime_ = 0;  // s that it has rested on them
  bool pinGaveUp_ = false;
};

}  // namespace Doduva::Bola
