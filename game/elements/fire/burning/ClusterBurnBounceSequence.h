// A burning bundle, which stays together. Around a pillar it can't hop.
#pragma once

#include "game/elements/fire/burning/BurnBounceSequence.h"

namespace Doduva::Bola {

class BindCluster;

class ClusterBurnBounceSequence : public BurnBounceSequence {
 public:
  bool Begin(BindCluster& boundCluster, const Element& definition);  // false also when it hops already
  void OnPhysicsStep() override;

 private:
  std::optional<Motion> Measure() const override;
  void Launch(float upSpeed, Vec3 push) override;
  void StopRising() override { Launch(0, Zero); }
  void SlowDown(float keep) override;
  void OnDone() override;

  Ref<BindCluster> cluster_;
};

}  // namespace Doduva::Bola
