// Ranch horses that nobody can bind: they shy from bolas instead, as they do from fire. A, when the rope comes close;
// B, when it is about to, and those that do strike a horse bounce off it.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/riding/HorseRunner.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva::Bola {
class BolaView;
}

namespace Doduva {

class RanchBolaSpookFeature
    : public ExclusiveKeys<LevelFeatureKeys::RanchBolaSpookA, LevelFeatureKeys::RanchBolaSpookB> {
 public:
  static constexpr float NearRadiusA = 3;  // m
  static constexpr float PredictRadiusB = 2.5f, PredictSecondsB = 0.8f;

  static void ApplyOnStart(HorseRunner& horse);

  // When something will be nearest to the target over the ground, if both go on as they do, and how near.
  struct Approach {
    float distance = 0, seconds = 0;
  };
  static Approach ClosestApproach(Vec3 position, Vec3 relativeVelocity, Vec3 target);
  static bool ShouldSpookPredicted(Approach approach) {
    return approach.distance <= PredictRadiusB && approach.seconds <= PredictSecondsB;
  }
};

class RanchBolaSpook : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  static constexpr bool Single = true;

  void Init(HorseRunner& horse, FeatureArm arm);
  int TriggerCount() const { return triggerCount_; }
  int BlockedCount() const { return blockedCount_; }

  void OnBolaObstacleHit(Vec3 point, Vec3 direction) override;
  bool OwnsObstacleImpulse() const override { return true; }
  bool BlocksBolaEvenIfBindable() const override { return arm_ == FeatureArm::B; }

  void OnPhysicsStep() override;
  void OnDestroy() override;

 private:
  std::string HowNear(const Bola::BolaView& bola) const;  // empty: too far to mind
  bool WillStopBefore(const Bola::BolaView& bola) const;

  Ref<HorseRunner> horse_;
  FeatureArm arm_ = FeatureArm::None;
  float nextAllowed_ = 0;  // game time, s
  int triggerCount_ = 0, blockedCount_ = 0;
};

}  // namespace Doduva
