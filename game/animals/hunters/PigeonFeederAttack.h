// Somebody feeds the pigeons. When a bola flies too close to them, they go for him: they dive at him until he falls,
// or, where PigeonAttackB is on, circle his head until he runs out of the picture. Either way he is out of play. A rope
// that hits him drives them off.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/hunters/FeederPigeon.h"
#include "game/people/moves/PoseIndex.h"

namespace Doduva::ActiveRagdoll {
class RagdollLocomotionSet;
}
namespace Doduva::Bola {
class HeldItem;
class RagdollBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class BirdFlockCarryAway;

class PigeonFeederAttack : public Component, public PigeonSettings {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;
  enum class Phase { Resting, Diving, Circling, Done };

  Ref<Person> feeder;
  Ref<Bola::HeldItem> heldItem;            // dropped when he falls
  std::vector<Ref<SceneObject>> relocate;  // who makes room for them: each of these people
  std::vector<Vec3> relocateTo;            // stands there from the beginning, in his parent
  Ref<SceneObject> birdPrefab;
  int count = 7;
  float birdScale = 1;
  float ringRadiusMin = 0.5f, ringRadiusMax = 0.95f;  // m round his feet
  float triggerRadius = 2;                            // m from a bird to a flying rope
  float bodyHeight = 0.15f;                           // m from its feet to its middle
  float pollSeconds = 0.05f;
  std::shared_ptr<AudioClip> scream;
  float screamVolume = 0.9f;

  // ---- They dive at him
  float hitImpulse = 18;     // N·s
  float hitUpRatio = 0.25f;  // upward, for each along its way
  int hitsToFall = 4;
  float fallTiltDeg = 35;                      // falls sooner when he leans that far
  float fallSpeed = 2.5f, fallUpSpeed = 1.5f;  // m/s
  float fallSpinRadPerSec = 3;
  Ref<BirdFlockCarryAway> carryAway;  // comes for him then
  float carryDelay = 0.6f;            // s

  // ---- They circle his head
  ActiveRagdoll::PoseIndex cowerPoseIndex = "Cower";
  float cowerSeconds = 0.6f;  // before he runs
  float trembleHz = 12, trembleAmpDeg = 4;
  std::shared_ptr<ActiveRagdoll::RagdollLocomotionSet> fleeRunSet;  // how he runs; without one he stays as he is
  float fleeSide = 1;                                               // 1: to the right of the picture, −1: to the left
  float fleeDistance = 9;                                           // m
  float fleeSpeedMultiplier = 1.3f;
  float fleeTurnDeg = 720;          // degrees/s
  float forfeitMargin = 0.05f;      // of the picture's size, by which his head has to leave it
  float orbitLingerSeconds = 0.4f;  // that they go on
  FIELDS_AFTER(PigeonSettings, feeder, heldItem, relocate, relocateTo, birdPrefab, count, birdScale, ringRadiusMin,
               ringRadiusMax, triggerRadius, bodyHeight, pollSeconds, scream, screamVolume, hitImpulse, hitUpRatio,
               hitsToFall, fallTiltDeg, fallSpeed, fallUpSpeed, fallSpinRadPerSec, carryAway, carryDelay,
               cowerPoseIndex, cowerSeconds, trembleHz, trembleAmpDeg, fleeRunSet, fleeSide, fleeDistance,
               fleeSpeedMultiplier, fleeTurnDeg, forfeitMargin, orbitLingerSeconds)

  Phase CurrentPhase() const { return phase_; }
  int Hits() const { return hits_; }
  bool IsOut() const { return outAt_ >= 0; }  // he has fallen, or run away
  const std::vector<FeederPigeon>& Flock() const { return flock_; }
  void Attack();  // once

  // The i-th of n places round his feet.
  static Vec3 RingSlot(int i, int n, float radiusMin, float radiusMax);
  static bool ShouldFall(int hits, int hitsNeeded, float tiltDeg, float tiltLimitDeg) {
    return hits > 0 && (hits >= hitsNeeded || tiltDeg >= tiltLimitDeg);
  }

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  void Tell(const std::string& what) const;
  bool IsBolaNear() const;
  void OnRopeHit();

  void StepDives();
  void Hit(Rigidbody& body, Vec3 direction);
  void KnockOver();
  void CallCarriers();

  void Cower();
  void StepCircles();
  void Flee();
  bool HasLeftPicture(Vec3 head) const;
  Vec3 HeadCenter() const;

  std::vector<FeederPigeon> flock_;
  Phase phase_ = Phase::Resting;
  float nextPoll_ = 0, attackedAt_ = 0, outAt_ = -1;  // game time
  int hits_ = 0;
  Vec3 hitDirections_{};
  bool ropeHit_ = false, carriersCalled_ = false;
  Ref<SceneObject> fleeGoal_;
};

}  // namespace Doduva
