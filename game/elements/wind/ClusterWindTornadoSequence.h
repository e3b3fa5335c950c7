// A bundle that a bola of wind has bound whirls as one piece in the middle of a tornado, and stays together. Around a
// pillar it can't.
#pragma once

#include <vector>

#include "game/elements/wind/WindTornadoSequence.h"

namespace Doduva::Bola {

class ClusterWindTornadoSequence : public WindTornadoSequence {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;

  ClusterWindTornadoSequence() : WindTornadoSequence("Idle") {}

  bool Begin(BindCluster& boundCluster, const Element& definition);  // once; every member may ask for it
  // Shows the tornado round a bundle that isn't bound yet; it goes again if that takes too long.
  bool BeginEarlyFx(BindCluster& pendingCluster, const Element& definition);
  static bool EarlyFxAllowed(bool hasPillar, float tornadoDuration) { return !hasPillar && tornadoDuration > 0; }

  float SpinDegPerSec() const override { return commandedOmega_ * RadToDeg; }
  std::optional<Vec3> TryGetCenter() const override;
  float MeasuredSpinDegPerSec() const { return measuredOmega_ * RadToDeg; }
  float SpinCapDegPerSec() const { return spinCapOmega_ * RadToDeg; }
  bool ClosedLoopSpin() const { return spinGain_ > 0; }

  void OnPhysicsStep() override;
  void OnDestroy() override;

 private:
  bool MayBegin(const BindCluster& cluster, const Element& definition) const;
  void ChooseSpin();
  void MeasureSpin();
  void Push(float deltaOmega);
  void Turn(float ramp01) override;
  void ThrowOff() override;
  void LetGo() override;
  bool IsTiedAnew() const override;
  void StepEarlyFx(float dt);
  void SlowDown(float dt);

  Ref<BindCluster> cluster_;
  std::vector<Ref<RagdollBindable>> held_;  // some may have left it since
  bool earlyFx_ = false;
  float earlyElapsed_ = 0, doneElapsed_ = 0;  // s
  bool dampingRestored_ = true;

  // ---- Spin, rad/s
  float spinGain_ = 0, spinScale_ = 1;  // 1/s; without a gain it isn't measured, only pushed
  float commandedOmega_ = 0, measuredOmega_ = 0, releaseOmega_ = 0;
  float spinCapOmega_ = 0;  // the fastest at which its rope alone holds the bundle together
  float spinBias_ = 0;      // rad/s², against what brakes it
};

}  // namespace Doduva::Bola
