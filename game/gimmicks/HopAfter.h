// Goes in little hops to wherever its goal has jumped: a bus stop that won't be caught. Once the level is cleared it
// may have somewhere else to go.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Component.h"
#include "game/levels/Level.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class HopAfter : public Component {
 public:
  Ref<SceneObject> goal, clearGoal;
  float hopSeconds = 0.22f;
  float hopLength = 0.9f;   // m
  float hopHeight = 0.35f;  // m
  float rockDeg = 9;        // to one side and the other
  std::vector<std::shared_ptr<AudioClip>> landingSe;
  FIELDS(goal, clearGoal, hopSeconds, hopLength, hopHeight, rockDeg, landingSe)

  void OnEnable() override;
  void OnDisable() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  void HandleLevelState(Level& level, Level::State state);

  Vec3 from_{}, to_{};
  Quat upright_;
  float hops_ = 0;  // done of this way
};

}  // namespace Doduva
