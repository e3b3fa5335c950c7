// Somebody on a diving board who jumps in every few seconds, climbs out again and never looks first: on ice he lands
// flat, and lies there until it thaws. His animator has the states "Wait", "Jump" and "Flat".
#pragma once

#include <memory>

#include "engine/animation/Animator.h"
#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class FreezableWater;

class BoardDiver : public Component {
 public:
  using Companions = With<Animator>;

  Ref<FreezableWater> pool;
  Vec3 leap{0, -1.3f, -2};  // m from the board to where he meets the water
  float leapHeight = 0.5f;  // m above the board
  float waitSeconds = 2.2f, leapSeconds = 0.9f, underSeconds = 1;
  Ref<SceneObject> splashFx, stunFx;
  std::shared_ptr<AudioClip> splashSe, thudSe;
  FIELDS(pool, leap, leapHeight, waitSeconds, leapSeconds, underSeconds, splashFx, stunFx, splashSe, thudSe)

  void OnStart() override { Start(Dive()); }

 private:
  Routine Dive();
  Routine Leap(Pose board);
  Routine LieOnIce();
  bool IsFrozen() const;
};

}  // namespace Doduva
