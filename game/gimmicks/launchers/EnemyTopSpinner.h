// Somebody who spins on the spot like a top, ever faster. A rope takes the spin along, and he goes on turning in it.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class EnemyTopSpinner : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 100;

  float spinDegPerSec = 540;
  float spinUpSeconds = 0.6f;
  float stopAtProgress01 = 1;       // of the wrap at which the rope takes over; 1: once he is bound
  float carryOverScale = 1;         // 0..1.5 of the spin that his body keeps
  float boundSpinDegPerSec = 1080;  // that it is then driven to; 0: it isn't
  float boundSpinGain = 12;         // 1/s
  float boundSpinSeconds = 0;       // 0: for as long as the level lives
  FIELDS(spinDegPerSec, spinUpSeconds, stopAtProgress01, carryOverScale, boundSpinDegPerSec, boundSpinGain,
         boundSpinSeconds)

  bool IsSpinning() const { return !stopped_; }
  float CurrentSpinDegPerSec() const;

  static Vec3 RemoveComponentAlong(Vec3 v, Vec3 reference);  // as far as it points there

  void OnEnable() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnDisable() override;

 private:
  void StopSpin();

  float spunFor_ = 0, drivenFor_ = 0;  // s
  bool stopped_ = false, isDriven_ = false;
};

}  // namespace Doduva
