// A flag on its pole, a lantern, a sign: it sways a little, and never in step with its neighbours.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class AmbientSway : public Component {
 public:
  static constexpr bool Single = true;

  Vec3 amplitudeDeg{3, 14, 2};  // about its own axes; y flutters about a pole
  float periodSeconds = 2.2f;
  FIELDS(amplitudeDeg, periodSeconds)

  static float PhaseFromPosition(Vec3 position) { return Repeat(0.9f * position.z + 1.7f * position.x, 2 * Pi); }
  static Vec3 SwayEuler(float time, float phase, float period, Vec3 amplitude);  // degrees

  void OnCreate() override;
  void OnFrame() override;

 private:
  Quat rest_;
  float phase_ = 0;  // rad
};

}  // namespace Doduva
