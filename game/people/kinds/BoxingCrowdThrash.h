// Spectators of the boxing match who are blown off their steps as they are bound, and go wild in the rope. They slide
// and struggle, or bounce and kick themselves about, but never leave the picture.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "game/levels/FeatureKeys.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/kinds/NamedPeople.h"

namespace Doduva::Bola {

class BoxingCrowdThrashTuning : public Asset {
 public:
  // Speeds are m/s, turns degrees/s, times s.
  bool armB = false;          // bounces and kicks; else slides and struggles
  float dirRandomDeg = 20;    // ±, of the flight
  float maxTravel = 5;        // m from where somebody was bound,
  float travelStopRate = 10;  // and how soon he is stopped there, 1/s

  float aUpSpeed = 7, aHorizSpeed = 3, aTumbleDeg = 1800, aTumbleRandomDeg = 360;
  float aStruggleHeadDeg = 40, aStruggleLegDeg = 90, aStruggleHz = 4.5f;
  float aBodyFriction = 0.15f;  // of all but the feet

  float bUpSpeed = 8, bHorizSpeed = 1.5f, bTumbleDeg = 1800, bTumbleRandomDeg = 360;
  float bLandBounceUp = 3, bLandBounceRollDeg = 1080;
  float bLandWaitMax = 1.5f;  // he bounces by then, landed or not
  int bKickCount = 6;
  float bKickIntervalFirst = 0.4f, bKickIntervalLast = 1;
  float bKickUpFirst = 2.5f, bKickUpLast = 1.5f;
  float bKickRollDeg = 1200;    // to one side, then to the other
  float bKickHorizKeep = 0.5f;  // 0..1 of his speed along the ground that a kick leaves him
  FIELDS(armB, dirRandomDeg, maxTravel, travelStopRate, aUpSpeed, aHorizSpeed, aTumbleDeg, aTumbleRandomDeg,
         aStruggleHeadDeg, aStruggleLegDeg, aStruggleHz, aBodyFriction, bUpSpeed, bHorizSpeed, bTumbleDeg,
         bTumbleRandomDeg, bLandBounceUp, bLandBounceRollDeg, bLandWaitMax, bKickCount, bKickIntervalFirst,
         bKickIntervalLast, bKickUpFirst, bKickUpLast, bKickRollDeg, bKickHorizKeep)
};

class BoxingCrowdThrash : public Component, public Feature<LevelFeatureKeys::BoxingCrowdThrash> {
 public:
  static constexpr NamedPeople Who{"Level_Boxing", "EnemyRagdoll_Suit*"};
  static constexpr bool Single = true;
  enum class Phase : int { Idle = 0, Airborne = 1, Kicking = 2, Settled = 3 };

  static void ApplyIfOn(RagdollBindable& person);
  void Init(RagdollBindable& owner, std::shared_ptr<const BoxingCrowdThrashTuning> config);
  Phase CurrentPhase() const { return phase_; }
  int Kicks() const { return kicks_; }

  static float KickFraction(int kick, int count);                            // 0 at the first, 1 at the last
  static float KickInterval(int kick, int count, float first, float last) {  // s before it
    return Lerp(first, last, KickFraction(kick, count));
  }
  static bool IsLanded(bool wasFalling, float upSpeed, float elapsed, float waitMax);

  void OnPhysicsStep() override;

 private:
  void HandleBound();
  void Slide();
  void StepLanding(const Rigidbody& hips);
  void Leap(float upSpeed, float rollDeg, bool wholeBody);

  Ref<RagdollBindable> person_;
  std::shared_ptr<const BoxingCrowdThrashTuning> tuning_;
  Phase phase_ = Phase::Idle;
  bool stopped_ = false, falling_ = false;
  float elapsed_ = 0, nextKickAt_ = 0;  // s in this phase
  float rollSign_ = 1;
  int kicks_ = 0;
  Vec3 boundAt_{};
};

}  // namespace Doduva::Bola
