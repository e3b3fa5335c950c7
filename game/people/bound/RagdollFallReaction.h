// Somebody who falls from a height screams, and fights the air with arms and legs until he lands. Whatever else moves
// his body, fire, storm or magnet, goes first.
#pragma once

#include <array>
#include <memory>

#include "engine/core/Component.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/people/body/RagdollPartId.h"
#include "game/people/bound/FallReactConfig.h"
#include "game/people/bound/IFallReaction.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/reactions/DamageFace.h"

namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}

namespace Doduva::Bola {

class RagdollBindable;

class RagdollFallReaction : public Component,
                            public IFallReaction,
                            public ExclusiveKeys<LevelFeatureKeys::FallReactA, LevelFeatureKeys::FallReactB> {
 public:
  static constexpr bool Single = true;
  enum class EndReason : int { None = 0, Landed = 1, Settled = 2, Timeout = 3, Yielded = 4, Disabled = 5 };

  bool observeOnly = false;  // IsFalling() and LastEndReason() tell of his falls; he himself does nothing about them
  FIELDS(observeOnly)

  static void ApplyIfOn(RagdollBindable& person);
  void Init(FeatureArm arm, std::shared_ptr<const FallReactConfig> config);  // anew, if need be
  static bool ScreamedRecently(const SceneObject& person);                   // he is hoarse

  bool IsFalling() const { return falling_; }
  EndReason LastEndReason() const { return lastEndReason_; }

  // ---- Rules by themselves. Degrees, unless in rad.
  static EndReason HowItEnds(const FallReactConfig& config, float elapsed, float clearance, float settledSeconds);
  static float FlailAmplitude(float maxDeg, float bindLevel, float fallSpeed, float refSpeed);
  static float FlailNoise(float time, float freqHz, float phaseA, float phaseB);  // −1..1; phases in rad
  static Vec3 WindmillArmDirection(const FallReactConfig& config, Vec3 up, Vec3 right, Vec3 forward, float side,
                                   float phase);
  static Vec3 SagittalDirection(Vec3 up, Vec3 forward, float angleDeg);  // 0: straight down, positive: to the front
  static float WindmillFade(float clearance, float landClearance, float fadeClearance);  // 0..1

  void Step(float seconds) override;
  void OnDisable() override { End(EndReason::Disabled); }

 private:
  using PartId = ActiveRagdoll::RagdollPartId;
  static constexpr int PartCount = ActiveRagdoll::RagdollPartCount;

  void Watch(float downSpeed, float seconds);
  void Begin();
  void End(EndReason reason);
  bool IsTakenOver() const;
  float MeasureClearance() const;  // m; infinite above nothing
  void Scream();

  void Flail(float downSpeed);
  void Windmill(float fade);
  float HeldBy(PartId part) const;  // 0..1, the rope
  void Turn(PartId part, Quat turn, float strength);
  void Aim(PartId part, Vec3 direction, float maxDeg, float strength);
  void Release(PartId part);

  Ref<RagdollBindable> person_;
  Ref<ActiveRagdoll::ActiveRagdollController> controller_;
  std::shared_ptr<const FallReactConfig> config_;
  FeatureArm arm_ = FeatureArm::None;
  struct Beat {
    float phaseA = 0, phaseB = 0, frequency = 1;  // rad, factor
  };
  std::array<Beat, PartCount> beats_;  // no two parts keep time
  std::array<bool, PartCount> touched_{};

  bool falling_ = false, isTerrified_ = false;
  float candidateSeconds_ = 0, elapsed_ = 0, settledSeconds_ = 0;
  float rearmAt_ = 0, lastScreamAt_ = -Infinity;  // s of game time
  EndReason lastEndReason_ = EndReason::None;
  DamageFace face_{FaceEmotionTags::DamageFall};
};

}  // namespace Doduva::Bola
